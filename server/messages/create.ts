/** The one maker of messages: asks the filters, builds the record within its author's caps, and sets off what follows. */
import { attachMaxOf, msgLenOf, pollOptsOf } from '../../common/capacities.ts'
import { limitsOf } from '../../common/levels.ts'
import type { Guild } from '../../common/records/guild.ts'
import type { Attachment, Message, Poll } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { now, uid } from '../core/ids.ts'
import { guildChan, messageById, messagesIn, userById } from '../core/look-ups.ts'
import { keepNewest } from '../core/messages.ts'
import { fields, flag, link, raw, text, whole } from '../core/read.ts'
import { add } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { guildCan } from '../guilds/permissions.ts'
import { validFx } from '../people/perks.ts'
import { earnDiamonds } from '../wallet/earning.ts'
import { LONGEST, mentionsToEmbeds, unfurl } from './embeds.ts'
import { quarOf, stoppedBy } from './filters.ts'
import { tell } from './tell.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** A message was stored, whoever wrote it. */
    messageCreated: { message: Message; guild: Guild | undefined }
  }
}

/** The built-in helper, as which the world itself speaks. */
export const HELPER = 'd_uvirado'

/** How many messages a world holds, over all its places. */
const MOST = 5_000
const DAY = 24 * 60 * 60 * 1_000

/** What a message is made from. It may come from anywhere: everything is read and cut. */
export interface MessageBody {
  content?: unknown
  attachments?: unknown
  replyTo?: unknown
  threadParent?: unknown
  poll?: unknown
  tts?: unknown
  fx?: unknown
  sensitive?: unknown
  /** Withholds the diamonds for chatting. */
  webhook?: unknown
}

function attachmentsOf(value: unknown, most: number): Attachment[] {
  if (!Array.isArray(value)) return []
  return value.slice(0, most).flatMap((entry) => {
    const given = fields(entry)
    const url = link(given.url)
    if (!url) return []
    const flags = (['voice', 'videoNote', 'needsProxy'] as const).filter((own) => flag(given[own]))
    return {
      url,
      name: text(given.name, 200) || 'file',
      size: whole(given.size, 0, Number.MAX_SAFE_INTEGER, 0),
      mime: text(given.mime, 100),
      ...Object.fromEntries(flags.map((own) => [own, true])),
    }
  })
}

function pollOf(value: unknown, author: User): Poll | null {
  const given = fields(value)
  if (!Array.isArray(given.options)) return null
  const hours = Number(typeof given.closesInHour === 'object' ? 0 : given.closesInHour)
  const closes = hours > 0 && author.entitlements.includes('poll_t2')
  return {
    question: text(given.question, 200),
    options: given.options
      .slice(0, 100)
      .map((option) => text(option, 80))
      .filter(Boolean)
      .slice(0, pollOptsOf(author)),
    votes: {},
    anonymous: flag(given.anonymous),
    ranked: flag(given.ranked) && author.entitlements.includes('poll_plus'),
    anonVotes: {},
    anonVoters: [],
    closesAt: closes ? Date.now() + Math.min(30 * DAY, hours * 3_600_000) : 0,
  }
}

/** Puts a message among the world's, from which the oldest go when there are too many. */
export function storeMessage(world: World, message: Message) {
  add(world.store.messages, message)
  keepNewest(world, MOST)
  return message
}

/** A bare message, for those who write without being asked by the filters. */
export const blankMessage = (authorId: string, channelId: string, content: string): Message => ({
  id: uid('m'),
  channelId,
  authorId,
  content,
  createdAt: now(),
  editedAt: null,
  replyTo: null,
  threadParent: null,
  attachments: [],
  embeds: [],
  reactions: [],
  pinned: false,
  poll: null,
})

/** Points out the thread under a message that many replied to, once. */
function pointOutThread(world: World, message: Message, threshold: number) {
  const root = message.replyTo && !message.threadParent ? messageById(world, message.replyTo) : undefined
  if (threshold < 2 || !root || root.channelId !== message.channelId || root.threadAuto) return
  const replies = messagesIn(world, message.channelId).filter(({ replyTo }) => replyTo === root.id).length
  if (replies < threshold) return
  root.threadAuto = { at: now(), replies }
  const words = `🧵 **Auto-thread opened** — ${replies} replies and counting. Open the **🧵 ${replies} replies** pill on the first message to read them together.`
  const note = storeMessage(world, { ...blankMessage(HELPER, root.channelId, words), replyTo: root.id })
  tell(world, 'message_create', note)
}

/** What a message earns its author: more in livelier guilds. */
function gainIn(guild: Guild | undefined) {
  if (!guild) return 1
  return guild.boosts?.includes('boost_xp') ? 2 : limitsOf(guild).gain
}

type Created = { message: Message; rule?: never } | { rule: { name: string }; message?: never }

/** Makes and stores a message, or answers the rule that stopped it. Telling people of it is the caller's. */
export function createMessage(
  world: World,
  authorId: string,
  channelId: string,
  body: MessageBody,
  id = uid('m'),
): Created {
  const { guild, channel } = guildChan(world, channelId) ?? {}
  const author = userById(world, authorId)
  if (!author) throw new Error(`${authorId} can't write: there is no such account`)
  const content = raw(body.content).slice(0, LONGEST)
  const attachments = attachmentsOf(body.attachments, attachMaxOf(author))
  const threadParent = text(body.threadParent, 64) || null
  const moderates = !!guild && guildCan(world, guild, authorId, 'MANAGE_MESSAGES')
  const rule = stoppedBy(world, { author, content, attachments, threadParent, guild, channel, moderates })
  if (rule) return { rule }

  const message = storeMessage(world, {
    ...blankMessage(authorId, channelId, content.slice(0, msgLenOf(author))),
    id,
    replyTo: text(body.replyTo, 64) || null,
    threadParent,
    attachments,
    embeds: [...unfurl(content), ...mentionsToEmbeds(content)],
    quar: quarOf(world, guild, authorId),
    poll: pollOf(body.poll, author),
    tts: flag(body.tts),
    fx: validFx(world, author, raw(body.fx, 64)),
    sensitive: flag(body.sensitive),
  })

  if (!author.bot) author.lastActiveAt = Date.now()
  if (authorId !== HELPER) {
    attempt(world, 'autothread', () => pointOutThread(world, message, channel?.autothreadAfter ?? 0))
    if (!flag(body.webhook)) earnDiamonds(world, authorId, gainIn(guild), 'chat')
  }
  world.save()
  world.announce('messageCreated', { message, guild })
  return { message }
}

/** Has the helper say something, where the filters let it. */
export function say(world: World, channelId: string, content: string, more: MessageBody = {}) {
  const { message } = createMessage(world, HELPER, channelId, { ...more, content })
  if (message) tell(world, 'message_create', message)
  return message
}
