/** Taking an account out of the world for good, and who gets the guilds that it hosted. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { EVERYONE_HERE } from '../core/gateway.ts'
import { now } from '../core/ids.ts'
import { dmsOf, guildsOf, memberOf } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import { add, rekey, remove } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { bumpHousehold } from '../people/households.ts'
import { coownerIds, founderId } from '../people/staff.ts'
import { handleOf } from '../people/user.ts'
import { passOnPurse } from '../wallet/household.ts'
import { audit } from './audit.ts'
import { deleteGuild } from './leaving.ts'
import { removeMember } from './members.ts'
import { refreshRooms } from './rooms.ts'
import { tellAnew, tellGuild } from './view.ts'

declare module '../core/world.ts' {
  interface Announcements {
    /** An account is gone for good, and with it its seat if it had one: other worlds may have copies of both. */
    accountErased: { userId: string; wasCoowner: boolean }
  }
}

const CUSTODY =
  'Host account gone — founder holds this server private. Keep, delete, sell back, or waive it back at founder call.'

/** Has nobody take the name again, whatever becomes of its account. */
export const retireName = (world: World, user: User) => add(world.store.nameBlacklist, handleOf(user).toLowerCase())

function passOn(world: World, guild: Guild, from: string) {
  const { cohostId } = guild
  if (cohostId && memberOf(guild, cohostId)) {
    Object.assign(guild, { ownerId: cohostId, cohostId: null })
    audit(world, guild.id, from, 'OWNER_ESCHEAT', cohostId, 'host erased → co-host inherits')
    return 'cohost'
  }
  const founder = founderId(world)
  if (founder && founder !== from) {
    Object.assign(guild, { ownerId: founder, cohostId: null, private: true, discoverable: false })
    guild.hostingNotice = { text: CUSTODY, at: now() }
    audit(world, guild.id, from, 'OWNER_ESCHEAT', founder, 'host erased → founder custody (private)')
    return 'founder'
  }
  const others = guild.members.filter(({ userId }) => userId !== from)
  const [heir] = others.toSorted((a, b) => Date.parse(a.joinedAt) - Date.parse(b.joinedAt))
  if (!heir) {
    deleteGuild(world, guild)
    return 'deleted'
  }
  guild.ownerId = heir.userId
  audit(world, guild.id, from, 'OWNER_TRANSFER', heir.userId, 'after account erasure')
  return 'member'
}

/** Finds a new host for a guild whose own is gone: the co-host, else the founder, else who has been there longest. */
export function escheatGuild(world: World, guild: Guild, from: string) {
  const heir = attempt(world, 'escheat', () => passOn(world, guild, from)) ?? 'member'
  if (heir === 'deleted') return heir
  tellGuild(world, guild)
  if (memberOf(guild, guild.ownerId)) tellAnew(world, guild, guild.ownerId)
  return heir
}

/** What an account had with others and alone. */
function removeTies(world: World, userId: string) {
  const { users, credentials, friends, blocks, mutes, globalBans, coowners, pushSubs, fcmTokens } = world.store
  remove(users, ({ id }) => id === userId)
  remove(credentials, (own) => own.userId === userId)
  remove(friends, (own) => own.userId === userId || own.friendId === userId)
  remove(blocks, (own) => own.userId === userId || own.blockedId === userId)
  remove(mutes, (own) => own.userId === userId || own.mutedId === userId)
  remove(globalBans, (own) => own.userId === userId)
  remove(coowners, (own) => own.userId === userId)
  remove(pushSubs, (own) => own.userId === userId)
  remove(fcmTokens, (own) => own.userId === userId)
}

function leaveGuilds(world: World, userId: string) {
  for (const guild of guildsOf(world, userId)) {
    removeMember(world, guild, userId)
    if (guild.cohostId === userId) guild.cohostId = null
    if (guild.ownerId !== userId) audit(world, guild.id, userId, 'MEMBER_LEAVE', userId, 'account erased')
    else if (guild.members.length) escheatGuild(world, guild, userId)
    else deleteGuild(world, guild)
  }
}

function leaveDms(world: World, userId: string) {
  const { dms } = world.store
  for (const dm of dmsOf(world, userId)) {
    if (dm.memberIds.length === 2) remove(dms, (own) => own === dm)
    else
      rekey(dms, dm, () => {
        dm.memberIds = dm.memberIds.filter((id) => id !== userId)
      })
    refreshRooms(world, dm.memberIds)
  }
  refreshRooms(world, [userId])
}

/**
 * Erases an account with its log-in, its ties, its seat and its messages, and answers how many those were.
 * Its connections stay as they are, in no guild and no conversation: who has it erased decides what they are told.
 */
export function eraseUser(world: World, userId: string) {
  const wasCoowner = coownerIds(world).includes(userId)
  passOnPurse(world, userId)
  removeTies(world, userId)
  bumpHousehold(world)
  leaveGuilds(world, userId)
  leaveDms(world, userId)
  const { length } = removeMessages(world, 'account erased', ({ authorId }) => authorId === userId)
  world.save()
  world.announce('accountErased', { userId, wasCoowner })
  world.gateway.presence.delete(userId)
  world.emit(EVERYONE_HERE, 'presence', { userId, status: 'deleted' })
  return length
}
