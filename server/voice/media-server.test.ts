/*
 * Asks the token route for access as the owner, a member and an outsider of one world, and then
 * reads a granted token back with the secret that signed it. The steps build on one another:
 * settings come first, then refusals, then admission from the lobby, then a channel with an
 * awkward id.
 */
import { createVerifier } from 'fast-jwt'
import { expect, test } from 'vitest'
import { rekey } from '../core/records.ts'
import { openTestCalls } from './test-calls.ts'

test('the media server’s tokens open one call, for six hours, to those who can join it', async () => {
  const { world, channel, pageOf, record, owner, member, outsider } = await openTestCalls()
  const lobby = await channel({ lobby: true })
  const ask = (who: typeof owner, channelId: string) => who.post('/api/voice/token', { channelId })
  const error = 'host has no LiveKit configured — mesh it is'
  expect(await ask(owner, lobby)).toEqual({ status: 501, body: { error } })

  const settings = { livekitUrl: 'wss://voice.example', livekitKey: 'the key', livekitSecret: 'the secret' }
  Object.assign(world.settings, settings)
  expect((await ask(owner, 'c_nowhere')).status).toBe(404)
  expect((await ask(outsider, lobby)).body.error).toBe('no access')
  expect((await ask(member, lobby)).body.error).toBe('no access')
  // Sitting in the lobby isn't enough: the member's state now has lobbyWait, which the route
  // refuses until a moderator admits them.
  await (await pageOf(member)).join(lobby)
  expect((await ask(member, lobby)).body.error).toBe('no access')
  await owner.post('/api/voice/role', { userId: member.id, channelId: lobby, admit: true })
  expect((await ask(member, lobby)).status).toBe(200)

  const odd = record.channels.find(({ type }) => type === 'voice') ?? expect.fail()
  // The dot, the é and the slash drop out of the room's name; c, _, - and 57 of the 80 x make up
  // the 60 characters allowed after the prefix.
  rekey(record.channels, odd, () => Object.assign(odd, { id: `c.é_-/${'x'.repeat(80)}` }))
  const { token, ...rest } = (await ask(member, odd.id)).body
  const room = `bm_c_-${'x'.repeat(57)}`
  expect(rest).toEqual({ url: 'wss://voice.example', room })
  const { exp, nbf, ...claims } = createVerifier({ key: 'the secret', algorithms: ['HS256'] })(token)
  // Good from 60 seconds before now until 21,600 after it, hence 21,660.
  expect(exp - nbf).toBe(21_660)
  expect(Math.abs(exp - 21_600 - Date.now() / 1_000)).toBeLessThan(5)
  const may = { roomJoin: true, canPublish: true, canSubscribe: true, canPublishData: true, canUpdateOwnMetadata: true }
  expect(claims).toEqual({ iss: 'the key', sub: member.id, video: { ...may, room } })
})
