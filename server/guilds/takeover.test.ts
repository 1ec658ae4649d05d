/*
 * Plays a guild's debt through to a change of host, and checks how the rent is split and quoted.
 * The first test clears one hurdle at a time, by changing the stored records, and asks again after
 * each, so its steps depend on their order. The second calls the rent functions directly with set
 * amounts and times.
 */
import { expect, test } from 'vitest'
import { hostingPayers, hostingQuote } from './rent.ts'
import { openTestGuild } from './test-guild.ts'

const DAY = 24 * 60 * 60 * 1_000

test('who silently owes the rent loses the guild to a member who pays it', async () => {
  const { world, owner, member, outsider, path, record, invite } = await openTestGuild()
  // Gives the balance left after a success, or the status and error in one string, so each step
  // compares a single value.
  const ask = async (who = member) => {
    const { status, body } = await who.post(`${path}/takeover`)
    return status === 200 ? body.balance : `${status} ${body.error}`
  }
  expect(await ask()).toBe('403 takeover unavailable: no debt — nothing to take over')
  // The named co-host isn't a member yet and so has no first right; the active host is the next
  // hurdle.
  Object.assign(record, { hostingDebt: 25_000, hostingDebtSince: 1, cohostId: outsider.id })
  expect(await ask()).toBe('403 takeover unavailable: host is still active')
  expect((await outsider.get(`${path}/hosting`)).body.error).toBe('members only')
  expect(await ask(outsider)).toBe('403 takeover unavailable: members only')

  // One day past the 90 for which a host counts as active.
  owner.record.lastActiveAt = Date.now() - 91 * DAY
  await outsider.post(`/api/guilds/join/${invite}`)
  expect(await ask()).toBe('403 takeover unavailable: co-host has first right')
  // Zero is a real value here and doesn't fall back to the sign-up date, so the co-host now counts
  // as long gone.
  outsider.record.lastActiveAt = 0
  const { takeover, debt, locked } = (await member.get(`${path}/hosting`)).body
  // The price is the debt of 25,000 plus a month of 25,000.
  expect([takeover, debt, locked]).toEqual([{ eligible: true, price: 50_000 }, 25_000, true])
  member.record.diamonds = 49_999
  expect(await ask()).toBe('402 Takeover costs 50,000💎 (debt + a month) — top up first')
  // Being one diamond short must leave both the host and the purse untouched.
  expect([record.ownerId, member.record.diamonds]).toEqual([owner.id, 49_999])

  const page = await world.listen(member)
  await page.hear('ready')
  // One diamond more than the price, so a balance of 1 shows that exactly 50,000 were taken.
  member.record.diamonds = 50_001
  expect(await ask()).toBe(1)
  await page.hear('guild_update', ({ guild }) => guild.ownerId === member.id && guild.hostingDebt === 0)
  expect(record.hostingDueAt).toBeGreaterThan(Date.now() + 29 * DAY)
  expect(await ask()).toBe('403 takeover unavailable: no debt — nothing to take over')
})

test('the rent is shared by the guild’s plan', async () => {
  const { world, owner, member, record } = await openTestGuild()
  const shares = (own: object) => {
    Object.assign(record, { cohostId: member.id }, own)
    // An odd total shows who bears the rest: the owner pays 12,501 and the co-host 12,500.
    return hostingPayers(world, record, 25_001).map(({ userId, share }) => [userId, share])
  }
  expect(shares({ hostingSplit: 'half' })).toEqual([
    [owner.id, 12_501],
    [member.id, 12_500],
  ])
  expect(shares({ hostingSplit: 'cohost' })).toEqual([[member.id, 25_001]])
  // A co-host who isn't there can't be charged, so the whole sum falls back to the owner.
  expect(shares({ hostingSplit: 'cohost', cohostId: 'u_gone' })).toEqual([[owner.id, 25_001]])
  expect(shares({ hostingSplit: 'all' })).toHaveLength(2)

  const start = Date.parse(record.createdAt)
  // Ten days after the start 20 days of trial remain; at exactly 30 the rent is due.
  expect(hostingQuote(record, start + 10 * DAY)).toMatchObject({ phase: 'trial', daysLeft: 20, amount: 25_000 })
  expect(hostingQuote(record, start + 30 * DAY)).toMatchObject({ phase: 'due', daysLeft: 0 })
})
