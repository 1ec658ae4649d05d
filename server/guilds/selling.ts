/** How the founder gives a guild another host: sold for what it owes and a month, or handed over for nothing. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildById, humansNamed, memberOf, userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { isFounder } from '../people/staff.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { tellHosts } from './billing.ts'
import { dateOf, hostingQuote, money } from './rent.ts'
import { giveHosting, nextDue } from './takeover.ts'
import { memberView } from './view.ts'

function guildOfFounder(world: World, me: User, id: string) {
  // Tested before the guild is looked up, so anyone but the founder gets the same 403 whether or
  // not the guild exists.
  if (!isFounder(world, me.id)) refuse(403, 'founder only')
  return guildById(world, id) ?? refuse(404, 'not found')
}

/** The member whom the request names, by id or else by name. */
function chosen(world: World, guild: Guild, body: unknown, who: 'buyer' | 'recipient') {
  const given = fields(body)
  const byId = userById(world, text(given.toId, 64))
  // An id counts if it belongs to a user who is not a bot; otherwise the name in `to` decides.
  // Found by id, there is no namesake, so the test for duplicates below passes.
  const [user, namesake] = byId?.bot === false ? [byId] : humansNamed(world, text(given.to, 24))
  if (namesake) refuse(400, 'duplicate usernames — pass toId (member id) instead')
  if (!user || !memberOf(guild, user.id)) return refuse(404, `${who} must be a server member`)
  return user.id === guild.ownerId ? refuse(400, 'they already host it') : user
}

/** Has a buyer pay for a guild and become its host, once. To be called with their wallet locked. */
function sell(world: World, me: User, guildId: string, buyerId: string) {
  // Both may have changed, or gone, while the wallet was busy.
  const guild = guildById(world, guildId) ?? refuse(404, 'not found')
  // Looked up anew by id, because the buyer may have left the guild while this waited for the
  // lock.
  const buyer = userById(world, buyerId)
  if (!buyer || !memberOf(guild, buyerId)) return refuse(404, 'buyer must be a server member')
  // A function, so that the guild's view and the balance are read when it is called, after the
  // sale has changed both.
  const answer = (price: number) => ({
    ok: true,
    guild: memberView(world, guild, me.id),
    price,
    balance: balanceOf(world, buyer),
  })
  // The buyer became host while this was waiting: that counts as done, at no price.
  if (guild.ownerId === buyerId) return answer(0)
  const { debt, amount } = hostingQuote(guild)
  // In the tests, a debt of 25,000 and a month at 25,000 make 50,000.
  const price = debt + amount
  if (!canAfford(world, buyer, price))
    refuse(402, `Sell-back costs ${money(price)} (debt + a month)`, { need: price, balance: balanceOf(world, buyer) })
  // Worked out before hosting changes hands, since the notice and the new due date must name the
  // same day.
  const dueAt = nextDue(guild)
  const notice = `Sold back to ${buyer.username} for ${money(price)} — paid through ${dateOf(dueAt)}`
  // Nothing here awaits, so no other request can run between the test of the balance above and the
  // charge below.
  giveHosting(world, guild, buyer, notice, dueAt)
  chargeDiamonds(world, buyer, price, `hosting:sellback:${guild.id}`)
  audit(world, guild.id, me.id, 'HOSTING_SELLBACK', guild.id, `to ${buyer.id} for ${price}💎`)
  tellHosts(world, guild, `${guild.name}: ${notice}`)
  return answer(price)
}

export function selling(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/sellback', { wallet: true }, ({ me, params, body }) => {
    const guild = guildOfFounder(world, me, params.id)
    const buyer = chosen(world, guild, body, 'buyer')
    // The lock is on the buyer's wallet, not the founder's, so the buyer has to be chosen first.
    // Ids are passed because sell() looks both up again once it holds the lock.
    return withWalletLock(world, buyer.id, () => sell(world, me, guild.id, buyer.id))
  })

  http.post('/api/guilds/:id/handback', { wallet: true }, ({ me, params, body }) => {
    const guild = guildOfFounder(world, me, params.id)
    const host = chosen(world, guild, body, 'recipient')
    const notice = `Handed back to ${host.username} by founder grace — fees waived 🤝`
    // Without a due date, unlike a sale: the debt is cleared, but the day of the next bill stays.
    // No diamonds are charged.
    giveHosting(world, guild, host, notice)
    audit(world, guild.id, me.id, 'HOSTING_WAIVE', guild.id, `to ${host.id}, debt forgiven`)
    tellHosts(world, guild, `${guild.name}: ${notice}`)
    return { ok: true, guild: memberView(world, guild, me.id) }
  })
}
