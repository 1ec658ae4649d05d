/** Legends: perks that staff give them on top of what they bought, and the den that their guilds can have. */
import { EVERYONE } from '../../common/permissions.ts'
import type { Guild, GuildChannel, Role } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { guildById, userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildFor } from '../guilds/permissions.ts'
import { shownChannel, tellChannel, tellGuild } from '../guilds/view.ts'
import { isLegend, LEGEND_GRANTABLE } from '../people/staff.ts'
import { tellProfile } from '../people/user.ts'
import { givePerks } from '../wallet/classes.ts'
import { staffOnly } from './discipline.ts'

/**
 * Merged into the shared store type from here. The record is optional, so readers must cope with a
 * world in which nothing was granted yet.
 */
declare module '../../common/records/store.ts' {
  interface Store {
    /** By legend: the perks that staff gave them. */
    legendGrants?: Record<string, string[]>
  }
}

/**
 * A fixed id, the same in every guild, by which a later request finds the role again instead of
 * adding a second.
 */
const VIP = 'r_legend_vip'
const VIP_ROLE: Role = {
  ...{ id: VIP, name: 'Legend VIP', color: '#FFD700', position: 12 },
  perms: ['VIEW', 'SEND', 'VOICE_CONNECT'],
}

/** A channel of the den: an older one of that name becomes part of it. */
function denChannel(guild: Guild, name: string, type: 'text' | 'voice'): GuildChannel {
  // Looks for the name alone. A channel that is found keeps its topic, category and position, and
  // only its overrides change; a new one goes to the end of the list.
  const channel =
    guild.channels.find((own) => own.name === name) ??
    add(guild.channels, {
      ...{ id: uid('c'), guildId: guild.id, name, type, topic: 'Legends only', position: guild.channels.length },
      ...{ category: 'VIP', userLimit: type === 'voice' ? 10 : 0 },
    })
  const { overrides = {} } = channel
  // The old overrides are spread first, so that only VIEW changes for these two roles. If everyone
  // had SEND denied before, that stays, next to VIEW denied.
  channel.overrides = {
    ...overrides,
    [EVERYONE]: { ...overrides[EVERYONE], VIEW: 'deny' },
    [VIP]: { ...overrides[VIP], VIEW: 'allow' },
  }
  return channel
}

export function legends(world: World) {
  const { http } = world
  const grantsOf = ({ id }: User) => world.store.legendGrants?.[id] ?? []

  /** The account whose perks staff want to change. */
  function honoured(me: User, userId: unknown) {
    // The staff check comes before the look-up, so others cannot learn from the answer whether an
    // account exists.
    staffOnly(world, me, 'founders & co-owners only')
    const user = userById(world, text(userId, 64))
    return user && !user.bot ? user : refuse(404, 'not found')
  }

  // Stores the complete new list of grants for one person; both adding and taking back end here.
  // Callers change the entitlements first, so that one save covers both and the profile is told
  // afterwards.
  function keep(user: User, extra: string[]) {
    // Takes the person's own entry out and keeps the rest. An empty list is then not stored at
    // all, so nobody stays in the record without a grant.
    const { [user.id]: _before, ...others } = world.store.legendGrants ?? {}
    world.store.legendGrants = extra.length ? { ...others, [user.id]: extra } : others
    world.save()
    tellProfile(world, user.id)
    return { ok: true, extra }
  }

  // Grants are kept by user id outside the account, so they have to be cleared separately when it
  // is erased.
  world.when('accountErased', ({ userId }) => {
    if (world.store.legendGrants) delete world.store.legendGrants[userId]
  })

  http.get('/api/legends', ({ me }) => {
    staffOnly(world, me)
    const all = world.store.users.filter(({ id }) => isLegend(world, id))
    return {
      legends: all.map((user) => ({
        ...{ userId: user.id, username: user.username, discriminator: user.discriminator, extra: grantsOf(user) },
      })),
      grantable: LEGEND_GRANTABLE,
    }
  })

  http.post('/api/legends/grants', ({ me, body }) => {
    const { userId, perk } = fields(body)
    const user = honoured(me, userId)
    // Tested before the perk, so someone who is no Legend gets this answer whatever was asked for.
    if (!isLegend(world, user.id)) refuse(422, 'grants are for Legends')
    // The perk comes from the request and may be anything. What goes on from here is the entry of
    // the list itself, never the caller's value.
    const granted = LEGEND_GRANTABLE.find((own) => own === perk) ?? refuse(400, 'not grantable')
    givePerks(user, [granted])
    // The set keeps a perk once, however often it is granted: glow_gold given twice leaves one
    // glow_gold.
    return keep(user, [...new Set([...grantsOf(user), granted])])
  })

  http.delete('/api/legends/grants', ({ me, body }) => {
    const given = fields(body)
    const user = honoured(me, given.userId)
    const perk = raw(given.perk, 100)
    // Picks from the recorded grants only, and all of them if no perk is named. With glow_gold and
    // plate_gold granted, asking for glow_neon takes nothing.
    const taken = grantsOf(user).filter((own) => !perk || own === perk)
    // Must come before keep, which saves the world and sends the profile.
    user.entitlements = user.entitlements.filter((own) => !taken.includes(own))
    return keep(
      user,
      grantsOf(user).filter((own) => !taken.includes(own)),
    )
  })

  http.post('/api/guilds/:id/legend-den', ({ me, params }) => {
    const { ownerId } = guildById(world, params.id) ?? refuse(404, 'not found')
    // Depends on the guild's owner and not on the caller. Someone else may open the den if they
    // can manage channels, which is tested next.
    if (!isLegend(world, ownerId)) refuse(402, 'the server owner needs Legend Class')
    const guild = guildFor(world, me, params.id, 'MANAGE_CHANNELS', 'Need Manage Channels')
    // A copy for each guild: sharing the constant would let a change to the role in one guild
    // reach all the others.
    const role = guild.roles.find(({ id }) => id === VIP) ?? structuredClone(VIP_ROLE)
    // Compares by identity, so a role that was found in the guild is not added again, while a
    // fresh copy always is.
    if (!guild.roles.includes(role)) guild.roles.push(role)
    // The names differ in spelling as well as type, so the look-up by name does not take one
    // channel for the other.
    const [lounge, voice] = [denChannel(guild, 'legend-lounge', 'text'), denChannel(guild, 'Legend Lounge', 'voice')]
    audit(world, guild.id, me.id, 'LEGEND_DEN', guild.id, 'vip channels ready')
    world.save()
    tellGuild(world, guild)
    // Runs after the overrides and the role are in place, since they decide who may see the
    // channels.
    for (const channel of [lounge, voice]) tellChannel(world, guild, channel, 'channel_create')
    return { ok: true, text: shownChannel(lounge), voice: shownChannel(voice), role }
  })
}
