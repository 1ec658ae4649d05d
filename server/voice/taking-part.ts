/** How people come into calls, go from one to another, and leave. */
import type { VoiceState } from '../../common/records/voice.ts'
import type { Connection } from '../core/gateway.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { hostingLockPass } from '../guilds/hosting.ts'
import { voiceCallMaybeEnd, voiceCallStart } from './call-log.ts'
import { atDoor, callOf, calls, connectionsIn, inside, stateIn, tellCall, touchVoice, voiceStates } from './calls.ts'
import { DM_SEATS, seatsOf, voiceGate } from './seats.ts'
import { closeRoom } from './temporary-rooms.ts'

/** Why someone can't come into a call, in words for them. Who sits in it already always can. */
export function joinProblem(world: World, channelId: string, userId: string) {
  if (!voiceGate(world, userId, channelId)) return 'You cannot join this voice channel'
  const { guild, channel } = guildChan(world, channelId) ?? {}
  if (guild && !hostingLockPass(world, guild, userId)) return 'hosting locked 🔒 — clear the bill first'
  const seats = channel ? seatsOf(guild, channel) : DM_SEATS
  if (stateIn(world, channelId, userId) || voiceStates(world, channelId).length < seats) return undefined
  const more = channel ? 'boost Stadium Voice or raise Server Level for more seats' : 'DM calls cap here'
  return `Voice channel is full (${seats}) — ${more}`
}

const silence = (connections: readonly Connection[], channelId: string) => {
  for (const connection of connections)
    for (const room of [inside(channelId), atDoor(channelId)]) connection.leave(room)
}

/** Takes someone out of a call; `dropped` when they vanished rather than left. */
export function leaveCall(world: World, channelId: string, userId: string, dropped = false) {
  const call = calls(world).get(channelId)
  if (!call) return
  silence(connectionsIn(world, channelId, userId), channelId)
  call.states = call.states.filter((state) => state.userId !== userId)
  if (!call.states.length) calls(world).delete(channelId)
  tellCall(world, channelId)
  voiceCallMaybeEnd(world, channelId, dropped)
  closeRoom(world, channelId)
}

/** Takes someone into a call, at the end of its list. Of their connections, only these take part. */
export function enterCall(world: World, channelId: string, own: VoiceState, connections: readonly Connection[]) {
  const { userId, lobbyWait } = own
  const call = calls(world).get(channelId) ?? { states: [], alive: new Map(), muted: new Set() }
  calls(world).set(channelId, call)
  const isMuted = call.muted.has(userId)
  const state = isMuted ? { ...own, mute: true, serverMuted: true } : own
  call.states = [...call.states.filter((other) => other.userId !== userId), state]
  touchVoice(world, channelId, userId)
  silence(connectionsIn(world, channelId, userId), channelId)
  for (const connection of connections) connection.join(lobbyWait ? atDoor(channelId) : inside(channelId))
  tellCall(world, channelId)
  if (isMuted) world.emit(`user:${userId}`, 'voice_muted', { channelId, mute: true })
  voiceCallStart(world, channelId, userId)
}

/** Takes someone from the call that they are in to another. Their page follows. */
export function moveCall(world: World, to: string, own: VoiceState) {
  const { userId } = own
  const from = callOf(world, userId)
  if (!from || from === to) return
  const connections = connectionsIn(world, from, userId)
  leaveCall(world, from, userId)
  world.emit(`user:${userId}`, 'voice_move', { from, to })
  enterCall(world, to, own, connections)
}

/** Mutes someone so that only a moderator can undo it, or undoes it. */
export function muteIn(world: World, channelId: string, userId: string, mute: boolean) {
  const state = stateIn(world, channelId, userId)
  if (state) Object.assign(state, { mute, serverMuted: mute })
  const muted = calls(world).get(channelId)?.muted
  if (mute) muted?.add(userId)
  else muted?.delete(userId)
}
