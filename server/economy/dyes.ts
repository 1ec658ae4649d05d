/** Dyes: decorations that someone owns, shown in another hue. */
import { builtIn } from '../../common/perks/catalogue.ts'
import { refuse } from '../core/http.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** By decoration: by how many degrees its colours turn. */
    decoTints?: Record<string, number>
  }
}

/**
 * Arrays and objects count as 0, since Number would read [90] as 90. What is no number also
 * becomes 0, and 400 becomes 360.
 */
const degrees = (value: unknown) => Math.min(360, Math.max(0, Number(typeof value === 'object' ? 0 : value) || 0))

export function dyes(world: World) {
  world.http.post('/api/auth/dyetints', ({ me, body }) => {
    const { decoId, hue } = fields(body)
    const id = text(decoId, 100)
    if (builtIn(id)?.kind !== 'deco' || !me.entitlements.includes(id)) refuse(400, 'own the deco first')
    // Taking the old tint out first serves both cases: others alone removes it, and others with a
    // new value replaces it.
    const { [id]: before, ...others } = me.decoTints ?? {}
    // The number 0 is not among these, so it is kept as a tint of 0 degrees.
    const isPlain = hue === undefined || hue === null || hue === ''
    me.decoTints = isPlain ? others : { ...others, [id]: degrees(hue) }
    world.save()
    return { ok: true, tints: me.decoTints }
  })
}
