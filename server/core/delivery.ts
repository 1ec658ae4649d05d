/** How events leave the world: encoded once for everyone who hears them, and in few writes. */
import type { Socket as Wire } from 'node:net'
import type { Socket } from 'socket.io'

/** A world that was quiet for so long, in milliseconds, tells at once. */
const QUIET = 4

/** What a WebSocket puts before a text: that it is one, whole, and its length in as few bytes as will do. */
function headOf(length: number) {
  if (length < 126) return Buffer.of(0x81, length)
  const bytes = Buffer.alloc(8)
  bytes.writeBigUInt64BE(BigInt(length))
  return length < 65_536 ? Buffer.of(0x81, 126, ...bytes.subarray(6)) : Buffer.of(0x81, 127, ...bytes)
}

function frameOf(event: string, data: unknown) {
  // To socket.io this is a message (4) with an event (2).
  const text = Buffer.from(`42${JSON.stringify([event, data])}`)
  return Buffer.concat([headOf(text.length), text])
}

/**
 * Writes straight to the wires, past the layers that would prepare each copy anew. One write costs the same for one
 * event and for ten: in a busy world, what one turn of the event loop sends to a connection leaves together.
 */
export function delivery() {
  const held = new Set<Wire>()
  let last = 0

  function release() {
    for (const wire of held) wire.uncork()
    held.clear()
  }

  return function deliver(sockets: readonly Socket[], event: string, data: unknown) {
    if (!sockets.length) return
    const frame = frameOf(event, data)
    const time = performance.now()
    const isBusy = time - last < QUIET
    last = time
    for (const socket of sockets) {
      const { conn } = socket
      const wire = conn.request.socket
      // Whoever began without a WebSocket has another wire, or none.
      if (conn.transport.name !== 'websocket' || conn.upgraded) socket.emit(event, data)
      else if (conn.readyState === 'open' && wire.writable) {
        if (isBusy && !held.has(wire)) {
          if (!held.size) setImmediate(release)
          wire.cork()
          held.add(wire)
        }
        wire.write(frame)
      }
    }
  }
}
