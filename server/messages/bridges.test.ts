/*
 * Follows one bridge from its making to its removal, through the routes for managers and the open
 * one for programs. The token from the first answer is used for all writing, so the steps depend
 * on their order: the filter rule is set after the first message got through, and the bridge goes
 * last.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a bridge lets programs write into its channel, and shows its token once', async () => {
  const { world, owner, member, record } = await openTestGuild()
  const id = record.channels[0]?.id ?? ''
  const path = `/api/channels/${id}/bridges`
  const { bridge, note } = (await owner.post(path, { name: 'Lobby' })).body
  expect(note).toContain(`/api/bridge/${bridge.token}/in`)
  // What remains is what the list may show: neither the token nor the address itself, only whether
  // there is one.
  const { token, outUrl, ...shown } = bridge
  expect((await owner.get(path)).body).toEqual({ bridges: [{ ...shown, hasOut: false }] })
  expect(JSON.stringify((await owner.get('/api/guilds')).body)).not.toContain(token)

  const write = (body: object) => world.anyone.post(`/api/bridge/${token}/in`, body)
  const page = await world.listen(member)
  // The page must be listening before the message is written, or it would miss the event.
  await page.hear('ready')
  expect((await write({ text: ' Hi ', name: 'Bo' })).status).toBe(200)
  expect((await page.hear('message_create')).content).toBe('🔗 **Bo** (bridge)\nHi')
  expect(await write({ content: '  ' })).toEqual({ status: 400, body: { error: 'content required' } })
  record.automod = [{ id: 'r', name: 'No cats', keywords: ['cat'], action: 'block', enabled: true }]
  expect(await write({ content: 'a cat' })).toEqual({ status: 422, body: { error: 'blocked: No cats' } })

  expect((await owner.post(path, { outUrl: 'http://a.example' })).body.error).toBe('outUrl must be https')
  expect((await member.post(path, {})).body.error).toBe('mods only')
  // Four more beside the first make five, as the refused one was never stored. The capitals show
  // that the case of the scheme doesn't matter.
  for (let more = 1; more < 5; more++) await owner.post(path, { outUrl: 'HTTPS://a.example' })
  expect(await owner.post(path, {})).toEqual({ status: 422, body: { error: '5 bridges max per channel' } })
  await owner.delete(`${path}/${bridge.id}`)
  expect(await write({ content: 'Hi' })).toEqual({ status: 404, body: { error: 'unknown bridge' } })
})
