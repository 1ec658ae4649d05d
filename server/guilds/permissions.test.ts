/*
 * Calls guild routes over the test guild's accounts to check who gets through and who is refused.
 * The first test works from a table: for each permission it expects a refusal while the member
 * holds all the others, then success once they hold that one. The second reads the permission
 * report of a member whose channel has overrides, and checks that an outsider gets none.
 */
import { expect, test } from 'vitest'
import { PERMISSIONS, type Permission } from '../../common/permissions.ts'
import { openTestGuild } from './test-guild.ts'

test('each part of a guild is managed by those whose role says so, its owner and the staff of the world', async () => {
  const guild = await openTestGuild()
  const { member, owner, outsider, staff, path } = guild
  const [text] = guild.record.channels.map(({ id }) => id)
  const { role: spare } = (await owner.post(`${path}/roles`, { name: 'Spare' })).body
  // Each entry holds a permission, the exact refusal its routes answer with, and the calls it
  // guards. Three people will make each call in turn, so most deletes name ids that don't exist
  // and leave nothing for the first caller to use up.
  const routes: [Permission, string, ['post' | 'patch' | 'get' | 'delete', string, object?][]][] = [
    [
      'MANAGE_CHANNELS',
      'mods only',
      [
        ['post', `${path}/channels`, { name: 'new' }],
        ['patch', `${path}/channels/${text}`, { topic: 'Talk' }],
        ['post', `${path}/channels/${text}/archive`],
        ['delete', `${path}/channels/c_unknown`],
        ['post', `${path}/categories/move`, { category: 'chat', dir: 1 }],
        ['post', `${path}/forumtags`, { channelId: text, tags: ['help'] }],
        ['post', `/api/channels/${text}/templates`, { title: 'Bug', body: 'What happened?' }],
        ['delete', `/api/channels/${text}/templates/pt_unknown`],
        ['get', `${path}/invites`],
        ['post', `${path}/invites`, {}],
        ['delete', `${path}/invites/unknown`],
      ],
    ],
    [
      'MANAGE_GUILD',
      'owner or staff only',
      [
        ['patch', path, { description: 'Ours' }],
        ['post', `${path}/invite-reward`, {}],
      ],
    ],
    [
      'MANAGE_ROLES',
      'Need Manage Roles',
      [
        ['post', `${path}/roles`, { name: 'More' }],
        ['patch', `${path}/roles/${spare.id}`, { icon: '🦊' }],
        ['post', `${path}/members/${owner.id}/roles`, { roles: [] }],
        ['post', `${path}/members/${owner.id}/temp-role`, { roleId: spare.id }],
      ],
    ],
    ['MANAGE_MESSAGES', 'mods only (or yourself)', [['get', `${path}/permaudit/${owner.id}`]]],
  ]
  guild.record.boosts = Array.from({ length: 30 }, (_, i) => `boost_tier_${100 + i}`)

  for (const [permission, refusal, calls] of routes) {
    const refused = { status: 403, body: { error: refusal } }
    // Every permission but the one under test, which shows that no other can stand in for it.
    // Later rounds rely on empower replacing what it gave before: this round's leftovers would
    // otherwise let the member through.
    await guild.empower(member, ...PERMISSIONS.filter((other) => other !== permission))
    for (const [method, to, body] of calls) {
      expect(await member[method](to, body), `${method} ${to} with every other permission`).toEqual(refused)
      // An outsider gets the same words as a member without the permission, so the answer doesn't
      // tell them apart.
      expect(await outsider[method](to, body), `${method} ${to} from outside`).toEqual(refused)
    }
    await guild.empower(member, permission)
    for (const [method, to, body] of calls)
      for (const [who, one] of Object.entries({ member, owner, staff }))
        expect((await one[method](to, body)).status, `${method} ${to} as ${who}`).toBe(200)
  }
})

test('members can look up why a channel is closed to them; nobody outside learns what there is', async () => {
  const { owner, member, outsider, path, record } = await openTestGuild()
  const [text, voice] = record.channels.map(({ id }) => id)
  // The member doesn't wear r_unknown, so its allow must neither open the channel nor turn up
  // among the reasons.
  await owner.patch(`${path}/channels/${text}`, {
    overrides: { r_everyone: { VIEW: 'deny', SEND: 'allow' }, r_unknown: { VIEW: 'allow' } },
  })
  // Needs no permission, because members may always look up themselves.
  const { perms } = (await member.get(`${path}/permaudit/${member.id}`)).body
  // Each key is judged alone: VIEW is denied while SEND stays true. `voice` is null for a text
  // channel, and a channel without overrides gives the defaults as its reason.
  expect(perms).toEqual({
    [text ?? '']: {
      name: 'general',
      type: 'text',
      view: false,
      send: true,
      voice: null,
      why: ['r_everyone:VIEW deny', 'r_everyone:SEND allow'],
    },
    [voice ?? '']: { name: 'Lounge', type: 'voice', view: true, send: true, voice: true, why: ['defaults (everyone)'] },
  })
  // Asking about oneself only helps members; this outsider matches the id but isn't in the guild.
  expect((await outsider.get(`${path}/permaudit/${outsider.id}`)).status).toBe(403)
})
