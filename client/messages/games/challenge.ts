/** Challenging someone to a game in the open channel. */
import { html } from 'lit-html'
import { GAMES, type GameKind } from '../../../common/games/games.ts'
import { api, path } from '../../page/api.ts'
import { choiceModal, confirmModal, inputModal } from '../../page/dialogs.ts'
import { attempt, toast } from '../../page/notices.ts'
import type { ClientMessage } from '../../page/state.ts'
import { S } from '../../page/state.ts'
import { userPicker } from '../../people/user-picker.ts'
import { nameOf } from '../../people/users.ts'
import { addMessage } from '../held.ts'

/**
 * The most that one player can wager; a higher number is lowered to it without a notice.
 */
const HIGHEST_BET = 100_000

const KINDS: readonly { label: string; value: GameKind }[] = [
  { label: 'Tic-tac-toe', value: 'ttt' },
  { label: 'Connect four', value: 'c4' },
  { label: 'Checkers', value: 'checkers' },
  { label: 'Chess', value: 'chess' },
]

async function post(kind: GameKind, opponentId: string, bet = 0) {
  // Kept from before the request, since the person may open another channel while it runs. The
  // answer is added only if the same channel is still open, but the notice comes either way.
  const { channelId } = S
  const answer = await attempt(() =>
    api<{ message: ClientMessage }>('POST', path`/api/channels/${channelId}/game`, { kind, opponentId, bet }),
  )
  if (!answer) return
  if (S.channelId === channelId) addMessage(answer.message)
  const stake = bet ? `💎${bet.toLocaleString()} each, winner takes all` : 'tap squares to play'
  toast(`🎮 Challenge posted — ${stake}`)
}

/** Someone may be challenged where a guild's channel is open. */
export const canChallenge = (userId: string) => !!S.activeChannel && userId !== S.user?.id && !S.users[userId]?.bot

export async function challenge(userId: string) {
  const name = nameOf(userId, S.guildId)
  // Leaving any of the dialogs ends the challenge before something is posted.
  const kind = await choiceModal(`Challenge ${name}`, KINDS)
  if (!kind) return
  const typed = await inputModal(
    'Diamond bet (optional)',
    'Wager each, winner takes all minus 5% burn (0 = friendly):',
    '0',
  )
  // Null means the dialog was left, which differs from an empty text: that counts as 0, a friendly
  // game.
  if (typed === null) return
  // Whole diamonds between 0 and the highest bet: "12.9" gives 12, "-5" and "abc" give 0, and
  // "250000" gives 100,000.
  const bet = Math.min(HIGHEST_BET, Math.max(0, Math.floor(Number(typed)) || 0))
  const words = html`Wager <b>💎${bet.toLocaleString()}</b> each on ${GAMES[kind].name} vs <b>${name}</b>? Winner takes all (minus 5% burn).`
  // Only a real bet has to be confirmed; a friendly game is posted right away.
  if (bet && !(await confirmModal('Diamond bet?', words, 'Wager'))) return
  await post(kind, userId, bet)
}

/**
 * Expects a name in lower case and looks for parts of it, so "connect four" gives "c4". A name
 * that matches nothing falls back to tic-tac-toe.
 */
function kindNamed(name: string): GameKind {
  if (name.includes('chess')) return 'chess'
  if (name.includes('checker')) return 'checkers'
  return name.includes('connect') || name.includes('c4') ? 'c4' : 'ttt'
}

/** From the card of a game that was mentioned. */
export async function inviteToPlay(game: string) {
  if (!S.activeChannel) return toast('🎮 Open a server channel, then invite from there')
  const name = game.toLowerCase()
  // Only the first person picked is challenged, and with nobody picked nothing is posted.
  const [opponent] = await userPicker(`🎮 ${name || 'Game'} — challenge who?`)
  // No bet is handed over, so it is 0 and there is no question about diamonds on this path.
  if (opponent) await post(kindNamed(name), opponent)
}
