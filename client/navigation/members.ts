/** Who belongs to the open guild, and who is here. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { isThere } from '../../common/gateway.ts'
import type { GuildMember, GuildView, Role } from '../../common/records/guild.ts'
import { actDur, fmtDurCli } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ageTierOf } from '../people/age-titles.ts'
import { avatar, STATUS_WORDS, statusOf } from '../people/avatar.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { isStaff } from '../places/rights.ts'
import { isCollapsed, toggleCollapsed } from './collapsed.ts'

export const memberIsBot = (userId: string) => !!S.users[userId]?.bot
export const presenceOnline = (userId: string) => !memberIsBot(userId) && isThere(S.presence[userId]?.status)
export const guildOnline = ({ members }: Pick<GuildView, 'members'>) =>
  members.filter(({ userId }) => presenceOnline(userId)).length

let filter = ''
let byActivity = false
let typing = 0

function setFilter({ target }: Event) {
  clearTimeout(typing)
  typing = window.setTimeout(() => {
    filter = target instanceof HTMLInputElement ? target.value.trim().toLowerCase() : ''
    repaint()
  }, 150)
}

function toggleSort() {
  byActivity = !byActivity
  repaint()
}

const LAST = 999

interface Row {
  member: GuildMember
  top: Role | undefined
}

const isQuestRole = (id: string) => id.startsWith('qr_')

/** The member's highest role: the first from above. */
function topRole({ roles }: GuildView, member: GuildMember) {
  const own = roles.filter(({ id }) => member.roles.includes(id))
  return own.reduce<Role | undefined>(
    (top, role) => ((role.position ?? 99) < (top?.position ?? LAST) ? role : top),
    undefined,
  )
}

function standing({ ownerId }: GuildView, { member, top }: Row) {
  if (member.userId === ownerId) return -2
  return isStaff(member.userId) ? -1 : (top?.position ?? LAST)
}

const BOTS = '🤖 BOTS'
const OFFLINE = '💤 OFFLINE'

function groupOf({ ownerId }: GuildView, { member, top }: Row) {
  if (memberIsBot(member.userId)) return BOTS
  if (!presenceOnline(member.userId)) return OFFLINE
  if (byActivity) return '⚡ MOST ACTIVE'
  return member.userId === ownerId ? '👑 HOST' : (top?.name ?? 'everyone')
}

const lastActive = (id: string) => Number(S.users[id]?.lastActiveAt) || 0

/** Role groups from the highest down, then bots, then those who are not here. */
function groups(guild: GuildView) {
  const rows = guild.members
    .filter(({ userId }) => !filter || nameOf(userId, guild.id).toLowerCase().includes(filter))
    .map((member): Row => ({ member, top: topRole(guild, member) }))
  const order = new Map(rows.map((row) => [row, byActivity ? -lastActive(row.member.userId) : standing(guild, row)]))
  rows.sort((a, b) => (order.get(a) ?? 0) - (order.get(b) ?? 0))
  const found = new Map<string, Row[]>()
  for (const row of rows) {
    const name = groupOf(guild, row)
    found.set(name, [...(found.get(name) ?? []), row])
  }
  const last = [BOTS, OFFLINE]
  return [...found].sort(([a], [b]) => last.indexOf(a) - last.indexOf(b))
}

function secondLine(guild: GuildView, { userId, roles }: GuildMember) {
  const { statusEmoji, activity, customStatus } = S.presence[userId] ?? {}
  const doing = typeof activity === 'string' ? activity : activity?.name
  const names = guild.roles.filter(({ id }) => roles.includes(id) && !isQuestRole(id)).map(({ name }) => name)
  const words = customStatus || doing || names.join(', ')
  const emoji = statusEmoji || S.users[userId]?.statusEmoji
  const age = ageTierOf(S.users[userId] ?? {})
  const since = byActivity && lastActive(userId) ? `${fmtDurCli(Date.now() - lastActive(userId))} ago · ` : ''
  return words || emoji || age
    ? html`<small title=${age ? `${age.glyph} ${age.name} (month ${age.month})` : nothing}>${since}${emoji} ${words || (age ? `${age.glyph} ${age.name}` : '')}</small>`
    : nothing
}

