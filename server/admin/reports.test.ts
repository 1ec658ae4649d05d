/*
 * Follows the reports about one account up every step, from no ban at all to a ban for life that
 * erases it. Most reports are put straight into the store, and one real request then sets off the
 * judgement. Each step relies on the reports and the ban that the ones before it left behind, so
 * their order matters. At the end the founder shows that staff are spared, and the staff list is
 * read and cleared.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { allReports } from '../guilds/reports.ts'
import { openTestWorld } from '../test-world.ts'

const DAY = 24 * 60 * 60 * 1_000

test('the more people report someone, the longer they are gone', async () => {
  const world = await openTestWorld()
  const [founder, ann, bob] = [await world.member('founder'), await world.member('ann'), await world.member('bob')]
  // Ann sends every report made by request. As one person counts once, her later reports replace
  // her first.
  const report = async (id: string, reason = 'Spam') => (await ann.post(`/api/users/${id}/report`, { reason })).body
  expect(await report(ann.id)).toEqual({ error: 'cannot report yourself' })
  // The spaces are trimmed away before the length is tested, which leaves one character.
  expect(await report(bob.id, ' x ')).toEqual({ error: 'say why (3+ chars)' })
  expect(await report('d_uvirado')).toEqual({ error: 'not found' })
  // The second report changes the reason but not the number.
  expect([await report(bob.id), await report(bob.id, 'Scams')]).toEqual([
    { ok: true, reports: 1 },
    { ok: true, reports: 1 },
  ])
  expect((await bob.get('/api/me/reports-count')).body).toEqual({ count: 1 })

  /** As many people as that have reported them, the next one among them. */
  const reach = (targetId: string, count: number) => {
    // Relies on Ann having reported the target already. For 19 with her report alone present, 18
    // are added, and her new one replaces the old, so the total is 19.
    const others = allReports(world).filter((own) => own.targetId === targetId).length
    // Starts at the present number, so the invented reporters get new ids each time and none
    // counts twice.
    for (let i = others; i < count; i++)
      add(allReports(world), { id: `rep_${i}`, targetId, reporterId: `u_${i}`, reason: 'Rude', at: '' })
    return report(targetId, 'Spam')
  }
  const days = () => {
    const [ban] = world.store.globalBans
    // Rounding hides the moments that passed between the ban and this line.
    return ban && [ban.reason, Math.round(((ban.expiresAt ?? 0) - Date.now()) / DAY)]
  }
  // One short of the first step: the report counts, but there is no ban.
  expect([await reach(bob.id, 19), days()]).toEqual([{ ok: true, reports: 19 }, undefined])
  const page = await world.listen(bob)
  await page.hear('ready')
  for (const [count, length, label] of [
    [20, 1, '1 day'],
    [30, 7, '1 week'],
    [40, 30, '1 month'],
  ] as const) {
    // The same ban grows from 1 to 7 to 30 days, and its reason names the new number of reports.
    expect(await reach(bob.id, count)).toEqual({ ok: true, reports: count, action: `banned ${label}` })
    expect(days()).toEqual([`${count} reports: Spam`, length])
  }
  await page.hear('banned')
  // Turns the ban into one without an end. The 41 reports that follow are worth 30 days and must
  // not shorten it or replace its reason.
  Object.assign(world.store.globalBans[0] ?? {}, { reason: 'CHEAT: x', expiresAt: 0 })
  await reach(bob.id, 41)
  expect(world.store.globalBans).toMatchObject([{ reason: 'CHEAT: x', expiresAt: 0 }])

  // Read beforehand, because at 50 reports the account is erased and its name is retired.
  const name = `bob#${bob.record.discriminator}`
  expect(await reach(bob.id, 50)).toEqual({ ok: true, reports: 50, action: 'banned for life' })
  expect(world.store.globalBans).toMatchObject([{ userId: bob.id, reason: '50+ reports: Spam', expiresAt: 0 }])
  expect([world.store.users.some(({ id }) => id === bob.id), world.store.nameBlacklist]).toEqual([false, [name]])

  await report(founder.id)
  // Even 60 reports bring no action against the founder, since they are staff.
  expect(await reach(founder.id, 60)).toEqual({ ok: true, reports: 60 })
  // Sorted by number of reports. Ann's own was the first about the founder, so the last three
  // reasons are all from invented reporters. The erased account is still listed, with its ban.
  expect((await founder.get('/api/admin/reports')).body.reports).toMatchObject([
    { username: 'founder', count: 60, reasons: ['Rude', 'Rude', 'Rude'], bans: [] },
    { username: '(gone)', count: 50, bans: [{ by: 'auto' }] },
  ])
  await founder.delete(`/api/admin/reports/${founder.id}`)
  expect((await founder.get('/api/me/reports-count')).body).toEqual({ count: 0 })
  expect((await ann.get('/api/admin/reports')).status).toBe(403)
})
