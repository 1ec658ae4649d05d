/** Games that two people play in a message. */

export type Square = readonly [row: number, column: number]

/** Rows from the top, each with its cells from the left; an empty one holds an empty text. */
export type Board = string[][]

/** X is the first player, O the second. */
export type Outcome = 'X' | 'O' | 'draw'

interface Match {
  /** The challenger, who begins, and the other. */
  players: [string, string]
  /** Moves made so far: who moves next follows from it. */
  turn: number
  winner: Outcome | null
  /** What each player stakes, in diamonds. */
  bet: number
  /** Stakes that are held until the game is decided, by player. */
  escrow: Record<string, number>
  /** When the challenge was made. */
  at: string
  /** Nobody ended it in time, so that the stakes went back. */
  refunded?: boolean
}

export interface TicTacToe extends Match {
  kind: 'ttt'
  /** Nine cells in reading order. */
  board: string[]
  /** The cell that was marked last. */
  last?: number
}

export interface ConnectFour extends Match {
  kind: 'c4'
  board: Board
  /** Where the last mark fell. */
  last?: Square
}

/** Men are `b` and `w`, kings `B` and `W`. The first player has the black ones. */
export interface Checkers extends Match {
  kind: 'checkers'
  board: Board
  /** The piece that has jumped and must jump again. */
  chain: Square | null
  /** Moves since a piece was taken. */
  quiet: number
  last?: readonly [from: Square, to: Square]
}

/** Pieces are letters, capitals for the first player, who is white. */
export interface Chess extends Match {
  kind: 'chess'
  board: Board
  /** Kings and rooks that may still castle, by the side to which the king would go. */
  castling: Record<'K' | 'Q' | 'k' | 'q', boolean>
  /** The square that a pawn has just skipped. */
  ep: Square | null
  /** Moves since a piece was taken or a pawn moved. */
  half: number
  last: readonly [from: Square, to: Square] | null
  /** A pawn has become a queen. */
  promoted?: boolean
}

export type ChatGame = TicTacToe | ConnectFour | Checkers | Chess
