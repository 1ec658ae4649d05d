/** Discovery: the servers that anyone may find and join. */
import './discovery.css'
import { html } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { GuildView } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { isAddress } from '../people/worn.ts'
import { keepGuilds } from '../places/lists.ts'
import { enterGuild, openGuild } from '../places/open.ts'
import { knowBalance } from '../shop/wallet.ts'

/**
 * Shows the public servers in a dialog where they can be searched, joined, opened, left and given
 * diamonds. One fetched hub holds the list, and one module-wide record holds what the person looks
 * for. Each change of that record repaints, and the list is then filtered and sorted again without
 * a new request. Leaving, donating and zeroing change what the server counts, so they load the hub
 * again once they succeed.
 */
interface Listed extends Pick<GuildView, 'id' | 'name' | 'icon' | 'description' | 'tags'> {
  /** Diamonds that people gave it. */
  donated: number
  members: number
  online: number
  category: string
  /** Its place within its category. */
  rank?: number
  /** The headquarters. */
  pinned?: boolean
}

interface Hub {
  guilds: Listed[]
  ascendants: { username: string }[]
  /** The founder and co-owners take back donations. */
  canZero: boolean
}

/**
 * A single holder for the whole module: content is drawn from its value, and `refreshDiscovery` is
 * its `load`, so a refresh from anywhere serves the same dialog.
 */
const hub = fetched(() => api<Hub>('GET', '/api/discovery'))
export const refreshDiscovery = hub.load

/**
 * Each entry pairs the words of the option with its comparison, and the order of the entries is
 * that of the select. The number orders subtract a from b to put the largest first: with 500 and
 * 20 donated, 20 - 500 is negative, so 500 leads. `as const` keeps each pair a tuple, so that
 * index 1 is known to be the comparison.
 */
const ORDERS = {
  top: ['💎 Top donated', (a: Listed, b: Listed) => b.donated - a.donated],
  members: ['👥 Most members', (a: Listed, b: Listed) => b.members - a.members],
  online: ['🟢 Most online', (a: Listed, b: Listed) => b.online - a.online],
  az: ['🔤 A–Z', (a: Listed, b: Listed) => a.name.localeCompare(b.name)],
} as const
type Order = keyof typeof ORDERS

/** What the person looks for: it stays while the page does. */
const sought = { text: '', category: '', order: 'top' as Order }

/**
 * Changes go through here because assigning to `sought` alone would not redraw the dialog.
 */
function seek(change: Partial<typeof sought>) {
  Object.assign(sought, change)
  repaint()
}

/**
 * Both filters let everything through when their choice is empty. The text is looked for in name,
 * description and tags joined by spaces, so ` Art ` becomes `art` and finds a server tagged `Pixel
 * Art`. `toSorted` returns a new array and leaves the fetched list as it was.
 */
function found(guilds: readonly Listed[]) {
  const words = sought.text.trim().toLowerCase()
  return guilds
    .filter(({ category }) => !sought.category || category === sought.category)
    .filter(({ name, description, tags }) => [name, description, ...tags].join(' ').toLowerCase().includes(words))
    .toSorted(ORDERS[sought.order][1])
}

/**
 * The dialog closes only after an answer, so a join that brings none leaves the person where they
 * were. The guild is entered before the toast announces it.
 */
async function join(id: string, button: EventTarget | null) {
  const answer = await attempt(() => api<{ guild: GuildView }>('POST', path`/api/guilds/${id}/join-public`), button)
  if (!answer) return
  closeDialog('discovery')
  await enterGuild(answer.guild)
  toast(html`🎉 Joined <b>${answer.guild.name}</b>`)
}

async function leave({ id, name }: GuildView) {
  if (!(await confirmModal('Leave server?', html`Leave <b>${name}</b>?`, 'Leave'))) return
  const answer = await attempt(() => api<{ deleted?: boolean }>('DELETE', path`/api/guilds/${id}/members/@me`))
  if (!answer) return
  // The guild is dropped from the lists here on the strength of the answer, without fetching them
  // again.
  await keepGuilds(S.guilds.filter((guild) => guild.id !== id))
  // An owner's leaving can delete the server: the answer says which of the two happened, and the
  // words follow it.
  toast(answer.deleted ? '🗑️ Server deleted (you owned it)' : html`👋 Left <b>${name}</b>`)
  refreshDiscovery()
}

/** Diamonds that lift a server among the others. */
async function donate({ id }: Listed, { currentTarget: button }: Event) {
  const hint = 'Tip this server up the rankings — every tip counts, owner too 👑'
  const typed = await inputModal('Donate diamonds', hint)
  const amount = Number(typed)
  if (!typed || amount < 0) return
  // `button` was taken from the event in the parameter list, before any waiting: an event's
  // currentTarget is null once its dispatch has ended, and the modal answers long after that.
  const answer = await attempt(
    () => api<{ balance: number; counted: number }>('POST', path`/api/guilds/${id}/donate`, { amount }),
    button,
  )
  if (!answer) return
  knowBalance(answer.balance)
  // The toast shows the amount that the server counted, not the one typed.
  toast(html`💎 Donated <b>💎${answer.counted}</b> — rank moved!`)
  refreshDiscovery()
}

/**
 * Takes two dialogs before anything is sent: a reason, then a confirmation that repeats it.
 * Cancelling or leaving the reason empty ends it, as the request carries that reason.
 */
