/*
 * Follows raffles from opening to the draw, and pins the seed to a known result so that the draw
 * stays reproducible. Faking Date moves the clock past the closing time, and world.run('raffles')
 * then does the drawing, so the test decides when it happens. Balances, the list and the posted
 * messages are compared afterwards.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { eraseUser } from '../guilds/erasing.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { raffleSeed } from './raffles.ts'

afterEach(() => void vi.useRealTimers())

test('anyone can work out who wins', () => {
  const entries = ['u_gamma', 'u_alpha', 'u_beta']
  const seed = raffleSeed('rf_demo', 1_700_000_000_000, entries)
  // The first eight hex digits, read as a number, modulo the number of entries give the winner's
  // place: 14e78d0e leaves 1 when divided by 3, so u_alpha wins.
  expect([seed.slice(0, 12), entries[Number.parseInt(seed.slice(0, 8), 16) % 3]]).toEqual(['14e78d0e820c', 'u_alpha'])
})

test('a raffle gives its whole pot to one who is still there, once', async () => {
  const { world, owner, member, outsider, invite, path } = await openTestGuild()
  await outsider.post(`/api/guilds/join/${invite}`)
  const make = async (raffle: object) => (await owner.post(`${path}/raffles`, raffle)).body
  expect(await make({ prize: '' })).toEqual({ error: 'prize required' })
  expect(await make({ prize: 'Cake', cost: 500 })).toEqual({ error: 'cannot lock the pot' })
  // The maker's own 50 opens the pot without being an entry, which is why one entry makes 100 and
  // two make 150.
  const { id } = await make({ prize: 'Cake', cost: 50, minutes: 10 })
  await make({ prize: 'Nothing', cost: 1 })
  const enter = async (who: typeof owner) => (await who.post(`${path}/raffles/${id}/enter`)).body
  expect(await Promise.all([enter(member), enter(member)])).toEqual([
    { ok: true, pot: 100 },
    { error: 'already entered' },
  ])
  expect(await enter(outsider)).toEqual({ ok: true, pot: 150 })
  const list = async () => (await member.get(`${path}/raffles`)).body.raffles
  expect(await list()).toMatchObject([{ id, pot: 150, entries: 2, done: false, winner: null }, { cost: 1 }])
  // The stake stays in the pot, but someone erased can't win, so member is the sure winner.
  eraseUser(world, outsider.id)
  await world.run('raffles')
  expect((await list())[0].done).toBe(false)

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 })
  expect(await enter(owner)).toEqual({ error: 'not open' })
  await world.run('raffles')
  // A second run must neither pay nor announce again.
  await world.run('raffles')
  expect(member.record).toMatchObject({ diamonds: 300, diamondTx: [{ amount: 150, reason: 'raffle:Cake' }, {}] })
  expect(await list()).toMatchObject([
    { winner: 'member', done: true },
    { winner: null, done: true },
  ])
  const said = world.store.messages.map(({ content }) => content).filter((words) => words.startsWith('🎟️'))
  expect(said).toEqual([
    expect.stringMatching(/^🎟️ Raffle over — \*\*member\*\* wins \*\*Cake\*\* \(💎150 pot, seed `[0-9a-f]{12}…`\)!$/),
    '🎟️ Raffle over — no entries for **Nothing**.',
  ])
})
