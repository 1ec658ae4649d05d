/*
 * Has an outsider give diamonds to a guild and follows its total and the giver's balance, then
 * sends forged amounts, and at last has staff set the total to zero. The steps build on one
 * another: from 100 diamonds, gifts of 12 and 25 leave 63, and the audit entry names the 37 they
 * add up to.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('people give what they have, and who forges an amount is out', async () => {
  const { world, owner, outsider, staff, path, record } = await openTestGuild()
  const give = async (amount?: unknown, who = outsider) => {
    const { status, body } = await who.post(`${path}/donate`, { amount })
    return status === 200 ? [body.counted, body.donated, body.balance] : `${status} ${body.error}`
  }
  outsider.record.diamonds = 100
  expect(await give(12.9)).toEqual([12, 12, 88])
  expect(await give('25')).toEqual([25, 37, 63])
  for (const little of [undefined, null, '', 0.5]) expect(await give(little)).toBe('400 donate at least 1💎')
  expect(await give(1_000_000_000)).toBe('422 max 999,999,999💎 per donation')
  expect(await give(64)).toBe('402 Need 64💎 (you have 63💎)')

  const forged = '403 banned: diamond tampering (CHEAT recorded, permanent)'
  // Staff get the same answer as anyone, yet the ban list checked below holds a single entry, the
  // outsider's.
  expect(await give(-5, staff)).toBe(forged)
  expect(await give([5])).toBe(forged)
  expect(world.store.globalBans).toMatchObject([{ userId: outsider.id, reason: 'CHEAT: forged donate amount [5]' }])

  const zero = (who: typeof owner, reason = '') => who.post(`${path}/donations/zero`, { reason })
  expect((await zero(owner, 'Why not')).status).toBe(403)
  expect((await zero(staff)).body.error).toBe('reason required')
  expect((await zero(staff, 'Cheated')).body).toEqual({ ok: true, donated: 0 })
  expect(record.auditLog[0]).toMatchObject({ action: 'DONATIONS_ZEROED', detail: 'was 37💎 — Cheated' })
})
