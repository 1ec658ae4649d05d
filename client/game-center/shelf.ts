/** The starter shelf: the world's games for everyone, and what this browser put in their places. */
import type { StarterSlot } from '../../common/records/store.ts'
import { MOST_STARTERS, RETRO_DEFAULTS } from '../../common/retro.ts'
import { jparse, lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { ask, token } from './world.ts'

export type Slots = readonly (StarterSlot | null)[]

interface StarterOverride extends StarterSlot {
  /** 1 when it plays a file of this device, which has to be picked again each time. */
  local?: 0 | 1
}

const KEY = 'bm_retro_starter_ov'
/** What the page shows before the world has answered. The one game has another name on older worlds, where it plays too. */
const BUILT_IN: Slots = RETRO_DEFAULTS.map(({ n, s, u }) => ({
  n: n.replace('Max Brew', 'Max Pirate'),
  s,
  u: u.replace('maxbrew', 'maxpirate'),
}))

export let PRESETS = BUILT_IN

/** The card that was touched last: a file that is loaded next gives it its name. */
export const touched = { card: -1 }

export function takeShelf({ starters }: { starters?: Slots }) {
  if (starters) PRESETS = starters.slice(0, MOST_STARTERS)
  repaint()
}

const overrides = () => jparse<Record<string, StarterOverride>>(lsGet(KEY), {})
export const forgetOverrides = () => lsDrop(KEY)

export function override(at: number, slot: StarterOverride) {
  lsSet(KEY, JSON.stringify({ ...overrides(), [at]: slot }))
  repaint()
}

/** The shelf as it shows here. */
export function effPresets(): readonly (StarterOverride | null)[] {
  const own = overrides()
  return PRESETS.map((slot, at) => own[at] ?? slot)
}

/** The card takes the name of the file that plays now. */
export function autoTitleCard(name: string) {
  const card = effPresets()[touched.card]
  if (!card || card.n === name) return
  override(touched.card, { n: name.slice(0, 80), s: card.s, u: card.u || '', local: card.local ? 1 : 0 })
}

export async function loadStarterList() {
  if (!token()) return repaint()
  await ask<{ starters?: Slots }>('GET', '/api/retro/starters').then(takeShelf, repaint)
}
