/** The profile tab: who one is to others, what one wears and wishes for, and who is kept away. */
import { profilePane } from '../profiles/profile-form.ts'
import { openWardrobe, wardrobePane } from '../shop/wardrobe.ts'
import { dangerZone, disarm } from './delete-account.ts'
import { knowKeptAway, privacySection } from './privacy.ts'
import { askHousehold, renderWishlist } from './wishlist.ts'

export function open() {
  disarm()
  openWardrobe()
  askHousehold()
  knowKeptAway()
}

export const pane = () => [
  profilePane({ wearing: wardrobePane(), wishlist: renderWishlist(), privacy: privacySection() }),
  dangerZone(),
]
