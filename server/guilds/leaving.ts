/** Leaving a guild, and what becomes of it when its owner does. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildById, memberOf, userById } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { audit } from './audit.ts'
import { headquarters, removeMember } from './members.ts'
import { refreshRooms } from './rooms.ts'
import { tellGuild, tellRoles } from './view.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** A guild is gone for good: what people had staked in it is theirs again. */
    guildDeleted: { guild: Guild }
  }
}

const STAY = 48 * 60 * 60 * 1_000

/** Takes a guild out of the world, with everything that was said in it. */
export function deleteGuild(world: World, guild: Guild) {
  const channels = new Set(guild.channels.map(({ id }) => id))
  const members = guild.members.map(({ userId }) => userId)
  removeMessages(world, 'guild deleted', ({ channelId }) => channels.has(channelId))
  remove(world.store.guilds, (own) => own === guild)
  world.announce('guildDeleted', { guild })
  for (const userId of members) world.emit(`user:${userId}`, 'member_leave', { userId, guildId: guild.id })
  refreshRooms(world, members)
  world.save()
}

/** The person who has been there longest. Bots own nothing. */
function nextOwner(world: World, guild: Guild) {
  const people = guild.members.filter(({ userId }) => userById(world, userId)?.bot === false)
  return people.toSorted((a, b) => Date.parse(a.joinedAt) - Date.parse(b.joinedAt))[0]
}

export function leaving(world: World) {
  world.http.delete('/api/guilds/:id/members/@me', ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const member = memberOf(guild, me.id)
    if (!member) return { ok: true }
    const since = Date.parse(member.joinedAt || me.createdAt) || Date.now()
    if (guild === headquarters(world) && Date.now() - since < STAY)
      refuse(403, 'Brimlake HQ needs 48 hours with us first ⚡')

    removeMember(world, guild, me.id)
    if (guild.ownerId === me.id) {
      const heir = nextOwner(world, guild)
      if (!heir) {
        deleteGuild(world, guild)
        return { ok: true, deleted: true }
      }
      guild.ownerId = heir.userId
      if (guild.roles.some(({ id }) => id === 'r_admin')) heir.roles = [...new Set([...heir.roles, 'r_admin'])]
      tellGuild(world, guild)
      tellRoles(world, guild, heir)
    }
    audit(world, guild.id, me.id, 'MEMBER_LEAVE', me.id, 'left')
    return { ok: true }
  })
}
