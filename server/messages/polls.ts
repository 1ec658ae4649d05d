/** Polls: voting, and what came of those that close. */
import { createHmac } from 'node:crypto'
import type { Message, Poll } from '../../common/records/message.ts'
import { refuse } from '../core/http.ts'
import { messageById } from '../core/look-ups.ts'
import { fields } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { questTick } from '../wallet/quests.ts'
import { say } from './create.ts'
import { changed } from './editing.ts'
import { readable } from './places.ts'

/**
 * Gives the index back, or undefined if it names no option. Index 0 is valid but falsy, so callers
 * have to test with ?? and not with ||.
 */
const optionOf = ({ options }: Poll, value: unknown) =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value < options.length ? value : undefined

/** In an anonymous poll a voter goes by a sign of their own, which tells nobody but the world who they are. */
function voterOf(world: World, { id, poll }: Message, userId: string) {
  // Someone already recorded under their plain id keeps it; a new sign would let them count a
  // second time.
  const isKnown = poll?.votes[userId] !== undefined || poll?.anonVoters.includes(userId)
  if (!poll?.anonymous || isKnown) return userId
  // The same person gets the same sign each time in one poll, which is how a repeated vote is
  // noticed, but another sign in the next poll because the message id is mixed in. Changing the
  // secret changes the signs of running polls as well.
  return createHmac('sha256', world.settings.secret).update(`${id} ${userId}`).digest('hex').slice(0, 24)
}

function vote(poll: Poll, voter: string, given: Readonly<Record<string, unknown>>) {
  if (poll.ranked) {
    // A lone index is taken as a ranking with one place. The cut at 100 bounds the work on an
    // overlong list before its values are checked.
    const wanted = Array.isArray(given.rank) ? given.rank.slice(0, 100) : [given.index]
    // Unknown values vanish and a repeated option keeps its first place: with three options, 0, 1,
    // 1, 9, 2 becomes 0, 1, 2.
    const rank = [...new Set(wanted.flatMap((value) => optionOf(poll, value) ?? []))]
    if (!rank.length) refuse(400, 'bad ranking')
    poll.votes = { ...poll.votes, [voter]: rank }
    return
  }
  const index = optionOf(poll, given.index) ?? refuse(400, 'bad option')
  if (!poll.anonymous) {
    poll.votes = { ...poll.votes, [voter]: index }
    return
  }
  // The counts do not say which option a voter took, so an earlier vote cannot be taken back and a
  // second one is refused.
  if (poll.anonVoters.includes(voter)) refuse(400, 'already voted (anonymous — one vote each)')
  poll.anonVoters = [...poll.anonVoters, voter]
  poll.anonVotes = { ...poll.anonVotes, [index]: (poll.anonVotes[index] ?? 0) + 1 }
}

/** What each option got: points by place in a ranked poll, else votes. */
function tally({ options, ranked, anonymous, votes, anonVotes }: Poll) {
  const cast = Object.values(votes)
  return options.map((option, i) => {
    if (ranked) {
      // Options left out of a ranking give -1 and must be dropped, or with three options each
      // would earn 3 + 1 = 4 points, more than a first place.
      const places = cast.map((rank) => (Array.isArray(rank) ? rank.indexOf(i) : -1)).filter((place) => place >= 0)
      return `• ${option}: **${places.reduce((sum, place) => sum + options.length - place, 0)} pts**`
    }
    return `• ${option}: **${anonymous ? (anonVotes[i] ?? 0) : cast.filter((choice) => choice === i).length}**`
  })
}

/**
 * A closing time of 0 means that the poll never falls due.
 */
const isDue = ({ poll }: Message) => !!poll?.closesAt && poll.closesAt <= Date.now() && !poll.resultsPosted

export function polls(world: World) {
  world.http.post('/api/messages/:mid/vote', ({ me, params, body }) => {
    const message = readable(world, me, params.mid, 'no poll')
    const { poll } = message
    if (!poll) refuse(404, 'no poll')
    if (poll.closesAt && poll.closesAt < Date.now()) refuse(410, 'poll closed')
    vote(poll, voterOf(world, message, me.id), fields(body))
    // Reached just when the vote was accepted, as each refusal above ends the request.
    questTick(world, me.id, 'poll')
    return changed(world, message)
  })

  world.every('close polls', 60_000, () => {
    // Works on a list taken beforehand and looks each message up again by id, because say adds to
    // the stored messages while the loop runs.
    for (const { id } of world.store.messages.filter(isDue)) {
      const { poll, channelId, quar } = messageById(world, id) ?? {}
      if (!poll || !channelId) continue
      // Marked before anything is said, so a later run cannot publish the same result twice, even
      // if saying it fails.
      poll.resultsPosted = true
      world.save()
      // What someone in quarantine asked stays between them and the moderators.
      if (quar) continue
      say(world, channelId, [`📊 **Poll closed:** ${poll.question}`, ...tally(poll)].join('\n'))
    }
  })
}
