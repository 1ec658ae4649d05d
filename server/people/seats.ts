/** The seats beside the founder: who was proposed for one, and which of the founder's commands their holders may use. */
import { now, uid } from '../core/ids.ts'
import type { World } from '../core/world.ts'

export interface CoOwnerRequest {
  id: string
  userId: string
  /** The co-owner who proposed them. */
  requestedBy: string
  at: string
  status: 'pending' | 'approved' | 'rejected'
  approvedBy?: string
  decidedAt?: string
  /** It came from another world. */
  via?: 'federation'
}

declare module '../../common/records/store.ts' {
  interface Store {
    coownerRequests?: CoOwnerRequest[]
    /** By co-owner: bot commands of the founder's that they may use as well. */
    coownerL1?: Record<string, string[]>
  }
}

declare module '../core/world.ts' {
  interface Announcements {
    /** Someone was given a seat or lost it: other worlds may have a copy of the list. */
    seatsChanged: Record<string, never>
  }
}

export const MOST_SEATS = 10

/** Bot commands that are the founder's alone. */
export const L1_COMMANDS: readonly string[] = ['/purge', '/slowmode']

export const pendingRequests = (world: World) =>
  (world.store.coownerRequests ?? []).filter(({ status }) => status === 'pending')

export function proposeCoowner(world: World, proposal: Pick<CoOwnerRequest, 'userId' | 'requestedBy' | 'via'>) {
  const request: CoOwnerRequest = { id: uid('cor'), ...proposal, at: now(), status: 'pending' }
  world.store.coownerRequests = [...(world.store.coownerRequests ?? []), request]
  world.save()
  return request
}

/** The founder's commands that a co-owner was allowed. */
export const ownerCommandsOf = (world: World, userId: string): readonly string[] => {
  const { coownerL1 = {} } = world.store
  return (Object.hasOwn(coownerL1, userId) && coownerL1[userId]) || []
}

/** Sets them; none at all leaves nothing behind. */
export function allowOwnerCommands(world: World, userId: string, commands: readonly string[]) {
  const { [userId]: _before, ...others } = world.store.coownerL1 ?? {}
  world.store.coownerL1 = commands.length ? { ...others, [userId]: [...commands] } : others
  world.save()
}
