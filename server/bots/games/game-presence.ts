/** What people play: shown beside their names for as long as they are here. */

import { isThere } from '../../../common/gateway.ts'
import { steamCard } from '../../accounts/steam.ts'
import { EVERYONE_HERE } from '../../core/gateway.ts'
import { now } from '../../core/ids.ts'
import { humansNamed, userById } from '../../core/look-ups.ts'
import type { World } from '../../core/world.ts'
import { show } from '../../people/statuses.ts'
import { type Order, postAsBot } from '../speaking.ts'

const GAME_BOT = 'u_gamebot'
const MOST_SHOWN = 15
const SHORT_STAY = 60 * 60 * 1_000

/**
 * Leaves the smaller unit out when it is 0: 120 minutes read 2h, not 2h0m.
 */
const both = (first: number, unit: string, second: number, part: string) =>
  `${first}${unit}${second ? `${second}${part}` : ''}`

export function fmtDur(ms: number) {
  // A missing, unreadable or negative time counts as 0 and reads 0m.
  const minutes = Math.floor(Math.max(0, ms || 0) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (!hours) return `${minutes}m`
  // Hours go on up to 47, then days take over: 90 minutes read 1h30m, 47 hours 47h and 50 hours
  // 2d2h.
  if (hours < 48) return both(hours, 'h', minutes % 60, 'm')
  return both(Math.floor(hours / 24), 'd', hours % 24, 'h')
}

/** Whoever writes without a page has no connection whose end would take them off the list of those here. */
function leaveLater(world: World, userId: string) {
  world.after('short stay', SHORT_STAY, () => {
    // Someone who has connected meanwhile stays. The entry is deleted only when there is no
    // connection, and if it was gone already, nobody is told again.
    if (world.gateway.userSockets.has(userId) || !world.gateway.presence.delete(userId)) return
    world.emit(EVERYONE_HERE, 'presence', { userId, status: 'offline', customStatus: '', updatedAt: Date.now() })
  })
}

/** Shows what someone is at, or that they are at nothing. */
export function setActivity(world: World, userId: string, activity: string | null) {
  // Read before the new presence is shown, because what was there before decides whether the
  // hour's timer is needed.
  const last = world.gateway.presence.get(userId)
  const since = { activity, activitySince: activity ? Date.now() : 0, updatedAt: now() }
  // The activity fields come last so that they replace the old ones, while the status and its text
  // stay as they were. Someone without an entry appears as online.
  show(world, userId, { ...(last ?? { status: 'online', customStatus: '' }), ...since })
  if (!last) leaveLater(world, userId)
}

const playing: Order = ({ world, author }, rest) => {
  const game = rest.slice(0, 60)
  // The word has to be the whole text: "off" clears, while "Off the Road" is a game like any
  // other. Nothing at all clears too.
  if (!game || /^(off|none|clear|stop)$/i.test(game)) {
    setActivity(world, author.id, null)
    return '🎮 Presence cleared.'
  }
  setActivity(world, author.id, `🎮 ${game}`)
  return `🎮 <@${author.id}> is now playing **${game}** — who is joining? (Use \`/playing off\` to clear.)`
}

const players: Order = ({ world, guild }) => {
  const lines = guild.members.flatMap(({ userId }) => {
    const { activity, activitySince, status } = world.gateway.presence.get(userId) ?? {}
    // The invisible stay so.
    const user = activity && isThere(status) ? userById(world, userId) : undefined
    if (!activity || !user || user.bot) return []
    // An activity is either plain text, as setActivity writes it, or an object with a name.
    const what = typeof activity === 'string' ? activity : activity.name
    return [`• **${user.username}** — ${what}${activitySince ? ` (${fmtDur(Date.now() - activitySince)})` : ''}`]
  })
  if (!lines.length) return '🎮 Nobody is playing anything right now. Set yours with `/playing <game>`.'
  // The first 15 in the order of the member list are shown; the rest are dropped without a word.
  return ['🎮 **Now playing**', ...lines.slice(0, MOST_SHOWN)].join('\n')
}

const steam: Order = ({ world, author, message }, name) => {
  const user = name ? humansNamed(world, name)[0] : author
  if (!user) return `🎮 No user named \`${name.slice(0, 30)}\``
  const answer = (words: string) => postAsBot(world, GAME_BOT, message.channelId, words, message.id)
  // The lookup finishes after this order has returned, so its answer is posted as a message of its
  // own. A failed lookup posts the second text instead.
  steamCard(world, user).then(answer, () => answer('🎮 Steam lookup failed — try again later.'))
  return undefined
}

export const GAME_ORDERS: readonly (readonly [command: string, order: Order])[] = [
  ['/playing', playing],
  ['/players', players],
  ['/steam', steam],
]
