/** Calls as their participants' pages ask for them: joining, changing how one takes part, ringing others, leaving. */
import type { VoiceState } from '../../common/records/voice.ts'
import type { Connection } from '../core/gateway.ts'
import { guildChan, userById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { hasBlocked } from '../people/contact.ts'
import { questTick } from '../wallet/quests.ts'
import { callOf, calls, canSpeak, inside, stateIn, tellCall, tellCallsTo, touchVoice, voiceStates } from './calls.ts'
import { moderatesCall, mustWait, speakerSlots, voiceGate } from './seats.ts'
import { enterCall, joinProblem, leaveCall, moveCall, muteIn } from './taking-part.ts'
import { gcTempVoice, openRoom } from './temporary-rooms.ts'

/** A page says every 20 seconds that it is there. */
const SILENCE = 75_000
/**
 * Someone silent goes at the first sweep that finds 75 seconds or more since their last sign: last
 * seen at 0, with sweeps at 60 and 90, they stay through the first and go at the second.
 */
const SWEEP_EVERY = 30_000

type Given = Readonly<Record<string, unknown>>

/**
 * A refusal comes before anything changes, so someone turned away stays in the call they had.
 * Joining the same call again skips leaveCall, which would delete a call left empty along with its
 * set of the muted; enterCall replaces their old state instead.
 */
function join(world: World, from: Connection, channelId: string, given: Given) {
  const { userId } = from
  const reason = joinProblem(world, channelId, userId)
  if (reason) return from.emit('voice_denied', { channelId, reason })
  const before = callOf(world, userId)
  if (before && before !== channelId) leaveCall(world, before, userId)

  const lobbyWait = mustWait(world, channelId, userId)
  // A wish to speak that can't be met becomes a seat in the audience without a word, whereas
  // update answers it with a denial.
  const speaks =
    given.stageRole === 'speaker' && (canSpeak(world, channelId, userId) || moderatesCall(world, channelId, userId))
  const state: VoiceState = {
    userId,
    mute: lobbyWait || !!given.mute,
    deaf: lobbyWait || !!given.deaf,
    video: !!given.video,
    screenshare: !!given.screenshare,
    stageRole: speaks ? 'speaker' : 'audience',
    region: raw(given.region, 16) || 'auto',
    e2ee: !!given.e2ee,
    lobbyWait,
  }
  enterCall(world, channelId, state, [from])
  questTick(world, userId, 'voice')

  const { guild, channel } = guildChan(world, channelId) ?? {}
  // The person has to be in the lobby's call by now: moveCall looks up where they are and which
  // connections to take along, and does nothing for someone in no call.
  if (guild && channel?.tempLobby)
    return moveCall(world, openRoom(world, guild, channel, userId).id, { ...state, lobbyWait: false })
  const url = userById(world, userId)?.voiceIntro
  if (url && !lobbyWait) world.emit(inside(channelId), 'voice_intro', { channelId, userId, url })
  if (voiceStates(world, channelId).length > 2) questTick(world, userId, 'hangout')
}

function finite(value: unknown) {
  const number = Number(raw(value))
  return Number.isFinite(number) ? number : 0
}

function watchOf(value: unknown): VoiceState['watch'] {
  if (typeof value !== 'object' || !value) return !!value
  const { tid, pos, at, playing } = fields(value)
  return { tid: raw(tid, 200), pos: finite(pos), at: finite(at), playing: !!playing }
}

/**
 * What a page may switch on its own state. Since update copies the change straight onto that
 * state, userId, serverMuted and lobbyWait must stay out of this list; stageRole has its own check
 * there.
 */
const SWITCHES = ['mute', 'deaf', 'video', 'screenshare', 'hand', 'talking', 'e2ee', 'rec'] as const

/**
 * Holds only what the patch names, so that the rest of the state stays as it is: { muted: 1,
 * video: 0 } gives { mute: true, video: false } and leaves deaf out.
 */
function changeOf(patch: Given): Partial<VoiceState> {
  // Older pages call two of the switches by other names.
  const given: Given = { ...patch, mute: patch.mute ?? patch.muted, deaf: patch.deaf ?? patch.deafened }
  const change: Partial<VoiceState> = {}
  for (const own of SWITCHES) if (given[own] !== undefined) change[own] = !!given[own]
  if (given.watch !== undefined) change.watch = watchOf(given.watch)
  if (given.region !== undefined) change.region = raw(given.region, 16)
  return change
}

/**
 * Gathers the whole change before assigning it. A refused unmute loses only that switch, but a
 * refused wish to speak returns early, so video switched on in the same patch is dropped too.
 */
function update(world: World, from: Connection, channelId: string, patch: Given) {
  const { userId } = from
  const state = stateIn(world, channelId, userId)
  if (!state) return
  const { hand, region, e2ee } = patch
  // Whoever waits to be let in can only make themselves noticed.
  const given = state.lobbyWait ? { hand, region, e2ee } : patch
  const change = changeOf(given)
  const moderates = moderatesCall(world, channelId, userId)
  const deny = (reason: string) => from.emit('voice_denied', { channelId, reason })

  if (state.serverMuted && change.mute === false) {
    // muteIn also takes the moderator out of the call's muted set, without which enterCall would
    // mute them again when they rejoin.
    if (moderates) muteIn(world, channelId, userId, false)
    else {
      delete change.mute
      deny('server-muted by a mod — ask them to unmute you')
    }
  }
  if (given.stageRole === 'speaker' && state.stageRole !== 'speaker') {
    if (!moderates && !canSpeak(world, channelId, userId))
      return deny(`Speaker slots full (${speakerSlots(world, channelId)}) — raise a hand instead ✋`)
    change.stageRole = 'speaker'
  }
  // Has to run before the assignment, while state still holds the old value, so that repeating
  // true earns nothing.
  if (change.screenshare && !state.screenshare) questTick(world, userId, 'screen')
  Object.assign(state, change)
  tellCall(world, channelId)
}

export function voiceRooms(world: World) {
  const hear = (
    event: 'voice_join' | 'voice_leave' | 'voice_update' | 'voice_heartbeat' | 'voice_invite' | 'voice_decline',
    handler: (from: Connection, channelId: string, given: Given) => void,
  ) =>
    world.hear(event, (from, data) => {
      const given = fields(data)
      if (typeof given.channelId === 'string') handler(from, given.channelId, given)
    })

  hear('voice_join', (from, channelId, given) => join(world, from, channelId, given))
  hear('voice_update', (from, channelId, { patch }) => patch && update(world, from, channelId, fields(patch)))
  hear('voice_leave', (from, channelId) => {
    // leaveCall doesn't check that the person is in the call and would still go on to
    // voiceCallMaybeEnd and closeRoom, so membership is checked here.
    if (stateIn(world, channelId, from.userId)) leaveCall(world, channelId, from.userId)
    else if (voiceGate(world, from.userId, channelId)) tellCall(world, channelId)
  })
  hear('voice_heartbeat', ({ userId }, channelId) => {
    if (stateIn(world, channelId, userId)) touchVoice(world, channelId, userId)
  })
  hear('voice_invite', ({ userId }, channelId, { to }) => {
    if (typeof to !== 'string' || hasBlocked(world, to, userId)) return
    const may = [userId, to].every((id) => voiceGate(world, id, channelId))
    if (may) world.emit(`user:${to}`, 'voice_invited', { channelId, from: userId })
  })
  hear('voice_decline', ({ userId }, channelId) => {
    if (voiceGate(world, userId, channelId)) world.emit(inside(channelId), 'voice_declined', { channelId, by: userId })
  })

  // Heard after the one who signs the connection in: a page that opens learns of the calls that are under way.
  world.hear('identify', (from) => tellCallsTo(world, from))
  // Joining checks sight only on the way in, so losing it during a call has to end the stay here.
  world.when('sightChanged', ({ userId, channelIds }) => {
    const channelId = callOf(world, userId)
    if (channelId && !voiceGate(world, userId, channelId)) {
      leaveCall(world, channelId, userId)
      world.emit(`user:${userId}`, 'voice_kick', { channelId })
    }
    for (const connection of world.gateway.connectionsOf(userId)) tellCallsTo(world, connection, channelIds)
  })
  world.when('wentOffline', ({ userId }) => {
    const channelId = callOf(world, userId)
    if (channelId) leaveCall(world, channelId, userId, true)
  })

  world.every('voice ghosts', SWEEP_EVERY, () => {
    // leaveCall deletes emptied calls from the map, hence the copy. A missing entry in alive
    // counts as time 0, so that person goes at once.
    for (const [channelId, { alive }] of [...calls(world)])
      for (const { userId } of voiceStates(world, channelId))
        if (Date.now() - (alive.get(userId) ?? 0) >= SILENCE) leaveCall(world, channelId, userId, true)
    // leaveCall already closes a temporary room that it empties; this finds those with nobody left
    // to leave.
    gcTempVoice(world)
  })
}
