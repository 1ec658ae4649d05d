/*
 * Plays a story against a small local HTTP server that stands in for both the text and the answer
 * service and notes each address it is asked for. A message before the channel is a dungeon brings
 * no reply, one after it does, and a further one within the pause asks nothing more.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { ask } from './test-chat.ts'

test('the helper carries on a channel’s story, at most once in a while', async () => {
  const asked: string[] = []
  const service = createServer(({ url = '' }, answer) => {
    asked.push(decodeURIComponent(url))
    // The first way of asking gets an empty text, so the helper has to turn to the second, whose
    // address starts with "/?".
    answer.end(url.startsWith('/?') ? '{"Answer":"A door opens."}' : '')
  })
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done))
  onTestFinished(() => void service.close())
  const address = `http://127.0.0.1:${(service.address() as AddressInfo).port}`

  const { world, owner, member, path, record } = await openTestGuild()
  Object.assign(world.settings, { textService: address, answerService: address, privateWorlds: [address] })
  const channelId = record.channels[0]?.id ?? ''
  expect(await ask(world, member, channelId, 'I knock')).toEqual([])
  await owner.patch(`${path}/channels/${channelId}`, { dungeon: true })
  const { body } = await member.post(`/api/channels/${channelId}/messages`, { content: 'I knock (twice)' })
  await world.run('guild bots')
  const answers = () =>
    world.store.messages.filter(({ replyTo }) => replyTo === body.message.id).map((own) => own.content)
  await expect.poll(answers).toEqual(['🐉 A door opens.'])
  expect(asked[0]).toContain('reacting to this: I knock (twice)?model=openai')
  await ask(world, member, channelId, 'And again')
  // Both requests belong to the one story before; a third would mean that the pause didn't hold.
  expect(asked).toHaveLength(2)
})
