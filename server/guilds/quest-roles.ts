/** Rank roles: what someone has done, worn in every guild of theirs. */
import { setImmediate } from 'node:timers/promises'
import { QUEST_ROLE_TRACKS } from '../../common/quests.ts'
import type { Guild } from '../../common/records/guild.ts'
import { guildsOf, memberOf, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { tellGuild, tellMember, tellRoles } from './view.ts'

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

/** Ranks allow nothing by themselves: whoever wears a new one sees the guild as before, unless channels name ranks. */
const opensChannels = ({ channels }: Guild) =>
  channels.some(({ overrides = {} }) => Object.keys(overrides).some((id) => id.startsWith('qr_')))

type Rank = { track: Track; target: number }

/** Has a member wear these ranks, each in place of the track's others. */
function wear(world: World, guild: Guild, userId: string, ranks: readonly Rank[]) {
  const member = memberOf(guild, userId)
  if (!member) return
  const known = guild.roles.length
  const before = member.roles
  for (const { track, target } of ranks) {
    const worn = roleId(track, target)
    const others = questTrackRoles(guild, track).filter((id) => id !== worn)
    if (member.roles.includes(worn) && !others.some((id) => member.roles.includes(id))) continue
    member.roles = [...member.roles.filter((id) => id !== worn && !others.includes(id)), worn]
  }
  if (guild.roles.length > known) tellGuild(world, guild)
  if (member.roles !== before) (opensChannels(guild) ? tellRoles : tellMember)(world, guild, member)
}

/** Gives someone the highest rank of each track that they have reached. `force` also where nothing new was reached. */
export function questRoleSync(world: World, userId: string, force = false) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  let reached = ''
  const ranks: Rank[] = []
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
    ranks.push({ track, target: rank.target })
  }
  for (const guild of ranks.length ? guildsOf(world, userId) : []) wear(world, guild, userId, ranks)
  if (reached) world.emit(`user:${userId}`, 'questrole', { name: reached })
}

const GUILD_EVENTS = ['guild_join', 'guild_create']

export function questRoles(world: World) {
  world.when('counted', ({ userId, event }) => questRoleSync(world, userId, GUILD_EVENTS.includes(event)))
  // Not everyone comes into a guild by joining it: once after each start, what is missing is made up for.
  world.after('rank roles', 15_000, async () => {
    for (const [i, id] of world.store.users.map((user) => user.id).entries()) {
      questRoleSync(world, id, true)
      if (i % 100 === 99) await setImmediate()
    }
    world.save()
  })
}
