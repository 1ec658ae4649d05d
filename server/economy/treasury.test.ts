/*
 * Drives the treasury and charity endpoints over HTTP with test accounts and checks both the
 * answers and the stored records. The steps within a test build on one another: each balance
 * expected is what the earlier donations and payouts left, so adding, dropping or moving a call
 * shifts the numbers after it. Refused calls sit between the successful ones, and the next balance
 * shows that they moved nothing.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a treasury takes from anyone and pays out by those who manage the guild', async () => {
  const { owner, member, outsider, staff, path, record } = await openTestGuild()
  outsider.record.diamonds = 400_000
  // Gives the error text or the new balance, so that refusals and successes can be compared in one
  // line.
  const move = async (who: typeof owner, how: string, body: object) => {
    const answer = (await who.post(`${path}/treasury/${how}`, body)).body
    return answer.error ?? answer.balance
  }
  expect(await move(outsider, 'donate', { amount: 300_000 })).toBe(250_000)
  expect(outsider.record.diamonds).toBe(150_000)
  expect(await move(staff, 'donate', { amount: 300_000 })).toBe(550_000)
  // An empty body donates the minimum of one diamond, which leaves the member 199 of 200 and makes
  // the 200 in the next step too much.
  expect(await move(member, 'donate', {})).toBe(550_001)
  expect(await move(member, 'donate', { amount: 200 })).toBe('cannot cover that')
  for (const odd of [-5, '1e999']) expect(await move(member, 'donate', { amount: odd })).toBe('bad amount')
  expect((await member.get(`${path}/treasury`)).body).toEqual({ balance: 550_001 })
  expect((await outsider.get(`${path}/treasury`)).status).toBe(403)

  const pay = (who: typeof owner, amount: number, userId?: string) =>
    move(who, 'spend', { userId, amount, reason: 'First prize' })
  expect(await pay(member, 5, member.id)).toBe('owner or staff only')
  expect(await pay(owner, 5)).toBe('user + amount required')
  expect(await pay(owner, 5, 'd_uvirado')).toBe('user not found')
  // Staff are not held to the cap of 250,000, so this asks for one diamond more than the 550,001
  // held and reaches the balance check.
  expect(await pay(staff, 550_002, outsider.id)).toBe('treasury too light')
  expect(await pay(owner, 50_001, outsider.id)).toBe(500_000)
  // 150,000 left after the donation plus 50,001 paid out makes 200,001. The newest transaction
  // comes first.
  expect(outsider.record).toMatchObject({ diamonds: 200_001, diamondTx: [{ reason: 'treasury:First prize' }, {}] })
  expect(record.auditLog[0]).toMatchObject({ action: 'TREASURY_OUT', detail: '50001💎 First prize' })

  const { guild } = (await owner.post('/api/guilds', { name: 'Other' })).body
  expect(await move(owner, 'transfer', { guildId: record.id, amount: 5 })).toBe('pick another server')
  expect(await move(owner, 'transfer', { guildId: guild.id, amount: 100_000 })).toBe(400_000)
  expect((await owner.get(`/api/guilds/${guild.id}/treasury`)).body).toEqual({ balance: 100_000 })
})

test('the world’s staff helps out of what people gave, and sees where diamonds go', async () => {
  const { member, outsider, staff } = await openTestGuild()
  const give = async (amount: unknown) => (await member.post('/api/charity/donate', { amount })).body
  // The calls run one after another on a purse of 200. Here -5 counts as one diamond, unlike in a
  // treasury, so 100 are left and 101 is refused.
  expect([await give(99), await give(-5), await give(101)]).toEqual([
    { ok: true, balance: 99 },
    { ok: true, balance: 100 },
    { error: 'cannot cover that' },
  ])
  const grant = async (who: typeof staff, amount: number, userId = outsider.id) =>
    (await who.post('/api/charity/grant', { userId, amount })).body
  expect(await grant(member, 5)).toEqual({ error: 'staff only' })
  expect(await grant(staff, 101)).toEqual({ error: 'pool too light' })
  expect(await grant(staff, 60)).toEqual({ ok: true, balance: 40 })
  expect(outsider.record).toMatchObject({ diamonds: 260, diamondTx: [{ amount: 60, reason: 'charity' }] })

  expect((await member.get('/api/admin/flows')).status).toBe(403)
  const { flows } = (await staff.get('/api/admin/flows')).body
  // Newest first: the grant, then the two donations in reverse, then an older entry of the
  // owner's.
  expect(flows).toMatchObject([
    { user: 'outsider', amount: 60 },
    { user: 'member', amount: -1 },
    { amount: -99 },
    { user: 'owner' },
  ])
})
