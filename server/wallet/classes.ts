/** Classes are earned, never sold: titans by what they earned in their life, ascendants by a year of full months. */
import type { User } from '../../common/records/user.ts'
import { now } from '../core/ids.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { oldestMemberOf } from '../people/households.ts'

const TITAN = [
  ...['class_titan', 'badge_titan', 'frame_titan', 'plate_titan', 'effect_titanfx'],
  ...['season_t1', 'season_t2', 'season_t3', 'season_t4', 'season_t5'],
  ...['badge_vaultkey', 'glow_blizzard', 'banner_veil', 'badge_icecube', 'banner_frostfall'],
  ...['glow_northstar', 'banner_evernight', 'badge_crystalline', 'banner_gilded'],
]
const ASCENDANT = ['class_ascendant', 'badge_ascendant', 'frame_ascendant', 'plate_ascendant', 'effect_ascendantfx']

/** Gives perks once each; badges are put on show as well. */
export function givePerks(user: User, perks: readonly string[]) {
  user.entitlements = [...new Set([...user.entitlements, ...perks])]
  user.badges = [...new Set([...user.badges, ...perks.filter((perk) => perk.startsWith('badge_'))])]
}

export function grantTitan(user: User) {
  if (user.entitlements.includes('class_titan')) return
  givePerks(user, TITAN)
  user.title ||= 'TITAN'
}

export function grantAscendant(world: World, user: User) {
  if (user.entitlements.includes('class_ascendant')) return
  givePerks(user, ASCENDANT)
  if (!user.title || user.title === 'TITAN') user.title = 'ASCENDANT'
  const { ascendants } = world.store
  if (!ascendants.some(({ userId }) => userId === user.id)) add(ascendants, { userId: user.id, at: now() })
}

/** The crown goes to the household's oldest account, whoever earned it. */
export function grantAscendantHouse(world: World, holder: User) {
  const oldest = oldestMemberOf(world, holder.id)
  if (oldest) grantAscendant(world, oldest)
}
