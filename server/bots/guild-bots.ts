/** The bots that a guild has: who of them answers what was written in its channels. */
import { guildChan } from '../core/look-ups.ts'
import { attempt, type World } from '../core/world.ts'
import { BOT_CATALOG } from './catalogue.ts'
import { runCustomBots } from './custom-bots.ts'
import { runCustomCmds } from './custom-commands.ts'
import { GAME_ORDERS } from './games/game-presence.ts'
import { WATCH_ORDERS } from './games/watch-parties.ts'
import { has } from './installing.ts'
import { remind } from './reminders.ts'
import { playSound } from './sounds.ts'
import { heard, type Order, postAsBot, type Written } from './speaking.ts'
import { STAFF_ORDERS } from './staff-orders.ts'
import { goOnWithStory } from './story.ts'
import { askTrivia, gradeTrivia } from './trivia.ts'
import { UTILITIES } from './utilities.ts'

const ORDERS: ReadonlyMap<string, Order> = new Map([
  ...UTILITIES,
  ['/trivia', askTrivia],
  ...STAFF_ORDERS,
  ...GAME_ORDERS,
  ...WATCH_ORDERS,
])

/** Has the guild's bot for an order follow it. Answers whether there is one. */
function follow(written: Written) {
  const { world, guild, message, text } = written
  // The order is what stands before the first blank.
  const [command = ''] = text.split(' ', 1)
  const order = ORDERS.get(command)
  const bot = BOT_CATALOG.find(({ commands }) => commands.includes(command))
  if (!order || !bot || !has(guild, bot.kind, message.channelId)) return false
  const words = order(written, text.slice(command.length).trim())
  if (words) postAsBot(world, bot.userId, message.channelId, words, message.id)
  return true
}

/** The first that has something to do with a message keeps it from all others. */
const FIRST: readonly ((written: Written) => boolean)[] = [remind, playSound, follow]

function guildBotReply(world: World, id: string) {
  const found = heard(world, id)
  const guild = found && guildChan(world, found.message.channelId)?.guild
  if (!found?.author || !guild) return
  const { message, author } = found
  const written: Written = { world, guild, message, author, text: message.content }
  if (FIRST.some((answers) => answers(written))) return
  for (const next of [gradeTrivia, runCustomCmds, runCustomBots, goOnWithStory])
    attempt(world, 'guild bots', () => next(written))
}

export function guildBots(world: World) {
  world.when('messageCreated', ({ message, guild }) => {
    // After the helper, so that answers come one after another.
    if (guild) world.after('guild bots', 700, () => guildBotReply(world, message.id))
  })
}
