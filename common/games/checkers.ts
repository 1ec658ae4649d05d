/** The rules of checkers: who can take must take, and goes on taking. */
import type { Board, Checkers, Outcome, Square } from '../records/game.ts'
import { isSquare, same } from './squares.ts'

/**
 * The letters double as the men on the board: 'b' and 'w' are men, 'B' and 'W' their kings, so
 * lower-casing a piece gives its side.
 */
type Side = 'b' | 'w'

export interface CheckersMove {
  from: Square
  to: Square
  /** The piece that is jumped over. */
  cap?: Square
}

/** So many moves without a capture are enough. */
const LONGEST_QUIET = 80

const menAt = (row: number) => (row < 3 ? 'b' : row > 4 ? 'w' : '')

/** Only the dark squares are played on. */
export const chkSetup = (): Board =>
  Array.from({ length: 8 }, (_, row) =>
    Array.from({ length: 8 }, (__, column) => ((row + column) % 2 ? menAt(row) : '')),
  )

/**
 * Even turns belong to 'b', so a game that starts at turn 0 is opened by 'b'.
 */
export const chkSide = (turn: number): Side => (turn % 2 ? 'w' : 'b')

/**
 * Rows count from the top, so 'b' men move towards higher rows and 'w' men towards lower ones;
 * kings get both lists.
 */
export function chkDirs(piece: string): Square[] {
  const down: Square[] = [
    [1, 1],
    [1, -1],
  ]
  const up: Square[] = [
    [-1, 1],
    [-1, -1],
  ]
  if (piece === 'B' || piece === 'W') return [...down, ...up]
  return piece === 'b' ? down : up
}

export const chkEnemy = (side: string) => (side === 'b' ? ['w', 'W'] : ['b', 'B'])

const isOwn = (piece: string | undefined, side: Side) => !!piece && piece.toLowerCase() === side

export function chkJumpsFrom(board: Board, row: number, column: number): CheckersMove[] {
  const piece = board[row]?.[column]
  if (!piece) return []
  const enemies = chkEnemy(piece.toLowerCase())
  return chkDirs(piece).flatMap(([down, right]) => {
    const cap: Square = [row + down, column + right]
    const to: Square = [row + 2 * down, column + 2 * right]
    // The landing square must be exactly '', because off the board it reads as undefined. With 'b'
    // on [2, 1], 'w' on [3, 2] and nothing on [4, 3], the jump has cap [3, 2] and to [4, 3].
    const jumps = enemies.includes(board[cap[0]]?.[cap[1]] ?? '') && board[to[0]]?.[to[1]] === ''
    return jumps ? [{ from: [row, column], to, cap }] : []
  })
}

function stepsFrom(board: Board, row: number, column: number): CheckersMove[] {
  const steps = chkDirs(board[row]?.[column] ?? '').map(([down, right]): Square => [row + down, column + right])
  return steps.filter(([r, c]) => board[r]?.[c] === '').map((to) => ({ from: [row, column], to }))
}

/** What a side may do now; with a jump to go on with, only that. */
export function chkMoves(board: Board, side: Side, chainFrom?: Square | null) {
  if (chainFrom) return { moves: chkJumpsFrom(board, ...chainFrom), capturesOnly: true }
  const own = board.flatMap((cells, row) =>
    cells.flatMap((piece, column): Square[] => (isOwn(piece, side) ? [[row, column]] : [])),
  )
  const jumps = own.flatMap((square) => chkJumpsFrom(board, ...square))
  // One possible jump by any own piece rules out the plain steps of them all.
  if (jumps.length) return { moves: jumps, capturesOnly: true }
  return { moves: own.flatMap((square) => stepsFrom(board, ...square)), capturesOnly: false }
}

/** Makes a move, or answers why it can't be made. A jump that goes on keeps the turn. */
export function chkApply(game: Checkers, from: unknown, to: unknown): string | null {
  if (!isSquare(from) || !isSquare(to)) return 'bad squares'
  const { board, chain } = game
  const side = chkSide(game.turn)
  // The turn number stays the same between the jumps of a chain, so only the piece that just
  // jumped may continue.
  if (chain && !same(chain, from)) return 'finish the multi-jump'
  const piece = board[from[0]]?.[from[1]] ?? ''
  if (!isOwn(piece, side)) return 'not your piece'
  const { moves, capturesOnly } = chkMoves(board, side, chain)
  const move = moves.find((own) => same(own.from, from) && same(own.to, to))
  if (!move) return capturesOnly && moves.length ? 'you must take the jump' : 'illegal move'

  const arrives = to[0] === (side === 'b' ? 7 : 0)
  // The rows are copied, so the old board stays as it was and game.board is replaced as a whole.
  const next = board.map((cells) => [...cells])
  const put = ([row, column]: Square, value: string) => {
    const cells = next[row]
    if (cells) cells[column] = value
  }
  put(from, '')
  if (move.cap) put(move.cap, '')
  put(to, arrives ? piece.toUpperCase() : piece)
  game.board = next
  game.quiet = move.cap ? 0 : game.quiet + 1
  game.last = [move.from, move.to]
  // Looks at the new board, where the jumped piece is already gone. A man crowned by this jump
  // stops here, even if it could take more.
  const goesOn = !!move.cap && !arrives && chkJumpsFrom(next, ...to).length > 0
  game.chain = goesOn ? [to[0], to[1]] : null
  if (!goesOn) game.turn++
  return null
}

/**
 * 'X' stands for 'b' and 'O' for 'w'. A side without pieces or without a move loses, and both are
 * tested before the quiet count, so a win on the 80th quiet move is not a draw.
 */
export function chkStatus({ board, turn, chain, quiet }: Checkers): Outcome | null {
  const pieces = board.flat().join('').toLowerCase()
  if (!pieces.includes('b')) return 'O'
  if (!pieces.includes('w')) return 'X'
  const side = chkSide(turn)
  if (!chkMoves(board, side, chain).moves.length) return side === 'b' ? 'O' : 'X'
  return quiet >= LONGEST_QUIET ? 'draw' : null
}
