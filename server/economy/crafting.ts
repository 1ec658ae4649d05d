/** Crafting: three decorations that someone owns become one that they don't. */
import { randomInt } from 'node:crypto'
import { builtIn, PERKS } from '../../common/perks/catalogue.ts'
import { refuse } from '../core/http.ts'
import { fields, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'

const DECOS = PERKS.filter(({ kind }) => kind === 'deco')

export function crafting(world: World) {
  world.http.post('/api/craft', { wallet: true }, ({ me, body }) => {
    const burn = texts(fields(body).burn, 3, 100)
    // Counting different ids catches both a short list and a repeated id.
    if (new Set(burn).size < 3) refuse(400, 'burn exactly 3 different decos')
    const stranger = burn.find((id) => builtIn(id)?.kind !== 'deco' || !me.entitlements.includes(id))
    if (stranger) refuse(400, `you do not own ${stranger}`)
    // The three to be burned are still owned at this point, so none of them can come straight back
    // as the prize.
    const pool = DECOS.filter(({ id }) => !me.entitlements.includes(id))
    // randomInt throws when its range is empty, hence the index 0 for an empty pool. That finds
    // nothing and leads to the refusal, before any entitlement has changed.
    const won = pool[pool.length ? randomInt(pool.length) : 0] ?? refuse(400, 'you own every deco — nothing to craft')
    me.entitlements = [...me.entitlements.filter((id) => !burn.includes(id)), won.id]
    world.save()
    world.emit(`user:${me.id}`, 'perks', { entitlements: me.entitlements })
    return { ok: true, won: won.id, name: won.name }
  })
}
