/** Joining a guild: through its gates, by a code or from the list of open ones. */
import { EVERYONE } from '../../common/permissions.ts'
import type { Guild, Invite } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildById, memberOf, userById } from '../core/look-ups.ts'
import { attempt, memory, type World } from '../core/world.ts'
import { contactProblem, isMinor } from '../people/contact.ts'
import { isStaff } from '../people/staff.ts'
import { earnDiamonds } from '../wallet/earning.ts'
import { questTick } from '../wallet/quests.ts'
import { audit } from './audit.ts'
import { findInvite, inviteProblem, usesBy } from './invites.ts'
import { addMember } from './members.ts'
import { memberView, tellGuild, tellRoles } from './view.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone joined; the invite is missing when they came without a code. */
    memberJoined: { guild: Guild; userId: string; invite?: Invite }
    /** So many joined at once that only moderators may write now. */
    raidLocked: { guild: Guild; joins: number }
  }
}

const RUSH = 8
const RUSH_WITHIN = 60_000
const HOST_PAY = 5

/** When each guild's latest members came. */
const raidWatch = memory(() => new Map<string, number[]>())

/**
 * The order of these gates matters. A ban holds even for staff, while age and raid level don't.
 * The raid gate lets members through but the age gate doesn't, and the code route sends members
 * through here as well.
 */
function checkGates(world: World, guild: Guild, me: User) {
  if (guild.bans.some(({ userId }) => userId === me.id)) refuse(403, 'banned')
  if (isStaff(world, me.id)) return
  if (guild.adultOnly && isMinor(me)) refuse(403, '18+ server — teen accounts cannot join 🔞')
  if ((guild.raidLevel ?? 0) >= 3 && !memberOf(guild, me.id))
    refuse(410, 'raid shield level 3 — joins paused, try again soon 🛡️')
}

function watchForRaid(world: World, guild: Guild) {
  // Keeps the joins of the last 60 seconds with this one added, so old times don't pile up. The
  // eighth in that window raises the shield; while raidLock is set, later ones are noted but not
  // announced again.
  const joins = [...(raidWatch(world).get(guild.id) ?? []), Date.now()].filter((at) => Date.now() - at < RUSH_WITHIN)
  raidWatch(world).set(guild.id, joins)
  if (joins.length < RUSH || guild.raidLock) return
  // Set before the announcement, so listeners find the guild already locked.
  guild.raidLock = true
  audit(world, guild.id, 'auto', 'RAID_LOCK', guild.id, `${joins.length} joins/min`)
  tellGuild(world, guild)
  world.announce('raidLocked', { guild, joins: joins.length })
}

/** Whoever brought enough people gets the role that was promised. */
function rewardInviter(world: World, guild: Guild, { createdBy }: Invite) {
  const reward = guild.inviteReward
  const member = memberOf(guild, createdBy)
  const total = usesBy(guild, createdBy)
  // The total spans the maker's listed invites in this guild, not just the one used. With a count
  // of 2, one join on each of two invites is enough. Someone who holds the role already stops
  // here.
  if (!reward || !member || total < reward.count || member.roles.includes(reward.roleId)) return
  // The promised role may have been deleted since; then nothing is given.
  if (!guild.roles.some(({ id }) => id === reward.roleId)) return
  member.roles = [...member.roles, reward.roleId]
  audit(world, guild.id, createdBy, 'INVITE_REWARD', reward.roleId, `${total} invites`)
  tellRoles(world, guild, member)
}

/** The owner of a listed guild earns something for each new person, once. */
function payOwner(world: World, guild: Guild, userId: string) {
  if (!guild.discoverable || guild.rewardedJoins?.includes(userId)) return
  // Noted before paying and kept when the person leaves, so coming back pays nothing more. While
  // the guild isn't discoverable nobody is noted, so such a person can still bring the pay later.
  guild.rewardedJoins = [...(guild.rewardedJoins ?? []), userId]
  earnDiamonds(world, guild.ownerId, HOST_PAY, 'host')
}

export function joining(world: World) {
  const { http } = world

  http.post('/api/guilds/join/:code', { wallet: true }, ({ me, params }) => {
    const { guild, invite } = findInvite(world, params.code) ?? refuse(404, 'invite not found')
    const isMember = !!memberOf(guild, me.id)
    const problem = inviteProblem(invite)
    if (problem && !isMember) refuse(410, `invite ${problem}`)
    checkGates(world, guild, me)
    if (isMember) return { guild: memberView(world, guild, me.id) }
    // The guild's own code has an empty createdBy, so there is no inviter whose wishes could
    // refuse the join.
    const inviter = userById(world, invite.createdBy)
    const reason = inviter && contactProblem(world, me, inviter, 'invites')
    if (reason) refuse(403, `That invite owner ${reason} ✉️`)

    // Starts from the roles the guild has now, so one deleted since the invite was made isn't
    // handed out. The role that everyone has is left out as well.
    const roles = guild.roles.map(({ id }) => id).filter((id) => id !== EVERYONE && invite.roles?.includes(id))
    const temporary = !!invite.temporary
    addMember(world, guild, { userId: me.id, roles, temporary })
    // Counted after the refusals and before rewardInviter adds up the uses; otherwise the join
    // that reaches the promised count would not bring the role.
    invite.uses++
    audit(world, guild.id, me.id, 'MEMBER_JOIN', me.id, `via invite ${invite.code}${temporary ? ' (temporary)' : ''}`)
    questTick(world, me.id, 'guild_join')
    attempt(world, 'raid watch', () => watchForRaid(world, guild))
    attempt(world, 'invite reward', () => rewardInviter(world, guild, invite))
    attempt(world, 'owner pay', () => payOwner(world, guild, me.id))
    world.announce('memberJoined', { guild, userId: me.id, invite })
    return { guild: memberView(world, guild, me.id) }
  })

  http.post('/api/guilds/:id/join-public', { wallet: true }, ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    if (guild.private) refuse(403, 'private server — ask the owner for an invite code 🔒')
    // Members are answered before the gates on this route, so they are not added, paid for or
    // announced a second time.
    if (memberOf(guild, me.id)) return { guild: memberView(world, guild, me.id) }
    checkGates(world, guild, me)
    addMember(world, guild, { userId: me.id, temporary: false })
    audit(world, guild.id, me.id, 'MEMBER_JOIN', me.id, 'via Discovery hub (public join)')
    questTick(world, me.id, 'guild_join')
    attempt(world, 'owner pay', () => payOwner(world, guild, me.id))
    world.announce('memberJoined', { guild, userId: me.id })
    return { guild: memberView(world, guild, me.id) }
  })
}
