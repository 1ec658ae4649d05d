/** Messages that this device posts at their time, while the page is open. */
import { html } from 'lit-html'
import { ApiError, api, path } from '../page/api.ts'
import { keptFor } from '../page/kept.ts'
import { toast } from '../page/notices.ts'
import { chanNameOf } from '../places/find.ts'
import { clearComposer } from './drafts.ts'
import { openId } from './held.ts'
import { queueOffline } from './outbox.ts'
import { sealed } from './sealed-sending.ts'
import { newId, nextAt, timed, whenOf, without } from './when.ts'

interface LocalScheduledPost {
  id: string
  /** When it is posted next, in epoch milliseconds. */
  at: number
  /** The channel or conversation. */
  cid: string
  text: string
  /** HH:MM for one that is posted every day. */
  daily: string | null
}

const MOST = 20
const LONGEST = 2_000

const posts = keptFor<readonly LocalScheduledPost[]>('bm_sched', [])

const when = ({ at }: LocalScheduledPost) => whenOf({ at, daily: null })

function list() {
  const all = posts.read()
  if (!all.length) return toast('📅 Nothing scheduled — /schedule 10m text')
  const line = (own: LocalScheduledPost, i: number) =>
    html`<br>${i + 1}. ${own.text.slice(0, 80)} — ${when(own)} → ${chanNameOf(own.cid)}`
  toast(html`📅 <b>Scheduled:</b>${all.map(line)}`)
}

function drop(number: string) {
  const all = posts.read()
  const others = without(all, number)
  if (others.length === all.length) return toast(`⚠️ No scheduled message #${number}`)
  posts.write(others)
  toast('📅 Unschedule\u200bd')
}

function set(typed: string) {
  const all = posts.read()
  if (all.length >= MOST) return toast(`📅 Outbox full (${MOST}) — /unschedule N to free one`)
  const wanted = timed(typed)
  if (!wanted) return toast('📅 Use: /schedule 10m text · 2h text · daily 09:00 text')
  const post = { ...wanted, id: newId(), cid: openId(), text: wanted.text.slice(0, LONGEST) }
  if (!posts.write([...all, post])) return toast('⚠️ This browser has no room to keep it')
  toast(html`📅 Scheduled: <b>${post.text.slice(0, 80)}</b> — ${when(post)}`)
}

/** Takes a typed text that is a command for these messages. */
export function handleSchedCommand(typed: string) {
  const [, command, rest = ''] = /^\/(scheduled$|(?:un)?schedule\s)(.*)$/s.exec(typed.trim()) ?? []
  if (!command) return false
  clearComposer()
  if (command === 'scheduled') list()
  else if (command.startsWith('un')) drop(rest.trim())
  else set(rest)
  return true
}

/** What can't be sealed now is tried again after so long. */
const LATER = 600_000

async function post(own: LocalScheduledPost) {
  const { id, at, cid } = own
  const to = { channelId: cid, threadParent: null }
  const text = await sealed({ content: own.text, attachments: [], poll: null, to })
  if (text === undefined) {
    if (!own.daily) posts.write([...posts.read(), { ...own, at: Date.now() + LATER }])
    return toast('📅 A scheduled message waits until it can be sealed')
  }
  // Another tab may be at it as well: the world takes what has the same key once.
  const key = `${id}${at}`
  try {
    await api('POST', path`/api/channels/${cid}/messages`, { key, content: text })
    toast('📅 Sent scheduled message')
  } catch (error) {
    const message = { id: key, channelId: cid, content: text, attachments: [], threadParent: null, replyTo: null }
    if (error instanceof ApiError && error.status === 0 && queueOffline(message))
      return toast('📴 Send failed — queued in outbox, will retry')
    toast('⚠️ Scheduled message failed (no access?) — dropped')
  }
}

/** Posts what is due. Each leaves the list first, so that the next look doesn't find it again. */
export function postScheduled(now = Date.now()) {
  const all = posts.read()
  const due = all.filter(({ at }) => at <= now)
  if (!due.length) return
  posts.write(
    all.flatMap((own) => (!due.includes(own) ? own : own.daily ? { ...own, at: nextAt(own.daily, now) } : [])),
  )
  for (const own of due) post(own)
}
