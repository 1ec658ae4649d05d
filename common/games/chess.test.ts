/*
 * Checks the chess rules by counting move trees from known positions and by playing short games
 * through gamePlay. Positions are written as text and laid over a fresh game, so each test starts
 * from its own state. Moves are given as square numbers in reading order, row * 8 + column, while
 * the game itself stores [row, column] pairs; 52 is [6, 4].
 */
import { expect, test } from 'vitest'
import type { Chess, Square } from '../records/game.ts'
import { chessAllLegal, chessApply, chessInsufficient, chessLegal, chessSetup, chessStatus } from './chess.ts'
import { gameNew, gamePlay, gameWinner } from './games.ts'

function newGame(): Chess {
  const game = gameNew('chess', 'white', 'black')
  if (game.kind !== 'chess') throw new Error('No chess')
  return game
}

/** A position as chess players write it down: rows from the top, who moves, who may castle, and a pawn's skipped square. */
function position(words: string): Chess {
  const [rows = '', side, rights = '', passing = '-'] = words.split(' ')
  // A digit becomes that many spaces, so every square takes one character; trimming later turns
  // the spaces into the '' of an empty square.
  const board = rows.split('/').map((row) => [...row.replace(/\d/g, (empty) => ' '.repeat(Number(empty)))])
  const has = (right: string) => rights.includes(right)
  // Rank 8 is row 0 and the letter 'a' is column 0, so 'e3' gives [5, 4].
  const ep: Square | null = passing === '-' ? null : [8 - Number(passing[1]), passing.charCodeAt(0) - 97]
  return {
    ...newGame(),
    board: board.map((row) => row.map((piece) => piece.trim())),
    turn: side === 'w' ? 0 : 1,
    castling: { K: has('K'), Q: has('Q'), k: has('k'), q: has('q') },
    ep,
  }
}

/** How many ways there are to play so many moves. */
function perft(game: Chess, depth: number): number {
  const moves = chessAllLegal(game)
  if (depth === 1) return moves.length
  return moves.reduce((sum, { from, to }) => {
    // A shallow copy is enough, because chessApply replaces the board and the castling rights
    // instead of changing them in place.
    const next = { ...game }
    if (chessApply(next, from, to)) throw new Error('A legal move was refused')
    return sum + perft(next, depth - 1)
  }, 0)
}

/**
 * Hands back only the last move's answer; a refusal earlier in the list shows up only through the
 * position that results.
 */
const play = (game: Chess, ...moves: (readonly [from: number, to: number])[]) =>
  moves.map(([from, to]) => gamePlay(game, { from, to })).at(-1)

// The counts are those that chess programs agree on; in the last one pawns arrive, which counts once here instead of four times.
test.each([
  ['the start', 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq', [20, 400, 8_902]],
  ['castling, pins and passing', 'r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq', [48, 2_039]],
  [
    'a bare endgame with passing that uncovers the king',
    '8/2p5/3p4/KP5r/1R3p1k/8/4P1P1/8 w -',
    [14, 191, 2_812, 43_238],
  ],
  ['checks and promotions', 'r3k2r/Pppp1ppp/1b3nbN/nP6/BBP1P3/q4N2/Pp1P2PP/R2Q1RK1 w kq', [6, 264 - 36]],
])('finds every legal move: %s', (_name, words, counts) => {
  expect(counts.map((_, i) => perft(position(words), i + 1))).toEqual(counts)
})

test('a game ends by mate, by stalemate, and when nobody can win any more', () => {
  const fool = newGame()
  // The queen goes from 3 to 39, which is [0, 3] to [4, 7], and mates the white king along the
  // diagonal.
  expect(play(fool, [53, 45], [12, 28], [54, 38], [3, 39])).toBeNull()
  expect(gameWinner(fool)).toBe('O')
  expect(chessStatus(position('7k/5Q2/6K1/8/8/8/8/8 b -'))).toBe('draw')
  expect(chessStatus({ ...newGame(), half: 99 })).toBeNull()
  expect(chessStatus({ ...newGame(), half: 100 })).toBe('draw')
  const left = ['k', 'kN', 'kb', 'kR', 'kP', 'kNb'].map((others) => {
    const board = chessSetup().map((row) => row.map(() => ''))
    // Puts the pieces on the diagonal [0, 0], [1, 1] and so on; only their number and kind matter
    // here.
    for (const [i, piece] of ['K', ...others].entries()) board[i]?.splice(i, 1, piece)
    return chessInsufficient(board)
  })
  expect(left).toEqual([true, true, true, false, false, false])
})

test('a refused move says why, and changes nothing', () => {
  const refusal = (words: string, from: unknown, to: unknown) => {
    const game = position(words)
    const before = structuredClone(game)
    const answer = gamePlay(game, { from, to })
    expect(game).toEqual(before)
    return answer
  }
  const start = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq'
  expect(refusal(start, 56, 40)).toBe('that piece is pinned and cannot move')
  expect(refusal(start, 12, 28)).toBe('not your piece')
  expect(refusal(start, 52, 28)).toBe('illegal move')
  // The numbers are out of range or not whole, and the other values become NaN, so none of them
  // yields a square.
  for (const square of [64, -1, 1.5, null, [], 'e4']) expect(refusal(start, 52, square)).toBe('bad squares')
  const checked = '4k3/8/8/8/8/8/4r3/R3K2N w Q'
  // The rook on [6, 4] gives check from right beside the king, and no knight move takes it.
  expect(refusal(checked, 63, 46)).toBe('illegal — your king is in check')
  expect(refusal(checked, 60, 58)).toBe('castling is not legal here')
  // Here the king is not in check, but the rook on column 3 covers the square it must cross.
  expect(refusal('3rk3/8/8/8/8/8/8/R3K3 w Q', 60, 58)).toBe('castling is not legal here')
})

test('remembers what castling, passing and promotion hang on', () => {
  const game = position('r3k2r/8/8/8/8/8/8/R3K2R w KQkq')
  // The rook leaves one corner and takes on another, so a single move costs both sides a right.
  play(game, [63, 7])
  expect(game.castling).toEqual({ K: false, Q: true, k: false, q: true })
  expect([game.half, game.last]).toEqual([
    0,
    [
      [7, 7],
      [0, 7],
    ],
  ])
  const passing = newGame()
  play(passing, [52, 36])
  expect(passing.ep).toEqual([5, 4])
  play(passing, [8, 16], [36, 28], [11, 27], [28, 19])
  expect([passing.board[2]?.[3], passing.board[3]?.[3], passing.ep]).toEqual(['P', '', null])
  const late = newGame()
  // White's 48 to 40 comes between the double step and the capture, so the chance to take in
  // passing has lapsed.
  play(late, [52, 36], [8, 16], [36, 28], [11, 27], [48, 40], [16, 24])
  expect(chessLegal(late, 3, 4).map(({ to }) => to)).toEqual([[2, 4]])
  const arriving = position('7k/P7/8/8/8/8/8/K7 w -')
  play(arriving, [8, 0], [7, 15])
  expect([arriving.board[0]?.[0], arriving.promoted]).toEqual(['Q', true])
})
