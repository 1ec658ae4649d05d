/** The gateway's transport: connections, rooms, and who is behind each connection. */
import type { Server as HttpServer } from 'node:http'
import type { Socket as NetSocket } from 'node:net'
import { Server, type Socket } from 'socket.io'
import type { ClientEvents, PresenceEntry, ServerEvents } from '../../common/gateway.ts'
import type { SrvErr } from './faults.ts'
import { clientAddress } from './http.ts'

/** Every connection that has signed in. */
export const EVERYONE_HERE = 'signed-in'

export type Room = typeof EVERYONE_HERE | `user:${string}` | `guild:${string}` | `channel:${string}` | `voice:${string}`

/** One connection of a page or a program. */
export interface Connection {
  readonly id: string
  /** Whose it is; empty until it has signed in. */
  userId: string
  /** The session that it signed in with. */
  session: string
  readonly ip: string
  /** The rooms it is in. */
  readonly rooms: ReadonlySet<string>
  join(room: Room): void
  leave(room: string): void
  /** Tells this connection alone. */
  emit<Name extends keyof ServerEvents>(event: Name, data: ServerEvents[Name]): void
  close(): void
}

interface Hear {
  /** Handles an event of signed-in connections. The payload is still unread. */
  (event: keyof ClientEvents | 'disconnect', handler: (from: Connection, data: unknown) => void): void
  (event: keyof ClientEvents, needs: { open: true }, handler: (from: Connection, data: unknown) => void): void
}

export interface Gateway {
  hear: Hear
  /** Tells everyone in a room; `except` leaves one connection out. */
  emit<Name extends keyof ServerEvents>(room: Room, event: Name, data: ServerEvents[Name], except?: Connection): void
  connectionsOf(userId: string): readonly Connection[]
  /** Who is online and how, by user id. */
  readonly presence: Map<string, PresenceEntry>
  /** Ids of the signed-in connections, by user id. */
  readonly userSockets: Map<string, Set<string>>
  /** Every event that is listened to, for tests that try them all. */
  readonly heard: readonly string[]
  close(): Promise<void>
}

/** While a world is busy, what its connections are sent leaves together at most this often, in milliseconds. */
const PAUSE = 4

/** One write costs the same for one message and for ten: whatever is sent in one go leaves in one. */
function gatherer() {
  const held = new Set<NetSocket>()
  let last = 0

  function release() {
    last = performance.now()
    for (const wire of held) wire.uncork()
    held.clear()
  }

  return function gather(socket: Socket) {
    const wire = socket.conn.transport.name === 'websocket' ? socket.conn.request.socket : undefined
    // Comes before the packets that waited are handed on, all at once.
    socket.conn.on('flush', () => {
      if (!wire || held.has(wire)) return
      wire.cork()
      held.add(wire)
      if (held.size > 1) return
      if (performance.now() - last > PAUSE) setImmediate(release)
      else setTimeout(release, PAUSE)
    })
  }
}

export function openGateway(server: HttpServer, srvErr: SrvErr): Gateway {
  const io = new Server(server, { cors: { origin: '*' }, serveClient: true })
  const connections = new Map<string, Connection>()
  const listeners: { event: string; open: boolean; handler: (from: Connection, data: unknown) => void }[] = []
  const userSockets = new Map<string, Set<string>>()
  const gather = gatherer()
  let closing = false

  function connect(socket: Socket): Connection {
    return {
      id: socket.id,
      userId: '',
      session: '',
      ip: clientAddress(socket.handshake.address, socket.handshake.headers['x-forwarded-for']),
      get rooms() {
        return socket.rooms
      },
      join: (room) => void socket.join(room),
      leave: (room) => void socket.leave(room),
      emit: (event: string, data) => void socket.emit(event, data),
      close: () => void socket.disconnect(true),
    }
  }

  io.on('connection', (socket) => {
    gather(socket)
    const connection = connect(socket)
    connections.set(socket.id, connection)
    for (const { event, open, handler } of listeners) {
      socket.on(event, (data: unknown) => {
        // Nobody goes away because the world does: they are back once it is.
        if (closing || (!open && !connection.userId)) return
        // A throw in a listener would end the process.
        try {
          handler(connection, data)
        } catch (error) {
          srvErr('gateway', error, event)
        }
      })
    }
    socket.on('disconnect', () => connections.delete(socket.id))
  })

  return {
    hear(
      event: string,
      ...rest: [{ open: true }, (typeof listeners)[number]['handler']] | [(typeof listeners)[number]['handler']]
    ) {
      const [open, handler] = rest.length === 2 ? [true, rest[1]] : [false, rest[0]]
      listeners.push({ event, open, handler })
    },
    emit(room, event, data, except) {
      const target = io.to(room)
      ;(except ? target.except(except.id) : target).emit(event, data)
    },
    connectionsOf: (userId) => [...(userSockets.get(userId) ?? [])].flatMap((id) => connections.get(id) ?? []),
    presence: new Map(),
    userSockets,
    get heard() {
      return listeners.map(({ event }) => event)
    },
    close() {
      closing = true
      return io.close()
    },
  }
}
