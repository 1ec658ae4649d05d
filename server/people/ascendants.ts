/** The hall of fame: everyone who reached the highest class. */
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

export function ascendants(world: World) {
  world.http.get('/api/ascendants', () => ({
    ascendants: world.store.ascendants.flatMap(({ userId, at }) => {
      const user = userById(world, userId)
      return user ? [{ id: user.id, username: user.username, discriminator: user.discriminator, at }] : []
    }),
  }))
}
