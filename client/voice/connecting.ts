/** Connecting with everyone in the call: through the world's media server, or with each of them. */
import { toast } from '../page/notices.ts'
import { call, waits } from './call.ts'
import { debugLog } from './log.ts'
import { closePeers, sayHello } from './peers.ts'
import { wantsServer } from './provider.ts'

/** A room that ends sooner than this would only end again. */
const SOON = 10_000

export function disconnectAll() {
  const { room } = call
  call.room = null
  room?.leave()
  closePeers()
}

async function enterRoom(channel: string) {
  const began = Date.now()
  const lost = () => {
    disconnectAll()
    if (Date.now() - began > SOON) connectAll().catch(debugLog)
    else sayHello()
  }
  const { joinRoom } = await import('./media-room.ts')
  const { room, begin } = await joinRoom(channel, lost)
  // They may have left, or gone on to another call.
  if (call.channel !== channel) return room.leave()
  call.room = room
  room.follow()
  begin()
}

/** Answers whether the call goes through the media server. Whoever waits to be let in connects then. */
export async function connectAll() {
  disconnectAll()
  const { channel } = call
  if (!channel || waits()) return false
  if (await wantsServer()) {
    try {
      await enterRoom(channel)
      return true
    } catch (error) {
      debugLog(error)
      toast('⚠️ LiveKit unreachable — mesh fallback (big rooms may struggle)')
    }
  }
  if (call.channel === channel) sayHello()
  return false
}
