/** Bans from the whole world. */
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'

/** The ban in force on an account, if any. Bans that have run out are lifted here, for everyone. */
export function banOf(world: World, userId: string) {
  const { globalBans } = world.store
  const time = Date.now()
  if (remove(globalBans, ({ expiresAt }) => !!expiresAt && expiresAt <= time).length) world.save()
  return globalBans.find((ban) => ban.userId === userId)
}

export const isBanned = (world: World, userId: string) => !!banOf(world, userId)

/** Closes every connection of someone who was just banned, telling each page why. */
export function kickUser(world: World, userId: string) {
  world.emit(`user:${userId}`, 'banned', { reason: 'banned' })
  for (const connection of world.gateway.connectionsOf(userId)) connection.close()
}
