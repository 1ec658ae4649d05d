/** Titles by how long someone has been here: one for each month of their first ten years. */
import type { KnownUser } from '../page/state.ts'

/**
 * The row is the year and the place of a word in it is the month. The words are split at single
 * spaces, so a title must be one word and each row needs twelve; a shorter row would give an empty
 * name for its last months.
 */
const YEARS: readonly [glyph: string, titles: string][] = [
  ['🌱', 'Seed Sprout Seedling Bud Shoot Sapling Leaflet Bloom Blossom Flourish Thrive Rooted'],
  ['🌿', 'Tendril Vine Branch Bough Canopy Grove Thicket Copse Orchard Forest Jungle Wildwood'],
  ['🏛️', 'Pillar Column Tower Bastion Rampart Citadel Fortress Stronghold Keep Castle Palace Temple'],
  ['🧭', 'Helper Guide Mentor Teacher Coach Shepherd Guardian Warden Keeper Steward Custodian Elder'],
  ['⭐', 'Notable Known Renowned Famed Celebrated Acclaimed Honored Revered Venerated Exalted Illustrious Legendary'],
  ['👑', 'Adept Skilled Expert Master Grandmaster Paragon Pinnacle Apex Zenith Summit Crown Sovereign'],
  ['🐉', 'Spark Ember Flame Blaze Inferno Phoenix Hydra Griffin Dragon Leviathan Behemoth Titan'],
  ['🌌', 'Meteor Comet Moon Planet Star Nova Supernova Nebula Galaxy Quasar Pulsar Cosmos'],
  ['💎', 'Opal Garnet Jade Onyx Pearl Ruby Sapphire Emerald Amethyst Topaz Diamond Prism'],
  ['♾️', 'Echo Whisper Voice Song Anthem Oath Vow Relic Monument Myth Eternal Origin'],
]

const DAY = 86_400_000
/**
 * An average month, 365.25 / 12 days, so a title changes after equal spans and not on calendar
 * dates.
 */
const MONTH = 30.4375 * DAY
const LAST = 120

/**
 * Answers null when the date is absent or can't be parsed.
 */
export function ageTierOf({ createdAt }: Partial<KnownUser>, now = Date.now()) {
  const since = Date.parse(createdAt ?? '')
  if (Number.isNaN(since)) return null
  // Months count from 1. A date in the future counts as the first month, and after ten years it
  // stays at 120. For 400 days: 400 / 30.4375 is 13.1, so month 14, which is row 1, word 1: Vine.
  const month = Math.min(LAST, Math.floor(Math.max(0, now - since) / MONTH) + 1)
  const [glyph = '', titles = ''] = YEARS[Math.floor((month - 1) / 12)] ?? []
  return { month, glyph, name: titles.split(' ')[(month - 1) % 12] ?? '' }
}
