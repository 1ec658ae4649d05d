/** The page's live connection to its world. */
import type { Socket } from 'socket.io-client'
import type { ClientEvents, ServerEvents } from '../../common/gateway.ts'
import { announce } from './announce.ts'
import { quietErr } from './notices.ts'
import { S } from './state.ts'
import { deviceId } from './storage.ts'

declare module './announce.ts' {
  interface PageEvents {
    /** The connection is back: what happened in between was missed. */
    reconnected: Record<string, never>
  }
}

// Each run takes its own event's data, which `hear` sees to.
// biome-ignore lint/suspicious/noExplicitAny: the transport's own type of listener
const listeners: { event: string; run: (data: any) => void }[] = []
let socket: Socket | undefined

/** What was to be told while there was no connection: the world hears nobody who has not signed in. */
let waiting: { event: string; data: unknown; until: number }[] = []

/** How long it waits, in milliseconds. Signing in tells how things stand, so later than this it would only be stale. */
const MOMENT = 5_000
const FIRST_PAUSE = 2_000
const LONGEST_PAUSE = 20_000

/** Follows an event of the world, over every reconnection. */
export function hear<Name extends keyof ServerEvents>(event: Name, run: (data: ServerEvents[Name]) => void) {
  listeners.push({ event, run })
  socket?.on(event as string, run)
}

export function tell<Name extends keyof ClientEvents>(event: Name, data: ClientEvents[Name]) {
  const name: string = event
  if (socket?.connected) socket.emit(name, data)
  else waiting.push({ event, data, until: Date.now() + MOMENT })
}

function hangUp() {
  socket?.off()
  socket?.disconnect()
  socket = undefined
}

export function disconnect() {
  hangUp()
  waiting = []
}

function tellWhatWaited() {
  for (const { event, data, until } of waiting.splice(0)) if (Date.now() < until) socket?.emit(event, data)
}

const identify = () =>
  tell('identify', {
    token: S.token,
    deviceId: deviceId(),
    status: S.settings.presence ?? 'online',
    activity: S.settings.activity ?? null,
  })

/** Reports what breaks the connection, and has it come back. */
function keepUp(own: Socket) {
  let wasUp = false
  own.on('connect', () => {
    identify()
    tellWhatWaited()
    if (wasUp) announce('reconnected', {})
    wasUp = true
  })
  own.on('connect_error', (error) => quietErr('live-connection', error))
  own.on('disconnect', (reason) => {
    quietErr('live-connection', reason)
    // The transport takes a close by the world for good, but one log-out closes all of an account's connections.
    if (reason === 'io server disconnect') setTimeout(() => socket === own && own.connect(), FIRST_PAUSE)
  })
}

/** Opens a fresh connection, which signs in again each time it comes back. */
export async function connectSocket() {
  disconnect()
  // The log-in screen does without it.
  const { io } = await import('socket.io-client')
  hangUp()
  // The session may have ended meanwhile.
  if (!S.token) return
  const own = io(S.apiBase || location.origin, {
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
    reconnectionDelay: FIRST_PAUSE,
    reconnectionDelayMax: LONGEST_PAUSE,
    timeout: LONGEST_PAUSE,
  })
  socket = own
  keepUp(own)
  for (const { event, run } of listeners) own.on(event, run)
}
