/** Messages that could not be sent: kept on this device until their world can be reached again. */
import type { Attachment } from '../../common/records/message.ts'
import { api, path } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { addMessage, openId } from './held.ts'

export interface OutboxEntry {
  /** Under which the world recognises it, should it have arrived after all. */
  id: string
  content: string
  channelId: string
  threadParent: string | null
  replyTo: string | null
  attachments: Attachment[]
  /** Epoch milliseconds. */
  at: number
  /** Who wrote it, and in which world: nobody else posts it. */
  userId: string
  world: string
}

const KEY = 'bm_outbox'
const MOST = 50

export const getOutbox = () => jparse<OutboxEntry[]>(lsGet(KEY), [])
const setOutbox = (entries: readonly OutboxEntry[]) => lsSet(KEY, JSON.stringify(entries))

export const newKey = () => Math.random().toString(36).slice(2, 10) + Date.now().toString(36)

/** Answers whether the browser took it. */
export function queueOffline(entry: Omit<OutboxEntry, 'at' | 'userId' | 'world'>) {
  const own = { ...entry, at: Date.now(), userId: S.user?.id ?? '', world: S.apiBase }
  const entries = [...getOutbox(), own]
  if (entries.length > MOST) toast('📴 Outbox full — oldest queued message dropped')
  return setOutbox(entries.slice(-MOST))
}

const isOwn = ({ userId, world }: OutboxEntry) => userId === S.user?.id && world === S.apiBase

const post = (channelId: string, message: unknown) =>
  api<{ message: ClientMessage }>('POST', path`/api/channels/${channelId}/messages`, message)

let flushing = false
/** The connection came back once more meanwhile: what failed so far may go now. */
let again = false

export async function flushOutbox() {
  const waiting = getOutbox().filter(isOwn)
  again = flushing
  if (flushing || !navigator.onLine || !waiting.length) return
  flushing = true
  let sent = 0
  for (const { id, channelId, content, attachments, threadParent, replyTo } of waiting) {
    const message = { key: id, content, attachments, threadParent, replyTo }
    const posted = await post(channelId, message).catch(() => undefined)
    if (!posted) continue
    if (channelId === openId()) addMessage(posted.message)
    sent++
    setOutbox(getOutbox().filter((entry) => entry.id !== id))
  }
  flushing = false
  const kept = waiting.length - sent
  if (sent) toast(`📨 Outbox flushed (${sent} sent)`)
  if (again && kept) return flushOutbox()
  if (!sent) toast(`📴 Still unsendable — ${kept} ${kept === 1 ? 'message' : 'messages'} kept in outbox`)
}
