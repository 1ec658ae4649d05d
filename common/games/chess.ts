/** The rules of chess. A pawn that arrives always becomes a queen. */
import type { Board, Chess, Outcome, Square } from '../records/game.ts'
import { isSquare, same } from './squares.ts'

/**
 * The optional fields mark what a move changes beyond its two squares. The move generators set
 * them, and played and chessApply act on them.
 */
export interface ChessMove {
  from: Square
  to: Square
  /** A pawn arrives on its last row. */
  promo?: true
  /** A pawn takes two steps at once. */
  dbl?: true
  /** The pawn that is taken in passing. */
  epcap?: Square
  /** The rook's row and column, before and after. */
  castle?: readonly [row: number, column: number, toRow: number, toColumn: number]
}

type Step = readonly [rows: number, columns: number]

const STRAIGHT: readonly Step[] = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
]
const DIAGONAL: readonly Step[] = [
  [-1, -1],
  [-1, 1],
  [1, -1],
  [1, 1],
]
/**
 * Serves the queen as directions to slide in and the king as single steps.
 */
const AROUND = [...STRAIGHT, ...DIAGONAL]
/**
 * Keeps the pairs whose distances differ: [-2, 1] stays and [-2, 2] is dropped, which leaves the
 * knight's eight leaps.
 */
const LEAPS: readonly Step[] = [-2, -1, 1, 2].flatMap((row) =>
  [-2, -1, 1, 2].filter((column) => Math.abs(row) !== Math.abs(column)).map((column): Step => [row, column]),
)
const SLIDES: Readonly<Record<string, readonly Step[]>> = { r: STRAIGHT, b: DIAGONAL, q: AROUND }

/** Where the king goes and the rook with it; what lies between must be empty, and the king's way safe. */
const CASTLES = [
  { rights: ['K', 'k'], empty: [5, 6], safe: [4, 5, 6], king: 6, rook: [7, 5] },
  { rights: ['Q', 'q'], empty: [3, 2, 1], safe: [4, 3, 2], king: 2, rook: [0, 3] },
] as const

/**
 * Each corner with the castling right that ends once a move starts or lands there.
 */
const CORNERS = [
  [7, 0, 'Q'],
  [7, 7, 'K'],
  [0, 0, 'q'],
  [0, 7, 'k'],
] as const

const HOME = ['r', 'n', 'b', 'q', 'k', 'b', 'n', 'r']
const rowOf = (piece: string) => Array<string>(8).fill(piece)

export const chessSetup = (): Board => [
  [...HOME],
  rowOf('p'),
  ...[0, 1, 2, 3].map(() => rowOf('')),
  rowOf('P'),
  HOME.map((piece) => piece.toUpperCase()),
]

export const chessSide = (turn: number) => (turn % 2 ? 'b' : 'w')
/**
 * An empty square also answers false, just like a black piece, so callers must rule out '' first.
 */
export const chessIsWhite = (piece: string) => piece >= 'A' && piece <= 'Z'

export function chessKing(board: Board, white: boolean): Square | null {
  const king = white ? 'K' : 'k'
  const row = board.findIndex((cells) => cells.includes(king))
  return row < 0 ? null : [row, board[row]?.indexOf(king) ?? 0]
}

/** The squares in one direction, up to and with the first that is taken. */
function along(board: Board, row: number, column: number, [down, right]: Step) {
  const squares: Square[] = []
  // Off the board a cell reads as undefined, while an empty square is '', so the test must be
  // against undefined and not for truth.
  for (let r = row + down, c = column + right; board[r]?.[c] !== undefined; r += down, c += right) {
    squares.push([r, c])
    if (board[r]?.[c]) break
  }
  return squares
}

/** Whether a piece of that colour could take on the square. */
export function chessAtk(board: Board, row: number, column: number, byWhite: boolean) {
  // An empty or missing square holds nothing, so positions beyond the edge can be passed in
  // unchecked.
  const holds = (kinds: string, [r, c]: Square) => {
    const piece = board[r]?.[c]
    return !!piece && chessIsWhite(piece) === byWhite && kinds.includes(piece.toLowerCase())
  }
  const near = (kind: string, steps: readonly Step[]) => steps.some(([r, c]) => holds(kind, [row + r, column + c]))
  // Only the last square of a line can hold a slider that reaches the target, since everything
  // before it is empty. A line that leaves the board at once falls back to [-1, -1], which holds
  // nothing.
  const far = (kinds: string, steps: readonly Step[]) =>
    steps.some((step) => holds(kinds, along(board, row, column, step).at(-1) ?? [-1, -1]))
  // White pawns take towards lower rows, so one that attacks this square stands a row below it.
  // The square itself may be empty, which the castling test relies on.
  const below = byWhite ? 1 : -1
  const pawns: Step[] = [
    [below, -1],
    [below, 1],
  ]
  return near('p', pawns) || near('n', LEAPS) || near('k', AROUND) || far('rq', STRAIGHT) || far('bq', DIAGONAL)
}

