/** Running calls: who sits in each, and who hears of it. A call lasts for as long as someone is in it. */
import type { VoiceState } from '../../common/records/voice.ts'
import type { Connection } from '../core/gateway.ts'
import { memory, type World } from '../core/world.ts'
import { speakerSlots, voiceGate } from './seats.ts'

interface Call {
  /** In the order in which they came. */
  states: VoiceState[]
  /** When each participant's page last said that it is there, in epoch milliseconds. */
  alive: Map<string, number>
  /** Muted by a moderator until the call is over: leaving and coming back does not end it. */
  muted: Set<string>
}

/** By the id of a channel or a conversation. */
export const calls = memory(() => new Map<string, Call>())

export const voiceStates = (world: World, channelId: string) => calls(world).get(channelId)?.states ?? []
export const stateIn = (world: World, channelId: string, userId: string) =>
  voiceStates(world, channelId).find((state) => state.userId === userId)

/** The place of the one call that someone can be in. */
export const callOf = (world: World, userId: string) =>
  [...calls(world).keys()].find((channelId) => stateIn(world, channelId, userId))

/** Notes that a participant is still there. */
export const touchVoice = (world: World, channelId: string, userId: string) =>
  calls(world).get(channelId)?.alive.set(userId, Date.now())

/** Those who are in a call hear all of it; those at its door hear only who is there. */
export const inside = (channelId: string) => `voice:${channelId}` as const
export const atDoor = (channelId: string) => `voice:${channelId} door` as const

/** Those of someone's connections that are in a call or at its door: their other pages have no part in it. */
export const connectionsIn = (world: World, channelId: string, userId: string) =>
  world.gateway
    .connectionsOf(userId)
    .filter(({ rooms }) => rooms.has(inside(channelId)) || rooms.has(atDoor(channelId)))

/** Tells who is in a call: its participants, and everyone who may see it. */
export function tellCall(world: World, channelId: string) {
  const told = { channelId, states: voiceStates(world, channelId) }
  for (const room of [inside(channelId), atDoor(channelId)]) world.emit(room, 'voice_state', told)
  world.emit(`channel:${channelId}`, 'voice_state_global', told)
}

/** Tells one page of the calls that its person may see, all or those in some places. */
export function tellCallsTo(world: World, connection: Connection, channelIds: Iterable<string> = calls(world).keys()) {
  for (const channelId of channelIds) {
    const states = voiceStates(world, channelId)
    // Whoever is in it hears of it as it goes on.
    if (states.length && !connection.rooms.has(inside(channelId)) && voiceGate(world, connection.userId, channelId))
      connection.emit('voice_state_global', { channelId, states })
  }
}

/** Whether a stage has room for one more to speak, besides those who do. */
export const canSpeak = (world: World, channelId: string, userId: string) =>
  voiceStates(world, channelId).filter((other) => other.stageRole === 'speaker' && other.userId !== userId).length <
  speakerSlots(world, channelId)
