/** One world: its settings, its store, its doors, and what runs in it while it is open. */
import { mkdirSync } from 'node:fs'
import { announcer } from '../../common/announcer.ts'
import { type Faults, openFaults } from './faults.ts'
import { type Gateway, openGateway } from './gateway.ts'
import { type Http, openHttp } from './http.ts'
import { type Jobs, openJobs } from './jobs.ts'
import type { Settings } from './settings.ts'
import { type Keeper, openStore } from './store.ts'

/** What a world announces. Each announcer declares its own event beside itself, by merging it in here. */
export interface Announcements {
  /** The store was read, at start or from a backup: whatever was derived from the old one is void. */
  loaded: Record<string, never>
}

type Announcer = ReturnType<typeof announcer<Announcements>>

/** `store` is always read through the world, since a restore replaces it whole. */
export interface World
  extends Keeper,
    Pick<Jobs, 'every' | 'after' | 'run'>,
    Announcer,
    Pick<Gateway, 'hear' | 'emit'> {
  readonly settings: Settings
  readonly startedAt: number
  readonly http: Http
  readonly gateway: Gateway
  /** Records a fault and answers the id by which people can report it. */
  readonly srvErr: Faults
  /** Starts answering, and says on which port. */
  listen(): Promise<number>
  /** Ends timers and connections, and finishes the pending write. */
  close(): Promise<void>
}

/** A world without subjects: nothing in it answers yet, and its store is not read. */
export function makeWorld(settings: Settings): World {
  const srvErr = openFaults(settings.appRoot)
  const keeper = openStore(settings.dataFile, srvErr)
  mkdirSync(settings.uploadDir, { recursive: true })
  const jobs = openJobs(srvErr)
  const http = openHttp(srvErr)
  const gateway = openGateway(http.app.server, srvErr)

  return Object.assign(
    keeper,
    announcer<Announcements>((event, error) => void srvErr(event, error)),
    {
      settings,
      startedAt: Date.now(),
      http,
      gateway,
      srvErr,
      every: jobs.every,
      after: jobs.after,
      run: jobs.run,
      hear: gateway.hear,
      emit: gateway.emit,
      async listen() {
        const address = await http.app.listen({ port: settings.port, host: settings.host })
        return Number(new URL(address).port)
      },
      async close() {
        await jobs.endJobs()
        // Each ends when all connections have, and the second ends them.
        await Promise.all([gateway.close(), http.app.close()])
        await keeper.saved()
      },
    },
  )
}

/** State that lives and dies with a world, such as throttles and one-time codes. */
export function memory<State>(make: (world: World) => State) {
  const states = new WeakMap<World, State>()
  return (world: World): State => {
    const known = states.get(world)
    if (known !== undefined) return known
    const state = make(world)
    states.set(world, state)
    return state
  }
}

/** A step that may fail without failing the rest. */
export function attempt<Answer>(world: World, place: string, work: () => Answer): Answer | undefined {
  try {
    const answer = work()
    if (answer instanceof Promise) answer.catch((error) => world.srvErr(place, error))
    return answer
  } catch (error) {
    world.srvErr(place, error)
    return undefined
  }
}
