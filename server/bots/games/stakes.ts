/** Stakes on games in messages: held until a game is decided, and given back when it never is. */
import type { ChatGame, Outcome } from '../../../common/records/game.ts'
import type { Message } from '../../../common/records/message.ts'
import type { User } from '../../../common/records/user.ts'
import { messageById, userById } from '../../core/look-ups.ts'
import type { World } from '../../core/world.ts'
import { credit } from '../../wallet/paying.ts'
import { canAfford, chargeDiamonds, note } from '../../wallet/spending.ts'

const HOUR = 60 * 60 * 1_000
const LONGEST = 7 * 24 * HOUR
/** The share of a pot that nobody gets. */
const BURN = 0.05

/** Puts a line under what a message says. */
export function addLine(message: Message, line: string) {
  message.content += `\n${line}`
}

function pay(world: World, user: User, amount: number, reason: string) {
  note(user, amount, reason)
  credit(world, user, amount)
}

/** Takes a stake from a player; false when they can't afford it. */
export function gameEscrow(world: World, user: User, game: ChatGame, amount: number) {
  if (!canAfford(world, user, amount)) return false
  chargeDiamonds(world, user, amount, `game-bet:${game.kind}`)
  game.escrow = { ...game.escrow, [user.id]: (game.escrow[user.id] ?? 0) + amount }
  return true
}

/** Gives all stakes back. */
export function gameRefund(world: World, game: ChatGame, why = '') {
  const stakes = Object.entries(game.escrow)
  game.escrow = {}
  for (const [id, amount] of stakes) {
    const user = userById(world, id)
    if (user && amount > 0) pay(world, user, amount, `game-refund:${why || game.kind}`)
  }
}

/** Gives the pot to the winner, less what is burnt of it. */
export function gamePayWinner(world: World, game: ChatGame, winnerId: string) {
  const pot = Object.values(game.escrow).reduce((sum, amount) => sum + amount, 0)
  const fee = Math.floor(pot * BURN)
  game.escrow = {}
  const winner = userById(world, winnerId)
  if (winner && pot > 0) pay(world, winner, pot - fee, `game-win-pot:${game.kind}`)
  return { pot, fee }
}

/** Settles what was staked on a game that is over, and says so under it. */
export function gameSettleBets(world: World, message: Message, game: ChatGame, result: Outcome, winnerId?: string) {
  if (!game.bet) return
  if (result === 'draw' || !winnerId) {
    gameRefund(world, game, 'draw')
    return addLine(message, '_(draw — bets refunded)_')
  }
  const { pot, fee } = gamePayWinner(world, game, winnerId)
  if (pot) addLine(message, `_💎 pot ${pot} → winner${fee ? ` (−${fee} burn)` : ''}_`)
}

const isOpen = ({ game }: Readonly<Message>) => !!game && game.bet > 0 && !game.winner && !game.refunded

const isAbandoned = (message: Readonly<Message>) =>
  isOpen(message) && Date.now() - Date.parse(message.game?.at || message.createdAt) >= LONGEST

export function stakes(world: World) {
  world.when('messagesRemoved', ({ messages, why }) => {
    for (const { game } of messages.filter(isOpen)) if (game) gameRefund(world, game, why)
  })

  // A world that restarts every night would never come to a daily round.
  world.every('abandoned bets', HOUR, () => {
    for (const { id } of world.store.messages.filter(isAbandoned)) {
      const message = messageById(world, id)
      if (!message?.game) continue
      gameRefund(world, message.game, 'expired')
      Object.assign(message.game, { bet: 0, refunded: true })
      addLine(message, '_(bet expired — stakes refunded)_')
      world.save()
    }
  })
}
