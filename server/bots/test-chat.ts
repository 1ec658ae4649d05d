/** Members who write to bots in a test, and what they hear from them. */
import type { Message } from '../../common/records/message.ts'
import { guildChan } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import type { Member } from '../test-world.ts'

const answered = ({ botName, authorId, content }: Message) => `${botName ?? authorId}: ${content}`

/** Writes something and answers what the bots say to it, without waiting for their time. */
export async function ask(world: World, who: Member, channelId: string, content: string, more: object = {}) {
  const { body } = await who.post(`/api/channels/${channelId}/messages`, { ...more, content })
  if (body.error) throw new Error(body.error)
  await world.run('helper')
  if (guildChan(world, channelId)) await world.run('guild bots')
  const { id }: Message = body.message
  return world.store.messages.filter(({ replyTo }) => replyTo === id).map(answered)
}
