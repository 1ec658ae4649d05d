/** The bots that guilds can have: what each does, what it costs, and who may give it orders. */
import { L1_COMMANDS } from '../people/seats.ts'

/**
 * What the rest of the program sees of a bot; the look of its account is kept apart. The list of
 * these entries is the one source for the catalogue, the accounts and the levels of the orders, so
 * a new bot needs a single entry there. Only an order that is not for everyone has to be named in
 * the level table as well. A price of 0 and a price of null mean different things, so compare with
 * null and don't test for a falsy price.
 */
export interface CatalogueBot {
  /**
   * Different for each entry in the list. It can't be worked out from the account or the name:
   * 'compliment' speaks through 'u_compbot', 'slowmode' through 'u_slowbot', and 'brim' is called
   * RoroZav.
   */
  kind: string
  /** The account that speaks for it. */
  userId: string
  /**
   * For a bot with a look this also becomes the username of its account, so a change here changes
   * both.
   */
  name: string
  /**
   * An emoji, which is more than one unit of a string: '🤖' has a length of 2, and the shield
   * carries a variation selector besides. Taking the first character by index would break it.
   */
  glyph: string
  /**
   * Words for people only. A note in it such as '🔒 Co-Owner+' grants and forbids nothing, since
   * the level comes from BOT_COMMAND_LEVELS. Whoever changes an order's level has to change this
   * text too.
   */
  desc: string
  /**
   * Only entries that begin with '/' are orders. '(automatic)' is a label for a bot that acts
   * unasked, and is filtered out wherever levels are worked out, so such a bot comes out at 3. An
   * order starts at level 3, and a later pair for the same key replaces that: '/warn' is entered
   * with 3, then again with 2, and 2 stands.
   */
  commands: readonly string[]
  /** Diamonds; null for one that is never sold. */
  price: number | null
}

/** How a bot's account looks: colour, biography and status. */
type Look = readonly [avatarColor: string, bio: string, customStatus: string]

