/** What of a person's menu belongs to moderation, by who stands above whom in the open guild. */
import { html } from 'lit-html'
import type { GuildMember, GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, confirmModal, inputModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { guildMember, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { sitsIn } from '../places/calls.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan, isVoice } from '../places/rights.ts'
import { reportUser } from '../profiles/contact.ts'

/**
 * These entries depend on rank, of which only the order of the numbers matters. moderation
 * collects what applies to a person, and powers compares the ranks of the two people to choose the
 * moderating entries. The actions behind them follow one path: ask, send the request through
 * attempt, and report success only if it gave something back. A cancelled question ends the action
 * before anything is sent.
 */
const FOUNDER = 4
const COOWNER = 3
const HOST = 2
const MODERATOR = 1

/**
 * For oneself the flags are looked up in S.user as well as in S.users. MODERATOR is never
 * returned, since that rank comes from ownRank alone; another moderator therefore counts as 0
 * here, like an ordinary member.
 */
function rankOf({ ownerId }: GuildView, userId: string) {
  const isMe = userId === S.user?.id
  if (S.users[userId]?.founder || (isMe && S.user?.founder)) return FOUNDER
  if (S.users[userId]?.coowner || (isMe && S.user?.coowner)) return COOWNER
  return ownerId === userId ? HOST : 0
}

/**
 * The higher of the two counts: a host who may also manage messages stays at 2, while a plain
 * member with that permission rises from 0 to 1.
 */
const ownRank = (guild: GuildView) =>
  Math.max(rankOf(guild, S.user?.id ?? ''), guildCan(guild, 'MANAGE_MESSAGES') ? MODERATOR : 0)

const REMOVALS = {
  kick: { title: 'Kick?', yes: 'Kick', after: 'They can rejoin with an invite', done: '👢 Kicked' },
  ban: { title: 'Ban?', yes: 'Ban', after: 'Invite links stop working for them', done: '🔨 Banned' },
}

/**
 * Returns the function to run, so building the menu asks and sends nothing. The keys of REMOVALS
 * are sent as the action's name and can't be renamed on this side alone.
 */
const removal = (guild: GuildView, userId: string, action: keyof typeof REMOVALS) => async () => {
  const { title, yes, after, done } = REMOVALS[action]
  const words = html`${yes} <b>${nameOf(userId, guild.id)}</b> from <b>${guild.name}</b>? (${after})`
  if (!(await confirmModal(title, words, yes))) return
  const act = { action, userId, reason: 'via member menu' }
  if (!(await attempt(() => api('POST', path`/api/guilds/${guild.id}/moderate`, act)))) return
  toast(done)
  // By now the removal has gone through, so a failed refresh is ignored and not shown as a failure
  // of the action.
  await refreshGuilds().catch(() => {})
}

async function mute(guild: GuildView, userId: string) {
  const typed = await inputModal('Timed mute', 'Minutes muted (0 = lift, max 10080):', '10')
  // null means the question was cancelled, which differs from a typed 0, the request to lift a
  // mute.
  if (typed === null) return
  const minutes = Number(typed)
  const words = html`Mute <b>${nameOf(userId, guild.id)}</b> for ${typed}m? (They cannot post or voice here)`
  // Only a real mute is confirmed. Typing 10 asks again and then reports "Muted 10m"; typing 0 is
  // sent at once and reports "Unmuted".
  if (minutes > 0 && !(await confirmModal('Mute member?', words, 'Mute'))) return
  const where = path`/api/guilds/${guild.id}/members/${userId}/mute`
  if (await attempt(() => api('POST', where, { minutes }))) toast(minutes > 0 ? `🔇 Muted ${typed}m` : '🔊 Unmuted')
}

async function rename(guild: GuildView, userId: string) {
  const { nick = '' } = guildMember(guild.id, userId) ?? {}
  const typed = await inputModal('Nickname', `Server nick for ${nameOf(userId, guild.id)} (blank clears):`, nick)
  if (typed === null) return
  const where = path`/api/guilds/${guild.id}/members/${userId}/nick`
  // A blank entry is sent as empty text, which is how a nickname is cleared.
  if (!(await attempt(() => api('POST', where, { nick: typed.trim() })))) return
  await refreshGuilds().catch(() => {})
  toast('Nickname set')
}

/**
 * Empty unless the person sits in one of this guild's channels. With voice rooms A, B and C and
 * the person in B, the result is A and C.
 */
const voiceRooms = ({ channels }: GuildView, userId: string) =>
  channels.some(({ id }) => sitsIn(id, userId))
    ? channels.filter((channel) => isVoice(channel) && !sitsIn(channel.id, userId))
    : []

async function moveVoice(guild: GuildView, userId: string) {
  // Worked out again when the entry is chosen, because the person may have changed rooms since the
  // menu was drawn.
  const rooms = voiceRooms(guild, userId).map(({ id, name }) => ({ label: name, value: id }))
  const channelId = await choiceModal('Move voice to…', rooms)
  if (channelId && (await attempt(() => api('POST', '/api/voice/move', { userId, channelId })))) toast('🔀 Moved')
}

interface Permissions {
  name: string
  type: string
  view: boolean
  send: boolean
  /**
   * null leaves the voice mark out altogether, whereas false shows a cross.
   */
  voice: boolean | null
  why: string[]
}

const TYPES: Readonly<Record<string, string>> = { voice: '🔊', stage: '🎤' }
const mark = (may: boolean) => (may ? '✅' : '❌')

async function audit(guild: GuildView, userId: string) {
  // Anyone may look at their own permissions. Looking at another's takes MANAGE_MESSAGES; without
  // it a notice appears and no request is sent.
  if (userId !== S.user?.id && !guildCan(guild, 'MANAGE_MESSAGES'))
    return toast('⚠️ Mods only (or your own permissions)')
  const answer = await attempt(() =>
    api<{ perms: Record<string, Permissions> }>('GET', path`/api/guilds/${guild.id}/permaudit/${userId}`),
  )
  if (!answer) return
  const row = ({ name, type, view, send, voice, why }: Permissions) => html`
    <li><small>${TYPES[type] ?? '#'} <b>${name}</b> — 👁️${mark(view)} 💬${mark(send)}${voice === null ? '' : ` 🎙️${mark(voice)}`}<br><i>${why.join('; ')}</i></small></li>`
  const rows = Object.values(answer.perms).map(row)
  const list = rows.length ? html`<ul>${rows}</ul>` : 'No channels.'
  // The dialog only displays the list here, so its answer is not used.
  await confirmModal(`🔍 ${nameOf(userId, guild.id)} — why they can/can't`, list, 'Close')
}

/** What those below may be done to, and by whom. Around it stands what anyone may ask. */
function powers(guild: GuildView, { userId }: GuildMember): [first: CtxMenuItem[], last: CtxMenuItem[]] {
  const [own, theirs] = [ownRank(guild), rankOf(guild, userId)]
  // Equals can't act on each other. A host (2) looking at a co-owner (3) reads "Untouchable here";
  // a plain member (0) looking at another reads "No mod powers here".
  if (own < MODERATOR || own <= theirs)
    return [[{ icon: '👑', label: theirs >= HOST ? 'Untouchable here' : 'No mod powers here', disabled: true }], []]
  const name = nameOf(userId, guild.id)
  const move: CtxMenuItem = { icon: '🔊', label: 'Move voice…', fn: () => moveVoice(guild, userId) }
  const ban: CtxMenuItem = { icon: '🔨', label: `Ban ${name}…`, danger: true, fn: removal(guild, userId, 'ban') }
  // Two lists are returned because moderation puts the Permissions entry between them. Banning
  // takes at least HOST, so a moderator is offered Kick but not Ban.
  return [
    [
      { icon: '🛡️', label: 'Moderate…', fn: () => openScreen('moderate', guild.id, userId) },
      ...(voiceRooms(guild, userId).length ? [move] : []),
      { icon: icon('logOut'), label: `Kick ${name}…`, danger: true, fn: removal(guild, userId, 'kick') },
      ...(own >= HOST ? [ban] : []),
      { icon: '✏️', label: 'Set nickname…', fn: () => rename(guild, userId) },
    ],
    [{ icon: '🔇', label: 'Mute…', fn: () => mute(guild, userId) }],
  ]
}

/** The entries about a person: in the open guild if they are in it, and everywhere the way to report them. */
export function moderation(userId: string): CtxMenuItem[] {
  const guild = S.activeGuild
  const member = guildMember(S.guildId, userId)
  const isMe = userId === S.user?.id
  const permissions: CtxMenuItem[] =
    guild && member ? [{ icon: '🔍', label: 'Permissions…', fn: () => audit(guild, userId) }] : []
  // For oneself the menu stops here, with neither moderating entries nor a report.
  if (isMe) return permissions
  const reporting: CtxMenuItem[] = S.users[userId]?.bot
    ? []
    : [{ icon: '🚩', label: 'Report…', fn: () => reportUser(userId) }]
  // Without an open guild, or for someone who isn't in it, there are no ranks to compare, and only
  // reporting can remain.
  const [first, last] = guild && member ? powers(guild, member) : [[], []]
  return [...first, ...permissions, ...last, ...reporting]
}
