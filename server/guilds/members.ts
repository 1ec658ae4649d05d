/** Who belongs to a guild, and how they come and go. */
import type { Guild, GuildMember } from '../../common/records/guild.ts'
import { now } from '../core/ids.ts'
import { guildById, guildsOf, memberOf } from '../core/look-ups.ts'
import { add, remove } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { audit } from './audit.ts'
import { refreshRooms } from './rooms.ts'
import { tellMember } from './view.ts'

/** The guild that every account is a member of. */
export const HEADQUARTERS = 'g_voduro'

/** By its id; a name alone makes a guild headquarters only where none has the id. */
export const headquarters = (world: World): Guild | undefined =>
  guildById(world, HEADQUARTERS) ?? world.store.guilds.find(({ name }) => name === 'Brimlake HQ')

/** Mutes that were not over when their member left, by guild and person: coming back does not end them. */
const openMutes = memory(() => new Map<string, number>())

function keepMute(world: World, key: string, mutedUntil: number) {
  const open = openMutes(world)
  for (const [own, until] of open) if (until <= Date.now()) open.delete(own)
  if (mutedUntil > Date.now()) open.set(key, mutedUntil)
}

/** Takes someone in, at once for everyone who looks at the guild. */
export function addMember(world: World, guild: Guild, member: Pick<GuildMember, 'userId'> & Partial<GuildMember>) {
  const key = `${guild.id} ${member.userId}`
  const mutedUntil = openMutes(world).get(key)
  openMutes(world).delete(key)
  const whole = add(guild.members, { roles: [], joinedAt: now(), ...(mutedUntil && { mutedUntil }), ...member })
  refreshRooms(world, [member.userId])
  tellMember(world, guild, whole)
  world.save()
  return whole
}

/** Lets someone go, and with them their view of every channel. */
export function removeMember(world: World, guild: Guild, userId: string) {
  const [gone] = remove(guild.members, (member) => member.userId === userId)
  if (!gone) return undefined
  keepMute(world, `${guild.id} ${userId}`, gone.mutedUntil ?? 0)
  world.emit(`guild:${guild.id}`, 'member_leave', { userId, guildId: guild.id })
  refreshRooms(world, [userId])
  world.save()
  return gone
}

/** Members by a temporary invite leave with their last connection; an owner stays. */
export function endTemporaryStays(world: World, userId: string) {
  for (const guild of guildsOf(world, userId)) {
    if (!memberOf(guild, userId)?.temporary || guild.ownerId === userId) continue
    removeMember(world, guild, userId)
    audit(world, guild.id, userId, 'TEMP_EXPIRE', userId, 'temporary membership ended')
  }
}

/** Takes an account into the headquarters guild, unless it is there already or was banned from it. */
export function joinHeadquarters(world: World, userId: string) {
  const guild = headquarters(world)
  if (!guild || memberOf(guild, userId) || guild.bans.some((ban) => ban.userId === userId)) return
  addMember(world, guild, { userId })
}
