/** What the perks that someone owns let them do. */
import type { User } from '../../common/records/user.ts'
import type { World } from '../core/world.ts'
import { perkById } from './catalogue.ts'

/** The glow that an author may give a message: one of their own, whoever made it. */
export const validFx = (world: World, author: User, fx: string) =>
  author.entitlements.includes(fx) && perkById(world, fx)?.kind === 'glow' ? fx : null

/** Megabytes of one upload, by the highest tier. In a world that gives everyone more than that, none takes it away. */
export function effectiveUploadMB({ entitlements }: User, base: number) {
  const tiers = { upload_t5: 2_048, upload_t4: 1_024, upload_t3: 500, upload_t2: 250, upload_t1: 100, upload_plus: 100 }
  return Math.max(base, Object.entries(tiers).find(([tier]) => entitlements.includes(tier))?.[1] ?? 0)
}
