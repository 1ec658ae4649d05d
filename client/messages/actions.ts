/** What can be done with a message: one entry for each control of its row. */
import type { IconName } from '../page/icons.ts'
import { copyText, toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { change } from './changing.ts'
import { doDeleteMessage, inlineEdit } from './editing.ts'
import { pickReaction } from './picking.ts'
import { replyTo } from './replying.ts'
import { canModMsg, canPinMsg, isMine } from './rights.ts'
import { textOf } from './sealed.ts'
import { openThread } from './threads.ts'

export interface MessageAction {
  name: string
  words: string
  icon: IconName
  run: (message: ClientMessage) => unknown
  /**
   * Left out, the action is there for every message that is not pending.
   */
  offered?: (message: ClientMessage) => boolean
}

/**
 * Needs nothing but the id. The toast goes by the message that `change` answers, so it tells the
 * state after the change; when none comes back, nothing is said here.
 */
export async function togglePin({ id }: Pick<ClientMessage, 'id'>) {
  const message = await change(id, 'pin')
  if (message) toast(message.pinned ? '📌 Pinned' : '📌 Unpinned')
}

/**
 * `actionsFor` keeps this order, so moving an entry moves it for whoever shows the list.
 */
const ACTIONS: readonly MessageAction[] = [
  { name: 'reply', words: 'Reply', icon: 'reply', run: replyTo },
  { name: 'react', words: 'React', icon: 'react', run: ({ id }) => pickReaction(id) },
  { name: 'thread', words: 'Thread', icon: 'chat', run: ({ id }) => openThread(id) },
  { name: 'pin', words: 'Pin', icon: 'pin', run: togglePin, offered: canPinMsg },
  { name: 'edit', words: 'Edit', icon: 'edit', run: inlineEdit, offered: isMine },
  { name: 'del', words: 'Delete', icon: 'remove', run: doDeleteMessage, offered: canModMsg },
  { name: 'copy', words: 'Copy', icon: 'copy', run: (message) => copyText(textOf(message), 'Message copied') },
]

/**
 * A pending message gets no actions at all. Otherwise reply, react, thread and copy stay, and the
 * other three ask their own rule: if only `canPinMsg` agrees, five entries come back.
 */
export const actionsFor = (message: ClientMessage) =>
  message.pending ? [] : ACTIONS.filter(({ offered }) => !offered || offered(message))
