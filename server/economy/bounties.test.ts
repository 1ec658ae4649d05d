/*
 * Plays bounties over HTTP in a test guild and checks balances as well as answers. The first test
 * takes one bounty from posting to payment, with the refusals on the way, and then fills the
 * board. The second erases an account and deletes the guild while diamonds are still locked, and
 * checks who gets them back.
 */
import { expect, test } from 'vitest'
import { eraseUser } from '../guilds/erasing.ts'
import { deleteGuild } from '../guilds/leaving.ts'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a bounty holds its reward until someone earned it', async () => {
  const { world, owner, member, outsider, path } = await openTestGuild()
  // Answers the error or the new id, so that one helper serves refusals and successes.
  const post = async (who: typeof owner, text?: string, reward?: unknown) => {
    const { body } = await who.post(`${path}/bounties`, { text, reward })
    return body.error ?? body.bounty.id
  }
  expect(await post(outsider, 'Draw')).toBe('not a member')
  expect(await post(member, ' ')).toBe('text + reward required')
  // One more than the 200 that the member has; locking 150 below leaves 50.
  expect(await post(member, 'Draw', 201)).toBe('cannot lock that much')
  const id = await post(member, 'Draw us a fish', 150)
  expect(member.record.diamonds).toBe(50)
  const act = async (who: typeof owner, what: string, bounty = id) =>
    (await who.post(`${path}/bounties/${bounty}/${what}`)).body
  expect(await act(member, 'approve')).toEqual({ error: 'nothing to approve' })
  expect(await act(member, 'claim')).toEqual({ error: 'your own bounty' })
  expect(await act(outsider, 'claim')).toEqual({ error: 'members only' })
  expect(await act(owner, 'claim')).toMatchObject({ ok: true })
  expect(await act(owner, 'claim')).toEqual({ error: 'not open' })
  expect((await owner.get(`${path}/bounties`)).body.bounties).toMatchObject([{ poster: 'member', claimBy: owner.id }])

  const there = await world.listen(owner)
  await there.hear('ready')
  const before = owner.record.diamonds
  // The first approval takes the bounty off the list before it pays, so the second finds nothing
  // and 150 is paid once.
  const answers = await Promise.all([act(member, 'approve'), act(member, 'approve')])
  expect(answers).toEqual([{ ok: true, paid: 150 }, { error: 'nothing to approve' }])
  expect(owner.record.diamonds).toBe(before + 150)
  expect(await there.hear('gift')).toEqual({ from: 'Bounty', amount: 150, note: 'Draw us a fish' })
  expect(owner.record.diamondTx[0]).toMatchObject({ amount: 150, reason: 'bounty:Draw us a fish' })

  // Without a reward each task locks one diamond: ten of them turn 50 into 40, and the eleventh is
  // refused before it costs anything.
  for (let n = 0; n < 10; n++) await post(member, `Task ${n}`)
  expect(await post(member, 'One more')).toBe('bounty board full (10 open)')
  expect(member.record.diamonds).toBe(40)
})

test('nobody’s diamonds go with an account or a guild', async () => {
  const { world, owner, member, outsider, invite, path, record } = await openTestGuild()
  await outsider.post(`/api/guilds/join/${invite}`)
  const { bounty } = (await member.post(`${path}/bounties`, { text: 'Sing', reward: 100 })).body
  await outsider.post(`${path}/bounties/${bounty.id}/claim`)
  eraseUser(world, outsider.id)
  // The claim succeeds only because erasing the first taker has opened the bounty again.
  expect((await owner.post(`${path}/bounties/${bounty.id}/claim`)).status).toBe(200)

  // The 100 for the bounty are already gone from the member's balance here.
  const before = [owner, member].map((who) => who.record.diamonds)
  const { id: raffle } = (await owner.post(`${path}/raffles`, { prize: 'Cake', cost: 20 })).body
  await member.post(`${path}/raffles/${raffle}/enter`)
  const { id: pred } = (await owner.post(`${path}/preds`, { text: 'Rain?', options: ['Yes', 'No'] })).body
  await member.post(`${path}/preds/${pred}/bet`, { option: 1, amount: 30 })
  expect([owner, member].map((who) => who.record.diamonds)).toEqual([before[0]! - 20, before[1]! - 50])
  deleteGuild(world, record)
  // The member gets back the 50 just spent and the 100 from before. The owner had claimed the
  // bounty, but without an approval the reward returns to its poster.
  expect([owner, member].map((who) => who.record.diamonds)).toEqual([before[0], before[1]! + 100])
})