function pawnMoves(board: Board, from: Square, white: boolean, ep: Square | null): ChessMove[] {
  const [row, column] = from
  const [ahead, start, last] = white ? [-1, 6, 0] : [1, 1, 7]
  const next = row + ahead
  // Spreading false adds nothing, so promo appears only on moves that reach the last row.
  const end = next === last && { promo: true as const }
  const moves: ChessMove[] = []
  if (board[next]?.[column] === '') {
    moves.push({ from, to: [next, column], ...end })
    // Nested in the test of the nearer square, because a pawn can't leap over a piece.
    const leap = next + ahead
    if (row === start && board[leap]?.[column] === '') moves.push({ from, to: [leap, column], dbl: true })
  }
  for (const side of [column - 1, column + 1]) {
    const there = board[next]?.[side]
    if (there && chessIsWhite(there) !== white) moves.push({ from, to: [next, side], ...end })
    // The target is empty and the taken pawn stands beside the mover. From [3, 4] with ep at [2,
    // 3], epcap is [3, 3].
    if (there === '' && ep && same(ep, [next, side])) moves.push({ from, to: [next, side], epcap: [row, side] })
  }
  return moves
}

function castles(board: Board, from: Square, white: boolean, castling: Chess['castling']): ChessMove[] {
  const row = white ? 7 : 0
  if (!same(from, [row, 4])) return []
  return CASTLES.flatMap(({ rights: [whites, blacks], empty, safe, king, rook: [corner, beside] }) => {
    // The rook isn't looked for: the right itself vouches for it, as chessApply withdraws the
    // right when a move leaves or reaches its corner. On the queen's side column 1 must be empty
    // but may be attacked, as the king doesn't cross it.
    const may =
      castling[white ? whites : blacks] &&
      empty.every((column) => !board[row]?.[column]) &&
      !safe.some((column) => chessAtk(board, row, column, !white))
    return may ? [{ from, to: [row, king] as const, castle: [row, corner, row, beside] as const }] : []
  })
}

/** How a piece moves, whatever becomes of its own king. */
export function chessPseudo(
  board: Board,
  row: number,
  column: number,
  castling: Chess['castling'],
  ep: Square | null,
): ChessMove[] {
  const piece = board[row]?.[column]
  if (!piece) return []
  const from: Square = [row, column]
  const white = chessIsWhite(piece)
  const kind = piece.toLowerCase()
  if (kind === 'p') return pawnMoves(board, from, white, ep)
  const near = (steps: readonly Step[]) => steps.map(([r, c]): Square => [row + r, column + c])
  const slides = SLIDES[kind]
  const reached = slides
    ? slides.flatMap((step) => along(board, row, column, step))
    : near(kind === 'n' ? LEAPS : AROUND)
  // Drops targets off the board and those held by the piece's own colour; empty squares and enemy
  // pieces stay.
  const moves = reached.flatMap((to): ChessMove[] => {
    const there = board[to[0]]?.[to[1]]
    return there === undefined || (there && chessIsWhite(there) === white) ? [] : [{ from, to }]
  })
  return kind === 'k' ? [...moves, ...castles(board, from, white, castling)] : moves
}

/** The board after a move. */
function played(board: Board, { from, to, promo, epcap, castle }: ChessMove): Board {
  // Works on copied rows, so chessLegal can try out moves without touching the game.
  const next = board.map((cells) => [...cells])
  const put = ([row, column]: Square, piece: string) => {
    const cells = next[row]
    if (cells) cells[column] = piece
  }
  const piece = board[from[0]]?.[from[1]] ?? ''
  put(from, '')
  if (epcap) put(epcap, '')
  put(to, promo ? (chessIsWhite(piece) ? 'Q' : 'q') : piece)
  if (castle) {
    const [row, column, toRow, toColumn] = castle
    // Reads the rook from the old board, which the writes above have not changed.
    put([toRow, toColumn], board[row]?.[column] ?? '')
    put([row, column], '')
  }
  return next
}

