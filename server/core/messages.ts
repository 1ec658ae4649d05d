/** How messages leave the store, whoever has them go. */
import type { Message } from '../../common/records/message.ts'
import { remove, removeFirst } from './records.ts'
import type { World } from './world.ts'

declare module './world.ts' {
  interface Announcements {
    /** Messages are gone for good: what hung on them, such as an open bet, is to be settled. */
    messagesRemoved: { messages: readonly Message[]; why: string }
  }
}

function follow(world: World, why: string, messages: readonly Message[]) {
  if (!messages.length) return messages
  world.announce('messagesRemoved', { messages, why })
  world.save()
  return messages
}

/** Takes out every message that the test picks, and answers them. */
export const removeMessages = (world: World, why: string, test: (message: Message) => boolean) =>
  follow(world, why, remove(world.store.messages, test))

/** Takes out the oldest messages where there are more than so many. */
export const keepNewest = (world: World, most: number) =>
  follow(world, 'oldest', removeFirst(world.store.messages, Math.max(0, world.store.messages.length - most)))
