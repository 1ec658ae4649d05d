/*
 * Tests the perks that staff grant to Legends and the den of a Legend's guild, through requests to
 * a test guild. The accounts' records are changed directly where a test needs someone to be a
 * Legend. Both tests begin with the refusals, then repeat a successful request to show that it
 * adds nothing twice.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('staff give legends perks from a list, and take back only what they gave', async () => {
  const { staff, owner, member } = await openTestGuild()
  const grant = (userId: string, perk: string, who = staff) => who.post('/api/legends/grants', { userId, perk })
  // The owner has no Legend class yet, so even a grantable perk is refused.
  expect((await grant(owner.id, 'glow_gold')).body).toEqual({ error: 'grants are for Legends' })
  // The class makes the owner a Legend. The glow_neon perk enters the record without a grant, so
  // it plays the part of something the owner already had.
  owner.record.entitlements.push('class_legend', 'glow_neon')
  expect((await grant(owner.id, 'class_titan')).body).toEqual({ error: 'not grantable' })
  expect((await grant(owner.id, 'glow_gold', member)).status).toBe(403)
  // One perk is granted twice on purpose: the list below must still hold it once.
  for (const perk of ['glow_gold', 'glow_gold', 'plate_gold'])
    expect((await grant(owner.id, perk)).body.extra).toContain(perk)
  expect((await staff.get('/api/legends')).body.legends).toMatchObject([
    { username: 'owner', extra: ['glow_gold', 'plate_gold'] },
  ])
  const take = async (perk?: string) =>
    (await staff.delete('/api/legends/grants', { userId: owner.id, perk })).body.extra
  // This perk was never granted by staff, so nothing is taken and both grants stay.
  expect(await take('glow_neon')).toEqual(['glow_gold', 'plate_gold'])
  // Without a perk in the request, all the grants that are left go at once.
  expect([await take('glow_gold'), await take()]).toEqual([['plate_gold'], []])
  const { entitlements } = owner.record
  expect(entitlements).toEqual(expect.arrayContaining(['class_legend', 'glow_neon']))
  // The granted perks must have left the entitlements too, not just the list of grants.
  expect(entitlements.filter((perk) => perk.endsWith('_gold'))).toEqual([])
})

test('a legend’s guild has one den, which only its guests see', async () => {
  const { world, staff, owner, member, path, record } = await openTestGuild()
  const open = (who = owner) => who.post(`${path}/legend-den`)
  // The owner's class is tested before the caller's permissions, so even staff get this answer.
  expect((await open(staff)).body).toEqual({ error: 'the server owner needs Legend Class' })
  owner.record.entitlements.push('class_legend')
  expect((await open(member)).body).toEqual({ error: 'Need Manage Channels' })
  // The page listens before the den is opened, so it would have caught an event sent to this
  // member.
  const page = await world.listen(member)
  await page.hear('ready')

  // Opens the den twice and takes one channel from each answer. Had the second call made new
  // channels, the list below would hold more than these two.
  const { lounge, voice } = { lounge: (await open()).body.text, voice: (await open()).body.voice }
  expect(record.channels.filter(({ category }) => category === 'VIP').map(({ id }) => id)).toEqual([
    lounge.id,
    voice.id,
  ])
  expect(record.roles.filter(({ id }) => id === 'r_legend_vip')).toHaveLength(1)
  const seen = async () =>
    (await member.get('/api/guilds')).body.guilds.at(-1).channels.map(({ id }: { id: string }) => id)
  expect(await seen()).not.toContain(lounge.id)
  // The member lacks the VIP role at this point, so the new channels must not have been announced
  // to them.
  expect(page.all('channel_create')).toEqual([])
  await owner.post(`${path}/members/${member.id}/roles`, { roles: ['r_legend_vip'] })
  // The role alone opens both channels to the member.
  expect(await seen()).toEqual(expect.arrayContaining([lounge.id, voice.id]))
})