const memberRow = (guild: GuildView) => {
  const row = ({ member }: Row) => {
    const { userId } = member
    const name = nameOf(userId, guild.id)
    return html`
      <button type="button" class="row member" data-prof=${userId} aria-label="Open profile: ${name}">
        ${avatar(userId, guild.id, !memberIsBot(userId))}
        <span>
          <b>${name}${userId === guild.ownerId ? icon('crown') : nothing}${memberIsBot(userId) ? html`<span class="tag">✓ APP</span>` : nothing}</b>
          ${secondLine(guild, member)}
        </span>
      </button>`
  }
  return row
}

const foldable = (key: string, title: unknown, count: number, rows: () => unknown, atFirst: boolean, color = '') => {
  const folded = !filter && isCollapsed(key, atFirst)
  return html`
    <section>
      <h3>
        <button type="button" class="fold" aria-expanded=${!folded} @click=${() => toggleCollapsed(key, atFirst)}>
          ${color ? html`<i class="gem" style="--own: ${color}"></i>` : nothing}${title}<span>${count}</span>
        </button>
      </h3>
      ${folded ? nothing : rows()}
    </section>`
}

/** Names in capitals are shown as a sentence by their style; their emoji is drawn. */
const groupTitle = (name: string) =>
  html`<span class=${/^\p{Extended_Pictographic}/u.test(name) ? 'given' : ''}>${name.replace(/^\p{Extended_Pictographic}\u{fe0f}?\s*/u, '')}</span>`

export const memberList = () => {
  const guild = S.activeGuild
  if (!guild) return nothing
  const row = memberRow(guild)
  const group = ([name, rows]: [string, Row[]]) =>
    foldable(
      `${guild.id}:${name}`,
      groupTitle(name),
      rows.length,
      () => repeat(rows, ({ member }) => member.userId, row),
      name === OFFLINE,
      name === OFFLINE || name === BOTS ? '' : rows[0]?.top?.color,
    )
  ensureUsers(guild.members.map(({ userId }) => userId)).then((asked) => asked && repaint())
  return html`
    <h2>Members <span>${guildOnline(guild)} online</span></h2>
    <label class="with-icon">
      ${icon('search')}<span class="spoken">Filter members…</span>
      <input type="search" placeholder="Filter members…" .defaultValue=${filter} @input=${setFilter}>
    </label>
    <button type="button" class="quiet small sort" @click=${toggleSort}>
      ${icon(byActivity ? 'bolt' : 'crown')}${byActivity ? 'Most active first (tap: by role)' : 'By role (tap: most active)'}
    </button>
    ${groups(guild).map(group)}`
}

const MOST = 120
const ORDER = ['online', 'idle', 'dnd']

const rosterRow = (id: string) => {
  const entry = S.presence[id]
  const activity = typeof entry?.activity === 'string' ? entry.activity : entry?.activity?.name
  const words = activity || entry?.customStatus || STATUS_WORDS[statusOf(id)]
  const emoji = entry?.statusEmoji || S.users[id]?.statusEmoji
  const name = S.users[id]?.username ?? nameOf(id)
  return html`
    <li>
      <button type="button" class="row member" data-prof=${id} aria-label="Open profile: ${name}">
        ${avatar(id, undefined, true)}<span><b>${name}</b><small>${emoji} ${words}${entry ? actDur(entry) : ''}</small></span>
      </button>
    </li>`
}

/** Everyone the page knows, or the open guild's members, by how they are here. */
export const roster = () => {
  const guild = S.activeGuild
  const rank = (id: string) => {
    const at = ORDER.indexOf(S.presence[id]?.status ?? '')
    return at < 0 ? ORDER.length : at
  }
  const ids = guild?.members.map(({ userId }) => userId) ?? Object.keys(S.users)
  const people = [...ids].sort((a, b) => rank(a) - rank(b)).slice(0, MOST)
  const bots = people.filter(memberIsBot)
  const online = people.filter((id) => !memberIsBot(id) && statusOf(id) !== 'offline')
  const offline = people.filter((id) => !memberIsBot(id) && statusOf(id) === 'offline')
  const section = (key: string, title: string, own: readonly string[]) =>
    foldable(
      `${guild?.id ?? 'dm'}:pres:${key}`,
      groupTitle(title),
      own.length,
      () => html`<ul>${repeat(own, (id) => id, rosterRow)}</ul>`,
      key === 'offline' || !!guild,
    )
  return html`
    ${section('online', guild ? '⚡ ACTIVE NOW' : '⚡ ONLINE', online)}
    ${guild && bots.length ? section('bots', BOTS, bots) : nothing}
    ${offline.length ? section('offline', OFFLINE, offline) : nothing}`
}
