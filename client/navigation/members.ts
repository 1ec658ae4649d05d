/** Who belongs to the open guild: by role and presence, or by who was active last. */
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { repeat } from 'lit-html/directives/repeat.js'
import type { GuildMember, GuildView, Role } from '../../common/records/guild.ts'
import { ago } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ageTierOf } from '../people/age-titles.ts'
import { avatar } from '../people/avatar.ts'
import { guildOnline, memberIsBot, presenceOnline } from '../people/here.ts'
import { aliases, nameOf } from '../people/users.ts'
import { badgeRow, plate } from '../people/wearing.ts'
import { participants } from '../places/calls.ts'
import { isStaff, isVoice } from '../places/rights.ts'
import { folds } from './collapsed.ts'
import { foldable, given } from './foldable.ts'

/**
 * Members of the open guild become foldable groups of rows. The function groups filters, sorts and
 * buckets them, list wraps each bucket in a foldable, and memberRow draws one person. Filter and
 * sort order live in the module, so they outlast a repaint, which setFilter and toggleSort ask for
 * after changing them. One guard surrounds the whole list and another each row; whatever new data
 * a row comes to show must be among the values both compare, or it will go stale.
 */
let filter = ''
let byActivity = false
let typing = 0

/** The next account looks for people of its own. */
export function forgetFilter() {
  filter = ''
}

/**
 * Each keystroke restarts a wait of 150 ms, so a long list is filtered once per pause in typing,
 * not once per letter.
 */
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

/**
 * Puts members without a role, or whose role has no position, behind those with ordinary
 * positions.
 */
const LAST = 999

interface Row {
  member: GuildMember
  /** The member's highest role: the first from above. */
  top: Role | undefined
}

const isQuestRole = (id: string) => id.startsWith('qr_')

/**
 * Smaller numbers come first. The owner gets -2, staff -1, someone whose top role has position 3
 * gets 3, and someone without roles 999.
 */
function standing({ ownerId }: GuildView, { member, top }: Row) {
  if (member.userId === ownerId) return -2
  return isStaff(member.userId) ? -1 : (top?.position ?? LAST)
}

const BOTS = '🤖 BOTS'
const OFFLINE = '💤 OFFLINE'
const HOST = '👑 HOST'
const ACTIVE = '⚡ MOST ACTIVE'

/**
 * The order of the checks decides. A bot stays among the bots even when offline, and an owner who
 * is offline goes to the offline group, not under HOST. Sorting by activity puts everyone else
 * into one group. Otherwise the role's name is the key, so two roles of the same name share a
 * group.
 */
function groupOf({ ownerId }: GuildView, { member, top }: Row) {
  if (memberIsBot(member.userId)) return BOTS
  if (!presenceOnline(member.userId)) return OFFLINE
  if (byActivity) return ACTIVE
  return member.userId === ownerId ? HOST : (top?.name ?? 'everyone')
}

/**
 * A missing or unreadable time becomes 0, so such members come last when sorting by activity.
 */
const lastActive = (id: string) => Number(S.users[id]?.lastActiveAt) || 0

/** Role groups from the highest down, then bots, then those who are not here. */
function groups(guild: GuildView) {
  // toSorted makes a copy, leaving the shared guild's own array as it was. Low positions stand
  // highest, and a role without one counts as 99.
  const roles = guild.roles.toSorted((a, b) => (a.position ?? 99) - (b.position ?? 99))
  const rows = guild.members
    .filter(({ userId }) => !filter || nameOf(userId, guild.id).toLowerCase().includes(filter))
    .map((member) => {
      // Because roles is already sorted, the first match is the member's highest role.
      const top = member.roles.length ? roles.find(({ id }) => member.roles.includes(id)) : undefined
      // Times are negated so that one ascending sort serves both orders: 2000 and 1000 become
      // -2000 and -1000, and the more recent comes first.
      const order = byActivity ? -lastActive(member.userId) : standing(guild, { member, top })
      return { member, top, order }
    })
    .sort((a, b) => a.order - b.order)
  // A Map keeps the order of insertion, so groups appear in the order in which their first members
  // were sorted.
  const found = new Map<string, Row[]>()
  for (const row of rows) {
    const name = groupOf(guild, row)
    const group = found.get(name)
    if (group) group.push(row)
    else found.set(name, [row])
  }
  const last = [BOTS, OFFLINE]
  // indexOf gives -1 for every role group, 0 for bots and 1 for offline. The sort is stable, so
  // role groups compare as equal and keep their order while the two others move to the end.
  return [...found].sort(([a], [b]) => last.indexOf(a) - last.indexOf(b))
}

/** Who sits in which voice channel, by its name. */
const rooms = ({ channels }: GuildView) =>
  new Map(
    channels
      .filter(isVoice)
      .flatMap(({ id, name }) => participants(id).map(({ userId }): [string, string] => [userId, name])),
  )

