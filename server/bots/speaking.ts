/** How bots speak: at once, past the filters, and never to one another. */
import { randomInt } from 'node:crypto'
import type { Guild } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { messageById, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { blankMessage, HELPER, storeMessage } from '../messages/create.ts'
import { tell } from '../messages/tell.ts'

declare module '../../common/records/message.ts' {
  interface Message {
    /** The name under which a bot answered, in place of its own. */
    botName?: string
  }
}

/** Something written in a guild's channel, by an account that is there. */
export interface Written {
  world: World
  guild: Guild
  message: Message
  author: User
  text: string
}

/** Answers an order, given what follows it; nothing where there is nothing to say. */
export type Order = (written: Written, rest: string) => string | undefined

/** Draws from a list, each entry as likely as the others. */
export const pick = <Entry>(list: readonly [Entry, ...Entry[]]) => list[randomInt(list.length)] ?? list[0]

/** Nobody hears of it but those who read the channel: no answer is ever answered. */
export function postAsBot(
  world: World,
  botId: string,
  channelId: string,
  content: string,
  replyTo: string | null = null,
  botName?: string,
) {
  const message = { ...blankMessage(botId, channelId, content), replyTo, ...(botName && { botName }) }
  storeMessage(world, message)
  world.save()
  tell(world, 'message_create', message)
  return message
}

/** What was written, as it is now, and by whom; nothing when bots have no business with it. */
export function heard(world: World, id: string): { message: Message; author: User | undefined } | undefined {
  const message = messageById(world, id)
  // Not everyone can read what someone in quarantine writes, but everyone would read the answer.
  if (!message || message.quar) return undefined
  const author = userById(world, message.authorId)
  // The helper says by the clock what a guild set down, and that can be an order to it or another bot.
  return author?.bot && author.id !== HELPER ? undefined : { message, author }
}
