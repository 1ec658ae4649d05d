/** Games in messages: a challenge, and the moves that answer it. */
import { GAMES, gameNew, gamePlay, gameWinner, isGameKind } from '../../../common/games/games.ts'
import type { ChatGame } from '../../../common/records/game.ts'
import type { Message } from '../../../common/records/message.ts'
import type { User } from '../../../common/records/user.ts'
import { refuse } from '../../core/http.ts'
import { messageById, userById } from '../../core/look-ups.ts'
import { fields, text, whole } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { seenChannel } from '../../guilds/channels.ts'
import { createMessage } from '../../messages/create.ts'
import { changed } from '../../messages/editing.ts'
import { writablePlace } from '../../messages/places.ts'
import { tell } from '../../messages/tell.ts'
import { rewardDiamonds } from '../../wallet/earning.ts'
import { canAfford } from '../../wallet/spending.ts'
import { addLine, gameEscrow, gameRefund, gameSettleBets } from './stakes.ts'

const HIGHEST_BET = 100_000
const REWARD = 10

/** The second player stakes with their first move. Without the money for it, the game is a friendly one. */
function acceptBet(world: World, me: User, message: Message, game: ChatGame) {
  // Turns count from 0, so turn 1 is the second player's first move. An entry in escrow means that
  // the stake was taken on an earlier try whose move was refused, and it must not be taken again.
  if (!game.bet || game.turn !== 1 || game.escrow[me.id]) return
  if (gameEscrow(world, me, game, game.bet)) return
  // With the bet at 0 afterwards, another try returns at the top and does not add the line twice.
  gameRefund(world, game, 'void')
  game.bet = 0
  addLine(message, '_(opponent could not cover the bet — friendly game, stakes refunded)_')
  // Sent here as well as after the move, because that move may still be refused when the stake has
  // already gone back.
  changed(world, message)
}

function endIfDecided(world: World, message: Message, game: ChatGame) {
  const result = gameWinner(game)
  if (!result) return
  game.winner = result
  // X is the challenger, players[0], and O the opponent, players[1].
  const winner = result === 'draw' ? undefined : userById(world, game.players[result === 'X' ? 0 : 1])
  if (winner) rewardDiamonds(world, winner, REWARD, `game-win:${game.kind}`)
  const promoted = game.kind === 'chess' && game.promoted ? ' _(promotion auto-queens)_' : ''
  addLine(message, winner ? `**${winner.username} wins!** +${REWARD}💎${promoted}` : '**Draw!**')
  gameSettleBets(world, message, game, result, winner?.id)
}

export function chatGames(world: World) {
  const { http } = world

  http.post('/api/channels/:cid/game', { wallet: true }, ({ me, params, body }) => {
    const { channel } = seenChannel(world, me, params.cid)
    writablePlace(world, me, channel.id)
    const { kind, opponentId, bet: wanted } = fields(body)
    if (!isGameKind(kind)) return refuse(400, 'ttt, c4, checkers or chess')
    const opponent = userById(world, text(opponentId, 64))
    if (!opponent || opponent.bot || opponent.id === me.id) return refuse(400, 'pick a real opponent')

    const bet = whole(wanted, 0, HIGHEST_BET, 0)
    if (bet && !canAfford(world, me, bet)) refuse(402, `You need ${bet}💎 to post that bet`)
    const { name, glyphs } = GAMES[kind]
    const stake = bet ? ` _(💎${bet} bet each — opponent stakes on first move)_` : ''
    const content = `${glyphs} **${name}:** ${me.username} vs ${opponent.username} — tap a square!${stake}`
    const { message } = createMessage(world, me.id, channel.id, { content })
    if (!message) return refuse(422, 'blocked')

    const game = gameNew(kind, me.id, opponent.id)
    // The game is there by now: no stake is ever taken for one that was stopped.
    if (bet) gameEscrow(world, me, game, bet)
    // The copy has to come after gameEscrow, which puts a new escrow object on game; a copy made
    // earlier would lack the challenger's stake.
    message.game = { ...game, bet }
    world.save()
    // Told last, so that the message goes out with its game on it.
    tell(world, 'message_create', message)
    return { ok: true, message }
  })

  http.post('/api/messages/:mid/game', { wallet: true }, ({ me, params, body }) => {
    const message = messageById(world, params.mid)
    const game = message?.game
    if (!game || game.winner) return refuse(400, 'no live game here')
    // Even turns belong to the challenger: turn 4 gives players[0], turn 5 players[1].
    if (game.players[game.turn % 2] !== me.id) refuse(403, 'not your turn')
    acceptBet(world, me, message, game)
    // Plays the move on the game itself and returns words only when it is refused. The stake was
    // settled just before, so it stays taken even then.
    const refusal = gamePlay(game, fields(body))
    if (refusal) refuse(400, refusal)
    // Comes before the message is sent, so that one update carries the move, the result and the
    // settled pot.
    endIfDecided(world, message, game)
    return { ok: true, ...changed(world, message) }
  })
}
