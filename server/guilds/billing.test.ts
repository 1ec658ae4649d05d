/*
 * Plays the daily round of rents over months within one run, by handing sweepHosting a moment of
 * its own for each day. Day 0 is when the guild's first payment falls due, and the days before and
 * after are counted from it. The tests read the outcome from the people's diamonds, the guild's
 * record and the messages that the host gets. Days must be passed in rising order, because each
 * round remembers when it ran and judges what is new by that.
 */
import { expect, test } from 'vitest'
import { messagesIn } from '../core/look-ups.ts'
import { ensureDm } from '../messages/dms.ts'
import { bumpHousehold } from '../people/households.ts'
import { openMailbox } from '../people/test-mailbox.ts'
import { sweepHosting } from './billing.ts'
import { openTestGuild } from './test-guild.ts'

const DAY = 24 * 60 * 60 * 1_000

/** A guild whose trial ends today, and the days that follow. */
async function openDueGuild() {
  const guild = await openTestGuild()
  const { world, owner, record } = guild
  const start = Date.now()
  record.createdAt = new Date(start - 30 * DAY).toISOString()
  // Counts the messages already handed out, so that told returns the newer ones alone.
  let heard = 0
  return {
    ...guild,
    record,
    // Compares by identity: another guild under the same id would not count.
    isThere: () => world.store.guilds.includes(record),
    /** One round a day, from one day to another. */
    pass(from: number, to = from) {
      for (let day = from; day <= to; day++) sweepHosting(world, start + day * DAY)
    },
    /** What the host was told since the last question. */
    told() {
      const words = messagesIn(world, ensureDm(world, owner.id, 'd_uvirado').id).slice(heard)
      heard += words.length
      return words.map(({ content }) => content)
    },
  }
}

test('a month is paid once, by everyone in the plan or by nobody', async () => {
  const { world, owner, member, outsider, record, invite, pass } = await openDueGuild()
  await outsider.post(`/api/guilds/join/${invite}`)
  record.hostingSplit = 'all'
  const people = [owner, member, outsider]
  const balances = () => people.map((own) => own.record.diamonds)

  // A month costs 25,000, which three people split into 8,334 + 8,333 + 8,333. The host bears the
  // odd diamond and is left with 1,666.
  for (const own of people) own.record.diamonds = 10_000
  pass(0)
  // The scheduled job runs a round of its own after the one for day 0, and must not charge the
  // same month again.
  await world.run('hosting')
  pass(1, 29)
  expect(balances()).toEqual([1_666, 1_667, 1_667])
  expect(record).toMatchObject({ hostingDebt: 0, hostingNotice: { text: expect.stringMatching(/^Hosting renewed/) } })
  expect(member.record.diamondTx[0]).toMatchObject({ amount: -8_333, reason: `hosting:public:${record.id}` })

  // A household has one purse, which here holds enough for either part but not for both.
  for (const own of people) own.record.diamonds = 10_000
  for (const own of [member, outsider]) own.record.deviceIds = ['shared']
  bumpHousehold(world)
  // The two parts of the household come to 16,666 against a purse of 10,000. The host could pay a
  // third, but nobody is charged unless the whole sum is covered.
  pass(30)
  expect(balances()).toEqual([10_000, 10_000, 10_000])
  expect(record.hostingDebt).toBe(25_000)

  owner.record.diamonds = 60_000
  record.hostingSplit = 'host'
  // The money is there from day 31, but a guild in debt is tried again a month after the last try,
  // on day 60. Then 25,000 owed and 25,000 for the new month leave 10,000 of the 60,000.
  pass(31, 59)
  expect(owner.record.diamonds).toBe(60_000)
  pass(60, 61)
  expect([owner.record.diamonds, record.hostingDebt]).toEqual([10_000, 0])
})

