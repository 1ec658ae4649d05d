/*
 * Fills a test guild's audit log past its limit, and scores one account while its record changes.
 * Both tests call the functions directly on the world that openTestGuild returns. Records are
 * changed in place between the calls, so later expectations build on the state left by earlier
 * ones.
 */
import { expect, test } from 'vitest'
import { altScore } from './alts.ts'
import { audit } from './audit.ts'
import { openTestGuild } from './test-guild.ts'

test('a guild remembers its newest acts, more of them at higher levels', async () => {
  const { world, owner, id, record } = await openTestGuild()
  for (let i = 0; i <= 301; i++) audit(world, id, owner.id, 'TEST', `${i}`)
  // The loop wrote 302 entries, '0' to '301'. The limit of 300 drops the two oldest, so '2' comes
  // last.
  expect([record.auditLog.length, record.auditLog[0]?.target, record.auditLog.at(-1)?.target]).toEqual([
    300,
    '301',
    '2',
  ])
  record.boosts = ['boost_tier_001']
  for (let i = 0; i < 10; i++) audit(world, id, owner.id, 'TEST', 'x'.repeat(9_000))
  // Ten more on top of 300 would make 310, which the raised limit cuts to 305.
  expect(record.auditLog).toHaveLength(305)
  expect(record.auditLog[0]?.target.length).toBeLessThan(1_000)
})

test('a young account without an address on somebody’s device is likely a second one', async () => {
  const { world, member, outsider } = await openTestGuild()
  const score = () => altScore(world, outsider.id)
  expect(score()).toEqual({ score: 20, factors: ['account < 24h old'] })
  Object.assign(outsider.record, { email: '', deviceIds: ['phone'] })
  member.record.deviceIds = ['phone']
  const factors = ['1 device-linked account(s)', 'account < 24h old', 'no verified email', 'new + device-linked']
  expect(score()).toEqual({ score: 60, factors })
  // A hundred hours lie between 24 and 168, which gives 15 + 10 + 10 = 35.
  outsider.record.createdAt = new Date(Date.now() - 100 * 3_600_000).toISOString()
  expect(score().score).toBe(35)
  expect(altScore(world, 'u_nobody')).toEqual({ score: 0, factors: [] })
})
