/** Server levels and boosts: what there is, what a level is worth, and buying them together, one after another. */
import { ALL_BOOSTS, BOOST_MAX_TIER, boostTierId, levelAspects } from '../../common/boosts.ts'
import { guildLevel } from '../../common/levels.ts'
import type { Guild, Role } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { each, guildById, memberOf } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { givePerks } from '../wallet/classes.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { tellGuild, tellRoles } from './view.ts'

/** From this level on, whoever lifts the server wears the booster role. */
const BOOSTER_FROM = 2
/** Who lifts it to here or above may choose the number beside their name. */
const OWN_NUMBER_FROM = 50

/**
 * The guild's role list and each member's roles refer to the booster role by this id, so honour
 * finds it in both places.
 */
export const BOOSTER = 'r_booster'

/**
 * A function and not a constant, so that each guild gets its own object and perms array, and a
 * change to one guild's role leaves the others alone.
 */
const boosterRole = (): Role => ({
  id: BOOSTER,
  name: 'Booster',
  color: '#FFD700',
  perms: ['VIEW', 'SEND', 'VOICE_CONNECT', 'MANAGE_EVENTS', 'MANAGE_BOOSTS'],
  position: 15,
})

/** Levels once had two digits: those bought then keep counting. */
function lengthenIds(world: World) {
  for (const guild of each(world, world.store.guilds)) {
    if (!Array.isArray(guild.boosts)) continue
    // The lookahead wants exactly two digits up to the end: boost_tier_07 becomes boost_tier_007,
    // while boost_tier_007 and boost_xp stay as they are. Running it again therefore changes
    // nothing.
    const boosts = guild.boosts.map((id) => id.replace(/^boost_tier_(?=\d\d$)/, 'boost_tier_0'))
    if (boosts.join() === guild.boosts.join()) continue
    guild.boosts = boosts
    world.save()
  }
}

/**
 * Called after the new boost is in guild.boosts, so the purchase that reaches level 2 already
 * counts. From then on a boost of another kind earns the role too, as it need not raise the level.
 */
function honour(world: World, guild: Guild, buyer: User) {
  const member = memberOf(guild, buyer.id)
  if (!member || guildLevel(guild) < BOOSTER_FROM) return
  if (!guild.roles.some(({ id }) => id === BOOSTER)) guild.roles.push(boosterRole())
  if (member.roles.includes(BOOSTER)) return
  member.roles = [...member.roles, BOOSTER]
  tellRoles(world, guild, member)
}

export function levels(world: World) {
  const { http } = world
  world.when('loaded', () => lengthenIds(world))

  http.get('/api/boosts', () => ({ boosts: ALL_BOOSTS, maxTier: BOOST_MAX_TIER }))

  http.get('/api/guilds/:id/level', ({ params }) => {
    const level = guildLevel(guildById(world, params.id) ?? refuse(404, 'not found'))
    return { level, maxTier: BOOST_MAX_TIER, aspects: levelAspects(level) }
  })

  http.post('/api/guilds/:id/boosts', { wallet: true }, ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    if (!memberOf(guild, me.id)) refuse(403, 'members only')
    const wanted = text(fields(body).id, 64)
    const {
      id,
      tier = 0,
      name,
      price,
    } = ALL_BOOSTS.find((boost) => boost.id === wanted) ?? refuse(404, 'unknown boost')
    const { boosts = [] } = guild
    // Answers before the price is looked at, so a repeated request costs nothing.
    if (boosts.includes(id)) return { ok: true, boosts, level: guildLevel(guild) }
    // Tier 1 and boosts without a tier, which count as 0, need nothing before them; tier 2 asks
    // for the id of tier 1.
    if (tier > 1 && !boosts.includes(boostTierId(tier - 1))) refuse(400, `Reach Server Level ${tier - 1} first`)
    if (!canAfford(world, me, price)) refuse(402, `Need ${price}💎 for ${name}`)

    // Nothing is awaited between the check for the id and this line, so a second request for the
    // same boost finds it here and is not charged.
    guild.boosts = [...boosts, id]
    honour(world, guild, me)
    if (tier >= OWN_NUMBER_FROM) givePerks(me, ['disc_custom'])
    chargeDiamonds(world, me, price, `boost:${id}`)
    audit(world, guild.id, me.id, 'BOOST_ADD', id, name)
    tellGuild(world, guild)
    questTick(world, me.id, 'shop')
    return { ok: true, boosts: guild.boosts, balance: balanceOf(world, me), level: guildLevel(guild) }
  })
}
