/** What people reported about one another: one report from each person about each other person. */
import { index } from '../core/records.ts'
import type { World } from '../core/world.ts'

export interface UserReport {
  id: string
  targetId: string
  reporterId: string
  reason: string
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Made with the first report. */
    reports?: readonly UserReport[]
  }
}

const reportsByTarget = index<UserReport>(({ targetId }) => [targetId])

export function allReports(world: World) {
  world.store.reports ??= []
  return world.store.reports
}

/** Everything that was reported about someone: as many reports as people. */
export const reportsOn = (world: World, userId: string) => reportsByTarget(allReports(world), userId)
