/** Server levels: what the boosts of a guild add up to. */
import { each } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

/** Levels once had two digits: those bought then keep counting. */
function lengthenIds(world: World) {
  for (const guild of each(world, world.store.guilds)) {
    if (!Array.isArray(guild.boosts)) continue
    const boosts = guild.boosts.map((id) => id.replace(/^boost_tier_(?=\d\d$)/, 'boost_tier_0'))
    if (boosts.join() === guild.boosts.join()) continue
    guild.boosts = boosts
    world.save()
  }
}

export function levels(world: World) {
  world.when('loaded', () => lengthenIds(world))
}
