/** What comes along with a perk: a companion, further perks, a line to those who run the world. */
import { VAULT_GRANTS } from '../../common/perks/catalogue.ts'
import type { User } from '../../common/records/user.ts'
import { dmsOf } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { openDm } from '../messages/dms.ts'
import { coownerIds, founderId } from '../people/staff.ts'
import { givePerks } from '../wallet/classes.ts'

const COMES_WITH: Readonly<Record<string, readonly string[]>> = {
  ...VAULT_GRANTS,
  art_studio_plus: ['badge_studiostar'],
  class_legend: ['badge_legend'],
}

/** A legend can reach the founder and the co-owners. */
function openHotline(world: World, userId: string) {
  const members = [...new Set([userId, founderId(world) ?? '', ...coownerIds(world)])].filter(Boolean)
  if (members.length < 2) return
  const isOpen = dmsOf(world, userId).some(
    ({ isGroup, memberIds }) =>
      !isGroup && memberIds.length === members.length && members.every((id) => memberIds.includes(id)),
  )
  if (!isOpen) openDm(world, members, 'Legend Hotline')
}

/** Gives a perk with all that belongs to it. */
export function grantPerk(world: World, user: User, id: string) {
  givePerks(user, [id, ...(COMES_WITH[id] ?? [])])
  user.wishlist = user.wishlist.filter((wished) => wished !== id)
  if (id.startsWith('pet_') && user.pet?.kind !== id) user.pet = { kind: id, xp: 0, lv: 0 }
  if (id !== 'class_legend') return
  user.title ||= 'LEGEND'
  openHotline(world, user.id)
}
