/** Finding messages again, among those that the caller may read. */
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { dmsOf, guildsOf, humansNamed, memberOf, userById } from '../core/look-ups.ts'
import { text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { hostingLockPass } from '../guilds/hosting.ts'
import { canSeeChannel, guildCan } from '../guilds/permissions.ts'
import { jailOf } from './history.ts'

const MOST = 50

/**
 * One condition on a message. Those gathered from a query must all hold.
 */
type Fits = (message: Readonly<Message>) => boolean

/**
 * The keys must agree with the words in the `has:` pattern further down, which is what picks from
 * this table.
 */
const has: Readonly<Record<string, Fits>> = {
  // Pictures embedded in the text count as well as attached ones, so a message with
  // '![gif](https:' is both an image and a gif here.
  image: ({ attachments, content }) =>
    attachments.some(({ mime }) => mime.startsWith('image/')) || /!\[[^\]]{0,500}\]\(https?:/.test(content),
  video: ({ attachments }) => attachments.some(({ mime }) => mime.startsWith('video/')),
  file: ({ attachments }) => attachments.length > 0,
  gif: ({ content }) => content.includes('![gif]('),
  poll: ({ poll }) => !!poll,
}

/** What the words ask for: operators such as `from:ann` or `has:image`, and the text that is left. */
function asked(world: World, query: string) {
  const tests: Fits[] = []
  let author = ''
  let channel = ''
  // Uses `replace` as a loop: each operator found is handed to `use` and leaves a space behind, so
  // that the words around it do not run together. The shortened query goes on to the next
  // operator.
  const take = (sign: RegExp, use: (value: string) => void) =>
    query.replace(sign, (_typed, value: string) => {
      use(value)
      return ' '
    })
  query = take(/\bfrom:(\S+)/gi, (value) => {
    const name = value.replace(/^@/, '')
    // Tries the name first, then an id. If neither is known the author stays as it was, so a wrong
    // name does not empty the result, and of several known ones the last counts.
    author = (humansNamed(world, name)[0] ?? userById(world, name))?.id ?? author
  })
  query = take(/\bhas:(image|video|file|gif|poll)\b/gi, (value) => {
    const test = has[value.toLowerCase()]
    if (test) tests.push(test)
  })
  query = take(/\bbefore:(\S+)/gi, (value) => {
    const at = Date.parse(value)
    // A date that cannot be read adds no condition, though the operator is still taken out of the
    // text. A plain day such as 2001-01-01 means midnight UTC, and messages from that instant on
    // are left out.
    if (at) tests.push(({ createdAt }) => Date.parse(createdAt) < at)
  })
  query = take(/\bafter:(\S+)/gi, (value) => {
    const at = Date.parse(value)
    if (at) tests.push(({ createdAt }) => Date.parse(createdAt) > at)
  })
  query = take(/\bin:(\S+)/gi, (value) => {
    channel = value.replace(/^#/, '').toLowerCase()
  })
  const words = query.trim().toLowerCase()
  // What is left is sought as one phrase in any case: 'from:ann red boat' looks for 'red boat',
  // not for either word.
  if (words) tests.push(({ content }) => content.toLowerCase().includes(words))
  return { author, channel, tests }
}

/** The places that the caller may read, and whose hidden messages they see there. */
function readablePlaces(world: World, me: User, channelName: string) {
  // Having a key means that the caller may read the place. The value tells whether hidden messages
  // of others show there.
  const places = new Map<string, boolean>()
  for (const guild of guildsOf(world, me.id)) {
    const moderates = guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
    const muted = !moderates && (memberOf(guild, me.id)?.mutedUntil ?? 0) > Date.now()
    if (!hostingLockPass(world, guild, me.id)) continue
    for (const channel of guild.channels) {
      if (channelName && channel.name.toLowerCase() !== channelName) continue
      // While muted, a member finds messages only in the channel that `jailOf` names. Moderators
      // are exempt from this.
      if ((muted && channel.id !== jailOf(guild)) || !canSeeChannel(world, guild, me.id, channel)) continue
      places.set(channel.id, moderates)
    }
  }
  // `in:` compares the names of guild channels, so conversations take part only when it is absent.
  if (!channelName) for (const { id } of dmsOf(world, me.id)) places.set(id, true)
  return places
}

export function messageSearch(world: World) {
  world.http.get('/api/search', ({ me, query }) => {
    const { author, channel, tests } = asked(world, text(query.q, 500))
    // An author named inside the query wins over the separate parameter.
    const writer = author || text(query.author, 64)
    const place = text(query.channel, 64)
    const places = readablePlaces(world, me, channel)
    // The place comes first because nothing else may let through a message that the caller cannot
    // read. One under `quar` shows to its author and where the map says true.
    const fits: Fits = (message) =>
      places.has(message.channelId) &&
      (!place || message.channelId === place) &&
      (!writer || message.authorId === writer) &&
      (!message.quar || message.authorId === me.id || !!places.get(message.channelId)) &&
      tests.every((test) => test(message))
    const found: Readonly<Message>[] = []
    const { messages } = world.store
    // Walks from the end of the list to get the newest first, and stops as soon as 50 are found.
    for (let i = messages.length - 1; i >= 0 && found.length < MOST; i--) {
      const message = messages[i]
      if (message && fits(message)) found.push(message)
    }
    return { messages: found }
  })
}
