/** Ideas for the shop: what kinds there are, how they rank, and what an item made from one looks like. */

export const IDEA_KINDS = [
  'logo',
  'background',
  'banner',
  'glow',
  'frame',
  'sticker',
  'theme',
  'bundle',
  'other',
] as const

export type IdeaKind = (typeof IDEA_KINDS)[number]

export interface ShopIdea {
  id: string
  userId: string
  /** The author's name then. */
  username: string
  kind: IdeaKind
  text: string
  /** Ids of those who want it, the author's first. */
  votes: string[]
  status: 'open' | 'picked' | 'made'
  createdAt: string
  priority: boolean
  /** Diamonds that people gave to it, and who gave how much, by month too. Older worlds kept a bare total. */
  funding?: number
  funders?: Record<string, number | { total: number; monthly: Record<string, number> }>
  /** The item made from it, when, and by whom; `auto` for the monthly choice. */
  perkId?: string
  madeMonth?: string
  madeBy?: string
}

/** A number that always comes out the same for a text: colours are picked by it. */
export const ideaHash = (text: string) =>
  [...text].reduce((hash, character) => (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0, 0)

/** The first emoji in a text stands for the idea. */
export const ideaGlyph = (text: string) => text.match(/[\u{1F300}-\u{1FAFF}\u2600-\u27BF\u2B00-\u2BFF]/u)?.[0] ?? '✨'

interface Ranked {
  votes: readonly string[]
  /** Diamonds that people gave to it. */
  funding?: number
  /** Posted by a legend. */
  priority?: boolean
}

export const ideaScore = ({ votes, funding = 0, priority }: Ranked) =>
  10 * votes.length + Math.min(funding, 5_000) + (priority ? 50 : 0)