test('a host hears of every step, in time, before an unpaid guild goes', async () => {
  const { world, owner, record, pass, told, isThere, path } = await openDueGuild()
  const { letters, mail } = await openMailbox()
  world.settings.mail = mail
  const [channel] = record.channels
  await owner.post(`/api/channels/${channel?.id}/messages`, { content: 'Hello' })
  Object.assign(record, { private: true })

  // The warning comes seven days ahead, so one of these ten rounds sends it and the others stay
  // silent.
  pass(-10, -1)
  expect(told()).toEqual([expect.stringMatching(/250,000💎.* can't be paid as things stand.* becomes public/)])
  // Lapsing on day 0 sets the next payment to day 30. Its warning is due on day 23, just after
  // these rounds.
  pass(0, 22)
  expect(told()).toEqual([expect.stringMatching(/server is public now. Go private again for 312,500💎/)])
  expect(record).toMatchObject({ private: false, privateLapsed: true, hostingDebt: 0 })

  // Closing the conversation keeps nothing from anyone.
  await owner.delete(`/api/dms/${ensureDm(world, owner.id, 'd_uvirado').id}`)
  pass(23, 30)
  expect(told()).toEqual([
    expect.stringMatching(/members are locked out/),
    expect.stringMatching(/25,000💎 owed.*Have 50,000💎 in the wallet/),
  ])
  expect((await owner.get('/api/dms')).body.dms).toHaveLength(1)
  expect((await owner.get(`${path}/hosting`)).body).toMatchObject({ locked: true, debt: 25_000 })

  // The debt began on day 30, so it ends the guild after day 150, and the warning of that comes on
  // day 143. Until then the host hears of the failed tries on days 60, 90 and 120.
  pass(31, 142)
  expect(told()).toHaveLength(3)
  pass(143)
  expect(told()).toEqual([expect.stringMatching(/will be deleted with everything in it after/)])
  pass(144, 150)
  // The world was off for two months: nobody loses a guild for that.
  pass(210)
  expect(isThere()).toBe(true)
  expect(told().at(-1)).toMatch(/will be deleted/)
  pass(211)
  expect(isThere()).toBe(false)
  expect(told()).toEqual([expect.stringMatching(/was deleted with everything in it/)])
  expect(world.store.messages.some(({ channelId }) => channelId === channel?.id)).toBe(false)
  pass(212)
  expect(told()).toEqual([])
  expect(world.store.hostingLog).toMatchObject([{ guildId: record.id, action: 'DELETE_UNPAID' }])
  // The letters arrive some time after the round has returned, hence the polling.
  await expect.poll(() => letters.some(({ text }) => text.includes('Den was deleted')), { timeout: 10_000 }).toBe(true)
  expect(new Set(letters.flatMap(({ to }) => to))).toEqual(new Set(['owner@example.org']))
})

test('what ends a guild: only a debt of its own, that nobody can pay', async () => {
  const cases = [
    { name: 'an old debt', goes: true },
    { name: 'its host can pay after all', diamonds: 50_000, goes: false },
    { name: 'it does not renew itself', diamonds: 50_000, own: { hostingAuto: false }, goes: true },
    { name: 'its host is gone', own: { ownerId: 'u_gone' }, goes: true },
    { name: 'the staff host it', exempt: true, goes: false },
    { name: 'the clock never started', own: { hostingDebtSince: 0 }, goes: false },
  ]
  const { world, owner, staff, record } = await openTestGuild()
  const at = Date.now()
  for (const { name, diamonds = 0, own = {}, exempt = false, goes } of cases) {
    owner.record.diamonds = diamonds
    // At 121 days the debt is past the 120 allowed, so the first round decides. All fields are set
    // anew for each case, because a renewal or an override of the case before has changed them.
    const debt = { hostingDebt: 25_000, hostingDebtSince: at - 121 * DAY, hostingDueAt: at + DAY, hostingAuto: true }
    Object.assign(record, debt, { ownerId: exempt ? staff.id : owner.id }, own)
    // A case that ended the guild took it out of the store, and the next one needs the same record
    // back.
    if (!world.store.guilds.includes(record)) world.store.guilds = [...world.store.guilds, record]
    // The same moment each time: a later one could look like a gap between rounds and push the end
    // of the debt back.
    sweepHosting(world, at)
    expect(world.store.guilds.includes(record), name).toBe(!goes)
  }
})
