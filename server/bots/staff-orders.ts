/** What those who run a world, or a guild of their own, have bots do: warn, pin, clear away and slow down. */
import type { Guild } from '../../common/records/guild.ts'
import { now } from '../core/ids.ts'
import { humansNamed, memberOf, messageById, messagesIn } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { tellGuild } from '../guilds/view.ts'
import { changed } from '../messages/editing.ts'
import { isStaff } from '../people/staff.ts'
import { botDenyLine, canUseBotCmd } from './clearance.ts'
import type { Order } from './speaking.ts'

const MOST_PURGED = 50
const LONGEST_PAUSE = 300

/** The number that a text begins with; 0 for none. */
const leading = (text: string) => Number.parseInt(text, 10) || 0
/**
 * Keeps a number within 1 and the given most: for a purge, 500 becomes 50 and -5 becomes 1.
 */
const clamp = (number: number, most: number) => Math.min(most, Math.max(1, number))

/** A member by name, or by name and number where several bear the name. Nobody is guessed at. */
function lookupMemberUser(world: World, guild: Guild, name: string) {
  // "anna#1234" splits into "anna" and "1234". Without such an ending the pattern fails, the empty
  // list stands in, and the whole text is the plain name with no number.
  const [, plain = name, number] = /^(.+)#(\d{3,6})$/.exec(name) ?? []
  const found = humansNamed(world, plain).filter(({ id }) => memberOf(guild, id))
  if (number) return found.find(({ discriminator }) => discriminator === number)
  // Two members of one name give nobody, so a warning can't land on the wrong one; the number
  // settles it.
  return found.length === 1 ? found[0] : undefined
}

const warn: Order = ({ world, guild, author }, rest) => {
  const [name = '', ...words] = rest.split(/\s+/)
  const user = name ? lookupMemberUser(world, guild, name) : undefined
  if (!user) return '⚠️ Usage: `/warn username reason`'
  if (isStaff(world, user.id)) return '👑 Legends answer only to the founder — not warnable here.'
  // Runs of white space in the reason shrink to single spaces, and it ends after 200 characters.
  const reason = words.join(' ').slice(0, 200) || 'no reason given'
  audit(world, guild.id, author.id, 'WARN', user.id, reason)
  return `⚠️ **${user.username}** warned by <@${author.id}>: ${reason} *(on record)*`
}

const pin: Order = ({ world, message }) => {
  const meant = messageById(world, message.replyTo ?? '')
  // One test for two cases: a message that isn't found has no channel here, so it differs from
  // this one just as a message from elsewhere does.
  if (meant?.channelId !== message.channelId) return '📌 Reply to a message first, then `/pin`'
  meant.pinned = true
  changed(world, meant)
  return '📌 Pinned!'
}

const purge: Order = ({ world, guild, author, message: { channelId } }, rest) => {
  const wanted = leading(rest)
  if (!wanted) return '🧹 Usage: `/purge 10` (1–50, founder messages are spared)'
  // Pinned messages go first, so they don't use up the number. The clamp gives at least 1, which
  // matters: a slice from -0 would take the whole channel.
  const newest = messagesIn(world, channelId)
    .filter(({ pinned }) => !pinned)
    .slice(-clamp(wanted, MOST_PURGED))
  // Staff are left out after the count is taken, not before. If 3 of the last 10 messages are
  // theirs, `/purge 10` removes 7 and doesn't reach further back for more.
  const going = new Set(newest.filter(({ authorId }) => !isStaff(world, authorId)).map(({ id }) => id))
  const spared = newest.length - going.size
  removeMessages(world, 'purged', ({ id }) => going.has(id))
  for (const id of going) world.emit(`channel:${channelId}`, 'message_delete', { id, channelId })
  const detail = `${going.size} messages${spared ? ` (${spared} founder spared)` : ''}`
  audit(world, guild.id, author.id, 'PURGE', channelId, detail)
  return `🧹 Purged **${going.size}** messages${spared ? ` (${spared} staff 👑 spared)` : ''}.`
}

const slowmode: Order = ({ world, guild, author, message }, rest) => {
  // Has to come before the number is read: a 0 there means that none was given, and would bring up
  // the usage line.
  if (/^(off|0)$/i.test(rest)) {
    delete guild.slowmode
    world.save()
    tellGuild(world, guild)
    return '🐢 Slowmode **off** — chat freely!'
  }
  const wanted = leading(rest)
  if (!wanted) return '🐢 Usage: `/slowmode 10` or `/slowmode off`'
  const secs = clamp(wanted, LONGEST_PAUSE)
  // The guild holds one pause, so a new order replaces the last one together with who set it and
  // when.
  guild.slowmode = { secs, by: author.id, at: now() }
  audit(world, guild.id, author.id, 'SLOWMODE', message.channelId, `${secs}s`)
  tellGuild(world, guild)
  return `🐢 Slowmode **${secs}s** — one message per ${secs} seconds. Mods bypass.`
}

/** A guild's owner gives these orders at home; its moderators don't. */
const gated =
  (command: string, order: Order): Order =>
  (written, rest) => {
    const { world, guild, author } = written
    // Asked anew at each order, so a change of owner or clearance counts from the next one.
    const may = guild.ownerId === author.id || canUseBotCmd(world, author.id, command)
    return may ? order(written, rest) : botDenyLine(command)
  }

const ORDERS = { '/warn': warn, '/pin': pin, '/purge': purge, '/slowmode': slowmode }

/**
 * Only the gated orders leave this module. The name with its slash serves both as the key to find
 * an order by and as the command whose clearance is checked.
 */
export const STAFF_ORDERS = Object.entries(ORDERS).map(([command, order]): readonly [string, Order] => [
  command,
  gated(command, order),
])
