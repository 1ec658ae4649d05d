/*
 * Checks what leaves the server about a guild and what an older data file turns into when loaded.
 * The first test plants recognisable secrets in the stored record, then searches route answers and
 * live events for them as text. The second writes a data file lacking some fields, opens a world
 * on it and uses the guild as usual.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { expect, onTestFinished, test } from 'vitest'
import { guildLevel } from '../../common/levels.ts'
import { defaultDB } from '../core/seed.ts'
import { openTestWorld } from '../test-world.ts'
import { openTestGuild } from './test-guild.ts'

test('members see their guilds without the moderators’ papers and without secrets', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, staff, id, path, record } = guild
  const [channel] = record.channels
  if (!channel) throw new Error('No channel')
  record.webhooks = [{ id: 'w_1', channelId: channel.id, name: 'News', token: 'hook secret', createdAt: '' }]
  // Each planted value is a distinct phrase, so the searches at the end can tell which one got
  // out.
  channel.bridges = [{ id: 'br_1', token: 'bridge secret', outUrl: 'https://elsewhere.example' }]
  record.bans = [{ userId: 'u_gone', reason: 'rude', at: '', by: owner.id }]
  const page = await world.listen(member)
  await page.hear('ready')

  const seen = async (who: typeof owner) => {
    const { guilds } = (await who.get('/api/guilds')).body
    return guilds.find((one: { id: string }) => one.id === id)
  }
  expect(await seen(member)).toMatchObject({ invite: guild.invite, webhooks: [{ id: 'w_1', name: 'News' }] })
  // The owner may see the webhook's token; the member above gets its id and name.
  expect((await seen(owner)).webhooks[0].token).toBe('hook secret')
  // Staff who haven't joined don't find the guild in their own list either.
  expect([await seen(outsider), await seen(staff)]).toEqual([undefined, undefined])

  // The owner's answers are searched too, since bridge tokens, bans and the log belong in none of
  // them.
  const answers = [await seen(owner), (await owner.patch(`${path}/channels/${channel.id}`, { topic: 'New' })).body]
  await owner.patch(path, { name: 'Lair' })
  // Waits for the last change, so that the events gathered next include it.
  await page.hear('guild_update', (data) => data.guild.name === 'Lair')
  const heard = [await seen(member), page.all('guild_update'), page.all('channel_update')]
  expect(JSON.stringify([answers, heard])).not.toMatch(/bridge secret|elsewhere|rude|auditLog|rewardedJoins/)
  // Just what the member heard is searched for this one, because the owner's answers rightly hold
  // it.
  expect(JSON.stringify(heard)).not.toContain('hook secret')
})

test('a guild from an older world has what it lacked, and keeps its level', async () => {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-older-`)
  // Registered before anything can fail, so the folder goes even when the test doesn't pass.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  const store = defaultDB()
  const [guild] = store.guilds
  if (!guild) throw new Error('No headquarters')
  // Takes these fields off, so that older is a guild stored before it had them.
  const { invites, auditLog, bans, bots, onboarding, ...older } = guild
  const boosts = ['boost_tier_01', 'boost_tier_02', 'boost_xp']
  writeFileSync(`${folder}/db.json`, JSON.stringify({ ...store, guilds: [{ ...older, boosts }] }))

  const world = await openTestWorld({ dataFile: `${folder}/db.json` })
  const staff = await world.member('staff')
  expect(guildLevel(world.store.guilds[0])).toBe(2)
  // Tier names gain a third digit on loading, 01 becoming 001, while a boost that is no tier keeps
  // its name.
  expect(world.store.guilds[0]?.boosts).toEqual(['boost_tier_001', 'boost_tier_002', 'boost_xp'])
  // Making an invite and joining by it both need the list of invites that the file lacked.
  const { invite } = (await staff.post('/api/guilds/g_voduro/invites', {})).body
  const ann = await world.member('ann')
  await ann.post('/api/guilds', { name: 'Den' })
  expect((await ann.post(`/api/guilds/join/${invite.code}`)).status).toBe(200)
})
