/** Squares of a board of eight by eight. */
import type { Square } from '../records/game.ts'

const isPlace = (value: unknown) => typeof value === 'number' && Number.isInteger(value) && value >= 0 && value < 8

export const isSquare = (value: unknown): value is Square =>
  Array.isArray(value) && value.length === 2 && value.every(isPlace)

export const same = (a: Square, b: Square) => a[0] === b[0] && a[1] === b[1]

/** A square by its number in reading order. */
export const squareOf = (index: number): Square => [Math.floor(index / 8), index % 8]
export const indexOf = ([row, column]: Square) => row * 8 + column
