/** What moderators do about those who are in a call; and how people move themselves. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { dmById, guildChan, memberOf } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { atDoor, callOf, canSpeak, connectionsIn, inside, stateIn, tellCall, voiceStates } from './calls.ts'
import { moderatesCall, mustWait, voiceGate } from './seats.ts'
import { joinProblem, leaveCall, moveCall, muteIn } from './taking-part.ts'

/**
 * Shared by the mute and role routes, both of which can change whether someone is heard.
 */
const OWN_MIC = 'Legends hold their own mic — founder & co-owners only 👑'

/** The participant whom a moderator wants to do something about. */
function participant(world: World, me: User, body: unknown) {
  const given = fields(body)
  const [userId, channelId] = [text(given.userId, 64), text(given.channelId, 64)]
  // The seat is looked up before the rights, so a target who isn't in the call gives a 404 even to
  // someone who moderates nothing. The state handed back is the one the call uses: the role route
  // writes straight into it.
  const state = stateIn(world, channelId, userId) ?? refuse(404, 'not in that voice channel')
  if (!moderatesCall(world, channelId, me.id)) refuse(403, 'mods only')
  return { given, userId, channelId, state }
}

/** Those who run the world answer to one another only, and the founder to nobody. */
function checkRank(world: World, me: User, userId: string, founder: string, staff: string) {
  // A co-owner is staff and would pass the next line, so this one alone keeps them from the
  // founder.
  if (isFounder(world, userId) && !isFounder(world, me.id)) refuse(403, founder)
  if (isStaff(world, userId) && !isStaff(world, me.id)) refuse(403, staff)
}

function checkMember(world: World, channelId: string, userId: string) {
  // A direct message belongs to no guild, so muting or kicking in its call ends in this 404 as
  // well.
  const guild = guildChan(world, channelId)?.guild
  if (!guild || !memberOf(guild, userId)) refuse(404, 'not a server member')
}

export function voiceModeration(world: World) {
  const { http } = world

  http.post('/api/voice/move', ({ me, body }) => {
    const given = fields(body)
    const userId = text(given.userId, 64) || me.id
    const to = text(given.channelId, 64)
    // The call they leave is looked up and not taken from the request, which names just the
    // target.
    const from = callOf(world, userId) ?? refuse(404, 'user not in voice')
    const channel = guildChan(world, to)?.channel
    if (!channel && !dmById(world, to)) refuse(404, 'target not found')
    if (userId !== me.id) {
      // Rights are needed in the call that the person is taken from; those in the target decide
      // further down about seats and the door.
      if (!moderatesCall(world, from, me.id)) refuse(403, 'mods only')
      if (isStaff(world, userId) && !isStaff(world, me.id))
        refuse(403, 'Legends move themselves — founder & co-owners only 👑')
    }
    // Asked about the person who is moved, so a moderator can't bring anyone into a channel closed
    // to that person.
    if (!voiceGate(world, userId, to)) refuse(403, channel ? 'no access to that voice channel' : 'not your DM')
    // Who looks after the target takes people past its door; for everyone else a move is a join.
    const moderates = moderatesCall(world, to, me.id)
    // For a moderator of the target this is false and the seat limit doesn't count: with one seat,
    // taken, they can still bring in a second person, while others read that the channel is full.
    const problem = !moderates && joinProblem(world, to, userId)
    if (problem) refuse(403, problem)
    const lobbyWait = !moderates && mustWait(world, to, userId)
    // A whole new state: nothing of the old one carries over, and people arrive muted. At the door
    // they are deaf too, until the role route admits them.
    moveCall(world, to, {
      ...{ userId, lobbyWait, mute: true, deaf: lobbyWait, video: false, screenshare: false },
      ...{ stageRole: 'audience', region: 'auto', e2ee: false },
    })
    return { ok: true }
  })

  http.post('/api/voice/mute', ({ me, body }) => {
    const { given, userId, channelId, state } = participant(world, me, body)
    checkRank(world, me, userId, 'the founder answers to no one 👑', OWN_MIC)
    checkMember(world, channelId, userId)
    const mute = given.mute !== false
    // Nobody opens the microphone of someone who closed it themselves.
    if (!mute && !state.serverMuted) return { ok: true, mute }
    muteIn(world, channelId, userId, mute)
    tellCall(world, channelId)
    world.emit(`user:${userId}`, 'voice_muted', { channelId, mute })
    return { ok: true, mute }
  })

  http.post('/api/voice/kick', ({ me, body }) => {
    const { userId, channelId } = participant(world, me, body)
    const staff = 'Legends leave on their own — founder & co-owners only 👑'
    checkRank(world, me, userId, 'the founder leaves on their own 👑', staff)
    checkMember(world, channelId, userId)
    leaveCall(world, channelId, userId)
    // Goes to the person and not to the call, which they have left by now.
    world.emit(`user:${userId}`, 'voice_kick', { channelId })
    return { ok: true }
  })

  http.post('/api/voice/role', ({ me, body }) => {
    const { given, userId, channelId, state } = participant(world, me, body)
    if (isStaff(world, userId) && !isStaff(world, me.id)) refuse(403, OWN_MIC)
    const { stageRole, admit } = given
    // Comes before any change, so when the slots are full a request that also admits someone
    // leaves them at the door.
    if (stageRole === 'speaker' && !canSpeak(world, channelId, userId)) refuse(422, 'speaker slots full')
    if (stageRole === 'speaker' || stageRole === 'audience') state.stageRole = stageRole
    if (admit) {
      // A moderator's mute outlasts admission: with serverMuted set they come in muted, otherwise
      // with the microphone open.
      Object.assign(state, { lobbyWait: false, mute: !!state.serverMuted, deaf: false })
      // The state alone would not do: until each connection changes groups, the page still gets
      // what is meant for the door.
      for (const connection of connectionsIn(world, channelId, userId)) {
        connection.leave(atDoor(channelId))
        connection.join(inside(channelId))
      }
    }
    world.emit(`user:${userId}`, 'voice_state', { channelId, states: voiceStates(world, channelId) })
    // Comes last: a page tells by the order of its lists whether the call is its own.
    tellCall(world, channelId)
    return { ok: true }
  })
}
