/** Reports by the community: everyone may send one about anyone, and many together ban by themselves. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { eraseUser, retireName } from '../guilds/erasing.ts'
import { allReports, reportsOn } from '../guilds/reports.ts'
import { banFromWorld } from '../guilds/world-bans.ts'
import { banOf, kickUser } from '../people/bans.ts'
import { isStaff } from '../people/staff.ts'
import { staffOnly } from './discipline.ts'

/**
 * One day in milliseconds, the unit in which Date.now counts.
 */
const DAY = 24 * 60 * 60 * 1_000
const FOR_LIFE = 50
/** From so many people on, a ban of so many days. */
const STEPS = [
  { from: 40, days: 30, label: '1 month' },
  { from: 30, days: 7, label: '1 week' },
  { from: 20, days: 1, label: '1 day' },
]

/**
 * Keeps one report for each pair of reporter and target, so the number of reports is the number of
 * people. Writing again renews the reason and the time in place.
 */
function keepReport(world: World, targetId: string, reporterId: string, reason: string) {
  const own = reportsOn(world, targetId).find((report) => report.reporterId === reporterId)
  if (own) Object.assign(own, { reason, at: now() })
  else add(allReports(world), { id: uid('rep'), targetId, reporterId, reason, at: now() })
  // Saved before any judgement, so the report is kept even if it brings no ban.
  world.save()
}

/**
 * Bans the id after the account is erased; the user object in hand still supplies it. The ban has
 * expiresAt 0, which means no end.
 */
function banForLife(world: World, user: User, reason: string) {
  retireName(world, user)
  eraseUser(world, user.id)
  banFromWorld(world, { userId: user.id, reason, by: 'auto', expiresAt: 0 })
  return 'banned for life'
}

/** Bans for as long as so many reports are worth. A longer ban that stands already stays. */
function banFor(world: World, userId: string, days: number, reason: string) {
  // Counted from now, not from the first ban. With a 1-day ban standing, the 21st report moves its
  // end to a day from that report.
  const expiresAt = Date.now() + days * DAY
  const ban = banOf(world, userId)
  if (!ban) return banFromWorld(world, { userId, reason, by: 'auto', expiresAt })
  // An expiresAt of 0 is falsy, so a ban for life is left alone. Otherwise the end only ever moves
  // later: a 30-day ban with 20 days left is not cut to 7.
  if (ban.expiresAt && ban.expiresAt < expiresAt) Object.assign(ban, { expiresAt, reason })
  world.save()
  // A ban that stood already is changed without banFromWorld, so the person is sent away here.
  kickUser(world, userId)
}

/** What the reports about someone bring, if anything. Those who run the world are not judged by their number. */
function judge(world: World, user: User, reports: number, reason: string) {
  if (isStaff(world, user.id)) return undefined
  const words = reason.slice(0, 120)
  // Tested before the steps, since 50 reports would also match the step from 40.
  if (reports >= FOR_LIFE) return banForLife(world, user, `${FOR_LIFE}+ reports: ${words}`)
  // The steps run from the highest down, so the first match is the strictest. With 35 reports, 40
  // fails and 30 matches, which gives a week; in rising order it would stop at 20.
  const step = STEPS.find(({ from }) => reports >= from)
  if (!step) return undefined
  banFor(world, user.id, step.days, `${reports} reports: ${words}`)
  return `banned ${step.label}`
}

export function reports(world: World) {
  const { http } = world

  http.post('/api/users/:id/report', ({ me, params, body }) => {
    const user = userById(world, params.id)
    if (!user || user.bot) refuse(404, 'not found')
    // Compared by the id of the record that was found, before anything is stored.
    if (user.id === me.id) refuse(400, 'cannot report yourself')
    const reason = text(fields(body).reason, 200)
    if (reason.length < 3) refuse(400, 'say why (3+ chars)')
    keepReport(world, user.id, me.id, reason)
    // Counted after keepReport, so this report is included. If it replaced an older one, the
    // number is the same as before.
    const { length } = reportsOn(world, user.id)
    const action = judge(world, user, length, reason)
    // Without an action the spread adds nothing, so the field is missing from the answer and not
    // null.
    return { ok: true, reports: length, ...(action && { action }) }
  })

  // Gives people only the number about themselves, without reasons or reporters.
  http.get('/api/me/reports-count', ({ me }) => ({ count: reportsOn(world, me.id).length }))

  http.get('/api/admin/reports', ({ me }) => {
    staffOnly(world, me)
    // The set leaves each target once, however many reported them, so everyone gets a single
    // group.
    const targets = [...new Set(allReports(world).map(({ targetId }) => targetId))]
    const groups = targets.map((userId) => {
      // The full number goes into the count, while only the last three reasons are shown. Someone
      // whose account is gone appears as (gone).
      const own = reportsOn(world, userId)
      return {
        userId,
        username: userById(world, userId)?.username ?? '(gone)',
        count: own.length,
        reasons: own.slice(-3).map(({ reason }) => reason),
        bans: world.store.globalBans.filter((ban) => ban.userId === userId),
      }
    })
    return { reports: groups.sort((a, b) => b.count - a.count) }
  })

  http.delete('/api/admin/reports/:uid', ({ me, params }) => {
    staffOnly(world, me)
    // Clears every report about the person, so the count starts again at 0. A ban that the reports
    // brought is not lifted by this.
    remove(allReports(world), ({ targetId }) => targetId === params.uid)
    world.save()
    return { ok: true }
  })
}
