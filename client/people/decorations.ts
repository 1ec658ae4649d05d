/** Rings, hats and companions around an avatar. */
import { html, nothing } from 'lit-html'
import type { KnownUser } from '../page/state.ts'
import { decoLotUrl, lottieSlot } from './lottie.ts'
import { colorsOf, perkOf, styleOf } from './perks.ts'

declare module '../page/state.ts' {
  interface KnownUser {
    /** How many decorations are shown at once, and what holds many of them together. */
    stackSlots?: number
    stackFx?: string
    /** By decoration: how far its colours are turned, in degrees. */
    decoTints?: Readonly<Record<string, number>>
  }
}

/** Everyone has these; they are drawn without any table. */
const FREE_FRAMES = ['neon', 'gold', 'pixel']
/** Outlines that a ring can follow. Around the others it is round. */
const SOFT = ['square', 'rounded', 'squircle', 'oval', 'pill', 'arch', 'blob', 'leaf', 'teardrop']

const outline = ({ avatarShape = 'circle' }: Partial<KnownUser>) =>
  SOFT.includes(avatarShape) ? `ashape-${avatarShape}` : ''

/** A ring that may turn, with a sign riding on it. */
const ring = (look: string, style: string, sign: string | undefined) =>
  html`<i class="ring ${look}" style=${style}>${sign ? html`<i>${sign}</i>` : nothing}</i>`

export function frameRing(key: string, shape = '') {
  const art = FREE_FRAMES.includes(key) ? undefined : styleOf('frame', key)
  return art ? ring(`frame-${key} ${art.style} ${shape}`, colorsOf(art.colors), art.sign) : nothing
}

const RINGS = ['turn', 'pulse']

/** Animations that play around one face at most. */
const MOST_PLAYED = 3

/** Decorations that lie over one another are moved apart a little. */
export function decoration(id: string, { layer = 0, hue = 0, shape = '', plays = true } = {}) {
  const perk = perkOf(id)
  const art = perk?.kind === 'deco' && perk.css ? styleOf('deco', perk.css) : undefined
  if (!perk || !art) return nothing
  const style = `${colorsOf(art.colors)}; --layer: ${layer}${hue ? `; filter: hue-rotate(${hue}deg)` : ''}`
  const look = `deco deco-${perk.css} ${art.style}`
  if (perk.lot)
    return html`${ring(`${look} ${shape}`, style, perk.glyph)}${plays ? lottieSlot(decoLotUrl(id), 'around') : nothing}`
  if (RINGS.includes(art.style)) return ring(`${look} ${shape}`, style, perk.glyph)
  const isShape = ['ears', 'long', 'round'].includes(art.style)
  return html`<i class=${look} style=${style}>${isShape ? nothing : perk.glyph}</i>`
}

export const decorations = (user: Partial<KnownUser>) => {
  const { frame, deco, deco2, decoExtra = [], stackSlots = 1, stackFx, decoTints } = user
  const shape = outline(user)
  const worn = [...new Set([deco, deco2, ...decoExtra])].filter((id) => !!id).slice(0, Math.max(1, stackSlots))
  if (!frame && !worn.length) return nothing
  const played = worn.filter((id) => decoLotUrl(id)).slice(0, MOST_PLAYED)
  return html`
    ${frame ? frameRing(frame, shape) : nothing}
    ${worn.map((id = '', layer) => decoration(id, { layer, shape, hue: layer ? 0 : decoTints?.[id], plays: played.includes(id) }))}
    ${worn.length > 1 && stackFx ? html`<i class="stack-${stackFx}"></i>` : nothing}`
}
