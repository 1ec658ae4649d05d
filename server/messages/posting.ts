/** Posting: the door through which people write. */
import type { Guild } from '../../common/records/guild.ts'
import type { DmChannel, Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { humansNamed } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { remove } from '../core/records.ts'
import { attempt, memory, type World } from '../core/world.ts'
import { pushTo } from '../people/push.ts'
import { questTick } from '../wallet/quests.ts'
import { createMessage } from './create.ts'
import { openPlace } from './places.ts'
import { tell } from './tell.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone posted, and everyone was told. */
    messagePosted: { message: Message; guild: Guild | undefined; dm: DmChannel | undefined }
  }
}

/** People named with an @ in a text, at most ten. */
function mentioned(world: World, { content, authorId }: Message) {
  const words = [...new Set(content.match(/@\S+/g) ?? [])].slice(0, 10)
  const names = words.map(
    (word) =>
      word
        .slice(1)
        .split('#')[0]
        ?.replace(/[,!.?;:)\]]+$/, '')
        .toLowerCase() ?? '',
  )
  const people = names
    .filter((name) => name && name !== 'everyone')
    .flatMap((name) => humansNamed(world, name)[0] ?? [])
  return people.filter(({ id }) => id !== authorId)
}

function notify(world: World, me: User, message: Message, dm: DmChannel | undefined) {
  const preview = message.content.slice(0, 120)
  for (const { id } of mentioned(world, message)) pushTo(world, id, `${me.username} mentioned you`, preview, 'mention')
  for (const id of dm?.memberIds ?? []) if (id !== me.id) pushTo(world, id, me.username, preview, 'dm')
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

const REMEMBERED = 1_000

/** Messages by their author's own key for them. */
const posted = memory(() => new Map<string, string>())

/**
 * A page that got no answer sends its message again under the same key: then the world has it already.
 */
function earlier(world: World, me: User, key: string) {
  const id = key && posted(world).get(`${me.id} ${key}`)
  return id ? world.store.messages.find((message) => message.id === id) : undefined
}

function keepKey(world: World, { authorId, id }: Message, key: string) {
  const known = posted(world)
  if (key) known.set(`${authorId} ${key}`, id)
  const [oldest] = known.keys()
  if (known.size > REMEMBERED && oldest) known.delete(oldest)
}

export function posting(world: World) {
  world.http.post('/api/channels/:cid/messages', ({ me, params, body }) => {
    const given = fields(body)
    const key = text(given.key, 40)
    const again = earlier(world, me, key)
    if (again) return { message: again }
    const { guild, channel, dm, moderates } = openPlace(world, me, params.cid)
    if (channel?.announce && !moderates) refuse(403, 'announcement channel — mods post, everyone reads 📢')
    const locked = guild?.raidLock || (guild?.raidLevel ?? 0) >= 2
    if (locked && !moderates) refuse(403, 'raid lockdown — mods only until the wave passes 🛡️')
    if (channel?.archived && !moderates) refuse(403, 'channel archived — read-only 🧊')

    // A `webhook` of their own would only spare people their diamonds.
    const { message, rule } = createMessage(world, me.id, params.cid, { ...given, webhook: false })
    if (!message) refuse(422, `Blocked by AutoMod: ${rule.name}`)
    keepKey(world, message, key)
    // Whoever had closed the conversation sees it again.
    if (dm) remove(world.store.dmHides, ({ dmId }) => dmId === dm.id)
    tell(world, 'message_create', message)
    attempt(world, 'notify', () => notify(world, me, message, dm))
    attempt(world, 'quests', () => count(world, message))
    world.announce('messagePosted', { message, guild, dm })
    return { message }
  })
}
