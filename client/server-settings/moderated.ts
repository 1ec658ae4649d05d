/** What moderators and staff did, at once on the pages of those whom it touches. */
import { html } from 'lit-html'
import { dropMessages, openId } from '../messages/held.ts'
import { loadMessages } from '../messages/loading.ts'
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { guildMember, S } from '../page/state.ts'
import { leaveWhatIsGone } from '../places/open.ts'
import { guildCan } from '../places/rights.ts'

/** The longest that a timer can wait. */
const LONGEST = 2 ** 31 - 1

let end = 0

/** How long the person is still muted where they are, in milliseconds. */
const mutedFor = () =>
  guildCan(S.activeGuild, 'MANAGE_MESSAGES')
    ? 0
    : (guildMember(S.guildId, S.user?.id ?? '')?.mutedUntil ?? 0) - Date.now()

/** Someone muted reads nothing more, and everything again once it is over. */
function look() {
  const left = mutedFor()
  const isMuted = left > 0
  if (S.channelId && isMuted === S.messages.length > 0) loadMessages(openId(), { keep: true })
  waitForEnd()
}

function waitForEnd() {
  clearTimeout(end)
  const left = mutedFor()
  // The world's clock may be a little behind.
  if (left > 0) end = window.setTimeout(look, Math.min(left + 1_000, LONGEST))
}

const TOLD = {
  kick: ['👢', 'You were kicked from'],
  ban: ['🔨', 'You were banned from'],
  warn: ['⚠️', 'You were warned by the host of'],
}

/** Nothing is left of an account that is gone: no name, no conversation, none of its messages. */
function forget(userId: string) {
  const { [userId]: _user, ...users } = S.users
  const { [userId]: _presence, ...presence } = S.presence
  Object.assign(S, { users, presence })
  S.friends = S.friends.filter((own) => own.userId !== userId && own.friendId !== userId)
  S.dms = S.dms
    .filter(({ memberIds }) => memberIds.length !== 2 || !memberIds.includes(userId))
    .map((dm) => ({ ...dm, memberIds: dm.memberIds.filter((id) => id !== userId) }))
  dropMessages(...S.messages.filter(({ authorId }) => authorId === userId).map(({ id }) => id))
  leaveWhatIsGone()
}

export function followModeration() {
  hear('moderation', ({ guildId, action, userId }) => {
    const guild = S.guilds.find(({ id }) => id === guildId)
    if (userId !== S.user?.id || action === 'timeout' || !guild) return
    const [emoji, words] = TOLD[action]
    toast(html`${emoji} ${words} <b>${guild.name}</b>`)
  })
  hear('member_update', ({ guildId, member }) => {
    if (member.userId === S.user?.id && guildId === S.guildId) look()
  })
  hear('presence', ({ userId, status }) => {
    if (status === 'deleted') forget(userId)
  })
  when('placeOpened', waitForEnd)
}
