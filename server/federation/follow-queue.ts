/** Channels of other worlds that people want to follow, until their world is paired with this one. */
import type { World } from '../core/world.ts'

interface QueuedFollow {
  id: string
  /** The channel's address in its own world. */
  url: string
  by: string
  at: string
  /** The paired world that it was handed to. */
  attached?: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    fedQueue?: readonly QueuedFollow[]
  }
}

export function followQueue(world: World) {
  world.http.get('/api/fedqueue', ({ me }) => ({
    queued: (world.store.fedQueue ?? []).filter(({ by }) => by === me.id),
    note: 'Pair a host in Settings → Federation; queued remotes attach to their host on pair.',
  }))
}
