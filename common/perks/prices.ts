/** What perks cost: by their name, their kind and their tier. */
import type { Perk, PerkKind } from './perk.ts'

/** The perks that cost less for a while. */
export interface VaultSale {
  /**
   * Full ids, compared exactly.
   */
  perkIds: readonly string[]
  /** Percent off. */
  pct?: number
  /** Epoch milliseconds. */
  until: number
}

/** Base prices of tracks, from the first tier up. */
const TRACKS: Readonly<Record<string, readonly number[]>> = {
  upload: [300, 600, 1_200, 2_500, 4_000],
  emoji: [250, 500, 1_000, 2_000, 4_000],
  stack: [300, 700, 1_500, 3_000, 6_000],
  avafx: [400, 900, 1_800, 3_500, 7_000],
  season: [300, 800, 1_600, 3_200, 6_000],
  song: [250, 600, 1_200, 2_500, 5_000],
  gif: [350, 800, 1_600, 3_200, 6_500],
  cap: [350, 800, 1_600, 3_200, 6_500],
  amb: [350, 800, 1_600, 3_200, 6_500],
  msglen: [400, 800, 1_600, 3_200, 6_400],
  groupdm: [300, 700, 1_500, 3_000, 6_000],
  attach: [300, 600, 1_200],
  role: [400, 800, 1_600],
  event: [400, 800, 1_600],
  voice: [300, 700, 1_500],
  translate: [300, 700, 1_500],
  views: [300, 800],
  tts: [250, 600],
  rem: [250, 600],
  giphy: [200, 400],
  ai: [300, 700],
  img: [300, 700],
  status: [300, 600],
}

/**
 * Base prices by id. A track's position gives its tier, so the second price of `upload` is filed
 * as `upload_t2`. For tiered ids these aren't final: `usual` still multiplies them.
 */
const NAMED: ReadonlyMap<string, number> = new Map([
  ...Object.entries(TRACKS).flatMap(([track, prices]) =>
    prices.map((price, i) => [`${track}_t${i + 1}`, price] as const),
  ),
  ...Object.entries({
    poll_plus: 250,
    poll_t2: 500,
    poll_t3: 1_000,
    earn_2x: 800,
    earn_3x: 2_000,
    earn_5x: 5_000,
    earn_10x: 12_000,
    badge_plus: 300,
    badge_pro: 900,
    bio_pro: 500,
    title_flair: 150,
    title_flair2: 400,
    art_studio: 250,
    art_studio_plus: 600,
    star_t1: 500,
    snip_plus: 300,
    drip_plus: 300,
    mention_plus: 300,
    unsend_plus: 400,
    rss_plus: 400,
    slowmode_bypass: 400,
    give_plus: 500,
    pvbg_video: 500,
    intro_plus: 350,
    dungeon_plus: 350,
    clip_plus: 450,
    pet_cat: 800,
    pet_dog: 800,
    pet_dragon: 2_500,
    drafts_plus: 200,
    jumbo_plus: 200,
    card_holo: 200,
    theme_neon: 200,
    theme_sunset: 200,
    fx_snow: 150,
    fx_sparkle: 120,
    class_legend: 1_000_000,
    glow_rainbow: 250,
    banner_aurora: 250,
    banner_lava: 250,
    frame_fish: 150,
    frame_butterfly: 150,
    frame_petals: 150,
    frame_ghost: 150,
    frame_wolf: 200,
    frame_bee: 120,
  }),
])

/**
 * Used when no rule before it in `perkBasePrice` has answered. Kinds left out cost `OTHERWISE`,
 * except themes and badges, which are dealt with earlier.
 */
const BY_KIND: Partial<Record<PerkKind, number>> = {
  appicon: 50,
  layout: 200,
  fx: 150,
  frame: 80,
  glow: 100,
  banner: 150,
  deco: 150,
  plate: 150,
  effect: 200,
}
const OTHERWISE = 100

type Priced = Partial<Pick<Perk, 'id' | 'kind' | 'anim' | 'price'>>

/**
 * The first rule that fits wins, so their order matters. A badge is free even if its id is listed,
 * and a listed id beats the rules for moving banners and rainbow effects.
 */
export function perkBasePrice(perk: Priced | undefined) {
  if (!perk || perk.kind === 'badge') return 0
  const { id = '', kind } = perk
  const named = NAMED.get(id)
  if (named !== undefined) return named
  if (kind === 'theme') return 200
  if (perk.anim) return 250
  if (kind === 'fx' && id.endsWith('_rainbow')) return 200
  return (kind && BY_KIND[kind]) ?? OTHERWISE
}

/** Tiers that cost ten times as much as the others. */
const DEAR =
  /^((upload|emoji|stack|avafx|season|song|gif)_t[1-5]|earn_(2|3|5|10)x|badge_(plus|pro)|bio_(plus|pro)|title_flair2?|art_studio(_plus)?)$/
/**
 * Tiers whose price grows by `tierScale` alone. An id such as `star_t1` that isn't matched here
 * keeps its base price.
 */
const TIERED =
  /^(msglen|poll|attach|role|event|groupdm|voice|views|translate|tts|rem|cap|amb|ai|img|status|giphy)_t[1-5]$/

const SCALES: Readonly<Record<string, number>> = {
  _t1: 1,
  _t2: 2,
  _t3: 3,
  _t4: 4,
  _t5: 6,
  earn_2x: 1,
  earn_3x: 2,
  earn_5x: 3,
  earn_10x: 4,
}

/**
 * Tries the whole id, then its last three characters, then 1. The whole id is needed for
 * `earn_10x`, whose last three are only `10x`. `msglen_t5` ends in `_t5` and is scaled by 6, so
 * 6,400 becomes 38,400.
 */
export const tierScale = (id: string) => SCALES[id] ?? SCALES[id.slice(-3)] ?? 1

/** The price before any sale. */
function usual(perk: Priced) {
  // A perk's own price counts only when its id matches neither pattern; for tiers it is ignored.
  // `upload_t5` comes to 4,000 × 10 × 6 = 240,000.
  const { id = '', price } = perk
  const base = perkBasePrice(perk)
  if (DEAR.test(id)) return base * 10 * tierScale(id)
  return TIERED.test(id) ? base * tierScale(id) : (price ?? base)
}

/** The price at a moment, with what a running sale takes off. */
export function priceAt(perk: Priced | undefined, sale: VaultSale | undefined, at: number) {
  if (!perk) return 0
  const price = usual(perk)
  // The end is exclusive: at `until` itself the full price is back.
  if (!sale || !(at < sale.until) || !sale.perkIds.includes(perk.id ?? '')) return price
  // Rounded down to whole diamonds, so 15 percent off 250 is 212. Without `pct` the sale takes 20
  // percent, but a `pct` of 0 takes nothing.
  return Math.floor((price * (100 - (sale.pct ?? 20))) / 100)
}
