/** What staff do with the shelf that everyone sees: fill a slot, edit it as text, wipe it, restore it, publish to it. */

import { html } from 'lit-html'
import { isSysId, MOST_STARTERS, SYSIDS } from '../../common/retro.ts'
import { closeButton, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { fill, typedAt } from '../page/fields.ts'
import { wordsOf } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { undoLabel } from './drawn.ts'
import { listing } from './listing.ts'
import { pickFile } from './pick.ts'
import { resultBox } from './resizing.ts'
import { effPresets, forgetOverrides, loadStarterList, type Slots, takeShelf } from './shelf.ts'
import { ME_FOUNDER, ME_STAFF } from './standing.ts'
import { LOG_IN, say, tell } from './status.ts'
import { guessSystem, ROM_FILES } from './systems.ts'
import { ask, token } from './world.ts'

/**
 * Lets staff change the shared shelf through dialogs and requests, and paints their buttons and
 * the queue of proposals. Uploading, editing, wiping and restoring get the new shelf in the answer
 * and hand it to takeShelf, while approving and publishing fetch it again with loadStarterList.
 * The number on the button lives in waiting and the opened list in queue, so a decision has to
 * refresh both.
 */
interface Proposal {
  id: string
  by: string
  name: string
  sys: string
  size: number
}
/**
 * When starters is missing, takeShelf keeps the shelf it has and only repaints.
 */
interface Shelf {
  starters?: Slots
}

/**
 * 67,108,864 bytes; a file of exactly this size is still accepted.
 */
export const MOST_BYTES = 64 * 1_024 * 1_024

/**
 * Cuts at the last dot: "a.b.gb" becomes "a.b", a name without a dot stays whole, and ".gb"
 * becomes empty.
 */
export const withoutEnding = (name: string) => name.replace(/\.[^.]*$/, '')

/** Puts a file into a slot for everyone. */
export async function staffUploadSlot(at: number) {
  if (!ME_STAFF) return
  // Takes four endings out of the list offered for picking. The pattern includes the comma before
  // each, so the list stays well formed.
  const file = await pickFile('staffpick', ROM_FILES.replace(/,\.(gcm|dol|elf|ch8)/g, ''))
  if (!file) return
  if (file.size > MOST_BYTES) return say('That file is over 64MB — the shelf caps there.')
  // Only fills in the field for the system, where it can be changed; mgba-gb stands in when the
  // file name gives no hint.
  const guess = guessSystem(file.name) ?? 'mgba-gb'
  const name = (
    await inputModal('Name for the global slot (everyone sees this):', '', withoutEnding(file.name).slice(0, 80))
  )?.trim()
  // No answer, or one of spaces only, ends the upload before anything is sent.
  if (!name) return
  const sys = (await inputModal(`System id (${SYSIDS.join(', ')}):`, '', guess))?.trim()
  if (!sys) return
  // The id is typed freely, so it is checked here before the person is asked to confirm.
  if (!isSysId(sys)) return say(`Unknown system "${sys}" — pick one from the list.`)
  const sure = await confirmModal(
    `Upload "${file.name}" into GLOBAL starter slot ${at + 1} as "${name}"?`,
    'Everyone plays it after refresh. Only ROMs you made or that are freely licensed.',
    'Upload',
  )
  if (!sure) return
  say(`Uploading "${file.name}" into global slot ${at + 1}…`)
  const form = new FormData()
  // The texts go first, so that the world has them when the file arrives.
  for (const [key, value] of Object.entries({ slot: String(at), name, sys, rights: 'yes' })) form.append(key, value)
  form.append('rom', file)
  try {
    const answer = await ask<Shelf>('POST', '/api/retro/starters/upload', form)
    // Has to come before takeShelf, which repaints: a card of this browser's own would otherwise
    // still cover the new one. It drops the overrides of all slots, not just this one.
    forgetOverrides()
    takeShelf(answer)
    say(`Slot ${at + 1} is now "${name}" for EVERYONE (refresh to see it).`)
  } catch (error) {
    say(`Slot upload failed: ${wordsOf(error)}`)
  }
}

/** A line for each slot; whatever is no game leaves its slot empty. */
export const readShelf = (text: string): Slots =>
  text
    .split('\n')
    .slice(0, MOST_STARTERS)
    .map((line) => {
      // "Pong | mgba-gb | /roms/p.gb" gives three parts and fills the slot. A fourth part, as from
      // a "|" within the name, makes it null. The null keeps its place, so later lines don't move
      // to another slot.
      const [n, s, u, ...more] = line.split('|').map((part) => part.trim())
      return n && s && u && !more.length ? { n: n.slice(0, 80), s, u: u.slice(0, 500) } : null
    })

async function editStarters() {
  // An empty slot becomes an empty line, so that line and slot numbers agree when readShelf takes
  // the text apart again.
  const text = effPresets()
    .map((slot) => (slot ? `${slot.n} | ${slot.s} | ${slot.u}` : ''))
    .join('\n')
  const content = () => html`
    <h2>Starter shelf</h2>
    <label class="field"><span>One line PER SLOT, empty line = empty slot: name | sys | url — /roms/… or https://…</span>
      <textarea name="shelf" rows="14" spellcheck="false" .defaultValue=${text}></textarea></label>
    <footer>${closeButton('shelf-modal')}<button class="main">Save for everyone</button></footer>`
  // Turns true only after the world has taken the list, so closing the dialog brings no message of
  // success.
  let saved = false
  await dialog('shelf-modal', content, async (data) => {
    const list = readShelf(String(data.get('shelf') ?? ''))
    // A text without a single valid line is refused before the request, so emptying the box
    // doesn't wipe the shelf.
    if (!list.some(Boolean)) throw new Error('Nothing valid — kept the old shelf.')
    const answer = await ask<Shelf>('POST', '/api/retro/starters', { list }).catch((error) => {
      throw new Error(`Save failed: ${wordsOf(error)}`)
    })
    takeShelf(answer)
    saved = true
  })
  if (saved)
    tell(
      'Shelf updated for everyone.',
      '(Players with personal renames/replacements keep theirs — they can Reset my cards.)',
    )
}

/**
 * Wiping and restoring share one address and differ by what, which also picks the word on the
 * confirming button.
 */
async function clear(what: 'all' | 'defaults', question: string, done: string, failed: string) {
  if (!(await confirmModal(question, '', what === 'all' ? 'Wipe' : 'Restore'))) return
  try {
    const answer = await ask<Shelf>('POST', '/api/retro/starters/clear', { what })
    // effPresets prefers this browser's own cards, which would cover the restored games, so they
    // go before takeShelf repaints. A wipe leaves them stored.
    if (what === 'defaults') forgetOverrides()
    takeShelf(answer)
    say(done)
  } catch (error) {
    say(`${failed}: ${wordsOf(error)}`)
  }
}
const wipe = () =>
  clear(
    'all',
    'WIPE the whole global shelf? Everyone sees ZERO starter cards until you add some back.',
    'Shelf wiped — empty for everyone. Upload ROMs into slots to rebuild.',
    'Wipe failed',
  )
const restore = () =>
  clear(
    'defaults',
    'Restore the bundled 8-game shelf for everyone?',
    'Bundled shelf restored for everyone.',
    'Restore failed',
  )

export const shelfTools = () => html`
  <button type="button" class="small" id="starteredit" ?hidden=${!ME_STAFF} @click=${editStarters}>${label('✏️ Edit starters')}</button>
  <button type="button" class="small" id="starterwipe" ?hidden=${!ME_STAFF} @click=${wipe}>${label('🗑️ Wipe shelf')}</button>
  <button type="button" class="small" id="starterrestore" ?hidden=${!ME_STAFF} @click=${restore}>${undoLabel('Bundled shelf')}</button>`

let waiting = 0
/** Hidden until someone asks for it. */
const queue = listing<readonly Proposal[]>()

/**
 * Serves both the count and the opened list, each with a request of its own.
 */
const pending = async () => (await ask<{ pending: Proposal[] }>('GET', '/api/retro/starters/pending')).pending

/** How many proposals wait. */
export async function paintStaffRoms() {
  if (!ME_STAFF || !token()) return
  // When the request fails the last known number stays, rather than falling back to 0.
  waiting = await pending().then(
    ({ length }) => length,
    () => waiting,
  )
  repaint()
}

async function review() {
  if (!token()) return void tell(LOG_IN)
  // Gives the rows, or a sentence to show in their place when there are none.
  const found = async () => {
    const list = await pending()
    return list.length ? list : 'No proposals waiting.'
  }
  await queue.load('Loading proposals…', found, (error) => `Queue failed: ${error}`)
}

/**
 * Only a rejection asks first. If the request fails, it returns before any refresh, so the list
 * and count stay as they were.
 */
async function decide(way: 'approve' | 'reject', { id }: Proposal) {
  if (way === 'reject' && !(await confirmModal('Reject this ROM proposal?', '(It leaves the queue.)', 'Reject'))) return
  try {
    await ask('POST', `/api/retro/starters/${way}`, { id })
  } catch (error) {
    return void tell(`${way === 'approve' ? 'Approve' : 'Reject'} failed: ${wordsOf(error)}`)
  }
  // A rejection doesn't change the shelf, so the starters are loaded again only after an approval.
  if (way === 'approve') await loadStarterList()
  await Promise.all([paintStaffRoms(), review()])
}

async function publish() {
  if (!token()) return void tell(LOG_IN)
  const sure = await confirmModal(
    'Publish YOUR uploads as the GLOBAL starter shelf?',
    'Every user on every world will list and play them (streamed from this world).',
    'Publish',
  )
  if (!sure) return
  try {
    const { count } = await ask<{ count: number }>('POST', '/api/retro/starters/publish')
    tell(`Published ${count} starters globally.`)
    // The answer carries just a count, so the new shelf has to be fetched separately.
    await loadStarterList()
  } catch (error) {
    tell(`Publish failed: ${wordsOf(error)}`)
  }
}

async function grant() {
  const target = typedAt('romgrantname')
  if (!target) return void tell('Type a username first.')
  if (!token()) return void tell(LOG_IN)
  try {
    const { title } = await ask<{ title?: string }>('POST', '/api/admin/titles/grant', { target })
    // An empty or missing title in the answer is shown as "ROMs".
    tell(`ROMs title granted. Title is now: ${title || 'ROMs'}`)
    fill('romgrantname')
  } catch (error) {
    tell(`Grant failed: ${wordsOf(error)}`)
  }
}

/**
 * Sizes are rounded to whole KB: 1,536 bytes show as 2KB, and fewer than 512 as 0KB.
 */
const proposal = (own: Proposal) => html`
  <li>
    <p><b>${own.name}</b> <small>[${own.sys} · by ${own.by} · ${Math.round(own.size / 1_024)}KB]</small></p>
    <button type="button" class="small" @click=${() => decide('approve', own)}>Approve</button>
    <button type="button" class="small quiet" @click=${() => decide('reject', own)}>Reject</button>
  </li>`

/**
 * The isEmpty flag goes to resultBox as hidden, which leaves out the drag bar as well as hiding
 * the list.
 */
export const staffRoms = () => html`
  <div id="staffroms" class="tools" ?hidden=${!ME_STAFF}>
    <button type="button" class="small" id="romqueuego" @click=${review}><span>Review proposals (<span id="romqueuecount">${waiting}</span>)</span></button>
    <button type="button" class="small" id="rompublishgo" ?hidden=${!ME_FOUNDER} @click=${publish}>Publish my shelf globally</button>
    <input id="romgrantname" maxlength="40" placeholder="username to grant ROMs…" aria-label="User name">
    <button type="button" class="small" id="romgrantgo" @click=${grant}>Grant ROMs title</button>
  </div>
  ${resultBox(
    'romqueueres',
    queue.paint((list) => html`<ul class="list">${list.map(proposal)}</ul>`),
    queue.isEmpty,
  )}`
