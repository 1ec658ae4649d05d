/** A perk: what one entry of the catalogue says, and how its tables are read. */

declare module '../gateway.ts' {
  interface ServerEvents {
    /** Someone else gave them a perk: everything that they own now. */
    perks: { entitlements: readonly string[] }
    /** Someone gave them something. */
    gift: { from: string; amount: number; note: string }
  }
}

export type PerkKind =
  | 'banner'
  | 'glow'
  | 'frame'
  | 'badge'
  | 'perk'
  | 'deco'
  | 'lottie'
  | 'plate'
  | 'effect'
  | 'layout'
  | 'fx'
  | 'appicon'
  | 'theme'

export interface Perk {
  id: string
  kind: PerkKind
  name: string
  desc: string
  /** What draws it: a colour, a background, an emoji, or the key of a style, depending on the kind. */
  css?: string
  /** One emoji that stands for it. */
  glyph?: string
  /** Diamonds, where the rules for its kind don't say. */
  price?: number
  /** An animation played over a decoration. */
  lot?: string
  /** The tier that must be owned first. */
  req?: string
  /** The banner moves. */
  anim?: true
  /** Given, never sold. */
  hidden?: true
  season?: string
  /** The instant after which a seasonal perk is retired. */
  availableUntil?: number
  /** The tier of the season vault that brings it. */
  vault?: number
  /** Made in this world: from a shop idea, or by someone whose proposal was taken. */
  autoMade?: true
  fromIdea?: string
  community?: true
  by?: string
  /** A community frame's picture. */
  art?: string
}

export interface Row {
  key: string
  name: string
  values: readonly string[]
}

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)
const words = (text: string) => text.replace(/\d+$/, '').split(/[-_]/).map(capital).join(' ')

/**
 * Reads a table with an entry between two commas: `neon-pink #f0f` is the key `neonpink`, called "Neon Pink", with one
 * value. A value in capitals is its name instead, and a closing digit tells twins apart.
 */
export const rows = (text: string): readonly Row[] =>
  text
    .trim()
    .split(/\s*,\s*/)
    .map((entry) => {
      const [key = '', ...values] = entry.split(/\s+/)
      const isName = (value: string) => /^[A-Z]/.test(value)
      const name = words(values.find(isName) ?? key)
      return { key: key.replaceAll('-', ''), name, values: values.filter((value) => !isName(value)) }
    })

/** The first emoji among an entry's values. */
export const signIn = ({ values }: Row) => values.find((value) => !/^[\w#]/.test(value))

/** What a few rules draw in hundreds of ways: two colours or three, a way to be drawn, and a sign to carry. */
export interface Art {
  colors: readonly string[]
  style: string
  sign: string | undefined
}

/** The styles that a table's rows give, by their keys. */
export const artBy = (entries: readonly Row[]): ReadonlyMap<string, Art> =>
  new Map(
    entries.map((row) => [
      row.key,
      {
        colors: row.values.filter((value) => value.startsWith('#')),
        style: row.values.find((value) => /^[a-z]+$/.test(value)) ?? '',
        sign: signIn(row),
      },
    ]),
  )
