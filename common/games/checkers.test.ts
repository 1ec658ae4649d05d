/*
 * Plays checkers through `gamePlay` and `gameWinner`, on the opening board or on boards set up by
 * `position`. A square's number is row times 8 plus column, so black's men move towards higher
 * numbers. `gamePlay` changes the game in place and returns null, or returns the reason for a
 * refusal. An even `turn` is black's, an odd one white's.
 */
import { expect, test } from 'vitest'
import type { Checkers } from '../records/game.ts'
import { gameNew, gamePlay, gameWinner } from './games.ts'

/** A game with these pieces, by square number, and nothing else. */
function position(pieces: Record<number, string>, more: Partial<Checkers> = {}): Checkers {
  // Starting from a real game fills the fields that a test does not name; `more` then overrides
  // them. The check on `kind` narrows the type to `Checkers`.
  const game = gameNew('checkers', 'black', 'white')
  if (game.kind !== 'checkers') throw new Error('No checkers')
  const board = game.board.map((row, r) => row.map((_, c) => pieces[r * 8 + c] ?? ''))
  return { ...game, board, ...more }
}

test('men go forward, the first player begins, and who can take must', () => {
  const game = gameNew('checkers', 'black', 'white')
  expect(gamePlay(game, { from: 40, to: 33 })).toBe('not your piece')
  expect(gamePlay(game, { from: 17, to: 10 })).toBe('illegal move')
  expect(gamePlay(game, { from: 17, to: 26 })).toBeNull()
  expect(gamePlay(game, { from: 44, to: 35 })).toBeNull()
  expect(gamePlay(game, { from: 19, to: 28 })).toBe('you must take the jump')
  // Black takes the man on 35, which is row 4, column 3. The turn is then 3, as the refused moves
  // did not count.
  expect(gamePlay(game, { from: 26, to: 44 })).toBeNull()
  expect([game.turn, game.board[4]?.[3]]).toEqual([3, ''])
})

test('a jump goes on with the same piece until there is none left, or until it arrives', () => {
  const game = position({ 1: 'b', 5: 'b', 10: 'w', 28: 'w', 62: 'w' })
  expect(gamePlay(game, { from: 1, to: 19 })).toBeNull()
  // The turn stays black's while `chain` holds the row and column of square 19, from where the man
  // on 28 can still be taken.
  expect([game.turn, game.chain]).toEqual([0, [2, 3]])
  expect(gamePlay(game, { from: 5, to: 12 })).toBe('finish the multi-jump')
  expect(gamePlay(game, { from: 19, to: 26 })).toBe('you must take the jump')
  expect(gamePlay(game, { from: 19, to: 37 })).toBeNull()
  expect([game.turn, game.chain, game.quiet]).toEqual([1, null, 0])

  for (const piece of ['b', 'B']) {
    // From 60 a king could take 53 and land on 46, but reaching the last row ends the move, for a
    // man and a king alike.
    const arriving = position({ 42: piece, 51: 'w', 53: 'w', 1: 'w' })
    expect(gamePlay(arriving, { from: 42, to: 60 })).toBeNull()
    expect([arriving.turn, arriving.board[7]?.[4]]).toEqual([1, 'B'])
  }
})

test('ends without pieces, without moves, and when nobody takes any more', () => {
  expect(gameWinner(position({ 1: 'b' }))).toBe('X')
  expect(gameWinner(position({ 1: 'w' }))).toBe('O')
  // Black's man on the last row has no square ahead, so white wins although both have a piece.
  expect(gameWinner(position({ 7: 'w', 56: 'b' }, { turn: 0 }))).toBe('O')
  const kings = { 1: 'B', 62: 'W' }
  expect(gameWinner(position(kings, { quiet: 79 }))).toBeNull()
  const game = position(kings, { quiet: 79 })
  // A step without a capture takes `quiet` past 79, which makes the draw.
  expect(gamePlay(game, { from: 1, to: 8 })).toBeNull()
  expect(gameWinner(game)).toBe('draw')
})
