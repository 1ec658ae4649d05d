/*
 * Follows one channel's feed from closed to open and checks the XML that anyone gets without
 * signing in. The messages go straight into the store, which fixes their ids and times so that the
 * text can be compared literally.
 */
import { expect, test } from 'vitest'
import { add } from '../core/records.ts'
import { openTestWorld } from '../test-world.ts'

test('a channel has a public feed once its moderators open it', async () => {
  const world = await openTestWorld({ publicUrl: 'https://a.example' })
  const ann = await world.member('ann')
  const channel = world.store.guilds[0]?.channels.find(({ id }) => id === 'c_general')
  const feed = (id = 'c_general') => world.anyone.get(`/rss/${id}`)
  const none = { status: 404, body: 'no public feed here (mods enable RSS-out in Edit Channel)' }
  // A closed channel and ids without a feed get one and the same answer, so it doesn't give away
  // which of them exist.
  for (const id of ['c_general', 'dm_demo_rorozav', 'none']) expect(await feed(id)).toEqual(none)

  Object.assign(channel ?? {}, { rssOut: true })
  // The extra fields are spread last, so they can replace the defaults, such as the author.
  const write = (id: number, content: string, more: object = {}) =>
    add(world.store.messages, {
      ...{ id: `m_${id}`, channelId: 'c_general', authorId: ann.id, content, createdAt: '2026-10-20T12:34:56.789Z' },
      ...{ editedAt: null, replyTo: null, threadParent: null, attachments: [], embeds: [], reactions: [] },
      ...{ pinned: false, poll: null, ...more },
    })
  // With the two below there are 22 messages. Leaving out the quarantined one makes 21, and the
  // feed shows the last 20, without m_0.
  for (let i = 0; i < 20; i++) write(i, `message ${i}`)
  write(20, 'for moderators only', { quar: true })
  write(21, '<b>Fish & chips</b>\u0000\u001b', { authorId: 'u_gone' })
  const { status, body } = await feed()
  expect(status).toBe(200)
  expect(body.match(/<guid isPermaLink="false">m_\d+/g)).toHaveLength(20)
  expect(body).toContain('<description>Latest in #general on Brimlake HQ</description>')
  // The newest comes first. Its author has no account and becomes "someone", the control
  // characters are gone, and the date has lost its milliseconds.
  expect(body).toContain(`<item>
<title>someone: &lt;b&gt;Fish &amp; chips&lt;/b&gt;</title>
<link>https://a.example/#c_general/m_21</link>
<guid isPermaLink="false">m_21</guid>
<pubDate>Tue, 20 Oct 2026 12:34:56 GMT</pubDate>
<description>&lt;b&gt;Fish &amp; chips&lt;/b&gt;</description>
</item>
<item>
<title>ann: message 19</title>`)
  expect(body).not.toContain('moderators')
})
