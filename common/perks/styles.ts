/** How the catalogue's style keys are drawn. */
import { decoArt } from './decos.ts'
import { effectArt, layoutArt } from './effects.ts'
import { forgeEffectArt, forgeFrameArt, forgePlateArt } from './forge.ts'
import { frameArt } from './frames.ts'
import type { Art } from './perk.ts'
import { plateArt } from './plates.ts'
import { weatherArt } from './weather.ts'

export { builtIn } from './catalogue.ts'

/**
 * Where maps are merged, the later one wins a shared key: an effect in `effectArt` replaces its
 * namesake in `weatherArt`, and that one the forge's. `satisfies` checks the values yet keeps the
 * exact keys, from which `Styled` is derived.
 */
const STYLES = {
  deco: decoArt,
  frame: new Map([...frameArt, ...forgeFrameArt]),
  plate: new Map([...plateArt, ...forgePlateArt]),
  effect: new Map([...forgeEffectArt, ...weatherArt, ...effectArt]),
  layout: layoutArt,
} satisfies Record<string, ReadonlyMap<string, Art>>

export type Styled = keyof typeof STYLES

export const styleOf = (kind: Styled, key: string): Art | undefined => STYLES[kind].get(key)
