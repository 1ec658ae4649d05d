/** Channels of other worlds that people want to follow, until their world is paired with this one. */
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import type { FedPeer } from '../core/peers.ts'
import { fields, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'

interface FedQueueEntry {
  id: string
  /** The channel's address in its own world. */
  url: string
  by: string
  at: string
  /** The paired world that it belongs to. */
  attached?: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    fedQueue?: readonly FedQueueEntry[]
  }
}

const MOST = 20

function fedQueue({ store }: World): readonly FedQueueEntry[] {
  store.fedQueue ??= []
  return store.fedQueue
}

/** Hands a newly paired world the follows that waited for it, and answers how many those were. */
export function attachFollows(world: World, { id, url }: FedPeer) {
  // Another host may merely begin with the same letters.
  const isIts = (own: string) =>
    own.toLowerCase().startsWith(url.toLowerCase()) && !/^[\w.:-]/.test(own.slice(url.length))
  const waiting = fedQueue(world).filter((entry) => !entry.attached && isIts(entry.url))
  for (const entry of waiting) entry.attached = id
  return waiting.length
}

export function followQueue(world: World) {
  const { http } = world

  http.get('/api/fedqueue', ({ me }) => ({
    queued: fedQueue(world).filter(({ by }) => by === me.id),
    note: 'Pair a host in Settings → Federation; queued remotes attach to their host on pair.',
  }))

  http.post('/api/fedqueue', ({ me, body }) => {
    const url = text(fields(body).url, 300)
    if (!/^https?:\/\//.test(url)) refuse(400, 'remote channel URL required (https://…)')
    if (fedQueue(world).filter(({ by }) => by === me.id).length >= MOST) refuse(422, '20 queued remotes max')
    const { id } = add(fedQueue(world), { id: uid('fq'), url, by: me.id, at: now() })
    world.save()
    return { ok: true, id, note: 'queued — attaches automatically when federation lands' }
  })

  http.delete('/api/fedqueue/:id', ({ me, params }) => {
    remove(fedQueue(world), ({ id, by }) => id === params.id && by === me.id)
    world.save()
    return { ok: true }
  })
}
