/*
 * Sends changes to a test guild's settings and compares what is kept with what was given. The
 * first test runs through tables of values on one guild, so later cases build on what earlier ones
 * left behind. Others cover what is reserved for the owner, the fee for privacy that had lapsed, a
 * member's own profile and the mirroring of announcements. Where a wallet is involved, the test
 * holds its lock to make two requests overlap.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { openTestGuild } from './test-guild.ts'

test('each setting takes what it can hold', async () => {
  const guild = await openTestGuild()
  const { owner, path } = guild
  const [text = ''] = guild.record.channels.map(({ id }) => id)
  // Each pair is what is sent and what the guild shows afterwards. The order matters: `starboard:
  // null` expects the threshold of the case before it, `contact` is added to the `rules` that were
  // just set, and the last cases turn privacy on before they turn it off.
  const cases: [object, object][] = [
    [{ name: '' }, { name: 'Den' }],
    [{ icon: 'x'.repeat(10) }, { icon: 'x'.repeat(8) }],
    [{ threadArchiveH: 48 }, { threadArchiveH: 72 }],
    [{ threadArchiveH: 0 }, { threadArchiveH: 0 }],
    [{ starboard: { channelId: text, threshold: 50 } }, { starboard: { channelId: text, threshold: 10 } }],
    [{ starboard: { channelId: text, threshold: 1 } }, { starboard: { channelId: text, threshold: 2 } }],
    [{ starboard: null }, { starboard: { channelId: text, threshold: 2 } }],
    [{ compliance: { rules: 'Yes' } }, { compliance: { rules: 'Yes' } }],
    [{ compliance: { contact: 'ann' } }, { compliance: { rules: 'Yes', contact: 'ann' } }],
    [{ afk: { channelId: text } }, { afk: { channelId: text, minutes: 10 } }],
    [{ afk: null }, { afk: { channelId: text, minutes: 10 } }],
    [{ afk: { channelId: 'c_general' } }, { afk: null }],
    [{ linkmode: 'odd' }, { linkmode: 'open' }],
    [{ links: ['Bad.Example', '', 7] }, { links: ['bad.example', '7'] }],
    [{ jailChannel: 'c_general' }, { jailChannel: '' }],
    [{ bannerVideo: '/uploads/a.webm' }, { bannerVideo: '/uploads/a.webm' }],
    [{ bannerVideo: '/uploads/a.gif' }, { bannerVideo: '/uploads/a.webm' }],
    [{ tags: ['games', { odd: true }] }, { tags: ['games'] }],
    [
      { themePack: { theme: 'theme_lava', glow: 'gold' } },
      { themePack: { theme: 'lava', glow: 'gold', plate: '', effect: '' } },
    ],
    [{ themePack: { theme: ' ' } }, { themePack: null }],
    [{ isPrivate: true }, { private: true, discoverable: false }],
    [{ discoverable: true }, { private: true, discoverable: true }],
    [{ private: false }, { private: false }],
  ]
  for (const [given, kept] of cases) {
    const { body } = await owner.patch(path, given)
    // Only the named fields are compared. The second argument of expect makes a failure show which
    // case it was.
    expect({ ...body.guild }, JSON.stringify(given)).toMatchObject(kept)
  }
  // Ten boosts lift the guild to the level at which an icon may have 16 characters instead of 8.
  guild.record.boosts = Array.from({ length: 10 }, (_, i) => `boost_tier_${100 + i}`)
  expect((await owner.patch(path, { icon: 'x'.repeat(20) })).body.guild.icon).toBe('x'.repeat(16))
})

test('money and looks are the owner’s, and one refused field refuses all', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, path } = guild
  // With Manage Guild the member passes the first check, so the refusals below come from the rules
  // for owners.
  await guild.empower(member, 'MANAGE_GUILD')
  // Not added to the users until further down, because until then the name "member" has to fit one
  // person.
  const namesake = { ...outsider.record, id: 'u_namesake', username: 'MEMBER', deviceIds: [] }
  const cases: [typeof owner, object, number, string][] = [
    [member, { private: true }, 403, 'privacy tier is the owner’s call'],
    [member, { hostingAuto: false }, 403, 'hosting billing is the owner’s call'],
    [member, { themePack: null }, 403, 'house look is the owner’s call'],
    [member, { hostingSplit: 'half' }, 403, 'the bill plan is the owner’s call'],
    [member, { cohost: 'member' }, 403, 'only the host appoints a co-host'],
    [owner, { hostingSplit: 'odd' }, 400, 'split must be host, cohost, half, or all'],
    [owner, { cohost: 'outsider' }, 404, 'co-host must be a server member'],
    [owner, { cohost: 'owner' }, 400, 'you are already the host'],
  ]
  // Each request also carries a valid new name. That the guild is still called Den afterwards
  // proves that one refused field keeps the others from being written.
  for (const [who, given, status, error] of cases)
    expect(await who.patch(path, { name: 'Changed', ...given })).toEqual({ status, body: { error } })
  expect(guild.record.name).toBe('Den')
  // Someone who isn't the owner may send `private: false` here, because the guild is already
  // public and so nothing about its privacy changes.
  expect((await member.patch(path, { name: 'Ours', private: false })).body.guild.name).toBe('Ours')

  // The name is found despite the spaces around it and its different case.
  expect((await owner.patch(path, { cohost: ' Member ' })).body.guild.cohostId).toBe(member.id)
  add(world.store.users, namesake)
  expect((await owner.patch(path, { cohost: 'member' })).body.error).toMatch('duplicate usernames here')
  // An empty name dismisses the co-host before any look-up, so the namesake is no obstacle.
  expect((await owner.patch(path, { cohost: '' })).body.guild.cohostId).toBe(null)
})

test('privacy that was lost for a bill costs its host once, and only when everything else holds', async () => {
  const guild = await openTestGuild()
  const { world, owner, staff, path } = guild
  Object.assign(guild.record, { privateLapsed: true })
  // One diamond less than the fee of 312,500, which is 250,000 and a quarter more.
  owner.record.diamonds = 312_499
  // Staff ask for it, but the balance in the answer is the owner's: the host pays, whoever makes
  // the request.
  expect(await staff.patch(path, { private: true })).toEqual({
    status: 402,
    body: {
      error: 'Re-private fee 312,500💎 (lapsed +25%) — top up the host wallet first',
      need: 312_500,
      balance: 312_499,
    },
  })
  owner.record.diamonds = 1_000_000
  // The bad split is refused before the fee is taken, so neither the balance nor the privacy
  // changes.
  expect((await owner.patch(path, { private: true, hostingSplit: 'odd' })).status).toBe(400)
  expect([owner.record.diamonds, guild.record.private]).toEqual([1_000_000, false])

  // Both wait for what the host's wallet is busy with.
  let release = () => {}
  const busy = withWalletLock(world, owner.id, () => new Promise<void>((done) => (release = done)))
  const both = Promise.all([owner.patch(path, { private: true }), staff.patch(path, { private: true })])
  // Gives both requests time to reach the lock; the guild must still be public after it.
  await owner.get('/api/wallet')
  expect(guild.record.private).toBe(false)
  release()
  await busy
  expect((await both).map(({ status }) => status)).toEqual([200, 200])
  // Both requests succeed, but the second finds the guild private already and pays nothing:
  // 1,000,000 less 312,500 is 687,500.
  expect(owner.record.diamonds).toBe(687_500)
  expect(owner.record.diamondTx[0]).toMatchObject({ amount: -312_500, reason: `hosting:reprivate:${guild.id}` })
  expect(guild.record).toMatchObject({ private: true, privateLapsed: false, discoverable: false })
})

test('members show themselves in a guild as they like', async () => {
  const { world, owner, member, outsider, path } = await openTestGuild()
  const page = await world.listen(owner)
  // Waits until the page is connected, or it could miss the update that the change below sends.
  await page.hear('ready')
  const own = { nick: 'n'.repeat(40), pronouns: 'they', bio: null, avatar: 'javascript:alert(1)' }
  // The nickname is cut from 40 to 32 characters, null becomes an empty text, and the avatar isn't
  // taken because it is no acceptable link. The status was not sent and still appears, as an empty
  // text.
  const shown = { nick: 'n'.repeat(32), pronouns: 'they', bio: '', status: '', avatar: '' }
  expect((await member.patch(`${path}/members/@me`, own)).body).toEqual({ ok: true, member: shown })
  expect((await page.hear('member_update')).member).toMatchObject({ userId: member.id, nick: shown.nick })
  expect((await outsider.patch(`${path}/members/@me`, own)).body).toEqual({ error: 'not a member' })
})

test('announcements are mirrored only to where the caller manages channels', async () => {
  const { owner, member, path, id, record } = await openTestGuild()
  // The member founds this guild, so the owner of the first one has no say over its channels.
  const other = (await member.post('/api/guilds', { name: 'Other' })).body.guild
  const set = async (guildId: string, channelId = '') => {
    const { status, body } = await owner.post(`${path}/mirror`, { guildId, channelId })
    return status === 200 ? body.mirror : body.error
  }
  const here = { guildId: id, channelId: record.channels[0]?.id }
  expect(await set(id, here.channelId)).toEqual(here)
  // The channel exists, but in the other guild: guild and channel have to belong together.
  expect(await set(id, other.channels[0].id)).toBe('target channel not found')
  expect(await set(other.id, other.channels[0].id)).toBe('need Manage Channels where it lands')
  // The two refusals have left the earlier mirror in place; an empty guild id then removes it.
  expect(record.mirror).toEqual(here)
  expect(await set('')).toBeNull()
})
