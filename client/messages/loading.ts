/** Fetching the open conversation: its newest messages, and older ones page by page. */
import { api, path } from '../page/api.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { paintNow, repaint } from '../page/views.ts'
import { ensureUsers } from '../people/users.ts'
import { lastSeen } from '../places/open.ts'
import { markRead } from '../places/unread.ts'
import { openId } from './held.ts'

const PAGE = 80
const SLOW = 15_000

interface Answer {
  messages: ClientMessage[]
  /** The person may not read here for now, except in that channel. */
  jailed?: boolean
  jailChannel?: string | null
}

/** How the open conversation stands: `ready` shows its messages. */
export const loading = {
  state: 'ready' as 'waiting' | 'slow' | 'failed' | 'ready',
  older: false,
  /** Nothing lies before what is held. */
  complete: true,
  /** The first message that came while the person was away, and when. */
  newFrom: undefined as ClientMessage | undefined,
}
let newest = 0

export const autoScrollOn = () => (lsGet('bm_autoscroll') ?? '1') === '1'

const page = (id: string, before?: string) =>
  api<Answer>('GET', path`/api/channels/${id}/messages?limit=${PAGE}` + (before ? path`&before=${before}` : ''))

async function knowAuthors() {
  if (await ensureUsers(S.messages.map(({ authorId }) => authorId))) repaint()
}

function firstNew(messages: readonly ClientMessage[], id: string) {
  const since = lastSeen[id]
  if (!since) return undefined
  const first = messages.findIndex(
    ({ createdAt, authorId }) => Date.parse(createdAt) > since && authorId !== S.user?.id,
  )
  return first > 0 ? messages[first] : undefined
}

function tellJailed(jailChannel: Answer['jailChannel']) {
  const where = jailChannel ? 'the rules channel' : 'rules'
  toast(`🔇 You are timed out — only ${where} are visible. Appeal via ModMail (🧭 → ✉️).`)
}

/** Only the newest load of what is still open may show anything. */
export async function loadMessages(id: string, { keep = false } = {}) {
  const own = ++newest
  const isCurrent = () => own === newest && id === openId()
  const known = new Set(keep ? [] : S.messages.map((message) => message.id))
  Object.assign(loading, { state: keep ? 'ready' : 'waiting', older: false, ...(keep ? {} : { newFrom: undefined }) })
  if (!keep) S.messages = []
  repaint()
  const slow = setTimeout(() => {
    if (!isCurrent() || loading.state !== 'waiting') return
    loading.state = 'slow'
    repaint()
  }, SLOW)
  const answer = await page(id).catch(() => undefined)
  clearTimeout(slow)
  if (!isCurrent()) return
  if (!answer) {
    if (!keep) loading.state = 'failed'
    return repaint()
  }
  if (answer.jailed) tellJailed(answer.jailChannel)
  const { messages } = answer
  const answered = new Set(messages.map((message) => message.id))
  const oldest = messages[0]?.createdAt ?? ''
  // What arrived meanwhile, or is on its way, the answer can't have.
  const since = S.messages.filter(
    (message) =>
      message.channelId === id &&
      !answered.has(message.id) &&
      !known.has(message.id) &&
      (!keep || message.pending || message.createdAt < oldest),
  )
  S.messages = [
    ...since.filter(({ createdAt }) => createdAt < oldest),
    ...messages,
    ...since.filter(({ createdAt }) => createdAt >= oldest),
  ]
  loading.state = 'ready'
  if (!keep) {
    Object.assign(loading, { complete: messages.length < PAGE, newFrom: firstNew(messages, id) })
    S.stickBottom = autoScrollOn() || !loading.newFrom
    S.unread = 0
  }
  markRead(id)
  repaint()
  knowAuthors()
}

/** The page before the oldest held message. What was in view stays where it is. */
export async function loadOlder() {
  const id = openId()
  const oldest = S.messages.find((message) => message.channelId === id)
  if (!oldest || loading.older) return
  loading.older = true
  repaint()
  try {
    const { messages } = await page(id, oldest.id)
    if (id !== openId()) return
    const held = new Set(S.messages.map((message) => message.id))
    const older = messages.filter((message) => !held.has(message.id))
    loading.complete = older.length < PAGE
    const row = document.getElementById(`msg-${oldest.id}`)
    const before = row?.getBoundingClientRect().top ?? 0
    S.messages = [...older, ...S.messages]
    S.stickBottom = false
    loading.older = false
    repaint()
    paintNow()
    const after = row?.getBoundingClientRect().top ?? 0
    document.querySelector('#messages')?.scrollBy(0, after - before)
    knowAuthors()
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  } finally {
    loading.older = false
    repaint()
  }
}
