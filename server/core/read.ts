/** Readers of what comes from outside: each answers a sound value or refuses. */
import { refuse } from './http.ts'

type Fields = Readonly<Record<string, unknown>>

/** A body's fields; anything that is not an object has none. */
export const fields = (body: unknown): Fields =>
  typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as Fields) : {}

/** Text, trimmed and cut. Numbers count as text; nothing, lists and objects as none. */
export const text = (value: unknown, max: number) => raw(value).trim().slice(0, max).trim()

/** Text as it was typed, cut: for passwords and the like. */
export const raw = (value: unknown, max = Number.POSITIVE_INFINITY) =>
  typeof value === 'string' ? value.slice(0, max) : typeof value === 'number' ? String(value) : ''

/** A whole number within bounds, or the fallback. */
export function whole(value: unknown, min: number, max: number, fallback: number) {
  const number = Math.trunc(Number(typeof value === 'object' ? Number.NaN : value))
  return Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : fallback
}

export const flag = (value: unknown) => value === true

/** One of the given words, or a refusal that names them. */
export function oneOf<Word extends string>(value: unknown, words: readonly Word[], what: string): Word {
  return words.find((word) => word === value) ?? refuse(400, `${what}: ${words.join(', ')}`)
}

/** A list's texts, each trimmed and cut; at most so many. */
export const texts = (value: unknown, most: number, max: number) =>
  Array.isArray(value)
    ? value
        .slice(0, most)
        .map((entry) => text(entry, max))
        .filter(Boolean)
    : []

const WEB = /^https?:\/\//i

/** An address on the web or among the uploads, or nothing for one to clear; undefined for anything else. */
export function link(value: unknown) {
  const address = text(value, 500)
  return !address || WEB.test(address) || address.startsWith('/uploads/') ? address : undefined
}

/** The same for something that plays: its name must say so. */
export function linkTo(value: unknown, kinds: RegExp) {
  const address = link(value)
  return !address || kinds.test(address.replace(/[?#].*$/s, '')) ? address : undefined
}

/** A number from a short list, or the fallback. */
export const amongst = <Choice extends number>(value: unknown, choices: readonly Choice[], fallback: Choice) =>
  choices.find((choice) => choice === Number(typeof value === 'object' ? Number.NaN : value)) ?? fallback

/** A word from a short list, or the fallback. */
export const word = <Word extends string>(value: unknown, words: readonly Word[], fallback: Word) =>
  words.find((one) => one === value) ?? fallback
