/*
 * Takes one webhook through its life over HTTP: refused to a plain member and for an unknown
 * channel, made by the owner, listed, posted through and deleted. The steps share one guild and
 * one webhook, so their order counts: the listing reads the first entry, and the last post must
 * follow the deletion.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('a webhook posts until it is taken back, and only who manages channels sees its secret', async () => {
  const { world, owner, member, outsider, path, record } = await openTestGuild()
  const channelId = record.channels[0]?.id
  expect((await member.post(`${path}/webhooks`, { channelId })).body.error).toBe('mods only')
  expect((await owner.post(`${path}/webhooks`, { channelId: 'c_general' })).body.error).toBe('unknown channel')
  const { webhook } = (await owner.post(`${path}/webhooks`, { channelId })).body
  expect(webhook).toMatchObject({ name: 'Webhook', token: expect.stringMatching(/^wh_[0-9a-f]{48}$/) })

  const listed = async (who = owner) => {
    const { status, body } = await who.get(`${path}/webhooks`)
    return status === 200 ? body.webhooks[0].token : body.error
  }
  // A plain member gets the list too, with status 200 but no token in it. The outsider gets an
  // error instead.
  expect([await listed(), await listed(member), await listed(outsider)]).toEqual([
    webhook.token,
    undefined,
    'not a member',
  ])
  const post = async () =>
    (await world.anyone.post(`/api/webhooks/${webhook.id}/${webhook.token}`, { content: 'Built' })).status
  expect(await post()).toBe(200)
  await owner.delete(`${path}/webhooks/${webhook.id}`)
  expect(await post()).toBe(404)
})
