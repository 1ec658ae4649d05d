/** What people wear on their names: a glow, a plate, badges. */
import { html, nothing } from 'lit-html'
import { PLATE_SIZES } from '../../common/looks.ts'
import { cssUrl, U } from '../page/address.ts'
import { type KnownUser, S } from '../page/state.ts'
import { background, colorsOf, perkOf, styleOf } from './perks.ts'

declare module '../page/state.ts' {
  interface ClientSettings {
    /** Nobody's nameplate shows on this device. */
    hidePlates?: boolean
  }
}

const COLOR = /^#[0-9a-f]{3,8}$/i
/** Glows that are known before the catalogue is. */
const KNOWN_GLOWS = /(gold|neon|rose|emerald|sapphire|violet|crimson)$/

/** How a name or a message shines in that glow: ready to be put on the element that holds it. */
export function glowAttrs(id = ''): { cls: string; style: string } {
  if (!id) return { cls: '', style: '' }
  if (id.endsWith('rainbow')) return { cls: 'glow-rainbow', style: '' }
  const perk = perkOf(id)
  const css = perk?.kind === 'glow' ? (perk.css ?? '') : ''
  const [, ...sprayed] = css.split(':')
  if (css.startsWith('graffiti:')) {
    if (sprayed.length !== 2 || !sprayed.every((color) => COLOR.test(color))) return { cls: '', style: '' }
    return { cls: 'glow-graffiti', style: colorsOf(sprayed) }
  }
  if (COLOR.test(css)) return { cls: 'glowing', style: `--glow: ${css}` }
  const known = KNOWN_GLOWS.exec(id)?.[1]
  return { cls: known ? `glowing glow-${known}` : '', style: '' }
}

const IMAGE = /^(https?:\/\/|\/uploads\/|data:image\/)/

/** How a plate is drawn: a style of the catalogue, a painted scene, or a picture of one's own. */
function plateAttrs(plate: string) {
  if (IMAGE.test(plate)) return { cls: 'painted', style: `background-image: ${cssUrl(U(plate))}` }
  const perk = perkOf(plate)
  const css = perk?.kind === 'plate' ? (perk.css ?? '') : ''
  if (css.startsWith('url(')) return { cls: 'painted', style: background(css) }
  const art = css ? styleOf('plate', css) : undefined
  return art && { cls: `plate-${css} ${art.style}`, style: colorsOf(art.colors), sign: art.sign }
}

/** Some content on a nameplate; without one, the content alone. */
export function onPlate(plate: string | undefined, content: unknown, size: string = 'M') {
  const attrs = plate && !S.settings.hidePlates ? plateAttrs(plate) : undefined
  if (!attrs) return content
  const known = PLATE_SIZES.find((own) => own === size) ?? 'M'
  return html`<span class="plate ${known} ${attrs.cls}" style=${attrs.style}>${attrs.sign} ${content}</span>`
}

export function glowing(glow: string | undefined, content: unknown) {
  const { cls, style } = glowAttrs(glow)
  return cls ? html`<span class=${cls} style=${style}>${content}</span>` : content
}

/** Someone's name, or what else stands for them, as they wear it. */
export function plate(userId: string, content: unknown) {
  const { plate: own, plateSize, glow } = S.users[userId] ?? {}
  return own || glow ? onPlate(own, glowing(glow, content), plateSize) : content
}

const GLYPHS: Readonly<Record<string, string>> = {
  badge_early: '💎',
  badge_hunter: '🐛',
  badge_booster: '⚡',
  badge_artist: '🎨',
}
export const badgeGlyph = (id: string) => GLYPHS[id] ?? perkOf(id)?.glyph ?? '🏅'
export const badgeName = (id: string) => perkOf(id)?.name ?? id

const stickerOf = ({ stickers = [] }: Partial<KnownUser>, badge: string) =>
  stickers.find(({ id }) => `stk_${id}` === badge)

/** One badge: its sign alone in a row, with its name where there is room. */
export function badge(user: Partial<KnownUser>, id: string, withName = false) {
  const sticker = stickerOf(user, id)
  const name = sticker ? sticker.name || 'sticker' : badgeName(id)
  const sign = sticker ? html`<img src=${U(sticker.url)} alt="" loading="lazy">` : badgeGlyph(id)
  return withName
    ? html`<span title=${name}><i class="badge">${sign}</i>${name}</span>`
    : html`<i class="badge" role="img" aria-label=${name} title=${name}>${sign}</i>`
}

/** Everyone has this one, so beside a name it would say nothing. */
const COMMON = 'badge_early'

export function badgeRow(userId: string, most = 3) {
  const user = S.users[userId]
  const shown = user?.badges?.filter((id) => id !== COMMON).slice(0, most) ?? []
  return user && shown.length ? html`<span class="badges">${shown.map((id) => badge(user, id))}</span>` : nothing
}
