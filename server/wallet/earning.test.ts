/*
 * Checks the earning gate through the daily claim and through chat. Most tests share one household
 * in which ann holds the purse: the balance, the month's total and the daily pause are kept on her
 * record, while lifetime earnings and perks belong to whoever earned them. Tests therefore often
 * act as bob and look at ann. The clock stands still unless a test moves it, which makes the
 * limits exact to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { bumpHousehold } from '../people/households.ts'
import { type Member, openTestWorld } from '../test-world.ts'

const HOUR = 60 * 60 * 1_000

// Starts in the middle of a month, so that no test crosses into another unless it means to. Timers
// other than Date stay real, as the requests need them.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-10T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/** A founder, and two people whose purse is the older one's. */
async function openHousehold() {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  // The shared device makes them one household; the ids are written straight into the records, so
  // bumpHousehold has to follow.
  for (const { record } of [ann, bob]) record.deviceIds = ['shared']
  bumpHousehold(world)
  return { world, founder, ann, bob }
}

const daily = (member: Member) => member.post('/api/daily')

test('a household has one daily claim every twenty hours, also when two ask at once', async () => {
  const { world, ann, bob } = await openHousehold()
  const page = await world.listen(bob)
  await page.hear('ready')
  // A streak of 2 is worth 10 + 2 * (2 - 1) = 12.
  ann.record.loginStreak.n = bob.record.loginStreak.n = 2
  const claims = await Promise.all([daily(bob), daily(ann), daily(bob)])
  expect(claims.map(({ status }) => status).sort()).toEqual([200, 429, 429])
  // Bob's claim may be the one that counts, yet both the diamonds and the entry land with ann.
  expect(ann.record).toMatchObject({ diamonds: 212, diamondTx: [{ amount: 12, reason: 'daily' }] })
  expect(bob.record).toMatchObject({ diamonds: 200, diamondTx: [] })

  vi.setSystemTime(Date.now() + 19 * HOUR)
  // A precision of -4 allows for five seconds either way.
  const refused = { error: 'Daily already claimed', nextInMs: expect.closeTo(HOUR, -4) }
  expect(await daily(ann)).toEqual({ status: 429, body: refused })
  expect((await bob.get('/api/wallet')).body.canDaily).toBe(false)
  // Exactly twenty hours after the claim nothing is left to wait, and that is enough.
  vi.setSystemTime(Date.now() + HOUR)
  expect((await bob.get('/api/wallet')).body.canDaily).toBe(true)
  // The streak bonus stops at 40, so 400 days pay 50: 212 + 50 = 262.
  bob.record.loginStreak.n = 400
  expect(await daily(bob)).toEqual({ status: 200, body: { ok: true, balance: 262 } })
  expect(await page.hear('wallet', ({ balance }) => balance === 262)).toEqual({ balance: 262 })
})

test('what a household earns is capped by the month, which ends at midnight UTC', async () => {
  const { ann, bob } = await openHousehold()
  vi.setSystemTime(Date.parse('2026-03-31T23:59:59Z'))
  // Room for 5 more, so the daily 10 is cut to 5.
  ann.record.earnMonth = { m: '2026-03', total: 249_995 }
  expect((await daily(bob)).body.balance).toBe(205)
  expect([ann.record.earnMonth.total, bob.record.earnLife]).toEqual([250_000, 205])
  ann.record.lastDaily = 0
  expect((await daily(ann)).body.balance).toBe(205)
  // Newest first: a claim in a full month is accepted and written down with 0.
  expect(ann.record.diamondTx.map(({ amount }) => amount)).toEqual([0, 5])
  vi.setSystemTime(Date.parse('2026-04-01T00:00:00Z'))
  ann.record.lastDaily = 0
  expect((await daily(ann)).body.balance).toBe(215)
  // The first claim in April closes March, which was full, and starts a new total.
  expect(ann.record).toMatchObject({ earnMonth: { m: '2026-04', total: 10 }, capStreak: 1 })
})

// A month counts as full from one below the cap, which is 250,000, or 750,000 for a titan. It
// takes twelve of them: 249,999 after 11 crowns, 249,998 does not, and 250,000 is far from full
// for a titan.
test.each([
  [249_998, [], 11, false],
  [249_999, [], 11, true],
  [250_000, ['class_titan'], 11, false],
  [749_999, ['class_titan'], 11, true],
  [250_000, [], 10, false],
])(
  'a last month of %i with %j, after %i full ones: the oldest becomes an ascendant: %s',
  async (total, perks, capStreak, crowned) => {
    const { world, ann, bob } = await openHousehold()
    Object.assign(ann.record, { earnMonth: { m: '2026-01', total }, capStreak, title: 'TITAN' })
    ann.record.entitlements.push(...perks)
    // Bob's claim asks for the room in ann's purse, and that closes her old month.
    await daily(bob)
    expect(ann.record.entitlements.includes('class_ascendant')).toBe(crowned)
    expect([ann.record.title, world.store.ascendants.map(({ userId }) => userId)]).toEqual(
      crowned ? ['ASCENDANT', [ann.id]] : ['TITAN', []],
    )
    expect(bob.record.entitlements).not.toContain('class_ascendant')
  },
)

test('chatting pays once in half a minute, times the best multiplier, and nobody gets past the founder', async () => {
  const { founder, ann, bob } = await openHousehold()
  const { dm } = (await ann.post('/api/dms', { memberIds: [founder.id] })).body
  const chat = async () => {
    await ann.post(`/api/channels/${dm.id}/messages`, { content: `at ${Date.now()}` })
    return ann.record.diamonds
  }
  // The multipliers don't add up or multiply each other: the 5 wins, and a message pays 5.
  ann.record.entitlements.push('earn_2x', 'earn_5x')
  expect(await chat()).toBe(205)
  vi.setSystemTime(Date.now() + 29_999)
  expect(await chat()).toBe(205)
  vi.setSystemTime(Date.now() + 1)
  expect(await chat()).toBe(210)
  vi.setSystemTime(Date.now() + HOUR)
  ann.record.diamonds = 999_999_997
  // Only 2 of the 5 fit below the founder's balance.
  expect(await chat()).toBe(999_999_999)
  vi.setSystemTime(Date.now() + HOUR)
  ann.record.diamonds = 1_000_000_005
  // Already above the founder: nothing is added, and nothing taken away.
  expect(await chat()).toBe(1_000_000_005)
  expect((await bob.get('/api/wallet')).body.balance).toBe(1_000_000_005)
})

test('who has earned six million is a titan from then on, once', async () => {
  const { ann, bob } = await openHousehold()
  // The daily 10 reaches the goal exactly, which is enough.
  bob.record.earnLife = 5_999_990
  await daily(bob)
  expect(bob.record).toMatchObject({ earnLife: 6_000_000, title: 'TITAN' })
  expect(bob.record.entitlements).toEqual(expect.arrayContaining(['class_titan', 'season_t5', 'glow_northstar']))
  expect(bob.record.badges).toEqual(expect.arrayContaining(['badge_titan', 'badge_vaultkey']))
  expect(ann.record.entitlements).not.toContain('class_titan')
  const { length } = bob.record.entitlements
  // The pause is kept with the purse, so it is ann's record that lets bob claim again.
  ann.record.lastDaily = 0
  await daily(bob)
  expect(bob.record.entitlements).toHaveLength(length)
})
