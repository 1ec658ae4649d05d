/** The catalogue: everything that can be owned, in the order in which the shop shows it. */
import { animations } from './animations.ts'
import { badges } from './badges.ts'
import { banners } from './banners.ts'
import { decos } from './decos.ts'
import { appIcons, themes } from './device.ts'
import { effects, layouts, screenEffects } from './effects.ts'
import { forge } from './forge.ts'
import { frames } from './frames.ts'
import { glows } from './glows.ts'
import type { Perk, PerkKind } from './perk.ts'
import { plates } from './plates.ts'
import { scenery } from './scenery.ts'
import { scenes } from './scenes.ts'
import { upgrades } from './upgrades.ts'
import { weather } from './weather.ts'

/**
 * The stock of each kind in its own order, from which inRuns cuts its pieces. The order of the
 * kinds here has no effect, as they are found by name.
 */
const SHELVES = {
  banner: banners,
  glow: glows,
  frame: frames,
  badge: badges,
  perk: upgrades,
  deco: decos,
  plate: plates,
  effect: effects,
  layout: layouts,
  fx: screenEffects,
  appicon: appIcons,
  theme: themes,
} satisfies Partial<Record<PerkKind, readonly Perk[]>>

/** How many of which kind follow one another: new perks came in small runs. */
const RUNS = `
  banner 4, glow 3, frame 3, badge 4, perk 9, glow 56, banner 4, frame 16, badge 23, perk 1, theme 29, perk 99, banner 40,
  deco 46, plate 6, effect 6, deco 189, plate 6, effect 6, layout 12, fx 28, appicon 20, glow 20, banner 16, badge 2, glow 2,
  banner 2, badge 2, glow 2, banner 2, perk 5, badge 1, glow 1, banner 1, badge 1, banner 1, glow 1, banner 1, badge 1,
  banner 1, badge 18, perk 10, badge 1, frame 1, plate 1, effect 1, badge 1, frame 1, plate 1, effect 1, badge 1, plate 70,
  frame 10, effect 10, glow 40`

/**
 * Deals out the shelves by the runs, remembering for each kind how many have gone. The first
 * 'banner 4' yields banners 0 to 3, the second 4 to 7. What lies beyond the sum of a kind's runs
 * is left out, and a run longer than its shelf just yields less, both without an error.
 */
function* inRuns() {
  const taken = new Map<string, number>()
  for (const run of RUNS.split(',')) {
    const [kind = '', count] = run.trim().split(' ')
    const from = taken.get(kind) ?? 0
    taken.set(kind, from + Number(count))
    const shelf = Object.entries(SHELVES).find(([name]) => name === kind)?.[1] ?? []
    yield* shelf.slice(from, from + Number(count))
  }
}

interface Season {
  season: string
  availableUntil: number
}
/**
 * Date.UTC counts months from 0, so 2 is March and, for spring, 5 is June.
 */
const WINTER: Season = { season: 'Winter 2026', availableUntil: Date.UTC(2027, 2, 1) }
const SPRING: Season = { season: 'Spring 2027', availableUntil: Date.UTC(2027, 5, 1) }

const SEASONAL: Readonly<Record<string, Season>> = {
  badge_snowflake: WINTER,
  badge_mitten: WINTER,
  glow_frostbite: WINTER,
  glow_candlelight: WINTER,
  banner_polar: WINTER,
  banner_hearth: WINTER,
  badge_blossom: SPRING,
  badge_bee: SPRING,
  glow_meadow: SPRING,
  glow_rain: SPRING,
  banner_bloom2: SPRING,
  banner_shower: SPRING,
}

/** What each tier of the season vault brings. */
export const VAULT_GRANTS: Readonly<Record<string, readonly string[]>> = {
  season_t1: ['badge_vaultkey'],
  season_t2: ['glow_blizzard', 'banner_veil'],
  season_t3: ['badge_icecube', 'banner_frostfall'],
  season_t4: ['glow_northstar', 'banner_evernight'],
  season_t5: ['badge_crystalline', 'banner_gilded'],
}
/**
 * Turns the grants round, from perk to tier. The tier comes from the position of the entry and not
 * from its key, so the entries must stay in order. Counting from 1 also matters to terms, which
 * would take a tier 0 for none.
 */
const VAULT = new Map(Object.values(VAULT_GRANTS).flatMap((ids, i) => ids.map((id) => [id, i + 1] as const)))

/** Honours: given for what someone did, never sold. */
const HONOURS = new Set([
  ...['badge_moneybags', 'badge_bigspender', 'badge_queen', 'badge_king', 'badge_studiostar', 'badge_legend'],
  ...['class_ascendant', 'badge_ascendant', 'frame_ascendant', 'plate_ascendant', 'effect_ascendantfx'],
  ...['class_titan', 'badge_titan', 'frame_titan', 'plate_titan', 'effect_titanfx'],
])

/**
 * The vault goes before the honours and those before the seasons; a perk in none of them gets
 * nothing added. For glow_northstar the result is hidden with vault 4.
 */
function terms({ id }: Perk): Partial<Perk> {
  const vault = VAULT.get(id)
  if (vault) return { hidden: true, vault }
  return HONOURS.has(id) ? { hidden: true } : (SEASONAL[id] ?? {})
}

/** Packs came later, each as a whole. */
const PACKS = [forge, scenes, scenery, animations, weather]

/**
 * Terms are spread last, so they win over what the perk itself says. Packs skip this step: an id
 * of theirs in SEASONAL or HONOURS would have no effect.
 */
export const PERKS: readonly Perk[] = [...[...inRuns()].map((perk) => ({ ...perk, ...terms(perk) })), ...PACKS.flat()]

/**
 * If two perks had the same id, the later one would be found.
 */
const byId = new Map(PERKS.map((perk) => [perk.id, perk]))

/**
 * Gives undefined for an unknown id, on which the tests rely to find names that lead nowhere.
 */
export const builtIn = (id: string) => byId.get(id)
