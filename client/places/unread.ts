/** What arrived elsewhere: counts by place, and the messages that wait for this person. */
import type { GuildView } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import { announce } from '../page/announce.ts'
import { S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { effNotif, isMuted, snoozedUntil } from './attention.ts'
import { channelOf, placeIds } from './find.ts'
import { canViewChannel, isVoice } from './rights.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** Something arrived elsewhere, or was read. */
    newsCounted: Record<string, never>
  }
}

const MOST = 99
const MOST_MENTIONS = 50

/** Numbers on badges: more than 99 is many. */
export const shownCount = (count: number) => (count > MOST ? '99+' : String(count))

const countOf = (id: string) => S.unreadCh[id] ?? 0
/** What waits in a place, for its pill: a muted one has none. */
export const unreadOf = (id: string) => (countOf(id) && !isMuted(id) ? countOf(id) : 0)
export const isMentioned = (id: string) => S.mentions.some(({ channelId }) => channelId === id) && !isMuted(id)

export const guildUnread = (guild: GuildView) =>
  guild.channels
    .filter((channel) => unreadOf(channel.id) && canViewChannel(guild, channel))
    .reduce((sum, { id }) => sum + unreadOf(id), 0)
export const guildMentions = ({ channels }: GuildView) =>
  S.mentions.filter(({ channelId }) => channels.some(({ id }) => id === channelId) && !isMuted(channelId)).length

/** Whether a message speaks to the signed-in person by name or id, or to everyone. */
export const mentionText = ({ content }: Pick<Message, 'content'>) =>
  [`@${S.user?.username}`, `<@${S.user?.id}>`, '@everyone'].some((call) => content.includes(call))

/** A message came in for a place that is not open. */
export function countMessage(message: Message) {
  const { channelId, id, authorId, content, createdAt: at } = message
  if (authorId === S.user?.id || S.blocks.includes(authorId)) return
  if (isMuted(channelId) || effNotif(channelId) === 'nothing') return
  // A voice channel is never opened to be read, so what is written there can't wait for that.
  const channel = channelOf(channelId)
  if (channel && isVoice(channel)) return
  S.unreadCh = { ...S.unreadCh, [channelId]: Math.min(MOST, countOf(channelId) + 1) }
  const isDm = S.dms.some((dm) => dm.id === channelId)
  const speaks = isDm || mentionText(message) || effNotif(channelId) === 'all'
  if (speaks && !snoozedUntil(authorId)) {
    const mention = { channelId, id, author: nameOf(authorId), content: content.slice(0, 160), at }
    S.mentions = [mention, ...S.mentions].slice(0, MOST_MENTIONS)
  }
  announce('newsCounted', {})
}

/** Leaves a place for later. */
export function markUnread(channelId: string) {
  S.unreadCh = { ...S.unreadCh, [channelId]: countOf(channelId) + 1 }
  announce('newsCounted', {})
}

export function markRead(channelId: string) {
  const { [channelId]: _read, ...rest } = S.unreadCh
  S.unreadCh = rest
  S.mentions = S.mentions.filter((mention) => mention.channelId !== channelId)
  announce('newsCounted', {})
}

/** What waited in places that are gone can't be read any more. */
export function forgetUnreachable() {
  const known = placeIds()
  S.unreadCh = Object.fromEntries(Object.entries(S.unreadCh).filter(([id]) => known.has(id)))
  S.mentions = S.mentions.filter(({ channelId }) => known.has(channelId))
  announce('newsCounted', {})
}

/** What waits altogether: the title of the tab counts it. */
export const totalUnread = () => Object.values(S.unreadCh).reduce((sum, count) => sum + count, S.mentions.length)
