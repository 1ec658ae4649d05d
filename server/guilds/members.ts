/** Who belongs to a guild. */
import type { Guild } from '../../common/records/guild.ts'
import { now } from '../core/ids.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'

/** The guild that every account is a member of. */
export const HEADQUARTERS = 'g_voduro'

const headquarters = (world: World): Guild | undefined =>
  guildById(world, HEADQUARTERS) ?? world.store.guilds.find(({ name }) => name === 'Brimlake HQ')

/** Takes an account into the headquarters guild, unless it is there already or was banned from it. */
export function joinHeadquarters(world: World, userId: string) {
  const guild = headquarters(world)
  if (!guild || memberOf(guild, userId) || guild.bans.some((ban) => ban.userId === userId)) return
  add(guild.members, { userId, roles: [], joinedAt: now() })
  world.save()
}
