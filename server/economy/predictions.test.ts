/*
 * Checks the betting rules for predictions from opening to payout, with exact balances. openBets
 * sets up a guild whose three members have 1,000 diamonds each and wraps the routes, so that make,
 * bet and resolve return only the reply's body and last reads the newest message. The cases
 * include odd options, rounding, a double resolve, a winner who was erased and a bet after closing
 * time.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { eraseUser } from '../guilds/erasing.ts'
import { openTestGuild } from '../guilds/test-guild.ts'

afterEach(() => void vi.useRealTimers())

async function openBets() {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite, path } = guild
  await outsider.post(`/api/guilds/join/${invite}`)
  for (const { record } of [owner, member, outsider]) record.diamonds = 1_000
  const make = async (who = owner, options: unknown = ['Yes', 'No']) =>
    (await who.post(`${path}/preds`, { text: 'Rain?', options })).body
  const bet = async (who: typeof owner, id: string, option: unknown, amount: unknown) =>
    (await who.post(`${path}/preds/${id}/bet`, { option, amount })).body
  const resolve = async (id: string, option: unknown, who = owner) =>
    (await who.post(`${path}/preds/${id}/resolve`, { option })).body
  const last = () => world.store.messages.at(-1)?.content
  return { ...guild, make, bet, resolve, last }
}

test('those who were right share the pot by what they staked', async () => {
  const { owner, member, outsider, make, bet, resolve, last, path, record } = await openBets()
  expect(await make(member)).toEqual({ error: 'mods only' })
  expect(await make(owner, ['Yes', ' '])).toEqual({ error: 'text + 2-4 options required' })
  const { id } = await make()
  // Number turns null, an empty string and an empty array into 0, and 'length' is a key of every
  // array; none of them may count as an option.
  for (const odd of [undefined, null, '', 2, 0.5, 'length', []])
    expect(await bet(member, id, odd, 10)).toEqual({ error: 'option + amount required' })
  expect(await bet(member, id, 0, 1_001)).toEqual({ error: 'cannot cover that bet' })
  await bet(member, id, 0, 300)
  // The option may come as text: '0' joins the same side as 0.
  await bet(outsider, id, '0', 400)
  await bet(outsider, id, 1, 300)
  expect((await outsider.get(`${path}/preds`)).body.preds).toMatchObject([{ mine: 700, resolved: null }])
  // Who bet on what is nobody else's business.
  const [guild] = (await member.get('/api/guilds')).body.guilds.filter((own: { id: string }) => own.id === record.id)
  expect(guild).not.toHaveProperty('preds')

  expect(await resolve(id, 7)).toEqual({ error: 'pick the winning option' })
  expect(await Promise.all([resolve(id, 0), resolve(id, 0)])).toEqual([{ ok: true }, { error: 'nothing to resolve' }])
  // The pot is 1,000 and the winning stakes are 700. Member gets floor(300 × 1000 / 700) = 428 on
  // top of 700, and outsider gets 571 on top of 300.
  expect([member, outsider].map((who) => who.record.diamonds)).toEqual([1_128, 871])
  expect(last()).toBe('🔮 Resolved: **Rain?** → **Yes** (💎1000 pot, 2 winners)')
  expect(await bet(member, id, 0, 10)).toEqual({ error: 'not open' })
})

test('the share of someone who is gone goes to the others', async () => {
  const { world, member, outsider, owner, make, bet, resolve, last } = await openBets()
  const [{ id }, { id: lost }] = [await make(), await make()]
  await bet(member, id, 0, 100)
  await bet(outsider, id, 0, 100)
  await bet(owner, lost, 0, 100)
  eraseUser(world, outsider.id)
  await resolve(id, 0)
  // Only member's 100 is left among the winning stakes, so the whole 200 goes there: 900 + 200.
  expect(member.record.diamonds).toBe(1_100)
  expect(last()).toContain('(💎200 pot, 1 winner)')
  await resolve(lost, 1)
  expect(last()).toContain('(💎100 pot, nobody picked it — house keeps it)')

  const { id: late } = await make()
  // Only Date is faked, so real timers keep requests going; two days is past the default of 1,440
  // minutes.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 })
  expect(await bet(member, late, 0, 10)).toEqual({ error: 'not open' })
})
