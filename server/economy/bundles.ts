/** Bundles are sold whole, to those who own nothing of them yet. */
import { BUNDLES } from '../../common/perks/bundles.ts'
import { refuse } from '../core/http.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { grantPerk } from './grants.ts'

export function bundles(world: World) {
  world.http.post('/api/bundles/claim', { wallet: true }, ({ me, body }) => {
    const wanted = text(fields(body).id, 100)
    const { id, name, items, price } = BUNDLES.find((bundle) => bundle.id === wanted) ?? refuse(404, 'unknown bundle')
    // What is still missing decides the case: of three items, three missing means a sale, one or
    // two a refusal, and none that it is owned already.
    const granted = items.filter((item) => !me.entitlements.includes(item))
    // A function, so that the balance is read after the charge and not before it.
    const answer = () => ({ ok: true, entitlements: me.entitlements, balance: balanceOf(world, me) })
    // Claiming a bundle again succeeds without a second charge.
    if (!granted.length) return { ...answer(), owned: true }
    if (granted.length < items.length)
      refuse(409, 'You own part of this bundle — buy the rest individually (discounts only apply to full bundles)')
    // Checked before the first item is granted, since nothing below takes a perk back.
    if (!canAfford(world, me, price)) refuse(402, `Need ${price}💎 for ${name} (you have ${balanceOf(world, me)}💎)`)
    for (const item of granted) grantPerk(world, me, item)
    chargeDiamonds(world, me, price, `bundle:${id}`)
    questTick(world, me.id, 'shop')
    return { ...answer(), granted }
  })
}
