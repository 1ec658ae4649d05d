/** Games that three or four marks in a row win. */
import type { Board, ConnectFour, Outcome, TicTacToe } from '../records/game.ts'

/**
 * Empty cells and undefined ones fail here, so three or four blanks in a row never count as a win.
 */
const isMark = (cell: string | undefined): cell is 'X' | 'O' => cell === 'X' || cell === 'O'
const markOf = (turn: number) => (turn % 2 ? 'O' : 'X')

const THREES = [
  [0, 1, 2],
  [3, 4, 5],
  [6, 7, 8],
  [0, 3, 6],
  [1, 4, 7],
  [2, 5, 8],
  [0, 4, 8],
  [2, 4, 6],
] as const

/**
 * Four directions are enough: every cell is tried as a start, so a line the opposite way is found
 * from its other end.
 */
const DIRECTIONS = [
  [0, 1],
  [1, 0],
  [1, 1],
  [-1, 1],
] as const

/** The cells that won, if any did. */
export const winningThree = (board: readonly string[]) =>
  THREES.find(([a, b, c]) => isMark(board[a]) && board[a] === board[b] && board[a] === board[c])

export function winningFour(board: Board): (readonly [row: number, column: number])[] | undefined {
  for (const [row, cells] of board.entries())
    for (const [column, mark] of cells.entries())
      for (const [down, right] of isMark(mark) ? DIRECTIONS : []) {
        // From [5, 0] with direction [-1, 1] this gives [5, 0], [4, 1], [3, 2], [2, 3]. Cells off
        // the board read as undefined and match no mark.
        const four = [0, 1, 2, 3].map((i) => [row + i * down, column + i * right] as const)
        if (four.every(([r, c]) => board[r]?.[c] === mark)) return four
      }
  return undefined
}

/**
 * The mark is looked at first, so a winning move that fills the board is not a draw.
 */
function result(mark: string | undefined, cells: readonly string[]): Outcome | null {
  if (isMark(mark)) return mark
  return cells.every(Boolean) ? 'draw' : null
}

/**
 * Without a winning line the index is -1, which reads undefined and leaves draw or null.
 */
export const tttStatus = ({ board }: TicTacToe) => result(board[winningThree(board)?.[0] ?? -1], board)

export function c4Status({ board }: ConnectFour) {
  const [row, column] = winningFour(board)?.[0] ?? [-1, -1]
  return result(board[row]?.[column], board.flat())
}

/** Marks a cell, or answers why it can't be marked. */
export function tttApply(game: TicTacToe, cell: number): string | null {
  // Also refuses NaN, fractions and numbers outside the board, which read as undefined; with()
  // would throw a RangeError beyond the end.
  if (game.board[cell] !== '') return 'bad square'
  game.board = game.board.with(cell, markOf(game.turn++))
  game.last = cell
  return null
}

/** Drops a mark into a column. */
export function c4Apply(game: ConnectFour, column: number): string | null {
  if (game.board[0]?.[column] === undefined) return 'bad column'
  // Row 0 is the top, so the last empty cell is the lowest. A full column gives -1, and no row is
  // found.
  const row = game.board.findLastIndex((cells) => !cells[column])
  const cells = game.board[row]
  if (!cells) return 'column full'
  game.board = game.board.with(row, cells.with(column, markOf(game.turn++)))
  game.last = [row, column]
  return null
}