/** The first is built in, and has its account from the world's beginning. */
const BOTS: readonly (CatalogueBot & { look?: Look })[] = [
  {
    kind: 'brim',
    userId: 'd_uvirado',
    name: 'RoroZav',
    glyph: '🤖',
    price: 0,
    commands: [
      '/help',
      '/poll',
      '/roll',
      '/flip',
      '/8ball',
      '/server',
      '/whoami',
      '/giphy',
      '/slots',
      '/bj',
      '/imagine',
    ],
    desc: 'Built-in helper: polls, dice, casino, AI art. Always on.',
  },
  {
    kind: 'welcome',
    userId: 'u_welcomebot',
    name: 'WelcomeBot',
    glyph: '🎉',
    price: 0,
    commands: ['(automatic)'],
    desc: 'Greets every newcomer in the first text channel.',
    look: ['#57F287', 'Greets newcomers 🎉', 'saying hi'],
  },
  {
    kind: 'mod',
    userId: 'u_modbot',
    name: 'ModBot',
    glyph: '🛡️',
    price: 0,
    commands: ['(automatic)'],
    desc: 'Blocks ALL-CAPS spam and mass mentions, backs up AutoMod.',
    look: ['#ED4245', 'Keeps chat clean 🛡️', 'watching'],
  },
  {
    kind: 'remind',
    userId: 'u_remindbot',
    name: 'RemindBot',
    glyph: '⏰',
    price: 500,
    commands: ['/remind'],
    desc: 'Reminders that ping you later. Usage: /remind 10m stretch',
    look: ['#FEE75C', 'Never forget ⏰', 'keeping time'],
  },
  {
    kind: 'sound',
    userId: 'u_soundbot',
    name: 'SoundBot',
    glyph: '📯',
    price: 400,
    commands: ['/airhorn', '/gg', '/drumroll', '/crickets'],
    desc: 'Airhorns and drumrolls in voice. Usage: /airhorn in any channel while in voice.',
    look: ['#EB459E', 'Airhorns on demand 📯', 'loud'],
  },
  {
    kind: 'time',
    userId: 'u_timebot',
    name: 'TimeBot',
    glyph: '🕒',
    price: 100,
    commands: ['/time'],
    desc: 'Server time. Usage: /time',
    look: ['#00AFF4', 'What time is it? ⏰', 'ticking'],
  },
  {
    kind: 'calc',
    userId: 'u_calcbot',
    name: 'CalcBot',
    glyph: '🔢',
    price: 150,
    commands: ['/calc'],
    desc: 'Quick math. Usage: /calc 12*8+3',
    look: ['#FEE75C', 'Math, instantly 🔢', 'calculating'],
  },
  {
    kind: 'joke',
    userId: 'u_jokebot',
    name: 'JokeBot',
    glyph: '😂',
    price: 100,
    commands: ['/joke'],
    desc: 'Certified funny. Usage: /joke',
    look: ['#EB459E', 'Certified funny 😂', 'joking'],
  },
  {
    kind: 'quote',
    userId: 'u_quotebot',
    name: 'QuoteBot',
    glyph: '✨',
    price: 100,
    commands: ['/quote'],
    desc: 'Words to live by. Usage: /quote',
    look: ['#99AAB5', 'Words to live by ✨', 'quoting'],
  },
  {
    kind: 'fact',
    userId: 'u_factbot',
    name: 'FactBot',
    glyph: '🧠',
    price: 100,
    commands: ['/fact'],
    desc: 'Actually… Usage: /fact',
    look: ['#57F287', 'Actually… 🧠', 'facting'],
  },
  {
    kind: 'compliment',
    userId: 'u_compbot',
    name: 'ComplimentBot',
    glyph: '💝',
    price: 150,
    commands: ['/compliment'],
    desc: 'Feel good. Usage: /compliment @someone',
    look: ['#FF5FA2', 'You look great today 💝', 'complimenting'],
  },
  {
    kind: 'stats',
    userId: 'u_statbot',
    name: 'StatsBot',
    glyph: '📊',
    price: 400,
    commands: ['/stats'],
    desc: 'Server numbers. Usage: /stats',
    look: ['#5865F2', 'Server numbers 📊', 'counting'],
  },
  {
    kind: 'whois',
    userId: 'u_whoisbot',
    name: 'WhoIsBot',
    glyph: '🔍',
    price: 300,
    commands: ['/whois'],
    desc: 'Look someone up. Usage: /whois lumenfox',
    look: ['#7c8aff', 'Who is who? 🔍', 'looking up'],
  },
  {
    kind: 'rules',
    userId: 'u_rulesbot',
    name: 'RulesBot',
    glyph: '📜',
    price: 150,
    commands: ['/rules'],
    desc: 'Server rules. Usage: /rules',
    look: ['#FEE75C', 'Know the rules 📜', 'reading'],
  },
  {
    kind: 'events',
    userId: 'u_eventsbot',
    name: 'EventsBot',
    glyph: '📅',
    price: 300,
    commands: ['/events'],
    desc: 'Upcoming events. Usage: /events',
    look: ['#00AFF4', 'What is happening? 📅', 'scheduling'],
  },
  {
    kind: 'roles',
    userId: 'u_rolesbot',
    name: 'RolesBot',
    glyph: '🎭',
    price: 200,
    commands: ['/roles'],
    desc: 'All server roles. Usage: /roles',
    look: ['#B366FF', 'All the roles 🎭', 'listing'],
  },
  {
    kind: 'avatar',
    userId: 'u_avatarbot',
    name: 'AvatarBot',
    glyph: '🖼️',
    price: 200,
    commands: ['/avatar'],
    desc: 'Show an avatar. Usage: /avatar or /avatar lumenfox',
    look: ['#EB459E', 'Show avatars 🖼️', 'posing'],
  },
  {
    kind: 'invite',
    userId: 'u_invitebot',
    name: 'InviteBot',
    glyph: '📨',
    price: 250,
    commands: ['/invite'],
    desc: 'Server invite link. Usage: /invite',
    look: ['#57F287', 'Bring friends 📨', 'inviting'],
  },
  {
    kind: 'trivia',
    userId: 'u_triviabot',
    name: 'TriviaBot',
    glyph: '🏆',
    price: 600,
    commands: ['/trivia'],
    desc: 'Quiz with diamond prizes. Usage: /trivia, then answer!',
    look: ['#FEE75C', 'Winner gets gems 🏆', 'quizzing'],
  },
  {
    kind: 'warn',
    userId: 'u_warnbot',
    name: 'WarnBot',
    glyph: '⚠️',
    price: null,
    commands: ['/warn'],
    desc: 'Official warnings on record. Usage: /warn lumenfox reason 🔒 Co-Owner+',
    look: ['#ED4245', 'Official warnings ⚠️', 'warning'],
  },
  {
    kind: 'purge',
    userId: 'u_purgebot',
    name: 'PurgeBot',
    glyph: '🧹',
    price: null,
    commands: ['/purge'],
    desc: 'Bulk-delete channel messages. Usage: /purge 10 🔒 Owner',
    look: ['#8A0303', 'Cleans channels 🧹', 'purging'],
  },
  {
    kind: 'slowmode',
    userId: 'u_slowbot',
    name: 'SlowBot',
    glyph: '🐢',
    price: null,
    commands: ['/slowmode'],
    desc: 'Slow down a channel. Usage: /slowmode 10 or /slowmode off 🔒 Owner',
    look: ['#4682B4', 'Slow down 🐢', 'slowing'],
  },
  {
    kind: 'pin',
    userId: 'u_pinbot',
    name: 'PinBot',
    glyph: '📌',
    price: null,
    commands: ['/pin'],
    desc: 'Pin a replied message. Usage: reply + /pin 🔒 Co-Owner+',
    look: ['#FFD700', 'Pins the good stuff 📌', 'pinning'],
  },
  {
    kind: 'game',
    userId: 'u_gamebot',
    name: 'GameBot',
    glyph: '🎮',
    price: 0,
    commands: ['/playing', '/players', '/steam'],
    desc: 'Rich Presence: share what you play. Usage: /playing Elden Ring · /players · /steam',
    look: ['#9B30FF', 'What are you playing? 🎮', 'gaming'],
  },
  {
    kind: 'watch',
    userId: 'u_watchbot',
    name: 'WatchBot',
    glyph: '🍿',
    price: 0,
    commands: [
      '/watch',
      '/watchnow',
      '/watchadd',
      '/watchlist',
      '/watchvote',
      '/watchoptions',
      '/watchpick',
      '/nowplaying',
    ],
    desc: 'Watch parties + request queue. Usage: /watch <url> · /watchadd · /nowplaying',
    look: ['#FF0000', 'Watch parties 🍿', 'watching'],
  },
]

