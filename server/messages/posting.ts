/** Posting: the door through which people write. */
import { createHash } from 'node:crypto'
import { EVERYONE } from '../../common/permissions.ts'
import type { Guild } from '../../common/records/guild.ts'
import type { DmChannel, Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { previewOf } from '../../common/sealed.ts'
import { refuse } from '../core/http.ts'
import { guildChan, humansNamed, memberOf, messageById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import { remove } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { canSeeChannel } from '../guilds/permissions.ts'
import { hasBlocked } from '../people/contact.ts'
import { pushTo } from '../people/push.ts'
import { questTick } from '../wallet/quests.ts'
import { createMessage } from './create.ts'
import { writablePlace } from './places.ts'
import { isReadBy, tell } from './tell.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone posted, and everyone was told. */
    messagePosted: { message: Message; guild: Guild | undefined; dm: DmChannel | undefined }
  }
}

/** People who are called in one message. */
const MOST_CALLED = 50

/** What may stand between an @ and the next blank; nobody's name is longer. */
const LONGEST_NAME = 100

/** People named with an @ in a text. */
function mentioned(world: World, { content }: Message) {
  const words = content.match(/@\S+/g) ?? []
  const names = words.map((word) => word.slice(1, LONGEST_NAME).replace(/[,!.?;:)\]]*(#.*)?$/, ''))
  const people = names.flatMap((name) => (name.toLowerCase() === 'everyone' ? [] : (humansNamed(world, name)[0] ?? [])))
  return [...new Set(people.map(({ id }) => id))].slice(0, MOST_CALLED)
}

/** Whether someone may know what was written. Outsiders may, where the channel is open to everyone in its guild. */
function mayKnow(world: World, message: Message, dm: DmChannel | undefined, userId: string) {
  const place = guildChan(world, message.channelId)
  if (!place) return !!dm?.memberIds.includes(userId)
  const { guild, channel } = place
  const sees = memberOf(guild, userId)
    ? canSeeChannel(world, guild, userId, channel)
    : channel.overrides?.[EVERYONE]?.VIEW !== 'deny'
  return sees && isReadBy(world, place, userId, message)
}

function notify(world: World, me: User, message: Message, dm: DmChannel | undefined) {
  const preview = previewOf(message.content).slice(0, 120)
  const wants = (id: string) => id !== me.id && !hasBlocked(world, id, me.id) && mayKnow(world, message, dm, id)
  const called = mentioned(world, message).filter(wants)
  for (const id of called) pushTo(world, id, `${me.username} mentioned you`, preview, 'mention')
  for (const id of dm?.memberIds.filter(wants) ?? []) pushTo(world, id, me.username, preview, 'dm')
}

/** What a message counts as, for its author's quests. */
function count(world: World, { authorId, content, attachments, threadParent }: Message) {
  const counts = {
    chat: 1,
    attach: attachments.length,
    gif: content.includes('![gif](') ? 1 : 0,
    sticker: content.includes('![sticker](') ? 1 : 0,
    voice_msg: attachments.some(({ voice }) => voice) ? 1 : 0,
    clip: attachments.some(({ name }) => name.startsWith('brimlake-clip')) ? 1 : 0,
    thread: threadParent ? 1 : 0,
  }
  for (const [event, times] of Object.entries(counts)) if (times) questTick(world, authorId, event, times)
}

/**
 * A page that got no answer sends its message again under the same key. The id comes from the key, so that the
 * message is known again for as long as it is there.
 */
function idOf({ id }: User, key: string) {
  const hash = createHash('sha256').update(`${id} ${key}`).digest('hex')
  return `m_${hash.slice(0, 24)}`
}

export function posting(world: World) {
  world.http.post('/api/channels/:cid/messages', ({ me, params, body }) => {
    const given = fields(body)
    const key = raw(given.key)
    const id = key ? idOf(me, key) : undefined
    const earlier = id && messageById(world, id)
    if (earlier) return { message: earlier }
    const { guild, dm } = writablePlace(world, me, params.cid)

    // A `webhook` of their own would only spare people their diamonds.
    const { message, rule } = createMessage(world, me.id, params.cid, { ...given, webhook: false }, id)
    if (!message) refuse(422, `Blocked by AutoMod: ${rule.name}`)
    // Whoever had closed the conversation sees it again.
    if (dm) remove(world.store.dmHides, ({ dmId }) => dmId === dm.id)
    tell(world, 'message_create', message)
    attempt(world, 'notify', () => notify(world, me, message, dm))
    attempt(world, 'quests', () => count(world, message))
    world.announce('messagePosted', { message, guild, dm })
    return { message }
  })
}
