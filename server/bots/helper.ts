/** The built-in helper: it answers its orders in every channel and conversation, and nobody installs it. */
import { randomInt } from 'node:crypto'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { casinoBj, casinoSlots } from '../economy/casino.ts'
import { type IdleGame, idleRun } from '../economy/idle.ts'
import { pictureFor } from '../messages/assistant-art.ts'
import { HELPER } from '../messages/create.ts'
import { balanceOf } from '../people/purse.ts'
import { heard, pick, postAsBot } from './speaking.ts'

/**
 * What botReply hands to an answer. The text is the whole message with the order still in front,
 * so an answer that takes arguments cuts the order off itself.
 */
interface Order {
  world: World
  message: Message
  text: string
  /** Nobody, when the account is gone by now. */
  author: User | undefined
}

/**
 * Undefined means that nothing is posted. A promise is allowed because the casino games are
 * awaited.
 */
type Answer = string | undefined | Promise<string | undefined>

const BALL = [
  ...['It is certain 🎯', 'Without a doubt ✅', 'Ask again later 🔮', 'My sources say no ❌'],
  ...['Signs point to yes ✨', 'Very doubtful 🌫️', 'Absolutely ⚡', 'Better not tell you now 🤫'],
] as const

const HELP =
  '**RoroZav** 🤖 commands: `/poll Q | A | B` · `/roll` · `/flip` · `/8ball <question>` · `/server` · `/whoami` · `/shrug` · `/tableflip` · `/giphy <mood>` · `/slots [bet]` · `/bj [bet]` · `/fish` · `/mine` · `/imagine <prompt> [--big]` · `@game <name>` embeds a game · right-click anything for menus'
const GIFS = '🎞️ GIF results are in the **GIF button** next to the composer (offline pack included, Tenor key optional).'
const POLLS =
  '📊 Tip: use the **+ → Poll** button for a real clickable poll. Quick syntax: `/poll Best game? | Chess | Poker | Watch Together`'

/** The picture is made where it is looked at: the page asks the service for it. */
function imagine({ world, author, text }: Order) {
  // A picture is made for an account, so a deleted one gets none, and bots are left out as well.
  if (!author || author.bot) return undefined
  const wish = text.slice('/imagine'.length).trim()
  // The flag goes before the cut to 200 characters, so it takes no room from the prompt. 'a (red)
  // dragon --BIG' becomes 'a (red) dragon'.
  const prompt = wish
    .replace(/\s--big\b/i, '')
    .trim()
    .slice(0, 200)
  if (!prompt)
    return '🎨 Usage: `/imagine a neon dragon` (+ `--big` for 1024px). Free, unlimited — rerun for a new take.'
  // Tests the wish, because the prompt has already lost its flag. Without the flag, pictureFor
  // chooses the size.
  const { url, seed } = pictureFor(world, author, prompt, /\s--big\b/i.test(wish) ? 1024 : undefined)
  return `🎨 **${prompt}**\n![imagine](${url})\n_seed ${seed} · rerun for a new take · free, unlimited_`
}

function server({ world, message }: Order) {
  // A direct conversation belongs to no guild, so the look-up finds nothing there.
  const guild = guildChan(world, message.channelId)?.guild
  if (!guild) return '🏠 This is a DM — servers live in the left rail. Press ＋ to create or join one!'
  const { name, members, channels, events, invite } = guild
  return `🏠 **${name}** — ${members.length} members · ${channels.length} channels · ${events.length} events · invite \`${invite}\``
}

function whoami({ world, author }: Order) {
  if (!author) return '👤 Who are you, mysterious stranger?'
  const { username, entitlements, badges } = author
  // Joining an empty list gives an empty text, which is why the hint about the shop takes its
  // place.
  const worn = badges.join(', ') || 'none yet — the 💎 Shop has free ones'
  return `👤 You are **${username}** 💎${balanceOf(world, author)} · ${entitlements.length} perks · badges ${worn}`
}

/**
 * Builds the answer for a casino game; face is the sign put before an error, while a finished game
 * brings its own text.
 */
const bet =
  (face: string, play: typeof casinoSlots | typeof casinoBj) =>
  async ({ world, author, text }: Order) => {
    if (!author || author.bot) return undefined
    // Takes the digits right after the order, as text: '/slots 5000' passes '5000', and '/bj x'
    // passes undefined, which leaves the stake to the game.
    const game = await play(world, author.id, /^\/\w+\s+(\d+)/.exec(text)?.[1])
    return 'error' in game ? `${face} ${game.error}` : game.text
  }

/**
 * Builds the answer for a game with a resting time. idleRun decides whether the player must wait,
 * and its result is put into words here.
 */
const idle =
  (kind: IdleGame, face: string, place: string) =>
  ({ world, author }: Order) => {
    const run = author && !author.bot ? idleRun(world, author.id, kind) : undefined
    if (!run) return undefined
    if (run.wait) return `⏳ ${place} resting — try again in a bit`
    // A bonus of zero or none is left out of the sentence.
    return `${face} Caught **${run.got}**${run.bonus ? ` (+💎${run.bonus})` : ''}!`
  }

/** The first that a text begins with is the order. */
const ORDERS: readonly (readonly [start: string, answer: (order: Order) => Answer])[] = [
  ['/help', () => HELP],
  ['/imagine', imagine],
  ['/roll', () => `🎲 rolled **${randomInt(1, 21)}** (1d20)`],
  ['/flip', () => `🪙 flip: **${pick(['Heads', 'Tails'])}**`],
  ['/8ball', () => `🎱 ${pick(BALL)}`],
  ['/server', server],
  ['/whoami', whoami],
  ['/shrug', () => '¯\\_(ツ)_/¯'],
  ['/tableflip', () => '(╯°□°）╯︵ ┻━┻'],
  ['/giphy', () => GIFS],
  ['/tenor', () => GIFS],
  ['/poll', () => POLLS],
  ['/slots', bet('🎰', casinoSlots)],
  ['/bj', bet('🃏', casinoBj)],
  ['/fish', idle('fish', '🎣', 'Waters')],
  ['/mine', idle('mine', '⛏️', 'Mine')],
]

/**
 * The word has to end there: 'Hey all' is a greeting, 'Heyday' is not.
 */
const GREETING = /^\s*(hi|hello|hey)\b/i

/**
 * Used when no order matches. One greeting in four is answered, so that the helper does not speak
 * up at each hello, and its own messages are passed over.
 */
const greeting = ({ message, text }: Order) =>
  GREETING.test(text) && message.authorId !== HELPER && Math.random() < 0.25
    ? '👋hi! Welcome to Brimlake — try `Ctrl+K`, soundboard in voice, or Go Live!'
    : undefined

/**
 * Looks the message up again by its id, since time has passed since it was written, and stops when
 * heard finds nothing to answer.
 */
async function botReply(world: World, id: string) {
  const found = heard(world, id)
  if (!found) return
  const { id: replyTo, channelId, content: text } = found.message
  // Takes the first entry whose start fits, so a longer order that shares its beginning with a
  // shorter one must stand before it.
  const answer = ORDERS.find(([start]) => text.startsWith(start))?.[1] ?? greeting
  const words = await answer({ world, text, ...found })
  if (words) postAsBot(world, HELPER, channelId, words, replyTo)
}

/**
 * The 400 here belongs with the 700 in guildBots: the helper gets its turn first, and the guild's
 * bots follow.
 */
export function helper(world: World) {
  world.when('messageCreated', ({ message }) => world.after('helper', 400, () => botReply(world, message.id)))
}
