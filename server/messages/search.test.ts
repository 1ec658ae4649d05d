/*
 * Searches one guild as two people, its owner and a member who cannot see the channel `secret`.
 * Three messages are written first, then a table of queries is run, and each is compared with the
 * openings of the messages found. The order counts as well, newest first.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('People find what they may read, by its words and by what they ask of it', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const bo = await world.member('bo')
  const { guild } = (await ann.post('/api/guilds', { name: 'Lake' })).body
  await bo.post(`/api/guilds/join/${guild.invite}`)
  const make = async (name: string, overrides?: object) =>
    (await ann.post(`/api/guilds/${guild.id}/channels`, { name, ...(overrides && { overrides }) })).body.channel.id
  const pier = await make('pier')
  const secret = await make('secret', { r_everyone: { VIEW: 'deny' } })
  const say = (who: typeof ann, channel: string, content: string) =>
    who.post(`/api/channels/${channel}/messages`, { content })
  await say(ann, pier, 'Lanterns at the pier')
  await say(bo, pier, 'lanterns are lit ![gif](https://example.org/l.gif)')
  await say(ann, secret, 'Lanterns for the surprise')

  const find = async (who: typeof ann, q: string) => {
    const { body } = await who.get(`/api/search?q=${encodeURIComponent(q)}`)
    // Twelve characters are enough to tell the three apart, and 'Lanterns at ' keeps its last
    // space.
    return body.messages.map(({ content }: { content: string }) => content.slice(0, 12))
  }
  // An author nobody knows is ignored, so 'from:nobody lit' still finds by 'lit'. Naming a channel
  // that bo cannot see yields an empty list and no error.
  const cases: [typeof ann, string, string[]][] = [
    [bo, 'LANTERNS', ['lanterns are', 'Lanterns at ']],
    [ann, 'lanterns', ['Lanterns for', 'lanterns are', 'Lanterns at ']],
    [bo, 'from:@Ann lanterns', ['Lanterns at ']],
    [bo, 'from:nobody lit', ['lanterns are']],
    [bo, 'in:#secret lanterns', []],
    [ann, 'in:secret', ['Lanterns for']],
    [bo, 'has:gif', ['lanterns are']],
    [bo, 'lanterns before:2001-01-01', []],
  ]
  for (const [who, q, found] of cases) expect([q, await find(who, q)]).toEqual([q, found])
})
