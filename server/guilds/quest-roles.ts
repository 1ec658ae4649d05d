/** Rank roles: what someone has done, worn in every guild of theirs. */
import { QUEST_ROLE_TRACKS } from '../../common/quests.ts'
import type { Guild } from '../../common/records/guild.ts'
import { guildsOf, memberOf, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

type Track = (typeof QUEST_ROLE_TRACKS)[number]

const roleId = (track: Track, target: number) => `qr_${track.event}_${target}`

/** The ids of a track's roles in a guild, which is given those that it lacks. */
function questTrackRoles(guild: Guild, track: Track) {
  return track.tiers.map(({ target, name, color }) => {
    const id = roleId(track, target)
    if (!guild.roles.some((role) => role.id === id))
      guild.roles.push({ id, name, color, perms: ['VIEW', 'SEND', 'VOICE_CONNECT'], position: 5 })
    return id
  })
}

/** Gives someone the highest rank of each track that they have reached. `force` also where nothing new was reached. */
export function questRoleSync(world: World, userId: string, force = false) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  let reached = ''
  for (const track of QUEST_ROLE_TRACKS) {
    const total = user.counters?.[track.event] ?? 0
    const known = user.questRoles?.[track.event] ?? -1
    const tier = track.tiers.findLastIndex(({ target }) => total >= target)
    const rank = track.tiers[tier]
    if (!rank || (!force && tier <= known)) continue
    if (tier > known) {
      user.questRoles = { ...user.questRoles, [track.event]: tier }
      reached = rank.name
    }
    for (const guild of guildsOf(world, userId)) {
      const member = memberOf(guild, userId)
      const ranks = questTrackRoles(guild, track)
      if (member) member.roles = [...member.roles.filter((id) => !ranks.includes(id)), roleId(track, rank.target)]
    }
  }
  if (reached) world.emit(`user:${userId}`, 'questrole', { name: reached })
}

const GUILD_EVENTS = ['guild_join', 'guild_create']

export function questRoles(world: World) {
  world.when('counted', ({ userId, event }) => questRoleSync(world, userId, GUILD_EVENTS.includes(event)))
}
