/** Bots in guilds: buying one for oneself, putting it into a guild, and saying where it answers. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { memberOf } from '../core/look-ups.ts'
import { fields, flag, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { addMember, removeMember } from '../guilds/members.ts'
import { guildFor } from '../guilds/permissions.ts'
import { tellGuild } from '../guilds/view.ts'
import { balanceOf } from '../people/purse.ts'
import { isFounder } from '../people/staff.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { BOT_CATALOG, botMinLevel } from './catalogue.ts'

/**
 * Adds to the shared record what this module writes. The fields are optional, so readers must cope
 * without them; isWithin treats a missing scope like an empty one.
 */
declare module '../../common/records/guild.ts' {
  interface GuildBot {
    name?: string
    /** Where it answers; everywhere when empty. */
    channels?: string[]
    installedBy?: string
    installedAt?: string
  }
}

declare module '../../common/gateway.ts' {
  interface ServerEvents {
    /** A guild has another bot, or one less. */
    bots_changed: { guildId: string }
  }
}

/**
 * The name under which a purchase is kept, 'calc' as bot_calc. Buying writes it and installing
 * looks for it, so a change here would cut off bots already bought.
 */
const perkOf = (kind: string) => `bot_${kind}`
/**
 * Takes an unchecked value from a request: anything that is not a listed kind finds nothing.
 */
const soldOf = (kind: unknown) => BOT_CATALOG.find((bot) => bot.kind === kind)

/** The guild's own channels among those that were named. */
export const scopeOf = ({ channels }: Guild, value: unknown, most: number) =>
  texts(value, 500, 64)
    .filter((id) => channels.some((channel) => channel.id === id))
    .slice(0, most)

/** Whether a scope holds a channel: an empty one holds them all. */
export const isWithin = (scope: readonly string[] | undefined, channelId: string) =>
  !scope?.length || scope.includes(channelId)

/** Whether a guild has a bot of that kind that answers in this channel. */
export const has = ({ bots }: Guild, kind: string, channelId: string) =>
  bots.some((bot) => bot.kind === kind && bot.enabled !== false && isWithin(bot.channels, channelId))

const manages = 'Need Manage Channels'

/**
 * Adding and removing both end here, after the guild's lists have changed, so that clients are
 * told of the new state.
 */
function tellBots(world: World, guild: Guild) {
  world.emit(`guild:${guild.id}`, 'bots_changed', { guildId: guild.id })
  tellGuild(world, guild)
}

export function botInstalling(world: World) {
  const { http } = world

  http.post('/api/bots/buy', { wallet: true }, ({ me, body }) => {
    const bot = soldOf(fields(body).kind)
    // Free bots are refused here too, since they need no purchase to be installed.
    if (!bot?.price || botMinLevel(bot) !== 3) return refuse(404, 'this bot is not for sale')
    const { kind, name, price } = bot
    // A function, so that the perks and the balance are read when the answer is made: after a
    // purchase it shows what is left.
    const answer = () => ({ entitlements: me.entitlements, balance: balanceOf(world, me) })
    // Comes before the price check, so asking again costs nothing and works even with too few
    // diamonds.
    if (me.entitlements.includes(perkOf(kind))) return { ok: true, owned: true, ...answer() }
    // refuse does not return, so the perk below is given only to those who can pay.
    if (!canAfford(world, me, price)) refuse(402, `Need ${price}💎 for ${name}`)
    me.entitlements = [...me.entitlements, perkOf(kind)]
    chargeDiamonds(world, me, price, `botbuy:${kind}`)
    questTick(world, me.id, 'shop')
    return { ok: true, ...answer() }
  })

  http.post('/api/guilds/:id/bots', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_CHANNELS', 'Need Manage Channels to add bots')
    const bot = soldOf(fields(body).kind)
    if (!bot || bot.kind === 'brim') return refuse(400, 'unknown bot (RoroZav is always on)')
    const { kind, userId, name, price, commands } = bot
    // What counts is the purchase of the person installing, not of the guild's owner. Founders and
    // bots without a price pass.
    if (price && !isFounder(world, me.id) && !me.entitlements.includes(perkOf(kind)))
      refuse(402, `Buy ${name} first — Bot Directory (💎${price})`)
    // One bot of each kind for a guild: a repeated request succeeds and leaves the list as it is.
    if (guild.bots.some((own) => own.kind === kind)) return { ok: true, bots: guild.bots }
    // The commands are copied, so the guild's record does not share its list with the catalogue.
    const added = { id: uid('b'), kind, userId, name, prefix: '/', commands: [...commands], enabled: true }
    guild.bots = [...guild.bots, { ...added, channels: [], installedBy: me.id, installedAt: now() }]
    // The account may be in the guild already, and must not be added twice.
    if (!memberOf(guild, userId)) addMember(world, guild, { userId, bot: true })
    audit(world, guild.id, me.id, 'BOT_ADD', added.id, name)
    tellBots(world, guild)
    return { ok: true, bots: guild.bots }
  })

  http.delete('/api/guilds/:id/bots/:bid', ({ me, params }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_CHANNELS', manages)
    const gone = guild.bots.find(({ id }) => id === params.bid)
    // With an unknown id, gone is undefined, and the filter keeps every bot.
    guild.bots = guild.bots.filter((bot) => bot !== gone)
    // Bots of different kinds may share an account, which leaves the guild only with the last of
    // them.
    if (gone && !guild.bots.some(({ userId }) => userId === gone.userId)) removeMember(world, guild, gone.userId)
    audit(world, guild.id, me.id, 'BOT_REMOVE', params.bid, gone?.name)
    tellBots(world, guild)
    return { ok: true }
  })

  http.patch('/api/guilds/:id/bots/:bid', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_CHANNELS', manages)
    const bot = guild.bots.find(({ id }) => id === params.bid) ?? refuse(404, 'not found')
    const { enabled, channels } = fields(body)
    // A field left out of the request keeps its old value, so a client can change the switch and
    // the scope separately.
    if (enabled !== undefined) bot.enabled = flag(enabled)
    // An empty list is a real value here and opens all channels; something that is no list changes
    // nothing.
    if (Array.isArray(channels)) bot.channels = scopeOf(guild, channels, 30)
    world.save()
    return { ok: true, bot }
  })
}
