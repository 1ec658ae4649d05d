/*
 * Sets up a role shop as the owner, then buys and drops roles as a member, following the diamonds
 * into the treasury. The helpers turn each answer into one value, either the result or the error.
 * The steps share one shop and one balance, so each expectation depends on those before it.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('members buy roles once, and what they pay is the guild’s', async () => {
  const { owner, member, outsider, path, record } = await openTestGuild()
  const role = async (name: string, perms: string[] = []) =>
    (await owner.post(`${path}/roles`, { name, perms })).body.role.id
  const [gold, free, admin] = [await role('Gold', ['SEND']), await role('Free'), await role('Boss', ['ADMIN'])]
  const sell = async (given: object, who = owner) => {
    const { status, body } = await who.post(`${path}/roleshop`, given)
    return status === 200 ? body.shop : body.error
  }
  const buy = async (id: string, who = member) => {
    const { status, body } = await who.post(`${path}/roleshop/${id}/buy`)
    return status === 200 ? who.record.diamonds : `${status} ${body.error}`
  }
  const leave = async (id: string) => (await member.delete(`${path}/roleshop/${id}/leave`)).body.error ?? 'left'

  expect(await sell({ roleId: gold }, member)).toBe('Need Manage Roles')
  expect(await sell({ roleId: 'r_everyone', price: 1 })).toBe('unknown role')
  await sell({ roleId: gold, price: 900_000 })
  await sell({ roleId: free, price: -3 })
  await sell({ roleId: admin, price: 0 })
  // Offering gold again replaces its first offer and moves it to the end. Prices are made whole
  // and kept from going below zero: 150.9 becomes 150, -3 becomes 0.
  expect(await sell({ roleId: gold, price: 150.9 })).toEqual([
    { roleId: free, price: 0 },
    { roleId: admin, price: 0 },
    { roleId: gold, price: 150 },
  ])

  expect(await buy(gold, outsider)).toBe('403 not a member')
  expect(await buy('r_odd')).toBe('404 not for sale')
  // An ADMIN role can be listed, but buying it is refused.
  expect(await buy(admin)).toBe('403 that role is staff-managed — ask a mod')
  member.record.diamonds = 149
  expect(await buy(gold)).toBe('402 cannot cover that')
  member.record.diamonds = 400
  // Only one of two purchases at once goes through: 400 - 150 leaves 250, and the other finds the
  // role already worn.
  expect(await Promise.all([buy(gold), buy(gold)])).toEqual([250, '400 already yours'])
  expect([await buy(free), record.treasury]).toEqual([250, { balance: 150 }])

  expect(await leave(gold)).toBe('left')
  expect(await leave(gold)).toBe('not yours')
  await sell({ remove: free })
  // Off the shelf, a role can't be dropped any more, so the member still wears it at the end.
  expect(await leave(free)).toBe('that role is staff-managed — ask a mod')
  expect(await sell({})).toEqual([])
  expect(record.members.find(({ userId }) => userId === member.id)?.roles).toEqual([free])
})
