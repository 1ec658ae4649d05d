/** How messages leave the store, whoever has them go. */
import type { Message } from '../../common/records/message.ts'
import { remove } from './records.ts'
import type { World } from './world.ts'

declare module './world.ts' {
  interface Announcements {
    /** Messages are gone for good: what hung on them, such as an open bet, is to be settled. */
    messagesRemoved: { messages: readonly Message[]; why: string }
  }
}

/** Takes out every message that the test picks, and answers them. */
export function removeMessages(world: World, why: string, test: (message: Message) => boolean) {
  const messages = remove(world.store.messages, test)
  if (!messages.length) return messages
  world.announce('messagesRemoved', { messages, why })
  world.save()
  return messages
}
