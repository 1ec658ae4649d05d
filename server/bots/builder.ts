/** Has a bot put together from a few words on what it should do. */
import { refuse } from '../core/http.ts'
import { fields, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild } from '../guilds/channels.ts'
import type { Trigger } from './directory.ts'

/**
 * One theme a bot can cover. The keywords are only compared with the description, and only the
 * triggers and perhaps the name reach the proposal.
 */
interface Pack {
  name: string
  /** Words, or their beginnings, that call for it; a blank at the end counts. */
  keywords: readonly string[]
  /** What it answers to. */
  triggers: Readonly<Record<string, string>>
}

/**
 * This must stay the name of one of the packs. Otherwise the fallback would find none, and the
 * proposal would have no triggers and the name 'undefinedBot'.
 */
const HELPER = 'Helper'

/**
 * The order counts: where more packs fit than are allowed, the earlier ones win, and the first
 * that fits names the bot. No trigger stands in two packs, so joining them gives no duplicates.
 * Keywords have to be in lower case, as the description is lowered before the search.
 */
const BOT_PACKS: readonly Pack[] = [
  {
    name: 'Greeter',
    keywords: ['welcom', 'greet', 'hello', 'hi ', 'hey', 'join'],
    triggers: {
      hello: 'Hey {username}! Welcome to {server} 🎉',
      hey: 'Hey {username}! 👋',
      welcome: 'Welcome to {server} — {members} members strong! 💪',
    },
  },
  {
    name: 'Rules',
    keywords: ['rule'],
    triggers: {
      rules: '📜 Server rules: 1) Be kind 2) No spam 3) Have fun (ask a mod to edit me!)',
      rule: '📜 Be kind · No spam · Have fun',
    },
  },
  {
    name: 'Helper',
    keywords: ['help', 'command', 'what can'],
    triggers: { help: 'Hi {username}! Try: hello · rules · thanks · gg · lfg · bye' },
  },
  {
    name: 'Thanks',
    keywords: ['thank', 'thx', 'ty '],
    triggers: { thanks: 'Anytime {username}! 💛', thx: 'Anytime! 💛', ty: 'yw {username}! ✨' },
  },
  {
    name: 'Farewell',
    keywords: ['bye', 'goodnight', 'gn ', 'cya', 'later'],
    triggers: {
      bye: 'See you {username}! 👋',
      goodnight: 'Goodnight {username}! 🌙',
      brb: 'See you soon {username}! ⏳',
    },
  },
  { name: 'GG', keywords: ['gg', 'good game', 'wp '], triggers: { gg: 'GG {username}! 🏆' } },
  {
    name: 'LFG',
    keywords: ['lfg', 'looking for', 'party', 'team up', 'squad'],
    triggers: { lfg: '⚔️ {username} is looking for a group in {server}! ({members} members online-ish)' },
  },
  {
    name: 'Info',
    keywords: ['info', 'server', 'about', 'stats', 'member'],
    triggers: {
      info: '🏠 {server} — {members} members · today is {date}',
      server: '🏠 You are in {server} with {members} members!',
    },
  },
  {
    name: 'Fun',
    keywords: ['fun', 'joke', 'laugh', 'meme', 'roll', 'dice'],
    triggers: {
      joke: '{username}, why did the bot cross the road? To ping the other side! 🤖',
      roll: '{username} rolled… check your luck! 🎲',
    },
  },
  {
    name: 'Hype',
    keywords: ['music', 'song', 'dj', 'play'],
    triggers: {
      hype: '🔊 TURN IT UP, {server}! {username} started the hype train!',
      song: '🎵 Currently vibing in {server}, {username}!',
    },
  },
]

const MOST_PACKS = 4
/**
 * The four largest packs come to 11 triggers together, so this cuts nothing until packs grow or
 * more of them are allowed.
 */
const MOST_TRIGGERS = 20

function packsFor(description: string) {
  const wanted = description.toLowerCase()
  // Keywords are found inside words as well, so 'greet' fits "greets". The blank in 'hi ' keeps it
  // from fitting "this". "greets newcomers and explains rules" gives Greeter and Rules, which
  // means five triggers and the name 'GreeterBot'.
  const fitting = BOT_PACKS.filter(({ keywords }) => keywords.some((keyword) => wanted.includes(keyword)))
  return fitting.length ? fitting.slice(0, MOST_PACKS) : BOT_PACKS.filter(({ name }) => name === HELPER)
}

export function botBuilder(world: World) {
  world.http.post('/api/guilds/:id/custombots/generate', ({ me, params, body }) => {
    managedGuild(world, me, params.id)
    const given = fields(body)
    const description = raw(given.description, 2_000)
    if (description.length < 4)
      refuse(400, 'describe the bot in a few words (e.g. "greets newcomers and explains rules")')
    const packs = packsFor(description)
    const triggers = packs
      .flatMap((pack) => Object.entries(pack.triggers).map(([match, reply]): Trigger => ({ match, reply })))
      .slice(0, MOST_TRIGGERS)
    // Nothing is stored here: the caller gets a proposal only. A name that comes out empty is
    // replaced by one made from the first pack.
    return { ok: true, proposal: { name: text(given.name, 40) || `${packs[0]?.name}Bot`, triggers } }
  })
}
