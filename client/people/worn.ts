/** What someone wears on their avatar: its shape, its motions, its frame, a companion. */
import { html, nothing } from 'lit-html'
import { AVAFX_TIER, AVATAR_FX, AVATAR_SHAPES } from '../../common/looks.ts'
import { PET_KINDS, petLevel } from '../../common/pets.ts'
import { U } from '../page/address.ts'
import type { KnownUser } from '../page/state.ts'
import { decorations } from './decorations.ts'
import { lottieSlot, lottieUrl } from './lottie.ts'

const MOTIONS: readonly string[] = [...AVATAR_FX, ...Object.keys(AVAFX_TIER)]

/**
 * Only a shape found in AVATAR_SHAPES reaches the class name; an unset or unknown one becomes
 * circle.
 */
export const ashapeClass = ({ avatarShape }: Partial<KnownUser>) =>
  `ashape-${AVATAR_SHAPES.find((shape) => shape === avatarShape) ?? 'circle'}`

/**
 * The Set drops repeats but keeps the order of the slots, so with the same known motion in the
 * first two slots and none in the third, one entry is left. Empty slots and motions outside
 * MOTIONS fall out afterwards.
 */
export function avaFxList(user: Partial<KnownUser>) {
  const worn = [user.avatarFx, user.avatarFx2, user.avatarFx3]
  return [...new Set(worn)].filter((motion): motion is string => !!motion && MOTIONS.includes(motion))
}

/**
 * Cuts off the query and fragment so that the patterns anchored at the end see the extension:
 * /uploads/a.webm?v=2 becomes /uploads/a.webm.
 */
const fileOf = (url: string) => url.replace(/[?#].*$/s, '')
/** Where an emoji or nothing may stand as well. */
export const isAddress = (url: string) => /^(https?:\/\/|\/uploads\/)/.test(url)

/** Moving art over the disc. */
export const frameArt = ({ frameUrl = '' }: Partial<KnownUser>) => {
  if (!isAddress(frameUrl)) return nothing
  // A webm needs a video element, and browsers let it start by itself only because it is muted.
  return /\.webm$/i.test(fileOf(frameUrl))
    ? html`<video class="frame-art" src=${U(frameUrl)} muted loop autoplay playsinline></video>`
    : html`<img class="frame-art" src=${U(frameUrl)} alt="" loading="lazy">`
}

const PICTURE = /\.(gif|webp|apng|png|jpe?g|avif)$/i

const decoGif = ({ decoGif: url = '' }: Partial<KnownUser>) =>
  isAddress(url) && PICTURE.test(fileOf(url))
    ? html`<img class="avatar-gif" src=${U(url)} alt="" loading="lazy">`
    : nothing

/**
 * Indexed by level, from 0 to 5; a level outside the list is drawn at 15 as well.
 */
const PET_SIZE = [15, 15, 15, 17, 19, 21]

const companion = ({ pet }: Partial<KnownUser>) => {
  const glyph = pet && PET_KINDS[pet.kind]
  if (!glyph) return nothing
  // A stored level wins, even 0; petLevel works it out only when there is none.
  const level = pet.lv ?? petLevel(pet)
  return html`<i class="pet" style="font-size: ${PET_SIZE[level] ?? 15}px" title="Lv${level} companion">${glyph}</i>`
}

export const worn = (user: Partial<KnownUser>) =>
  html`${decorations(user)}${frameArt(user)}${decoGif(user)}${lottieSlot(lottieUrl(user), 'around')}${companion(user)}`
