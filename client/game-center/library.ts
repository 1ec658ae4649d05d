/** Games that members share: everyone's shelf from A to Z, one's own uploads, and the way onto it. */

import { html, nothing } from 'lit-html'
import { confirmModal } from '../page/dialogs.ts'
import { fieldAt, fill, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { wordsOf } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { downloadRom, fileNameOf } from './download.ts'
import { listing } from './listing.ts'
import { resultBox } from './resizing.ts'
import { startGame } from './session.ts'
import { MOST_BYTES, staffRoms, withoutEnding } from './shelf-staff.ts'
import { ME_STAFF } from './standing.ts'
import { chooseSystem, LOG_IN, say, size, tell, toTop } from './status.ts'
import { ROM_FILES, SHARED } from './systems.ts'
import { ask, token } from './world.ts'

/**
 * `sys` goes unchanged to `chooseSystem` and `startGame`, so it has to be an id that both know.
 * `mine` decides whether the row offers removal to someone who isn't staff.
 */
interface Rom {
  id: string
  name: string
  sys: string
  by: string
  mine: boolean
  size: number
  url: string
}

/**
 * The words stand there until the first load or message replaces them.
 */
const found = listing<readonly Rom[]>(
  'Shared ROMs list A–Z + 0–9 here. Only load what you trust — reporters keep it clean, mods can remove anything.',
)

/**
 * Blanks in front don't count: ` zelda` falls under `Z` and `7 up` under `0-9`. An accented letter
 * such as `É` lies outside A to Z and goes to `#`, as does an empty name.
 */
export function sectionOf(name: string) {
  const first = (name || '?').trim().slice(0, 1).toUpperCase()
  if (/[A-Z]/.test(first)) return first
  return /\d/.test(first) ? '0-9' : '#'
}

/** Letters first, then digits, then all else. */
const rank = (section: string) => (section === '#' ? 2 : section === '0-9' ? 1 : 0)

/**
 * The empty value stands for no choice of system, and the caller words it. `NAMES` is declared
 * further down, which works because this is first called when a panel is painted, after the module
 * has run.
 */
const systems = (any: string) => html`
  <option value="">${any}</option>${SHARED.map(({ id, short }) => html`<option value=${id}>${NAMES[id] ?? short}</option>`)}`
/**
 * Names for the ids whose `short` from `SHARED` isn't used here.
 */
const NAMES: Readonly<Record<string, string>> = {
  genesis_plus_gx: 'Genesis / Game Gear',
  smsplus: 'Master System',
  pcsx_rearmed: 'PlayStation',
}

/**
 * Reads the search fields at each call, so a reload after sharing, removing or coming back to the
 * page keeps the search that stands in the form. An empty answer becomes words, since an empty
 * list would paint as a blank box.
 */
export async function loadCommunity() {
  if (!token()) return found.show(LOG_IN)
  const query = new URLSearchParams({ q: typedAt('comq'), sys: typedAt('comsys') })
  await found.load(
    'Loading shelf…',
    async () => {
      const { roms } = await ask<{ roms: Rom[] }>('GET', `/api/roms?${query}`)
      return roms.length ? roms : 'Shelf is empty — share the first ROM above.'
    },
    (error) => `Shelf failed: ${error}`,
  )
}

/** Plays someone's upload, and shows it in the header. */
function play({ url, name, sys }: Rom) {
  chooseSystem(sys)
  fill('romurl', url)
  startGame(url, name, sys)
  toTop()
}

/**
 * A refused removal is reported and goes no further. Both lists are then loaded in either case, so
 * they show what the world really holds rather than what was hoped for.
 */
async function remove({ id }: Rom) {
  if (!(await confirmModal('Remove this shared ROM?', '', 'Remove'))) return
  await ask('DELETE', `/api/roms/${encodeURIComponent(id)}`).catch((error) => say(`Delete failed: ${wordsOf(error)}`))
  await Promise.all([loadCommunity(), loadMyPicks()])
}

const row = (rom: Rom) => html`
  <li>
    <p><b>${rom.name}</b> <small>[${rom.sys} · ${size(rom.size)} · by ${rom.by}]</small></p>
    <button type="button" class="small" @click=${() => play(rom)}>Play</button>
    ${iconButton('download', 'Download this ROM (all users)', () => downloadRom(rom.url, fileNameOf(rom.name, rom.url)))}
    ${rom.mine || ME_STAFF ? iconButton('close', rom.mine ? 'Remove your shared ROM' : 'STAFF: remove this ROM', () => remove(rom)) : nothing}
  </li>`

/**
 * Makes a heading for each section that occurs, and no empty ones. `Zelda`, `7 up`, `!Bang` and
 * `Asteroids` give A, Z, 0-9 and #. Within a section the games keep the order in which the world
 * sent them.
 */
const sections = (roms: readonly Rom[]) => {
  const names = [...new Set(roms.map(({ name }) => sectionOf(name)))]
  return names
    .sort((a, b) => rank(a) - rank(b) || a.localeCompare(b))
    .map(
      (name) => html`
        <h3>${name}</h3>
        <ul class="list">${roms.filter((rom) => sectionOf(rom.name) === name).map(row)}</ul>`,
    )
}

const search = (event: Event) => {
  event.preventDefault()
  loadCommunity()
}

export const communityPanel = () => html`
  <header><h2>${label('📚 Community ROMs', 'folder')}</h2></header>
  <form class="tools" @submit=${search}>
    <input id="comq" type="search" maxlength="40" placeholder="search name or maker…" aria-label="Name or maker">
    <select id="comsys" aria-label="System">${systems('all systems')}</select>
    <button id="comgo" class="small">Browse</button>
  </form>
  ${resultBox('comres', found.paint(sections))}`

/**
 * Undefined means not loaded yet, which `firstPick` words differently from an empty list.
 */
let picks: readonly Rom[] | undefined

export async function loadMyPicks() {
  if (!token()) return
  // When the request fails, the former list stays rather than vanishing from the select.
  picks = await ask<{ roms: Rom[] }>('GET', '/api/roms?mine=1').then(
    ({ roms }) => roms,
    () => picks,
  )
  repaint()
}

/**
 * The upload is looked up before the select goes back to its first line, as the reset wipes the
 * chosen id. Without the reset, picking the same upload twice in a row would raise no second
 * `change`.
 */
function pick({ currentTarget }: Event) {
  if (!(currentTarget instanceof HTMLSelectElement)) return
  const rom = picks?.find(({ id }) => id === currentTarget.value)
  currentTarget.value = ''
  if (!rom) return
  chooseSystem(rom.sys)
  say(`Auto-playing your upload "${rom.name}"…`)
  startGame(rom.url, rom.name, rom.sys)
  toTop()
}

const firstPick = () => {
  if (!token()) return '📤 My uploads (log in first)…'
  return picks ? `📤 My uploads (${picks.length})…` : '📤 My uploads…'
}

export const myPicks = () => html`
  <select id="mypick" aria-label="My uploads" data-tip="Your shared ROMs — pick one to auto-play straight from the upload folder" @change=${pick}>
    <option value="">${firstPick()}</option>
    ${picks?.map(({ id, name, sys }) => html`<option value=${id}>${name} [${sys}]</option>`)}
  </select>`

/**
 * The checks run before anything is sent, so a file that is too large costs no upload. An empty
 * name falls back to the file's own, without its ending.
 */
async function share(event: Event) {
  event.preventDefault()
  const picker = fieldAt('sharerfile')
  const file = picker instanceof HTMLInputElement ? picker.files?.[0] : undefined
  if (!token()) return void tell(LOG_IN)
  if (!file) return void tell('Pick a ROM file first.')
  if (file.size > MOST_BYTES) return void tell('ROM must be under 64MB.')
  const form = new FormData()
  form.append('name', typedAt('sharername') || withoutEnding(file.name))
  form.append('rights', 'yes')
  form.append('sys', typedAt('sharersys'))
  form.append('rom', file)
  say(`Uploading + validating ${file.name}…`)
  try {
    const { rom } = await ask<{ rom: Rom }>('POST', '/api/roms', form)
    say(`Shared! "${rom.name}" is on the shelf.`)
    fill('sharername', '')
    // Both loads deal with their own failed requests, so a refused reload isn't reported as a
    // failed share.
    await Promise.all([loadCommunity(), loadMyPicks()])
  } catch (error) {
    const words = wordsOf(error)
    // Goes by the wording of the error: one that mentions `401` or `token` gets advice on logging
    // in added to it.
    const way = /token|auth|401/i.test(words) ? ' — open Game Center from the 🎮 rail button while logged in.' : ''
    say(`Share failed: ${words}${way}`)
  }
}

/**
 * `.ch8` is cut from the picker's list together with the comma before it, so it must not come
 * first in `ROM_FILES`.
 */
export const sharePanel = () => html`
  <header><h2>${label('📤 Share Your ROMs')}</h2></header>
  <p class="hint">private community shelf — members share freely, mods screen (64MB max, 100 each)</p>
  <form class="tools" @submit=${share}>
    <input type="file" id="sharerfile" accept=${ROM_FILES.replace(',.ch8', '')} aria-label="ROM file">
    <input id="sharername" maxlength="60" placeholder="ROM name (3-60)" aria-label="ROM name">
    <select id="sharersys" aria-label="System">${systems('auto system')}</select>
    <button id="sharergo" class="small">Share</button>
  </form>
  ${staffRoms()}`
