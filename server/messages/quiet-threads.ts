/** Threads lock by themselves once nobody has written in them for a while. */
import { guildChan, messageById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { changed } from './editing.ts'

const HOUR = 60 * 60 * 1_000
const USUAL_HOURS = 72

const msOf = (time = '') => Date.parse(time) || 0

/** When the last reply of each thread came, by the thread's first message. */
function lastReplies(world: World) {
  const last = new Map<string, number>()
  for (const { threadParent, createdAt } of world.store.messages)
    if (threadParent) last.set(threadParent, Math.max(last.get(threadParent) ?? 0, msOf(createdAt)))
  return last
}

export function quietThreads(world: World) {
  world.every('quiet threads', 60_000, () => {
    for (const [id, lastReply] of lastReplies(world)) {
      const root = messageById(world, id)
      if (!root || root.threadParent || root.threadArchived) continue
      const { threadArchiveH: hours = USUAL_HOURS } = guildChan(world, root.channelId)?.guild ?? {}
      const quiet = Date.now() - Math.max(lastReply, msOf(root.createdAt), msOf(root.threadOpenedAt))
      if (!hours || quiet <= hours * HOUR) continue
      root.threadArchived = true
      changed(world, root)
    }
  })
}