async function zero({ id, name, donated }: Listed, { currentTarget: button }: Event) {
  const hint = `Wipe ${name} from 💎${donated} to 0? State the cheat suspicion:`
  const reason = await inputModal('Zero donations?', hint)
  if (!reason) return
  const words = html`Reset <b>${name}</b> donations to 0?<br><small>${reason}</small>`
  if (!(await confirmModal('Confirm zero?', words, 'Zero it'))) return
  if (!(await attempt(() => api('POST', path`/api/guilds/${id}/donations/zero`, { reason }), button))) return
  toast('🧹 Donations zeroed')
  refreshDiscovery()
}

/**
 * Membership is read from the person's own guilds, not from the listing. The guild found there is
 * also what `leave` needs, since a listing is only part of one.
 */
const ways = (id: string) => {
  const own = S.guilds.find((guild) => guild.id === id)
  if (!own)
    return html`<button type="button" class="main small" @click=${({ currentTarget }: Event) => join(id, currentTarget)}>Join</button>`
  const open = () => {
    closeDialog('discovery')
    openGuild(id)
  }
  return html`
    <button type="button" class="small" @click=${open}>Open</button>
    <button type="button" class="quiet small" @click=${() => leave(own)}>Leave</button>`
}

/**
 * A pinned server shows no rank. Otherwise a rank of 3 in `Games` with 50 donated reads `🏆 #3 in
 * Games · 💎50 donated`, and a missing rank shows a dash.
 */
const standing = ({ pinned, donated, rank, category }: Listed) =>
  pinned ? `📌 Pinned · 💎${donated} donated` : `🏆 #${rank ?? '–'} in ${category} · 💎${donated} donated`

const result = (listed: Listed) => {
  // The server's icon is renamed `own` because `icon` is already the imported function. It may be
  // an address, shown as an image, or text shown as it is. Without one, the name's first character
  // stands in, taken by spreading so that an emoji is not cut in half. The crown needs both rank 1
  // and some donations.
  const { id, name, icon: own, description, tags, members, online, rank, donated } = listed
  return html`
  <li class="card">
    <span class="squircle">${isAddress(own) ? html`<img src=${U(own)} alt="" loading="lazy">` : own || [...name][0]}</span>
    <div>
      <b dir="auto">${name}</b>${rank === 1 && donated ? ' 👑' : ''}
      <small><i class="level online"></i>${online} online · ${members} ${members === 1 ? 'member' : 'members'} · ${standing(listed)}</small>
      <p dir="auto">${[description, tags.join(', ')].filter(Boolean).join(' · ')}</p>
    </div>
    <div class="line">
      ${ways(id)}
      <button type="button" class="quiet small" @click=${(event: Event) => donate(listed, event)}>${label('💎 Donate')}</button>
      ${
        hub.value?.canZero
          ? html`<button type="button" class="quiet small" title="Founder/co-owners: wipe donations" @click=${(event: Event) => zero(listed, event)}>🧹 Zero</button>`
          : ''
      }
    </div>
  </li>`
}

const chosen = ({ target }: Event) =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target.value : ''

const filters = (guilds: readonly Listed[]) => {
  // Taken from all the servers rather than the results, so a search does not shrink the choice of
  // categories.
  const categories = [...new Set(guilds.map(({ category }) => category))].sort()
  if (!categories.includes(sought.category)) sought.category = ''
  return html`
    <div class="filters">
      <span class="with-icon">
        ${icon('search')}
        <input id="disc-q" type="search" autocomplete="off" aria-label="Search servers" placeholder="Search servers…"
          .defaultValue=${sought.text} @input=${(event: Event) => seek({ text: chosen(event) })}>
      </span>
      <select id="disc-cat" aria-label="Category" @change=${(event: Event) => seek({ category: chosen(event) })}>
        <option value="">All categories</option>
        ${categories.map((name) => html`<option value=${name} ?selected=${name === sought.category}>${name}</option>`)}
      </select>
      <select id="disc-sort" aria-label="Order" @change=${(event: Event) => seek({ order: chosen(event) as Order })}>
        ${Object.entries(ORDERS).map(([key, [words]]) => html`<option value=${key} ?selected=${key === sought.order}>${words}</option>`)}
      </select>
    </div>`
}

/**
 * Rows are keyed by id, so a new order moves the existing elements instead of rewriting each one
 * with another server's content.
 */
const content = ({ guilds, ascendants }: Hub) => {
  const results = found(guilds)
  return html`
    ${ascendants.length ? html`<p class="card">🌟 <b>ASCENDANTS — HALL OF FAME</b><br>${ascendants.map(({ username }) => username).join(' · ')}</p>` : ''}
    ${filters(guilds)}
    <ul id="disc-results">${
      results.length
        ? repeat(results, ({ id }) => id, result)
        : html`<li class="hint">No servers match — try another search or category.</li>`
    }</ul>`
}

/**
 * Each opening loads the list anew, while the earlier search, category and order still apply
 * because `sought` outlives the dialog.
 */
export function openDiscovery() {
  refreshDiscovery()
  return dialog(
    'discovery',
    () => html`
      <h2>${label('🧭 Discovery')}</h2>
      ${hub.show(content)}
      <footer>${closeButton('discovery', 'Close')}</footer>`,
  )
}
