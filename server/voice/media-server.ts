/** Access to the media server that the owner may have set up for large calls. Without one, pages connect to each other. */
import { createSigner } from 'fast-jwt'
import { refuse } from '../core/http.ts'
import { dmById, guildChan } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { stateIn } from './calls.ts'
import { mustWait } from './seats.ts'
import { joinProblem } from './taking-part.ts'

const HOURS = 60 * 60

export function mediaServer(world: World) {
  world.http.post('/api/voice/token', ({ me, body }) => {
    const { livekitUrl: url, livekitKey: iss, livekitSecret: key } = world.settings
    if (!url || !iss || !key) refuse(501, 'host has no LiveKit configured — mesh it is')
    const channelId = raw(fields(body).channelId)
    if (!guildChan(world, channelId) && !dmById(world, channelId)) refuse(404, 'not found')
    // It opens no call that joining would not.
    const waits = stateIn(world, channelId, me.id)?.lobbyWait ?? mustWait(world, channelId, me.id)
    if (waits || joinProblem(world, channelId, me.id)) refuse(403, 'no access')

    const room = `bm_${channelId.replace(/[^\w-]/g, '').slice(0, 60)}`
    const time = Math.floor(Date.now() / 1_000)
    const may = { canPublish: true, canSubscribe: true, canPublishData: true, canUpdateOwnMetadata: true }
    const sign = createSigner({ key, algorithm: 'HS256', noTimestamp: true })
    const claims = { iss, sub: me.id, nbf: time - 60, exp: time + 6 * HOURS }
    return { token: sign({ ...claims, video: { roomJoin: true, room, ...may } }), url, room }
  })
}
