/*
 * Drives chat counts up and checks which rank roles members wear and what their open pages are
 * told. Counts come from a real message or straight from questTick, and add up over a test, so the
 * order of the steps matters. The first test also covers late joiners and the job that restores
 * lost ranks; the second covers channels that a rank opens.
 */
import { expect, test } from 'vitest'
import { questTick } from '../wallet/quests.ts'
import { openTestGuild } from './test-guild.ts'

test('what someone has done is worn in each of their guilds, the highest rank of each kind', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite } = guild
  const [general] = guild.record.channels.map(({ id }) => id)
  const ranks = (userId: string) => {
    const { members, roles } = guild.record
    return members.find((own) => own.userId === userId)?.roles.map((id) => roles.find((role) => role.id === id)?.name)
  }
  const page = await world.listen(owner)
  await page.hear('ready')
  await member.post(`/api/channels/${general}/messages`, { content: 'First' })
  expect(ranks(member.id)).toEqual(['👋 Newcomer'])
  expect((await page.hear('member_update')).member.roles).toEqual(['qr_chat_1'])
  expect((await page.hear('guild_update', (data) => data.guild.id === guild.id)).guild.roles).toHaveLength(4)

  // The message above already counted as one, so 49 more make 50, the target of the second chat
  // rank.
  questTick(world, member.id, 'chat', 49)
  // Reached before joining, so the join brings no new chat rank. They wear it only because guild
  // events sync with `force`.
  questTick(world, outsider.id, 'chat', 600)
  await outsider.post(`/api/guilds/join/${invite}`)
  expect([ranks(member.id), ranks(outsider.id)]).toEqual([['💬 Chatterbox'], ['🏃 Marathon']])

  // The users still remember their ranks as reached, so only the forced sync of the job puts these
  // back.
  for (const one of guild.record.members) one.roles = []
  await world.run('rank roles')
  expect([ranks(owner.id), ranks(member.id), ranks(outsider.id)]).toEqual([[], ['💬 Chatterbox'], ['🏃 Marathon']])
})

test('a new rank brings its wearer the guild anew only where it opens something', async () => {
  const { world, owner, member, path } = await openTestGuild()
  const page = await world.listen(member)
  await page.hear('ready')
  questTick(world, member.id, 'chat')
  await page.hear('questrole')
  // The questrole event goes out after the guilds were handled, so a guild sent anew would have
  // arrived by now.
  expect(page.all('guild_update').filter(({ guild }) => guild.members)).toEqual([])

  // The role qr_chat_50 exists already: the first rank brought the whole track's roles into the
  // guild.
  const overrides = { r_everyone: { VIEW: 'deny' }, qr_chat_50: { VIEW: 'allow' } }
  await owner.post(`${path}/channels`, { name: 'regulars', overrides })
  questTick(world, member.id, 'chat', 49)
  const { guild } = await page.hear('guild_update', (data) => !!data.guild.members)
  expect(guild.channels?.map(({ name }) => name)).toContain('regulars')
})
