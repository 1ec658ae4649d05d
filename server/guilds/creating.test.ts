/*
 * Exercises making a guild from a template and cloning an existing one, through requests from
 * several signed-in test users. The tests read the world's store directly where a response doesn't
 * show enough, and write to it where many messages or a channel's bridges have to be in place.
 * Each test opens a world of its own, but within a test the counts build on one another, so the
 * order of requests matters.
 */
import { expect, test } from 'vitest'
import { gameNew } from '../../common/games/games.ts'
import { add } from '../core/records.ts'
import { blankMessage } from '../messages/create.ts'
import { openTestWorld } from '../test-world.ts'
import { openTestGuild } from './test-guild.ts'

test('a guild starts with what its template holds, and belongs to its maker', async () => {
  const world = await openTestWorld()
  const [staff, ann] = [await world.member('staff'), await world.member('ann')]
  const { templates } = (await ann.get('/api/templates')).body
  expect(templates.map(({ id, channels }: { id: string; channels: number }) => `${id} ${channels}`)).toEqual([
    'blank 2',
    'gaming 7',
    'friends 4',
    'study 5',
    'club 5',
    'esports 7',
    'art 5',
    'music 5',
  ])
  // Both name and icon are sent longer than allowed, so the result shows them cut to 40 and 12
  // characters.
  const made = await ann.post('/api/guilds', { name: 'n'.repeat(50), template: 'gaming', icon: 'i'.repeat(20) })
  const { guild } = made.body
  expect(guild).toMatchObject({
    name: 'n'.repeat(40),
    icon: 'i'.repeat(12),
    description: 'Squad up',
    ownerId: ann.id,
    roles: [{ id: 'r_everyone' }],
    members: [{ userId: ann.id, roles: [] }],
    invites: [{ code: guild.invite, uses: 0, maxUses: 0, createdBy: ann.id }],
    auditLog: [{ action: 'GUILD_CREATE', actorId: ann.id, target: guild.id }],
  })
  expect(guild.channels.map(({ name }: { name: string }) => name)).toEqual([
    'welcome',
    'general',
    'clips',
    'looking-for-group',
    'events',
    'Lobby',
    'Go Live Stage',
  ])
  expect(guild.channels[3]).toMatchObject({ type: 'forum', category: 'PLAY', position: 3, userLimit: 25 })
  expect((await ann.post('/api/guilds', { name: ' ' })).body).toEqual({ error: 'name required' })

  // Nine more guilds bring ann to ten, the most she may own. '__proto__' exists on ordinary
  // objects by inheritance, so it shows that only a template's own key is accepted and the rest
  // fall back to blank.
  for (const one of [ann, staff])
    for (let i = 0; i < 9; i++) await one.post('/api/guilds', { name: `${i}`, template: '__proto__' })
  expect(world.store.guilds.at(-1)?.channels.map(({ name }) => name)).toEqual(['general', 'Lounge'])
  const full = { status: 422, body: { error: 'server limit reached (10 owned) — delete one first' } }
  expect(await ann.post('/api/guilds', { name: 'Eleventh' })).toEqual(full)
  // Cloning doesn't check the number owned, so it works for ann even at her limit.
  expect((await ann.post(`/api/guilds/${guild.id}/clone`)).status).toBe(200)
  // Staff own nine by now. The first of these makes ten and only the second goes past the limit,
  // which is why there are two.
  for (let i = 0; i < 2; i++) expect((await staff.post('/api/guilds', { name: 'More' })).status).toBe(200)
})

test('a clone has its own copy of everything but people, secrets and bets', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, staff, path } = guild
  const roleId = await guild.empower(member, 'MANAGE_MESSAGES')
  const [general] = guild.record.channels
  if (!general) throw new Error('No channel')
  await owner.patch(`${path}/channels/${general.id}`, {
    overrides: { r_everyone: { VIEW: 'deny' }, [roleId]: { VIEW: 'allow' } },
    slowExempt: [member.id],
  })
  // Set on the record itself, since an edit of the channel takes no bridges.
  general.bridges = [{ id: 'br_1', token: 'secret' }]
  for (let i = 0; i < 501; i++) add(world.store.messages, blankMessage(owner.id, general.id, `${i}`))
  const bet = { ...gameNew('ttt', owner.id, member.id), bet: 500, escrow: { [owner.id]: 500 } }
  add(world.store.messages, { ...blankMessage(owner.id, general.id, 'Play me'), game: bet })

  // A role with MANAGE_MESSAGES isn't enough to clone a guild, while the staff account gets
  // through without owning it. Its clone takes no messages, hence 0 copied.
  for (const one of [member, staff]) {
    const { status, body } = await one.post(`${path}/clone`, { withMessages: false })
    expect([status, body.error ?? body.copied]).toEqual(one === staff ? [200, 0] : [403, 'server owner only'])
  }
  const { guild: clone, copied } = (await owner.post(`${path}/clone`, { withMessages: true })).body
  expect(copied).toBe(500)
  expect(clone).toMatchObject({ name: 'Den copy', private: true, discoverable: false, members: [{ userId: owner.id }] })
  expect(clone.auditLog).toMatchObject([{ action: 'GUILD_CLONE', target: guild.id, detail: 'Den +500 msgs' }])
  const [, role] = clone.roles
  expect(role).toMatchObject({ name: 'MANAGE_MESSAGES', perms: ['MANAGE_MESSAGES'] })
  expect(role.id).not.toBe(roleId)
  const [copy] = clone.channels
  // The override follows the role to its new id, while r_everyone keeps its own.
  expect(copy.overrides).toEqual({ r_everyone: { VIEW: 'deny' }, [role.id]: { VIEW: 'allow' } })
  expect([copy.slowExempt, copy.bridges]).toEqual([[], undefined])

  const messages = world.store.messages.filter(({ channelId }) => channelId === copy.id)
  // 501 numbered messages and the game make 502. The newest 500 are copied, so '0' and '1' fall
  // away and '2' comes first.
  expect([messages.length, messages[0]?.content]).toEqual([500, '2'])
  expect(messages.at(-1)?.game).toEqual({ ...bet, bet: 0, escrow: {} })
})
