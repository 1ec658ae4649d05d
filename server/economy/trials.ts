/** Trials: what the founder asks of everyone for a week. Whoever writes enough earns a title. */
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { each, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isFounder } from '../people/staff.ts'
import { givePerks } from '../wallet/classes.ts'

/**
 * A trial as it is stored. `trialTick` keeps the progress and `win` the winners; what clients get
 * has totals in place of both.
 */
interface Trial {
  id: string
  text: string
  /** Messages that each person needs. */
  target: number
  /** Epoch milliseconds. */
  endsAt: number
  /**
   * Once true, messages no longer count, just as after `endsAt`.
   */
  done: boolean
  /** By user id, up to the target. */
  progress: Record<string, number>
  /** In the order in which they got there. */
  winners: string[]
}

declare module '../../common/records/store.ts' {
  interface Store {
    /**
     * Absent until the first trial is made, so readers fall back to an empty list.
     */
    trials?: Trial[]
  }
}

const WEEK = 7 * 24 * 60 * 60 * 1_000

/**
 * Runs once per person and trial, because `trialTick` skips whoever has reached the target. An
 * unknown user wins nothing and is not listed.
 */
function win(world: World, trial: Trial, userId: string) {
  const user = userById(world, userId)
  if (!user) return
  trial.winners.push(userId)
  givePerks(user, ['title_flair'])
  // Replaces whatever title the user had.
  user.title = '⚔️ Trial-conqueror'
  world.emit(`user:${userId}`, 'gift', { from: 'GOD trial', amount: 0, note: 'Trial complete — flair earned!' })
}

/** Counts something that someone did towards every open trial. */
function trialTick(world: World, userId: string) {
  for (const trial of each(world, world.store.trials ?? [])) {
    const before = trial.progress[userId] ?? 0
    // With a target of 10, the tenth message finds 9, stores 10 and wins; the eleventh finds 10
    // and is skipped. So a count never passes the target.
    if (trial.done || Date.now() > trial.endsAt || before >= trial.target) continue
    trial.progress[userId] = before + 1
    if (before + 1 >= trial.target) win(world, trial, userId)
    world.save()
  }
}

export function trials(world: World) {
  const { http } = world
  // Messages outside a guild don't count.
  world.when('messagePosted', ({ message, guild }) => guild && trialTick(world, message.authorId))

  http.post('/api/admin/trials', ({ me, body }) => {
    if (!isFounder(world, me.id)) refuse(403, 'founder only')
    const given = fields(body)
    const words = text(given.text, 200) || refuse(400, 'text required')
    // A 0 from `whole` stands for no target and becomes 1,000, while -1 or 3 is raised to 10.
    const target = Math.max(10, whole(given.target, -1, 1_000_000, 0) || 1_000)
    const id = uid('gt')
    const trial = { id, text: words, target, endsAt: Date.now() + WEEK, done: false, progress: {}, winners: [] }
    world.store.trials = [...(world.store.trials ?? []), trial]
    world.save()
    return { ok: true, id }
  })

  // Sends totals instead of user ids: progress of 10 and 4 shows as 14. Trials that have ended
  // stay in the list.
  http.get('/api/trials', () => ({
    trials: (world.store.trials ?? []).map(({ progress, winners, ...trial }) => ({
      ...trial,
      progress: Object.values(progress).reduce((sum, count) => sum + count, 0),
      winners: winners.length,
    })),
  }))
}
