/*
 * Buys boosts one after another in a single guild and follows the level, the balance and the roles
 * that result. The purchases depend on their order, since a level can be bought once the one below
 * it is there and each price comes off what the last purchase left.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('members lift their server level by level, and each is paid once', async () => {
  const { owner, member, outsider, staff, path, record } = await openTestGuild()
  const buy = async (id: string, who = member) => {
    const { status, body } = await who.post(`${path}/boosts`, { id })
    return status === 200 ? [body.level, body.balance] : `${status} ${body.error}`
  }
  member.record.diamonds = 1_000
  expect(await buy('boost_tier_001', outsider)).toBe('403 members only')
  expect(await buy('boost_tier_07')).toBe('404 unknown boost')
  expect(await buy('boost_tier_002')).toBe('400 Reach Server Level 1 first')
  expect(await buy('boost_tier_001')).toEqual([1, 875])
  // A boost that is already there is not charged again, and that answer carries no balance, hence
  // undefined.
  expect(await buy('boost_tier_001')).toEqual([1, undefined])
  // Of two purchases at once one pays, 875 - 150 = 725; the other finds the boost in place.
  expect(await Promise.all([buy('boost_tier_002'), buy('boost_tier_002')])).toContainEqual([2, 725])
  expect(member.record.diamonds).toBe(725)
  expect(member.record.diamondTx[0]).toMatchObject({ amount: -150, reason: 'boost:boost_tier_002' })

  const roles = ({ id }: typeof member) => record.members.find(({ userId }) => userId === id)?.roles
  expect([roles(member), roles(owner)]).toEqual([['r_booster'], []])
  // One diamond short of 600 is refused, while the voice boost costs 300 and leaves 299.
  owner.record.diamonds = 599
  expect(await buy('boost_xp', owner)).toBe('402 Need 600💎 for Double Diamonds')
  expect(await buy('boost_voice', owner)).toEqual([2, 299])
  expect(roles(owner)).toEqual(['r_booster'])

  // Puts levels 1 to 49 in place, boost_tier_001 to boost_tier_049, so that level 50 can be bought
  // directly.
  record.boosts = Array.from({ length: 49 }, (_, i) => `boost_tier_0${String(i + 1).padStart(2, '0')}`)
  member.record.diamonds = 10_000
  expect(await buy('boost_tier_050')).toEqual([50, 8_650])
  expect(member.record.entitlements).toContain('disc_custom')
  const { level, aspects } = (await staff.get(`${path}/level`)).body
  expect([level, aspects.length]).toEqual([50, 25])
  expect(aspects).toContainEqual({ name: 'Emoji slots', value: '1050', unlocked: true })
  expect(aspects).toContainEqual({ name: 'Emoji lump II', value: '+1000 slots', unlocked: false, at: 80 })
  expect((await member.get('/api/boosts')).body.boosts).toHaveLength(104)
})
