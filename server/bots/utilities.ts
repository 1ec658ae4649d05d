/** What bots look up, work out or say when anyone asks them to. */
import { isThere } from '../../common/gateway.ts'
import { guildLevel } from '../../common/levels.ts'
import type { User } from '../../common/records/user.ts'
import { guildsOf, humansNamed, messagesIn, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { calcExpr } from './calculator.ts'
import { BOT_CATALOG } from './catalogue.ts'
import { type Order, pick } from './speaking.ts'
import { COMPLIMENTS, FACTS, JOKES, QUOTES } from './words.ts'

/**
 * The name is whatever someone typed, so the reply repeats no more than 30 characters of it.
 */
const nobody = (face: string, name: string) => `${face} No user named \`${name.slice(0, 30)}\``

/** How others see that someone is there: the invisible are not. */
function statusOf(world: World, { id }: User) {
  const status = world.gateway.presence.get(id)?.status
  return isThere(status) ? status : 'offline'
}

function botNamed(world: World, name: string) {
  // Upper and lower case don't matter. A name outside the catalogue gives undefined, and so the
  // caller's "no user" line.
  const bot = BOT_CATALOG.find((own) => own.name.toLowerCase() === name.toLowerCase())
  return bot && userById(world, bot.userId)
}

const stats: Order = ({ world, guild }) => {
  const { name, members, channels, events } = guild
  // Counted afresh at each call from the messages that the channels hold now, so purged ones drop
  // out of the sum.
  const messages = channels.reduce((sum, { id }) => sum + messagesIn(world, id).length, 0)
  const counts = `${members.length} members · ${channels.length} channels · ${messages} messages · ${events.length} events`
  return `📊 **${name}** — Level ${guildLevel(guild)} · ${counts}`
}

const whois: Order = ({ world, author }, name) => {
  // Without a name the author is meant. Of several people with one name the first is shown, and
  // they needn't be members of this guild, unlike those whom staff can warn.
  const user = name ? humansNamed(world, name)[0] : author
  if (!user) return nobody('🔍', name)
  const { id, username, discriminator, bot, badges, createdAt } = user
  // The join date is the first ten characters of the creation time, as in "2024-05-01" from
  // "2024-05-01T08:30:00Z".
  const facts = [
    `🔍 **${username}#${discriminator}**${bot ? ' 🤖' : ''}`,
    statusOf(world, user),
    `badges ${badges.length}`,
    `joined ${createdAt.slice(0, 10)}`,
    `${guildsOf(world, id).length} servers`,
  ]
  return facts.join(' · ')
}

const events: Order = ({ guild }) => {
  if (!guild.events.length) return '📅 No upcoming events — schedule one in Server Settings.'
  // At most five lines, in the order in which the guild keeps its events.
  const lines = guild.events
    .slice(0, 5)
    .map(({ name, startsAt, rsvps }) => `• **${name}** — ${startsAt} (${rsvps.length} going)`)
  return ['📅 **Upcoming**', ...lines].join('\n')
}

const avatar: Order = ({ world, author }, name) => {
  // People come before bots: the catalogue is searched only when no human bears the name.
  const user = name ? (humansNamed(world, name)[0] ?? botNamed(world, name)) : author
  if (!user) return nobody('🖼️', name)
  const { username, avatar: address } = user
  if (address) return `🖼️ **${username}**'s avatar:\n![avatar](${address})`
  // Spreading the name splits it by code points, so a first character outside the basic plane,
  // such as an emoji, stays whole where `username[0]` would cut it in half.
  return `🖼️ **${username}** rocks the classic ${([...username][0] ?? '').toUpperCase()} initial`
}

const calc: Order = (_written, sum) => {
  const value = calcExpr(sum)
  // Compared with null because 0 is a fair result: `/calc 5-5` has to answer 0 and not the usage
  // line. The echo of the sum ends after 60 characters; the value is that of the whole sum.
  return value === null
    ? '🔢 Usage: `/calc 12*8+3` (numbers + - * / ( ) %)'
    : `🔢 \`${sum.slice(0, 60)}\` = **${value}**`
}

/**
 * Pairs of command and order, in the same shape as the staff orders. The picks sit inside
 * functions, so each call draws again.
 */
export const UTILITIES: readonly (readonly [command: string, order: Order])[] = [
  ['/time', () => `🕒 Server time: ${new Date().toLocaleString()}`],
  ['/calc', calc],
  ['/joke', () => pick(JOKES)],
  ['/quote', () => pick(QUOTES)],
  ['/fact', () => pick(FACTS)],
  ['/compliment', (_written, name) => `💝 ${name || 'you'} — ${pick(COMPLIMENTS)}`],
  ['/stats', stats],
  ['/whois', whois],
  [
    '/rules',
    ({ guild }) =>
      `📜 **Server rules**\n${guild.description || 'No rules posted yet — the owner can set them in Server Settings.'}`,
  ],
  ['/events', events],
  ['/roles', ({ guild }) => `🎭 **Roles:** ${guild.roles.map(({ name }) => name).join(', ')}`],
  ['/avatar', avatar],
  ['/invite', ({ guild }) => `📨 Invite friends with \`/invite/${guild.invite}\``],
]
