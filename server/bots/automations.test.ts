/*
 * Runs a guild's timed jobs by name, without waiting for their hour, and reads the outcome from
 * the messages in the world's store. Time is steered differently in each: the feed test runs its
 * job again and again, the question test fakes the date, and the giveaway test moves the end to
 * now. What newcomers hear is tested through its routes alone, with no job run.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

/** A site with a feed of ten items, which it keeps elsewhere than it says. */
async function openSite() {
  // Item 3 has an escaped title and no link, while the others have a CDATA title and a link with
  // blanks and an escaped ampersand, so one feed covers both ways of writing.
  const item = (n: number) =>
    n === 3
      ? '<item><title>No &lt;link&gt; &amp; more</title></item>'
      : `<item><title><![CDATA[News ${n}]]></title><link> https://example.org/?a=1&amp;n=${n} </link></item>`
  // Every address but '/feed' answers with the items, so the bare site works as a feed too, and
  // '/feed' gets there by a redirect.
  const server = createServer(({ url }, answer) => {
    if (url === '/feed') answer.writeHead(302, { location: '/real' }).end()
    else answer.end(`<rss>${Array.from({ length: 10 }, (_, i) => item(i + 1)).join('\n')}</rss>`)
  })
  // Port 0 lets the system choose a free one. It can be read back only once the server listens,
  // hence the wait.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

test('what appears in a feed is posted, the oldest first and a few at a time', async () => {
  const { world, owner, member, path, record } = await openTestGuild()
  const site = await openSite()
  const channelId = record.channels[0]?.id
  const add = async (url: string, place = channelId) => {
    const { body } = await owner.post(`${path}/feeds`, { url, channelId: place })
    return body.error ?? body.feed.id
  }
  expect([await add('file:///etc/passwd'), await add(site, 'c_general')]).toEqual([
    'http(s) feed URL required',
    'unknown channel',
  ])
  const id = await add(`${site}/feed`)
  // Messages are split into lines, so an item with a link counts as two entries and item 3 as one.
  const news = () =>
    world.store.messages.flatMap(({ content }) => (content.startsWith('📡') ? content.split('\n') : []))
  // The machine's own network is nobody's news.
  await world.run('feeds')
  expect([news(), record.feeds?.[0]?.lastAt]).toEqual([[], 0])

  Object.assign(world.settings, { privateWorlds: [site] })
  await world.run('feeds')
  // Item 1 stands first in the feed and counts as the newest. Of the ten, the newest eight are
  // taken, the oldest of them first and three to a run: 8, 7, 6, then 5, 4, 3, then 2, 1.
  expect(news()).toEqual([8, 7, 6].flatMap((n) => [`📡 **News ${n}**`, `https://example.org/?a=1&n=${n}`]))
  await world.run('feeds')
  expect(news().slice(6)).toEqual([
    ...[5, 4].flatMap((n) => [`📡 **News ${n}**`, `https://example.org/?a=1&n=${n}`]),
    '📡 **No <link> & more**',
  ])
  for (let i = 0; i < 3; i++) await world.run('feeds')
  // Seven items of two lines and one of a single line make 15. Of the three runs only the first
  // had anything left, so the others show that nothing is posted twice.
  expect(news()).toHaveLength(15)

  // Nine more with the first make ten, so the next one is refused.
  for (let i = 1; i < 10; i++) await add(site)
  expect(await add(site)).toBe('feed cap reached (10)')
  await owner.delete(`${path}/feeds/${id}`)
  const { feeds } = (await member.get(`${path}/feeds`)).body
  expect(feeds).toHaveLength(9)
  expect(feeds[0]).toEqual({ id: expect.stringMatching(/^rss_/), channelId, url: site, lastAt: 0 })
})

test('a guild is asked a question once a day, from its hour on', async () => {
  // Only the date is faked. Timers stay real, so that requests to the test's server can still
  // finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2030, 0, 5, 8, 59) })
  onTestFinished(() => void vi.useRealTimers())
  const { world, owner, path, record } = await openTestGuild()
  const set = async (hour: unknown, channelId = record.channels[0]?.id) =>
    (await owner.post(`${path}/qotd`, { channelId, hour })).body.qotd?.hour
  // Hours are held between 0 and 23, but a plain 0 counts as not given and becomes 9. That last
  // call leaves 9 as the hour for the steps below.
  expect([await set(-3), await set(30), await set(0)]).toEqual([0, 23, 9])
  const asked = () => world.store.messages.filter(({ content }) => content.startsWith('❓')).length
  const at = async (day: number, hour: number) => {
    vi.setSystemTime(new Date(2030, 0, day, hour))
    await world.run('question of the day')
    return asked()
  }
  // Nothing comes at 8, one question at 9 and no second one that day. On the next day 8 is again
  // too early, while 10 will do though the hour itself was missed.
  expect([await at(5, 8), await at(5, 9), await at(5, 23), await at(6, 8), await at(6, 10)]).toEqual([0, 1, 1, 1, 2])
  expect(record.qotd?.idx).toBe(2)
  await owner.delete(`${path}/channels/${record.qotd?.channelId}`)
  // The count falls to 0 because the channel's messages went with it.
  expect(await at(7, 10)).toBe(0)
  expect(record.qotd).toBeNull()
})

test('what newcomers hear is set by those who run the guild', async () => {
  const { owner, member, path, record } = await openTestGuild()
  const add = async (text: string, delayH: unknown, who = owner) => {
    const { body } = await who.post(`${path}/drip`, { text, delayH })
    return body.error ?? body.drip.at(-1).delayH
  }
  expect(await add('Hi', 1, member)).toBe('owner or staff only')
  expect([await add(' ', 1), await add('a', 0), await add('b', 1.5), await add('c', 500)]).toEqual([
    'text required',
    1,
    1.5,
    72,
  ])
  await owner.delete(`${path}/drip/${record.onboarding.drip?.[0]?.id}`)
  for (let i = 0; i < 3; i++) await add('d', 2)
  // Three were added, one deleted and three more added, which makes five. The empty text gets the
  // answer about the cap, so the cap is checked before the text.
  expect(await add('', 1)).toBe('drip cap reached (5)')
  expect((await member.get(`${path}/drip`)).body.drip).toHaveLength(5)
})

test('one of those who entered a giveaway in time is drawn', async () => {
  const { world, owner, member, outsider, invite, record, empower } = await openTestGuild()
  const channelId = record.channels[0]?.id
  const start = async (given: object, who = owner) => {
    const before = Date.now()
    const { body } = await who.post(`/api/channels/${channelId}/giveaway`, { prize: 'A hat', ...given })
    return body.error ?? Math.round((body.endsAt - before) / 60_000)
  }
  expect([await start({}, member), await start({}, outsider)]).toEqual(['mods only', 'no access'])
  expect([await start({ prize: '' }), await start({ reqRole: 'r_x' })]).toEqual(['prize required', 'unknown role'])
  const reqRole = await empower(owner, 'SEND')
  expect([await start({ minutes: 100_000 }), await start({ minutes: 'x', reqRole })]).toEqual([10_080, 60])

  await outsider.post(`/api/guilds/join/${invite}`)
  for (const { messageId } of world.store.giveaways ?? [])
    for (const who of [member, outsider]) await who.post(`/api/messages/${messageId}/reactions`, { emoji: '🎉' })
  // Having entered and then left, the outsider can no longer win. That leaves the member alone in
  // the first draw, which makes its result certain.
  await outsider.delete(`/api/guilds/${record.id}/members/@me`)
  const over = () =>
    world.store.messages.filter(({ content }) => content.includes('Giveaway over')).map((own) => own.content)
  await world.run('giveaways')
  expect(over()).toEqual([])
  for (const giveaway of world.store.giveaways ?? []) giveaway.endsAt = Date.now()
  await world.run('giveaways')
  // The second run shows that a giveaway already drawn is not drawn again.
  await world.run('giveaways')
  expect(over()).toEqual([
    '🎉 Giveaway over — **member** wins **A hat**! (mods: gift it with /gift or the Gift button)',
    '🎉 Giveaway over — no eligible entries for **A hat**.',
  ])
})
