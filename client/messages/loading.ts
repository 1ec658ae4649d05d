/** Fetching the open conversation: its newest messages, and older ones page by page. */
import { api, path } from '../page/api.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { paintNow, repaint } from '../page/views.ts'
import { ensureUsers } from '../people/users.ts'
import { lastSeen } from '../places/open.ts'
import { markRead } from '../places/unread.ts'
import { forgetNews, held, heldMessage, openId, withNews } from './held.ts'
import { takeIn } from './taking-in.ts'

const PAGE = 80
const SLOW = 15_000
/** After a longer absence than so many pages, what was held makes way. */
const MOST_MISSED = 5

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
  /** The first message that came while the person was away, and when. */
  newFrom: undefined as ClientMessage | undefined,
}
let newest = 0

export const autoScrollOn = () => (lsGet('bm_autoscroll') ?? '1') === '1'

const page = (id: string, before?: string) =>
  api<Answer>('GET', path`/api/channels/${id}/messages?limit=${PAGE}` + (before ? path`&before=${before}` : ''))

/** The newest messages, and before them as many pages as it takes to reach one that is held. */
async function newestFrom(id: string, before: ReadonlySet<string>) {
  const answer = await page(id)
  const reaches = () => !before.size || answer.messages.some((message) => before.has(message.id))
  for (let pages = 1; pages < MOST_MISSED && !reaches(); pages++) {
    const known = new Set(answer.messages.map((message) => message.id))
    const earlier = await page(id, answer.messages[0]?.id).catch(() => undefined)
    // When the world no longer has the message that it was asked for, it answers the newest page.
    const missed = earlier?.messages.filter((message) => !known.has(message.id)) ?? []
    if (!missed.length) break
    answer.messages.unshift(...missed)
  }
  return answer
}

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

/** The answer among what it can't have: what came meanwhile, is on its way, or was written before it. */
function join(answer: readonly ClientMessage[], before: ReadonlySet<string>) {
  const answered = new Set(answer.map(({ id }) => id))
  const oldest = answer[0]?.createdAt ?? ''
  // After a long absence there may be a gap between what is held and the answer.
  const goesOn = answer.some(({ id }) => before.has(id))
  const others = S.messages.filter(({ id }) => !answered.has(id))
  const isOlder = ({ pending, createdAt }: ClientMessage) => !pending && createdAt <= oldest
  const older = goesOn ? others.filter(isOlder) : []
  const since = others.filter((message) => !isOlder(message) && (message.pending || !before.has(message.id)))
  S.messages = [...older, ...withNews(answer), ...since]
  if (!goesOn) held.complete = answer.length < PAGE
  if (!heldMessage(S.threadView)) S.threadView = null
}

/** Only the newest load of what is still open may show anything. `keep` leaves what is shown until there is an answer. */
export async function loadMessages(id: string, { keep = false } = {}) {
  const own = ++newest
  const isCurrent = () => own === newest && id === openId()
  const keeps = keep && loading.state === 'ready'
  const before = new Set(keeps ? S.messages.map((message) => message.id) : [])
  loading.older = false
  if (!keeps) {
    Object.assign(loading, { state: 'waiting', newFrom: undefined })
    S.messages = []
  }
  forgetNews()
  repaint()
  const slow = setTimeout(() => {
    if (!isCurrent() || loading.state !== 'waiting') return
    loading.state = 'slow'
    repaint()
  }, SLOW)
  const answer = await newestFrom(id, before).catch(() => undefined)
  clearTimeout(slow)
  if (!isCurrent()) return
  if (!answer) {
    if (!keeps) loading.state = 'failed'
    return repaint()
  }
  loading.state = 'ready'
  join(answer.messages, before)
  if (!keeps) {
    loading.newFrom = firstNew(answer.messages, id)
    S.stickBottom = autoScrollOn() || !loading.newFrom
    S.unread = 0
  }
  if (answer.jailed) tellJailed(answer.jailChannel)
  else markRead(id)
  repaint()
  knowAuthors()
  takeIn()
}

/** Puts older messages in front. What was in view stays where it is. */
function putBefore(older: readonly ClientMessage[]) {
  const list = document.querySelector('#messages')
  const below = list ? list.scrollHeight - list.scrollTop : 0
  S.messages = [...older, ...S.messages]
  S.stickBottom = false
  repaint()
  paintNow()
  if (list) list.scrollTop = list.scrollHeight - below
  knowAuthors()
  takeIn()
}

/** The page before the oldest held message. */
export async function loadOlder() {
  const id = openId()
  const load = newest
  const isCurrent = () => load === newest && id === openId()
  const oldest = S.messages.find((message) => message.channelId === id)
  if (!oldest || loading.older) return
  loading.older = true
  repaint()
  try {
    const { messages } = await page(id, oldest.id)
    if (!isCurrent()) return
    const older = withNews(messages).filter((message) => !heldMessage(message.id))
    loading.older = false
    held.complete = !older.length
    if (older.length) putBefore(older)
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  } finally {
    if (isCurrent()) loading.older = false
    repaint()
  }
}
