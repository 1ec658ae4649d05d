/** What members buy for their server: four boosts of their own kind, and a hundred levels. */
import { emojiSlotsOf } from './capacities.ts'
import { levelLimits } from './levels.ts'

export interface BoostDef {
  id: string
  /** The number of a level; other boosts have none. */
  tier?: number
  name: string
  desc: string
  glyph: string
  /** Diamonds. */
  price: number
}

/**
 * None of these sets `tier`, which is what tells them apart from the levels in `ALL_BOOSTS`.
 */
const SERVER_BOOSTS: readonly BoostDef[] = [
  { id: 'boost_emoji', name: 'Emoji Hoard', desc: '+250 emoji slots for this server', glyph: '😀', price: 500 },
  { id: 'boost_files', name: 'Fat Pipes', desc: '+25MB upload headroom for members here', glyph: '📦', price: 400 },
  { id: 'boost_voice', name: 'Stadium Voice', desc: 'Voice channels fit 99 people', glyph: '🔊', price: 300 },
  { id: 'boost_xp', name: 'Double Diamonds', desc: '2× chat diamond earn in this server', glyph: '💎', price: 600 },
]

export const BOOST_MAX_TIER = 100

/**
 * Keyed by level; a level without an entry simply gets no UNLOCKS part in its description.
 * `levelAspects` lists the same levels in its own words, so a milestone added or moved here has to
 * be changed there too.
 */
const BOOST_MILESTONES: Readonly<Record<number, string>> = {
  2: '🛡️ Booster role: Manage Events + Manage Boosts (host permission delegate)',
  5: '🔗 Vanity invite codes (custom link, e.g. #join/your-name)',
  10: '✨ Extended server icon (animated/longer)',
  15: '📌 +5 event slots bonus',
  20: '🎙️ Stage channels fit 100',
  30: '😀 +500 emoji slots bonus lump',
  40: '📦 +250MB upload lump for members here',
  50: '👑 LEGEND: 150-seat voice + crown status + custom # tag (0011–9999, #0001–#0010 stay reserved, kept forever)',
  60: '📌 +10 event slots bonus',
  70: '👥 +10 role slots bonus',
  80: '😀 +1000 emoji slots bonus lump',
  90: '📦 +500MB upload lump for members here',
  100: '👑 MAX: 200-seat voice + crown status + legend glow',
}

/**
 * Must stay sorted from high to low, because the first entry that the level reaches wins: level 37
 * passes over 100 and 50 and takes the glyph of 20. With 1 at the front, every level would get the
 * rocket.
 */
const GLYPHS: readonly (readonly [from: number, glyph: string])[] = [
  [100, '👑'],
  [50, '💠'],
  [20, '🎙️'],
  [10, '✨'],
  [5, '🔗'],
  [2, '🛡️'],
  [1, '🚀'],
]

/**
 * Three digits keep the ids in level order when sorted as text: 7 gives `boost_tier_007`, 100
 * gives `boost_tier_100`.
 */
export const boostTierId = (tier: number) => `boost_tier_${String(tier).padStart(3, '0')}`

/**
 * The price rises by 25 a level, from 125 at level 1 to 2600 at level 100. Every tenth level also
 * mentions the extra diamond: level 30 shows both that and its milestone, level 15 just its
 * milestone.
 */
function boostTierDef(tier: number): BoostDef {
  // Words for display. The numbers in `levelAspects` come from `levelLimits` and its own formulas,
  // so changing a step here changes no limit.
  const steps = '+10 emoji, +2MB upload, +1 voice seat, +1 channel, +1 role'
  const milestone = BOOST_MILESTONES[tier]
  return {
    id: boostTierId(tier),
    tier,
    name: `Server Level ${tier}`,
    desc: `Level ${tier}/${BOOST_MAX_TIER}: ${steps}${tier % 10 ? '' : ', +1💎/chat'}${milestone ? ` — UNLOCKS ${milestone}` : ''}`,
    glyph: GLYPHS.find(([from]) => tier >= from)?.[1] ?? '🚀',
    price: 100 + 25 * tier,
  }
}

/**
 * The four without a level come first, then the levels in ascending order, so level n stands at
 * index n + 3.
 */
export const ALL_BOOSTS: readonly BoostDef[] = [
  ...SERVER_BOOSTS,
  ...Array.from({ length: BOOST_MAX_TIER }, (_, i) => boostTierDef(i + 1)),
]

export interface LevelAspect {
  name: string
  value: string
  unlocked: boolean
  /** The level that unlocks it. */
  at?: number
}

/** What a level is worth, line by line: first what grows, then what each milestone unlocks. */
export function levelAspects(level: number): LevelAspect[] {
  // Emoji slots below add these limits to `emojiSlotsOf(null)`, the base of 50 for someone who
  // owns no tier; a member's own emoji tiers are not counted in.
  const limits = levelLimits(level)
  // The higher threshold is tested first, or level 100 would stop at 150. Level 0 has 25 seats,
  // level 49 has 74, and level 50 jumps to 150.
  const seats = level >= 100 ? 200 : level >= 50 ? 150 : Math.min(99, 25 + level)
  const grows = (name: string, value: string | number) => ({ name, value: String(value), unlocked: true })
  // The value is the same whether or not the level is reached; `unlocked` tells the difference,
  // and `at` lets a locked line name its level.
  const unlocks = (at: number, name: string, value: string) => ({ name, value, unlocked: level >= at, at })
  return [
    grows('Emoji slots', emojiSlotsOf(null) + limits.emojis),
    grows('Upload headroom', `+${limits.uploadMb}MB`),
    grows('Voice seats', seats),
    grows('Audio quality', `${Math.min(512, 64 + 4 * level)}kbps Opus`),
    grows('Channels', limits.channels),
    grows('Roles', limits.roles),
    grows('Webhooks', limits.webhooks),
    grows('AutoMod rules', limits.automod),
    grows('Events', limits.events),
    grows('Diamond earn', `x${limits.gain}`),
    grows('Audit history', `${limits.audit} entries`),
    grows('Discovery', 'donation-ranked listing'),
    unlocks(2, 'Booster role', 'Manage Events + Manage Boosts'),
    unlocks(5, 'Vanity invite codes', 'custom links'),
    unlocks(10, 'Extended server icon', '16 chars, animated'),
    unlocks(15, 'Event slots bonus', '+5 events'),
    unlocks(20, '100-seat stages', 'large events'),
    unlocks(30, 'Emoji lump', '+500 slots'),
    unlocks(40, 'Upload lump', '+250MB'),
    unlocks(50, 'Legend status', '150-seat voice + custom # tag'),
    unlocks(60, 'Event slots bonus II', '+10 events'),
    unlocks(70, 'Role slots bonus', '+10 roles'),
    unlocks(80, 'Emoji lump II', '+1000 slots'),
    unlocks(90, 'Upload lump II', '+500MB'),
    unlocks(100, 'MAX crown', '200-seat voice + legend glow'),
  ]
}
