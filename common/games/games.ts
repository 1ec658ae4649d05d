/** The games that can be played in a message: how each begins, goes on and ends. */
import type { ChatGame, Outcome, Square } from '../records/game.ts'
import { chkApply, chkSetup, chkStatus } from './checkers.ts'
import { chessApply, chessSetup, chessStatus } from './chess.ts'
import { c4Apply, c4Status, tttApply, tttStatus } from './rows.ts'
import { squareOf } from './squares.ts'

export const GAMES = {
  ttt: { name: 'TicTacToe', glyphs: '❌⭕' },
  c4: { name: 'Connect4', glyphs: '🔴🟡' },
  checkers: { name: 'Checkers', glyphs: '⚫⚪' },
  chess: { name: 'Chess', glyphs: '♟️' },
} as const

export type GameKind = ChatGame['kind']
export const isGameKind = (kind: unknown): kind is GameKind => typeof kind === 'string' && Object.hasOwn(GAMES, kind)

const emptyRows = (rows: number, columns: number) => Array.from({ length: rows }, () => Array<string>(columns).fill(''))

/** A new game, in which the first player begins. */
export function gameNew(kind: string, a: string, b: string): ChatGame {
  const players: [string, string] = [a, b]
  const match = { players, turn: 0, winner: null, bet: 0, escrow: {}, at: new Date().toISOString() }
  if (kind === 'c4') return { kind, board: emptyRows(6, 7), ...match }
  if (kind === 'checkers') return { kind, board: chkSetup(), ...match, chain: null, quiet: 0 }
  if (kind === 'chess') {
    const castling = { K: true, Q: true, k: true, q: true }
    return { kind, board: chessSetup(), ...match, castling, ep: null, half: 0, last: null }
  }
  return { kind: 'ttt', board: Array<string>(9).fill(''), ...match }
}

/** A cell or column, or the squares between which a piece moves, as numbers. */
export interface GameMove {
  cell?: unknown
  from?: unknown
  to?: unknown
}

const number = (value: unknown) =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : Number.NaN

function square(value: unknown): Square | undefined {
  const index = number(value)
  return Number.isInteger(index) && index >= 0 && index < 64 ? squareOf(index) : undefined
}

/** Makes the move of the player whose turn it is, or answers why it can't be made. */
export function gamePlay(game: ChatGame, { cell, from, to }: GameMove): string | null {
  if (game.kind === 'chess') return chessApply(game, square(from), square(to))
  if (game.kind === 'checkers') return chkApply(game, square(from), square(to))
  return game.kind === 'c4' ? c4Apply(game, number(cell)) : tttApply(game, number(cell))
}

export function gameWinner(game: ChatGame): Outcome | null {
  if (game.kind === 'chess') return chessStatus(game)
  if (game.kind === 'checkers') return chkStatus(game)
  return game.kind === 'c4' ? c4Status(game) : tttStatus(game)
}
