/*
 * Moves accounts between two paired worlds by ticket and checks who is let in. Travellers pairs
 * the worlds, creates ann in the first and syncs her to the second, then offers real tickets,
 * forged ones and a way to redeem either. One test follows a valid ticket through use, reuse and
 * expiry; the other collects the refusals and ends at the limit on tries.
 */
import { createHmac } from 'node:crypto'
import { expect, onTestFinished, test, vi } from 'vitest'
import { caller } from '../test-world.ts'
import { openPair, sync } from './test-pair.ts'

async function travellers() {
  const pair = await openPair()
  const ann = await pair.here.member('ann')
  // Without this the second world would have no account for ann, and her tickets would end in the
  // 404 for missing accounts.
  await sync(pair.here)
  const from = pair.here.address
  return {
    ...{ ...pair, ann, from },
    // The slash at the end is deliberate: the address must still be recognised as that of the
    // paired world.
    ticket: async (who = ann): Promise<string> =>
      (await who.post('/api/migrate-ticket', { to: `${pair.there.address}/` })).body.ticket,
    redeem: (ticket: string, own: object = {}) =>
      pair.there.anyone.post('/api/migrate-redeem', { from, ticket, ...own }),
    // Signs the way the first world does, an HMAC in hex over the encoded payload, so only the
    // claims or the secret passed in make a ticket wrong.
    forged: (claims: object, secret = pair.secret) => {
      const exp = Date.now() + 60_000
      const payload = Buffer.from(JSON.stringify({ nonce: 'n', exp, from, ...claims })).toString('base64url')
      return `${payload}.${createHmac('sha256', secret).update(payload).digest('hex')}`
    },
  }
}

test('a ticket takes someone to the other world, once and within a minute', async () => {
  const { there, ann, ticket, redeem } = await travellers()
  // Both are issued before the clock moves, so the second can run out unused.
  const [one, late] = [await ticket(), await ticket()]
  const { status, body } = await redeem(one)
  expect([status, body.user.id, body.loginIp]).toEqual([200, ann.id, undefined])
  const away = caller(there.address, body.token)
  expect((await away.get('/api/guilds')).body.guilds).toMatchObject([{ name: 'Brimlake HQ' }])
  expect(await redeem(one)).toEqual({ status: 403, body: { error: 'ticket already used' } })

  // One second past the ticket's 60. Only Date is faked; real timers keep running for the
  // requests.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await redeem(late)).toEqual({ status: 403, body: { error: 'ticket expired — request a fresh move' } })
  const nowhere = await ann.post('/api/migrate-ticket', { to: 'https://nowhere.example' })
  expect(nowhere).toEqual({ status: 404, body: { error: 'worlds not bridged — log in there directly' } })
})

test('a ticket lets nobody in for whom its world does not speak', async () => {
  const { there, keeper, ann, forged, ticket, redeem } = await travellers()
  const bob = await there.member('bob')
  const missing = 'account not on this world yet — register here first, then move freely'
  const foreign = 'only your account’s own world can send you here — log in directly'
  const cases: [string, number, string, object?][] = [
    [(await ticket()).replace(/.$/, (last) => (last === '0' ? '1' : '0')), 403, 'bad ticket'],
    [forged({ sub: ann.id }, 'a guess'), 403, 'bad ticket'],
    [forged({ sub: ann.id, from: 'https://a.example' }), 403, 'bad ticket'],
    [await ticket(), 403, 'bad ticket', { from: 'https://a.example' }],
    [`${await ticket()}.`, 403, 'bad ticket'],
    [forged({ nonce: 'gone', sub: 'u_gone' }), 404, missing],
    [forged({ nonce: 'gone', sub: 'u_gone' }), 403, 'ticket already used'],
    [forged({ nonce: 'bob', sub: bob.id }), 403, foreign],
    [forged({ nonce: 'keeper', sub: keeper.id }), 403, foreign],
  ]
  // The rows must run one after another: the ticket with the nonce gone is used up by its first
  // try although that fails with 404, and the next row expects it to be spent.
  for (const [given, status, error, own] of cases)
    expect(await redeem(given, own), error).toEqual({ status, body: { error } })
  there.store.globalBans = [{ userId: ann.id, reason: '', by: 'auto', at: '' }]
  expect(await redeem(await ticket())).toEqual({ status: 403, body: { error: 'banned' } })
  // Nine rows and the banned try make 10, and this loop adds 10 more. That fills the 20 allowed
  // per minute, so the next one is refused.
  for (let tries = cases.length + 1; tries < 20; tries++) await redeem('')
  expect(await redeem('')).toEqual({ status: 429, body: { error: 'too many tries — wait a minute' } })
})
