/** Questions that moderators put to a channel: two minutes, one prize. */
import { refuse } from '../../core/http.ts'
import type { World } from '../../core/world.ts'
import { memory } from '../../core/world.ts'
import { seenChannel } from '../../guilds/channels.ts'
import { guildCan } from '../../guilds/permissions.ts'
import { createMessage } from '../../messages/create.ts'
import { tell } from '../../messages/tell.ts'
import { pick } from '../speaking.ts'
import { setQuestion, TRIVIA_BOT } from '../trivia.ts'

const TIME = 120_000

type Pair = readonly [question: string, answer: string]

/**
 * The type asks for at least one pair, so pick has something to choose from. Answers are compared
 * in the form they have here, so numbers are written as digits.
 */
const TRIVIA_BANK: readonly [Pair, ...Pair[]] = [
  ['What planet is known as the Red Planet?', 'mars'],
  ['How many sides does a hexagon have?', '6'],
  ['How many seconds in an hour?', '3600'],
  ['What is the capital of Japan?', 'tokyo'],
  ['Which gas do plants take in to grow?', 'carbon dioxide'],
  ['How many bones does an adult human have?', '206'],
  ['What is the largest planet of our solar system?', 'jupiter'],
  ['Which animal is the tallest on land?', 'giraffe'],
  ['What is the chemical symbol for gold?', 'au'],
  ['How many legs does a spider have?', '8'],
  ['How many strings does a guitar usually have?', '6'],
  ['What is the square root of 144?', '12'],
  ['Which planet has the widest rings?', 'saturn'],
  ['Which country has the shape of a boot?', 'italy'],
  ['What is frozen water called?', 'ice'],
  ['How many keys does a full piano have?', '88'],
  ['Which sea creature has three hearts?', 'octopus'],
  ['What is the smallest prime number?', '2'],
  ['Which desert is the largest hot one?', 'sahara'],
  ['In which year did people first walk on the Moon?', '1969'],
]

/** Channels whose two minutes are running, even when somebody knew the answer already. */
const triviaLive = memory(() => new Set<string>())

/**
 * A message that was stopped is not told to anyone.
 */
function post(world: World, channelId: string, content: string) {
  const { message } = createMessage(world, TRIVIA_BOT, channelId, { content })
  if (message) tell(world, 'message_create', message)
}

export function triviaNight(world: World) {
  world.http.post('/api/channels/:cid/trivia', ({ me, params }) => {
    const { guild, channel } = seenChannel(world, me, params.cid)
    if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'mods only')
    const { id } = channel
    // Two things keep a channel busy: a question still open in the store, whoever asked it, and a
    // timer still running. If an answer comes after 30 seconds, the next question here has to wait
    // for the other 90; otherwise two timers would run for one channel.
    if (world.store.trivia?.[id] || triviaLive(world).has(id)) refuse(400, 'a question is already live here')

    const [question, answer] = pick(TRIVIA_BANK)
    // The question is set before it is posted, so it is already open when people first read it.
    setQuestion(world, id, { q: question, a: answer.toLowerCase() })
    triviaLive(world).add(id)
    post(world, id, `🧠 **TRIVIA:** ${question}\nFirst exact reply wins 5💎 — 2 minutes!`)
    // Runs whether or not somebody answered. It frees the channel first, then ends the question
    // only if the store still holds the same one; an answered or replaced question gets no
    // "Time!".
    world.after('trivia time', TIME, () => {
      triviaLive(world).delete(id)
      // The bot may have been asked for another one meanwhile.
      if (world.store.trivia?.[id]?.q !== question) return
      // The answer in the next line comes from this closure and not from the store, so it can
      // still be named once the question is cleared.
      setQuestion(world, id)
      post(world, id, `🧠 Time! Nobody got it — the answer was **${answer}**.`)
    })
    return { ok: true }
  })
}
