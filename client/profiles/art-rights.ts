/** Which art of one's own someone may bring along, by the perks that they bought. */
import { ent } from '../page/state.ts'

const has = (...families: string[]) => ent().some((perk) => families.some((family) => perk.startsWith(family)))

export const bringsFrames = () => has('frame_', 'banner_', 'upload_plus')
export const bringsBanners = () => has('banner_', 'upload_plus')
/** Animations are sold one by one as well. */
export const boughtAnimation = () => has('lot_')
