/** What someone wears on their whole profile: its banner, its effect, its layout. */
import './worn-profile.css'
import { html, nothing } from 'lit-html'
import { bannerLotUrl } from '../people/lottie.ts'
import { background, colorsOf, perkOf, styleOf } from '../people/perks.ts'

/** A banner from the catalogue, as the element shows it that is the banner. */
export function bannerAttrs(id: string | undefined): { cls: string; style: string } {
  const perk = perkOf(id)
  // One that is an animation plays over the usual colours.
  if (perk?.kind !== 'banner' || !perk.css || bannerLotUrl({ banner: id })) return { cls: '', style: '' }
  return { cls: perk.anim && perk.css.startsWith('linear') ? 'banner-moves' : '', style: background(perk.css) }
}

/** Lies over the element that it stands in. */
export function profileEffect(id: string | undefined) {
  const perk = perkOf(id)
  const art = perk?.kind === 'effect' && perk.css ? styleOf('effect', perk.css) : undefined
  return art ? html`<i class="profx profx-${perk?.css} ${art.style}" style=${colorsOf(art.colors)}></i>` : nothing
}

export function layoutAttrs(id: string | undefined): { cls: string; style: string } {
  const perk = perkOf(id)
  const art = perk?.kind === 'layout' && perk.css ? styleOf('layout', perk.css) : undefined
  return art ? { cls: `laid layout-${perk?.css}`, style: colorsOf(art.colors) } : { cls: '', style: '' }
}
