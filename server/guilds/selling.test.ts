/*
 * Plays the two ways in which the founder gives a guild a new host, against a test guild with real
 * requests. The sale is refused for each wrong caller or buyer first, and then runs twice at once
 * while the buyer's wallet is held busy, to prove that one payment is taken. The handover checks
 * that debts vanish while the purse and the due date stay untouched. The tests change the stored
 * records directly, so the order of their steps matters.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { openTestGuild } from './test-guild.ts'

const DAY = 24 * 60 * 60 * 1_000

test('the founder sells a guild to a member, who pays once and in their turn', async () => {
  const { world, owner, member, outsider, staff, path, record } = await openTestGuild()
  Object.assign(record, { hostingDebt: 25_000, hostingDebtSince: 1, cohostId: member.id })
  const sell = (given: object, who = staff) => who.post(`${path}/sellback`, given)
  const refused = async (given: object, who = staff) => {
    const { status, body } = await sell(given, who)
    return `${status} ${body.error}`
  }
  expect(await refused({ to: 'member' }, owner)).toBe('403 founder only')
  expect(await refused({ to: 'outsider' })).toBe('404 buyer must be a server member')
  expect(await refused({ toId: owner.id })).toBe('400 they already host it')
  // The name is found in any case. The price of 50,000 is the debt of 25,000 and as much again for
  // a month.
  expect((await sell({ to: 'MEMBER' })).body).toMatchObject({ need: 50_000, balance: 200 })
  add(world.store.users, { ...outsider.record, id: 'u_namesake', username: 'Member', deviceIds: [], email: '' })
  expect(await refused({ to: 'member' })).toBe('400 duplicate usernames — pass toId (member id) instead')

  member.record.diamonds = 110_000
  let release = () => {}
  const busy = withWalletLock(world, member.id, () => new Promise<void>((done) => (release = done)))
  const both = Promise.all([sell({ toId: member.id }), sell({ toId: member.id })])
  // A whole request goes by meanwhile, which gives the sales time to start; the guild must still
  // have its old owner.
  await member.get('/api/wallet')
  expect(record.ownerId).toBe(owner.id)
  release()
  await busy
  // Sorted, as either may finish first. One sells, the other is told that the member already hosts
  // it: 110,000 less 50,000 once leaves 60,000.
  expect((await both).map(({ status }) => status).sort()).toEqual([200, 400])
  expect(member.record.diamonds).toBe(60_000)
  expect(record).toMatchObject({ ownerId: member.id, cohostId: null, hostingDebt: 0, hostingDebtSince: 0 })
  expect(record.hostingDueAt).toBeGreaterThan(Date.now() + 29 * DAY)
})

test('a guild is handed back for nothing, and its bills stay where they were', async () => {
  const { owner, staff, path, record } = await openTestGuild()
  // The odd due date of 7 is a marker: it has to come through the handover unchanged.
  Object.assign(record, { ownerId: staff.id, hostingDebt: 25_000, hostingDebtSince: 1, hostingDueAt: 7 })
  const balance = owner.record.diamonds
  expect((await staff.post(`${path}/handback`, { to: 'outsider' })).body.error).toBe(
    'recipient must be a server member',
  )
  expect((await staff.post(`${path}/handback`, { to: 'owner' })).body.guild).toMatchObject({ ownerId: owner.id })
  expect(record).toMatchObject({ hostingDebt: 0, hostingDebtSince: 0, hostingDueAt: 7 })
  expect(owner.record.diamonds).toBe(balance)
})
