/** Polls as they stand in a message, and voting in them. */
import { html, nothing } from 'lit-html'
import type { Poll } from '../../common/records/message.ts'
import { tfmt } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { change } from './changing.ts'

/**
 * Counts a poll's votes, draws its card and sends new votes. pollCounts makes a Tally from the
 * stored votes, and pollCard turns that into shares and marks. Pressing an option of a plain poll
 * votes at once, while in a ranked poll it only changes an unsent order in the ranking map, which
 * sendRanking later posts.
 */
interface Tally {
  counts: number[]
  total: number
  /** The person's own choices, the most liked first. */
  mine: readonly number[]
}

export function pollCounts(
  { options, votes, ranked, anonymous, anonVotes, anonVoters }: Poll,
  me = S.user?.id ?? '',
): Tally {
  // A vote may be one number or a list; this makes both a list, so 2 becomes [2] and [2, 0] stays
  // as it is.
  const choices = Object.values(votes).map((choice) => [choice].flat())
  const own = votes[me]
  const mine = own === undefined ? [] : [own].flat()
  if (ranked) {
    // With three options, first place earns 3 points, second 2, third 1, and an option left out 0.
    // The order [2, 0] thus gives option 2 three points and option 0 two.
    const points = (option: number) =>
      choices.reduce((sum, order) => sum + (order.includes(option) ? options.length - order.indexOf(option) : 0), 0)
    return { counts: options.map((_, i) => points(i)), total: choices.length, mine }
  }
  // Anonymous votes are kept as bare counts, so the person's own choice cannot be told and mine
  // stays empty.
  if (anonymous) return { counts: options.map((_, i) => anonVotes[i] ?? 0), total: anonVoters.length, mine: [] }
  return {
    counts: options.map((_, i) => choices.filter(([choice]) => choice === i).length),
    total: choices.length,
    mine,
  }
}

/** Orders of preference that are being made, by message. */
const ranking = new Map<string, number[]>()
export const rankingOf = (messageId: string) => ranking.get(messageId)

const vote = (id: string, choice: { index: number } | { rank: number[] }) => change(id, 'vote', choice)

function rank(id: string, option: number) {
  const order = ranking.get(id) ?? []
  // A second press takes the option out and those behind it move up: [2, 0] becomes [0] after
  // pressing 2. The order starts empty, not from a ranking already sent.
  ranking.set(id, order.includes(option) ? order.filter((own) => own !== option) : [...order, option])
  repaint()
}

async function sendRanking(id: string) {
  const order = ranking.get(id) ?? []
  if (!order.length) return toast('Tap options in preference order first')
  // The order is dropped only once the vote went through, so after a failure it can be sent again.
  if (await vote(id, { rank: order })) ranking.delete(id)
  repaint()
}

function clearRanking(id: string) {
  ranking.delete(id)
  repaint()
}

const votes = (total: number) => `${total} ${total === 1 ? 'vote' : 'votes'}`

const when = (at: number) =>
  `${new Date(at).toLocaleDateString([], { weekday: 'short', day: 'numeric', month: 'short' })} ${tfmt(at)}`

export const pollCard = ({ id, poll }: ClientMessage) => {
  if (!poll) return nothing
  const { counts, total, mine } = pollCounts(poll)
  // A closesAt of 0 means that the poll never closes.
  const closed = poll.closesAt > 0 && poll.closesAt < Date.now()
  // An unsent order is shown in place of the stored one; clearing it brings the stored one back.
  const order = ranking.get(id) ?? mine
  // The most an option can reach. In a ranked poll that is everyone putting it first: 4 voters and
  // 3 options make 12, so 6 points fill half the bar.
  const most = poll.ranked ? total * poll.options.length : total
  const option = (words: string, i: number) => {
    // Without votes the divisor would be 0, so the share is set to 0 directly.
    const share = most ? Math.round(((counts[i] ?? 0) / most) * 100) : 0
    // This is -1 for an option not chosen, and 0 for the first place, so the checks below compare
    // with 0 rather than test for truth.
    const place = order.indexOf(i)
    const press = () => (poll.ranked ? rank(id, i) : vote(id, { index: i }))
    return html`
      <button type="button" class="option" ?disabled=${closed} aria-pressed=${place >= 0} style="--share: ${share}%" @click=${press}>
        ${poll.ranked && place >= 0 ? html`<b>#${place + 1}</b>` : nothing}
        <span>${words}</span>
        ${!poll.ranked && place >= 0 ? icon('check') : nothing}
        <b class="share">${poll.ranked ? `${counts[i]} pts` : `${share}%`}</b>
      </button>`
  }
  const facts = [
    votes(total) + (poll.ranked ? ' (Borda points)' : ''),
    poll.anonymous && 'anonymous',
    poll.ranked && 'ranked-choice',
    closed && 'closed',
    !closed && poll.closesAt > 0 && `closes ${when(poll.closesAt)}`,
  ]
  return html`
    <div class="card poll">
      <header><h3>${poll.question}</h3><small>${facts.filter(Boolean).join(' · ')}</small></header>
      ${poll.options.map(option)}
      ${
        poll.ranked && !closed
          ? html`<footer>
              <button type="button" class="main small" @click=${() => sendRanking(id)}>Vote ranking</button>
              <button type="button" class="quiet small" @click=${() => clearRanking(id)}>Clear</button>
              <small>Tap options in order of preference, then Vote ranking.</small>
            </footer>`
          : nothing
      }
    </div>`
}
