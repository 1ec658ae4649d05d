/** The casino: slots and a hand of blackjack, as the world's helper deals them. */
import { randomInt } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { credit } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds, note } from '../wallet/spending.ts'

const FACES = ['🍒', '🍋', '🔔', '⭐', '💎'] as const

interface Outcome {
  /** How many times the bet comes back. */
  mult: number
  win: number
  /** What the helper says. */
  text: string
}

const betOf = (value: string | undefined) => Math.min(1_000, Math.max(1, Math.floor(Number(value) || 10)))

/** Writes down what a game brought or took. */
function settle(world: World, user: User, amount: number, game: string) {
  if (amount < 0) return chargeDiamonds(world, user, -amount, game)
  note(user, amount, game)
  credit(world, user, amount)
}

/** Has someone play for a bet, if they have it, while nothing else spends from their purse. */
const play =
  <Game extends { mult: number }>(name: string, deal: () => Game, tell: (game: Game, win: number) => string) =>
  (world: World, userId: string, value?: string): Promise<(Game & Outcome) | { error: string }> =>
    withWalletLock(world, userId, () => {
      const [user, bet] = [userById(world, userId), betOf(value)]
      if (!user || !canAfford(world, user, bet)) return { error: 'cannot cover that bet' }
      const game = deal()
      const win = bet * game.mult
      settle(world, user, win - bet, name)
      return { ...game, win, text: tell(game, win) }
    })

function spin() {
  const reels = Array.from({ length: 3 }, () => FACES[randomInt(FACES.length)] ?? '💎')
  const different = new Set(reels).size
  const triple = reels[0] === '💎' ? 20 : 8
  return { reels, mult: different === 1 ? triple : different === 2 ? 2 : 0 }
}

export const casinoSlots = play('slots', spin, ({ reels, mult }, win) => {
  const outcome = win ? `won 💎${win} (×${mult})` : 'no luck'
  return `🎰 ${reels.join(' ')} — ${outcome} _(pair ×2 · trips ×8 · 💎💎💎 ×20)_`
})

/** An ace counts as one, and whoever wears a crown as ten. */
const card = () => Math.min(10, randomInt(1, 14))

function hand() {
  const player = card() + card()
  let dealer = card() + card()
  while (dealer < 17) dealer += card()
  return { player, dealer, mult: dealer > 21 || player > dealer ? 2 : player === dealer ? 1 : 0 }
}

export const casinoBj = play('blackjack', hand, ({ player, dealer, mult }, win) => {
  const outcome = [`dealer takes it`, 'push, bet back', `won 💎${win}`][mult]
  return `🃏 You **${player}** vs dealer **${dealer}** — ${outcome} _(win ×2 · push ×1, dealer stands on 17)_`
})
