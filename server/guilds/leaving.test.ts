/*
 * Leaves guilds through the HTTP route and checks the stored records and the page events as well
 * as the answers. The first test empties one guild step by step, so each departure builds on the
 * one before: ownership moves on while people remain, and the guild is deleted when none do. The
 * second moves a faked clock past the waiting time at headquarters.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { add } from '../core/records.ts'
import { openTestGuild } from './test-guild.ts'

test('a guild passes to the person who came first after its owner, and ends with the last', async () => {
  const guild = await openTestGuild()
  const { world, owner, member, outsider, invite, path } = guild
  const [general = ''] = guild.record.channels.map(({ id }) => id)
  // With the channel hidden from everyone, the member finds it in the later guild_update because
  // they have inherited the guild by then.
  await owner.patch(`${path}/channels/${general}`, { overrides: { r_everyone: { VIEW: 'deny' } } })
  await owner.post(`/api/channels/${general}/messages`, { content: 'Good bye' })
  // A bot that was there before everyone else inherits nothing.
  add(guild.record.members, { userId: 'd_uvirado', roles: [], joinedAt: '2001-01-01T00:00:00.000Z', bot: true })
  await outsider.post(`/api/guilds/join/${invite}`)
  const page = await world.listen(member)
  await page.hear('ready')

  expect((await owner.delete(`${path}/members/@me`)).body).toEqual({ ok: true })
  expect(guild.record.ownerId).toBe(member.id)
  expect(guild.record.auditLog[0]).toMatchObject({ action: 'MEMBER_LEAVE', target: owner.id })
  const { channels } = (await page.hear('guild_update', (data) => !!data.guild.channels)).guild
  expect(channels?.map(({ name }) => name)).toEqual(['general', 'Lounge'])
  // Leaving twice is harmless: without a membership the route answers ok before it touches
  // anything.
  expect((await owner.delete(`${path}/members/@me`)).body).toEqual({ ok: true })

  expect((await outsider.delete(`${path}/members/@me`)).body).toEqual({ ok: true })
  // The bot is still on the member list here, but it is no heir, so the guild goes with its last
  // person.
  expect((await member.delete(`${path}/members/@me`)).body).toEqual({ ok: true, deleted: true })
  expect((await member.get('/api/guilds')).body.guilds.map(({ id }: { id: string }) => id)).toEqual(['g_voduro'])
  expect(world.store.guilds.some(({ id }) => id === guild.id)).toBe(false)
  expect(world.store.messages.some(({ channelId }) => channelId === general)).toBe(false)
  expect((await member.get(path.replace('guilds', 'invite').replace(guild.id, invite))).status).toBe(404)
})

test('nobody leaves headquarters within two days, and its name gives no other guild that hold', async () => {
  // Faking Date alone leaves real timers running for the requests.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  const { owner, member, path } = await openTestGuild()
  await owner.patch(path, { name: 'Brimlake HQ' })
  expect((await member.delete(`${path}/members/@me`)).body).toEqual({ ok: true })
  const leave = () => member.delete('/api/guilds/g_voduro/members/@me')
  vi.setSystemTime(Date.now() + 47 * 3_600_000)
  expect(await leave()).toEqual({ status: 403, body: { error: 'Brimlake HQ needs 48 hours with us first ⚡' } })
  // Counted from the clock as already moved: 47 and 2 make 49 hours, past the 48.
  vi.setSystemTime(Date.now() + 2 * 3_600_000)
  expect((await leave()).body).toEqual({ ok: true })
})
