/** Playing on the boards: choosing a piece, and having the world move it. */

import { chkMoves, chkSide } from '../../../common/games/checkers.ts'
import { chessLegal } from '../../../common/games/chess.ts'
import { indexOf, same, squareOf } from '../../../common/games/squares.ts'
import type { ChatGame, Checkers, Chess } from '../../../common/records/game.ts'
import { toast } from '../../page/notices.ts'
import { S } from '../../page/state.ts'
import { repaint } from '../../page/views.ts'
import { change } from '../changing.ts'
import { heldMessage } from '../held.ts'
import { isFirsts } from './pieces.ts'

export const toMove = ({ players, turn }: ChatGame) => players[turn % 2 ? 1 : 0]
export const isMyMove = (game: ChatGame) => !game.winner && toMove(game) === S.user?.id

/** The one piece that is chosen, over all boards. */
let selected: { mid: string; from: number } | null = null

export const selectedOn = (mid: string) => (selected?.mid === mid ? selected.from : undefined)

function select(next: typeof selected) {
  selected = next
  repaint()
}

/** Where the piece on a square can go now. */
export function targetsFrom(game: Chess | Checkers, index: number) {
  const from = squareOf(index)
  const moves =
    game.kind === 'chess'
      ? chessLegal(game, ...from)
      : chkMoves(game.board, chkSide(game.turn), game.chain).moves.filter((move) => same(move.from, from))
  return moves.map(({ to }) => indexOf(to))
}

const isMine = (game: Chess | Checkers, piece: string | undefined) =>
  !!piece && isFirsts(game, piece) === (game.turn % 2 === 0)

/** A cell of three by three, or a column to drop into. */
export const markCell = (mid: string, cell: number) => change(mid, 'game', { cell })

/** The first tap takes a piece, the second says where it goes. */
export async function gameTap(mid: string, index: number) {
  const game = heldMessage(mid)?.game
  if (!game || game.winner || game.kind === 'ttt' || game.kind === 'c4') return
  if (!isMyMove(game)) return toast('⏳ Their move — watch and learn')
  const [row, column] = squareOf(index)
  const piece = game.board[row]?.[column]
  const from = selectedOn(mid)
  if (from === index) return select(null)
  // Whoever taps another piece of theirs has changed their mind: none can take its own.
  if (from === undefined || isMine(game, piece)) {
    if (!isMine(game, piece)) return toast('👆 Tap one of YOUR pieces first')
    if (game.kind === 'checkers' && game.chain && !same(game.chain, [row, column]))
      return toast('⛓️ Finish the multi-jump with the glowing piece')
    return select({ mid, from: index })
  }
  select(null)
  const moved = await change(mid, 'game', { from, to: index })
  // A piece that must jump again is in hand already.
  const next = moved?.game
  if (next?.kind === 'checkers' && next.chain && isMyMove(next)) select({ mid, from: indexOf(next.chain) })
}
