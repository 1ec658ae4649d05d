/** Diamonds that people give to a guild they like: nobody gets them, but they lift it among those to be found. */
import { refuse } from '../core/http.ts'
import { guildById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { isStaff } from '../people/staff.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { checkForgery } from './world-bans.ts'

const MOST = 999_999_999

export function donations(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/donate', { wallet: true }, ({ me, params, body }) => {
    // Found by id alone, without asking for membership, so people outside the guild can give too.
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const given = fields(body).amount
    // Has to see the amount as it was sent, because whole makes a plain number of it. A text such
    // as '25' passes, while -5 and [5] are refused.
    checkForgery(world, me, given, 'donate')
    const amount = whole(given, 0, Number.MAX_SAFE_INTEGER, 0)
    // A missing amount, empty text and 0.5 all end up here as 0; 12.9 has become 12.
    if (amount < 1) refuse(400, 'donate at least 1💎')
    if (amount > MOST) refuse(422, `max ${MOST.toLocaleString('en')}💎 per donation`)
    // Comes before anything is changed, so a refusal leaves guild and purse as they were. No await
    // follows, so no other request gets between this check and the charge.
    if (!canAfford(world, me, amount)) refuse(402, `Need ${amount}💎 (you have ${balanceOf(world, me)}💎)`)
    guild.donated = (guild.donated ?? 0) + amount
    chargeDiamonds(world, me, amount, `donate:${guild.id}`)
    return { ok: true, donated: guild.donated, balance: balanceOf(world, me), counted: amount }
  })

  http.post('/api/guilds/:id/donations/zero', ({ me, params, body }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founder + co-owners only')
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const reason = text(fields(body).reason, 200) || refuse(400, 'reason required')
    // Read before it is overwritten, since the audit entry tells the old total.
    const { donated = 0 } = guild
    guild.donated = 0
    audit(world, guild.id, me.id, 'DONATIONS_ZEROED', guild.id, `was ${donated}💎 — ${reason}`)
    return { ok: true, donated: 0 }
  })
}
