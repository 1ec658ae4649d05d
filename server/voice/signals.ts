/** What participants' pages say to one another in a call: passed on unread, but only from those who are in it. */
import type { Connection } from '../core/gateway.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { inside } from './calls.ts'
import { voiceGate } from './seats.ts'

/** Characters of a whole signal. The longest are offers with several pictures in them. */
const LONGEST = 100_000

/** A sound's name, or the address of one in a guild's pack: cut, it would lead nowhere. */
const LONGEST_SOUND = 500

/** What some kinds carry besides the making of a connection. */
const MORE: ReadonlyMap<string, readonly string[]> = new Map([
  ['screen-meta', ['screenId', 'on']],
  ['annotate', ['tile', 'pts', 'done']],
  ['wb', ['seg', 'color', 'size', 't']],
  ['wb-cursor', ['x', 'y']],
])

function lengthOf(value: object) {
  try {
    return JSON.stringify(value).length
  } catch {
    // Nested too deep to be written.
    return Number.POSITIVE_INFINITY
  }
}

export function voiceSignals(world: World) {
  const hear = (
    event: 'signal' | 'soundboard' | 'activity',
    handler: (from: Connection, channelId: string, given: Readonly<Record<string, unknown>>) => void,
  ) =>
    world.hear(event, (from, data) => {
      const given = fields(data)
      const { channelId } = given
      if (typeof channelId !== 'string' || !from.rooms.has(inside(channelId))) return
      if (voiceGate(world, from.userId, channelId)) handler(from, channelId, given)
    })

  hear('signal', (from, channelId, given) => {
    const kind = raw(given.kind, 16)
    const more = (MORE.get(kind) ?? []).map((own) => [own, given[own]])
    const { sdp, candidate } = given
    const signal = { ...Object.fromEntries(more), channelId, kind, target: raw(given.target, 64), sdp, candidate }
    if (lengthOf(signal) > LONGEST) return
    world.emit(inside(channelId), 'signal', { ...signal, from: from.userId }, (to) => to !== from)
  })
  hear('soundboard', ({ userId }, channelId, { sound }) =>
    world.emit(inside(channelId), 'soundboard', { sound: raw(sound, LONGEST_SOUND), from: userId }),
  )
  hear('activity', ({ userId }, channelId, { name }) =>
    world.emit(inside(channelId), 'activity', { name: raw(name, 80), from: userId }),
  )
}
