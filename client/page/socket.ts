/** The page's live connection to its world. */
import type { Socket } from 'socket.io-client'
import type { ClientEvents, ServerEvents } from '../../common/gateway.ts'
import { S } from './state.ts'
import { deviceId } from './storage.ts'

// Each run takes its own event's data, which `hear` sees to.
// biome-ignore lint/suspicious/noExplicitAny: the transport's own type of listener
const listeners: { event: string; run: (data: any) => void }[] = []
let socket: Socket | undefined

/** Follows an event of the world, over every reconnection. */
export function hear<Name extends keyof ServerEvents>(event: Name, run: (data: ServerEvents[Name]) => void) {
  listeners.push({ event, run })
  socket?.on(event as string, run)
}

export function tell<Name extends keyof ClientEvents>(event: Name, data: ClientEvents[Name]) {
  const name: string = event
  socket?.emit(name, data)
}

export function disconnect() {
  socket?.off()
  socket?.disconnect()
  socket = undefined
}

const identify = () =>
  tell('identify', {
    token: S.token,
    deviceId: deviceId(),
    status: S.settings.presence ?? 'online',
    activity: S.settings.activity ?? null,
  })

/** Opens a fresh connection, which signs in again each time it comes back. */
export async function connectSocket() {
  disconnect()
  // The log-in screen does without it.
  const { io } = await import('socket.io-client')
  const own = io(S.apiBase || location.origin, { transports: ['websocket', 'polling'] })
  socket = own
  own.on('connect', identify)
  for (const { event, run } of listeners) own.on(event, run)
}
