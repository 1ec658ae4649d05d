/** The gateway's transport: connections, rooms, and who is behind each connection. */
import type { Server as HttpServer } from 'node:http'
import { Server, type Socket } from 'socket.io'
import type { ClientEvents, PresenceEntry, ServerEvents } from '../../common/gateway.ts'
import { delivery } from './delivery.ts'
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
  /** Tells everyone in a room, or those of them who may hear it. */
  emit<Name extends keyof ServerEvents>(
    room: Room,
    event: Name,
    data: ServerEvents[Name],
    mayHear?: (connection: Connection) => boolean,
  ): void
  connectionsOf(userId: string): readonly Connection[]
  /** Who is online and how, by user id. */
  readonly presence: Map<string, PresenceEntry>
  /** Ids of the signed-in connections, by user id. */
  readonly userSockets: Map<string, Set<string>>
  /** Every event that is listened to, for tests that try them all. */
  readonly heard: readonly string[]
  close(): Promise<void>
}

/** A connection together with what socket.io knows of it. */
interface Line extends Connection {
  readonly socket: Socket
}

export function openGateway(server: HttpServer, srvErr: SrvErr): Gateway {
  const io = new Server(server, { cors: { origin: '*' }, serveClient: true })
  const connections = new Map<string, Line>()
  const listeners: { event: string; open: boolean; handler: (from: Connection, data: unknown) => void }[] = []
  const userSockets = new Map<string, Set<string>>()
  const deliver = delivery()
  let closing = false

  function connect(socket: Socket): Line {
    return {
      socket,
      id: socket.id,
      userId: '',
      session: '',
      ip: clientAddress(socket.handshake.address, socket.handshake.headers['x-forwarded-for']),
      get rooms() {
        return socket.rooms
      },
      join: (room) => void socket.join(room),
      leave: (room) => void socket.leave(room),
      emit: (event: string, data) => deliver([socket], event, data),
      close: () => void socket.disconnect(true),
    }
  }

  io.on('connection', (socket) => {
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
    emit(room, event, data, mayHear = () => true) {
      const inside = [...(io.sockets.adapter.rooms.get(room) ?? [])].flatMap((id) => connections.get(id) ?? [])
      const sockets = inside.filter(mayHear).map(({ socket }) => socket)
      deliver(sockets, event, data)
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
