/** The note that each call leaves in its place: who began it, and how long it lasted. */
import { now } from '../core/ids.ts'
import { messageById, userById } from '../core/look-ups.ts'
import { remove } from '../core/records.ts'
import { attempt, memory, type World } from '../core/world.ts'
import { blankMessage, HELPER, storeMessage } from '../messages/create.ts'
import { tell } from '../messages/tell.ts'
import { voiceStates } from './calls.ts'

interface OpenCall {
  /** The note's id. */
  mid: string
  by: string
  byName: string
  /** Epoch milliseconds. */
  at: number
}

const voiceCallMsg = memory(() => new Map<string, OpenCall>())

const counted = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`

export function fmtCallDur(ms: number) {
  const seconds = Math.round(ms / 1_000)
  if (seconds < 10) return 'a few seconds'
  if (seconds < 60) return counted(seconds, 'second')
  const minutes = Math.floor(seconds / 60)
  return minutes < 60 ? counted(minutes, 'minute') : counted(Math.floor(minutes / 60), 'hour')
}

/** Notes that a call began, for the first one in it. No call fails for its note. */
export const voiceCallStart = (world: World, channelId: string, userId: string) =>
  attempt(world, 'call log', () => {
    if (voiceCallMsg(world).has(channelId) || voiceStates(world, channelId).length > 1) return
    const [by, byName, at] = [userId, userById(world, userId)?.username || 'Someone', Date.now()]
    const note = blankMessage(HELPER, channelId, `🟢 **${byName}** started a call`)
    const message = storeMessage(world, { ...note, callLog: { by, at } })
    voiceCallMsg(world).set(channelId, { mid: message.id, by, byName, at })
    // Whoever had closed the conversation sees it again.
    remove(world.store.dmHides, ({ dmId }) => dmId === channelId)
    world.save()
    tell(world, 'message_create', message)
  })

/** Notes how long a call was, once nobody is in it; `dropped` when the last one vanished rather than left. */
export const voiceCallMaybeEnd = (world: World, channelId: string, dropped: boolean) =>
  attempt(world, 'call log', () => {
    const open = voiceCallMsg(world).get(channelId)
    if (!open || voiceStates(world, channelId).length) return
    voiceCallMsg(world).delete(channelId)
    const message = messageById(world, open.mid)
    if (!message) return
    const end = dropped ? 'disconnected after' : 'lasted'
    message.content = `🔴 **${open.byName}** started a call that ${end} ${fmtCallDur(Date.now() - open.at)}`
    message.editedAt = now()
    world.save()
    tell(world, 'message_update', message)
  })