function secondLine(guild: GuildView, { userId, roles }: GuildMember, room: string | undefined) {
  const { statusEmoji, activity, customStatus } = S.presence[userId] ?? {}
  const doing = typeof activity === 'string' ? activity : activity?.name
  const hidden = (id: string) => !!S.users[userId]?.hideRanks && isQuestRole(id)
  const names = guild.roles.filter(({ id }) => roles.includes(id) && !hidden(id)).map(({ name }) => name)
  // The first that exists wins: custom status, activity, voice room, then role names. Quest roles
  // are left out of the names for people who hide their ranks.
  const words = customStatus || doing || (room ? `In ${room}` : names.join(', '))
  const emoji = statusEmoji || S.users[userId]?.statusEmoji
  const age = ageTierOf(S.users[userId] ?? {})
  const since = byActivity && lastActive(userId) ? `${ago(lastActive(userId))} · ` : ''
  return words || emoji || age
    ? html`<small>${since}${emoji} ${words || (age ? `${age.glyph} ${age.name}` : '')}</small>`
    : nothing
}

function hint(userId: string) {
  const age = ageTierOf(S.users[userId] ?? {})
  return `Click for profile • Right-click for options${age ? ` • ${age.glyph} ${age.name} (month ${age.month})` : ''}`
}

const tags = (userId: string) => html`
  ${S.users[userId]?.coowner ? html`<span class="tag" title="Co-Owner">CO-OWNER</span>` : nothing}
  ${memberIsBot(userId) ? html`<span class="tag">✓ APP</span>` : nothing}`

const memberRow = (guild: GuildView, { member }: Row, room: string | undefined) => {
  const { userId } = member
  const name = nameOf(userId, guild.id)
  const isBot = memberIsBot(userId)
  return html`
    <button type="button" class="row member ${isBot || presenceOnline(userId) ? '' : 'away'}" data-prof=${userId} title=${hint(userId)} aria-label="Open profile: ${name}">
      ${avatar(userId, guild.id, !isBot)}
      <span>
        <b dir="auto">${plate(userId, name)}${badgeRow(userId, 2)}${userId === guild.ownerId ? icon('crown') : nothing}${tags(userId)}</b>
        ${secondLine(guild, member, room)}
      </span>
    </button>`
}

/** What all rows have in common. Private names are changed in place, and times go by. */
const common = ({ id, roles, ownerId }: GuildView) => [
  id,
  roles,
  ownerId,
  Object.entries(aliases).join(),
  byActivity && Math.floor(Date.now() / 60_000),
]

const list = (guild: GuildView) => {
  const shared = common(guild)
  // Worked out once for the whole list, so finding a member's room is a lookup and not a search
  // through all channels.
  const roomOf = rooms(guild)
  // There may be thousands: each is drawn anew only when something of theirs changed.
  const row = (own: Row) => {
    const { userId } = own.member
    const room = roomOf.get(userId)
    // guard compares these values by identity. A member, user or presence must be replaced by a
    // new object to be redrawn; changing a field inside the old one leaves the row as it was.
    return guard([...shared, own.member, S.users[userId], S.presence[userId], room], () => memberRow(guild, own, room))
  }
  // The guild's id is part of the key, so equally named groups of two guilds fold independently.
  const group = ([title, rows]: [string, Row[]]) =>
    foldable({
      key: `${guild.id}:${title}`,
      title: [BOTS, OFFLINE, HOST, ACTIVE].includes(title) ? given(title) : html`<span>${title}</span>`,
      count: rows.length,
      rows: () => repeat(rows, ({ member }) => member.userId, row),
      color: title === OFFLINE || title === BOTS ? '' : rows[0]?.top?.color,
      foldedAtFirst: title === OFFLINE,
      held: !!filter,
    })
  const found = groups(guild)
  return found.length ? found.map(group) : html`<p class="hint">Nobody here goes by that name.</p>`
}

/**
 * The search field stays outside the guard and gets defaultValue, so a repaint does not overwrite
 * what is being typed. The rooms are joined into text because a freshly built Map would never
 * equal the last one and the guard would redraw every time.
 */
export const memberList = (guild: GuildView) => html`
  <h2>Members <span>${guildOnline(guild)} online</span></h2>
  <label class="with-icon">
    ${icon('search')}<span class="spoken">Filter members…</span>
    <input type="search" placeholder="Filter members…" .defaultValue=${filter} @input=${setFilter}>
  </label>
  <button type="button" class="quiet small sort" @click=${toggleSort}>
    ${icon(byActivity ? 'bolt' : 'crown')}${byActivity ? 'Most active first (tap: by role)' : 'By role (tap: most active)'}
  </button>
  ${guard([...common(guild), guild.members, S.users, S.presence, S.user, filter, folds(), [...rooms(guild)].join()], () => list(guild))}`
