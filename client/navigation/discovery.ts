/** Discovery: the servers that anyone may find and join. */
import './discovery.css'
import { html } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { GuildView } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { isAddress } from '../people/worn.ts'
import { enterGuild, openGuild } from '../places/open.ts'
import { leaveGuild } from './guild-menu.ts'

interface Listed extends Pick<GuildView, 'id' | 'name' | 'icon' | 'description' | 'tags'> {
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
}

const hub = fetched(() => api<Hub>('GET', '/api/discovery'))
export const refreshDiscovery = hub.load

const ORDERS = {
  members: ['Most members', (a: Listed, b: Listed) => b.members - a.members],
  online: ['Most online', (a: Listed, b: Listed) => b.online - a.online],
  az: ['A–Z', (a: Listed, b: Listed) => a.name.localeCompare(b.name)],
} as const
type Order = keyof typeof ORDERS

/** What the person looks for: it stays while the page does. */
const sought = { text: '', category: '', order: 'members' as Order }

function seek(change: Partial<typeof sought>) {
  Object.assign(sought, change)
  repaint()
}

function found(guilds: readonly Listed[]) {
  const words = sought.text.trim().toLowerCase()
  return guilds
    .filter(({ category }) => !sought.category || category === sought.category)
    .filter(({ name, description, tags }) => [name, description, ...tags].join(' ').toLowerCase().includes(words))
    .toSorted(ORDERS[sought.order][1])
}

async function join(id: string, button: EventTarget | null) {
  const answer = await attempt(() => api<{ guild: GuildView }>('POST', path`/api/guilds/${id}/join-public`), button)
  if (!answer) return
  closeDialog('discovery')
  await enterGuild(answer.guild)
  toast(html`🎉 Joined <b>${answer.guild.name}</b>`)
}

async function leave(guild: GuildView) {
  await leaveGuild(guild)
  await refreshDiscovery()
}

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

const result = ({ id, name, icon: own, description, tags, members, online, category, rank, pinned }: Listed) => html`
  <li class="card">
    <span class="squircle">${isAddress(own) ? html`<img src=${U(own)} alt="" loading="lazy">` : own || [...name][0]}</span>
    <div>
      <b dir="auto">${name}</b>
      <small><i class="level online"></i>${online} online · ${members} ${members === 1 ? 'member' : 'members'} · ${pinned ? '📌 Pinned' : `🏆 #${rank ?? '–'} in ${category}`}</small>
      <p dir="auto">${[description, tags.join(', ')].filter(Boolean).join(' · ')}</p>
    </div>
    <div class="line">${ways(id)}</div>
  </li>`

const chosen = ({ target }: Event) =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target.value : ''

const filters = (guilds: readonly Listed[]) => {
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