/**
 * A board without that king counts as unsafe, so a side with no king has no legal moves.
 */
function isSafe(board: Board, white: boolean) {
  const king = chessKing(board, white)
  return !!king && !chessAtk(board, ...king, !white)
}

const isOwn = ({ turn }: Chess, piece: string | undefined) =>
  !!piece && chessIsWhite(piece) === (chessSide(turn) === 'w')

export function chessLegal(game: Chess, row: number, column: number) {
  const { board, castling, ep } = game
  const piece = board[row]?.[column]
  if (!piece || !isOwn(game, piece)) return []
  const white = chessIsWhite(piece)
  // Each move is tried on a copy and kept only if the mover's king is safe afterwards. This one
  // test covers pins, answers to check, king steps into attack and passing captures that open a
  // line.
  return chessPseudo(board, row, column, castling, ep).filter((move) => isSafe(played(board, move), white))
}

/** Every move of the side whose turn it is. */
export const chessAllLegal = (game: Chess) =>
  game.board.flatMap((cells, row) => cells.flatMap((piece, column) => (piece ? chessLegal(game, row, column) : [])))

/** Why a move that is none of the piece's legal ones is refused. */
function whyNot(game: Chess, [row, column]: Square, to: Square, isStuck: boolean) {
  const piece = game.board[row]?.[column]
  if (!piece || !isOwn(game, piece)) return 'not your piece'
  const isCastling = piece.toLowerCase() === 'k' && to[0] === row && Math.abs(to[1] - column) === 2
  if (isCastling) return 'castling is not legal here'
  if (!isStuck) return 'illegal move'
  const isChecked = !isSafe(game.board, chessIsWhite(piece))
  return isChecked ? 'illegal — your king is in check' : 'that piece is pinned and cannot move'
}

/** Makes a move, or answers why it can't be made. */
export function chessApply(game: Chess, from: unknown, to: unknown): string | null {
  if (!isSquare(from) || !isSquare(to)) return 'bad squares'
  const moves = chessLegal(game, ...from)
  const move = moves.find((own) => same(own.to, to))
  if (!move) return whyNot(game, from, to, !moves.length)

  const { board, castling } = game
  const piece = board[from[0]]?.[from[1]] ?? ''
  // A passing capture lands on an empty square, so the target alone would not reveal it.
  const isCapture = !!board[to[0]]?.[to[1]] || !!move.epcap
  game.board = played(board, move)
  // Both ends of the move count: a rook that goes from [7, 7] to take on [0, 7] ends 'K' and 'k'
  // together.
  const lost = CORNERS.filter(([row, column]) => same(from, [row, column]) || same(to, [row, column])).map(
    ([, , right]) => right,
  )
  // Rights can only be lost here, never regained, even if the king or rook returns to its place.
  game.castling = {
    K: castling.K && piece !== 'K' && !lost.includes('K'),
    Q: castling.Q && piece !== 'K' && !lost.includes('Q'),
    k: castling.k && piece !== 'k' && !lost.includes('k'),
    q: castling.q && piece !== 'k' && !lost.includes('q'),
  }
  // The skipped square lies midway: from row 6 to row 4 gives row 5. Any other move clears it, so
  // taking in passing is possible only at once.
  game.ep = move.dbl ? [(from[0] + to[0]) / 2, from[1]] : null
  // Counts single moves, not pairs, since the last capture or pawn move; chessStatus calls a draw
  // at 100.
  game.half = isCapture || piece.toLowerCase() === 'p' ? 0 : game.half + 1
  game.last = [move.from, move.to]
  if (move.promo) game.promoted = true
  game.turn++
  return null
}

/** Too little is left for anyone to win: the kings alone, or with one bishop or knight. */
export function chessInsufficient(board: Board) {
  const pieces = board.flat().filter(Boolean)
  return pieces.length === 2 || (pieces.length === 3 && pieces.some((piece) => 'bnBN'.includes(piece)))
}

/**
 * Without a legal move, a safe king means stalemate and an attacked one means mate, won by the
 * other side: 'O' is black, 'X' white. This is tested before the count, so a mate on the hundredth
 * quiet move still wins.
 */
export function chessStatus(game: Chess): Outcome | null {
  const white = chessSide(game.turn) === 'w'
  if (!chessAllLegal(game).length) return isSafe(game.board, white) ? 'draw' : white ? 'O' : 'X'
  return game.half >= 100 || chessInsufficient(game.board) ? 'draw' : null
}