/**
 * Takes the look off each entry and keeps the order of the list. The entries are new objects, but
 * their command arrays are the very ones the levels are drawn from, and readonly guards them only
 * at compile time. Treat them as fixed.
 */
export const BOT_CATALOG: readonly CatalogueBot[] = BOTS.map(({ look, ...bot }) => bot)

/** The accounts that the bots speak through. */
export const BOT_USERS = BOTS.flatMap(({ userId: id, name: username, look }) => {
  // The built-in bot has no look and already has an account, so making one here would give its id
  // a second. The empty array vanishes in flatMap: 25 entries give 24 accounts. Any other bot
  // entered without a look would be left out just as quietly.
  if (!look) return []
  // All three are plain strings, so the compiler won't notice if two are swapped in an entry. For
  // TimeBot they are '#00AFF4', 'What time is it? ⏰' and 'ticking', in that order.
  const [avatarColor, bio, customStatus] = look
  // The id is the entry's userId unchanged, which is all that ties an account to its bot. The `as
  // const` keeps the status as the literal 'online', where it would otherwise widen to any string
  // and no longer fit a type that lists the allowed ones.
  return { id, username, bot: true, email: '', avatarColor, bio, status: 'online' as const, customStatus }
})

/** Who may give which order: 1 the founder, 2 co-owners as well, 3 everyone. */
export const BOT_COMMAND_LEVELS: Readonly<Record<string, number>> = Object.fromEntries([
  ...[...BOTS.flatMap(({ commands }) => commands), '/shrug', '/tableflip', '/tenor']
    .filter((command) => command.startsWith('/'))
    .map((command) => [command, 3]),
  ...['/warn', '/pin'].map((command) => [command, 2]),
  ...L1_COMMANDS.map((command) => [command, 1]),
])

/** The lowest level that one of a bot's orders asks for. */
export const botMinLevel = ({ commands }: CatalogueBot) =>
  Math.min(
    3,
    ...commands.filter((command) => command.startsWith('/')).map((command) => BOT_COMMAND_LEVELS[command] ?? 3),
  )
