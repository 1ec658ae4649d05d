/** The one way to post. */
import { msgLenOf, pollOptsOf } from '../../common/capacities.ts'
import type { Attachment } from '../../common/records/message.ts'
import { ApiError, api, path } from '../page/api.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { haptic } from '../places/alerts.ts'
import { burstOnSend } from './bursts.ts'
import { takeCommand } from './commands.ts'
import { clearComposer, noteDraft } from './drafts.ts'
import { autosizeComposer, field, fillComposer, giveBack, slowCountdown } from './field.ts'
import { flyOnSend } from './fly-by.ts'
import { ownFx } from './glow.ts'
import { addMessage, changeMessage, dropMessages, heldMessage } from './held.ts'
import { resolveEmote } from './markdown.ts'
import { newKey, queueOffline } from './outbox.ts'
import { isOpenPlace, openPlace, type Place } from './place.ts'
import { isSealedPlace, sealed, splitSealed } from './sealed-sending.ts'
import { splitLong } from './splitting.ts'
import { suggestNames } from './suggesting.ts'
import { withTranslation } from './translate-sending.ts'
import { tellWriting } from './typing.ts'

declare module '../page/state.ts' {
  interface ClientSettings {
    /** Own emoji travel as pictures, for people outside their guild; on unless false. */
    freeEmoji?: boolean
  }
}

/** A poll as it is asked for. */
export interface NewPoll {
  question: string
  options: string[]
  anonymous?: boolean
  ranked?: boolean
  closesInHour?: number
}

interface SendOptions {
  attachments?: Attachment[]
  poll?: NewPoll
  /** Where to; the open conversation otherwise. */
  to?: Place
  /** The text came from the composer, and goes back there when the world refuses it. */
  typed?: boolean
}

interface Draft {
  content: string
  attachments: Attachment[]
  poll: NewPoll | null
  to: Place
  key: string
}

const EMOTE = /(?<=^|\s):([\w+-]+):(?=\s|$)/g

const withEmotes = (content: string) =>
  S.settings.freeEmoji === false
    ? content
    : content.replace(EMOTE, (typed, name: string) => {
        const url = resolveEmote(name)?.url ?? ''
        return /^(https?:\/\/|\/uploads\/)/.test(url) ? `![${name}](${url})` : typed
      })

/** "/poll question | one | two" */
function quickPoll(content: string): NewPoll | undefined {
  if (!content.startsWith('/poll')) return undefined
  const [question = '', ...options] = content
    .slice('/poll'.length)
    .split('|')
    .map((piece) => piece.trim())
    .filter(Boolean)
  if (options.length < 2) return undefined
  const most = pollOptsOf(S.user)
  if (options.length > most) toast(`📊 Poll capped at ${most} options (your tier) — extras dropped`)
  return { question, options: options.slice(0, most) }
}

/** How it looks until the world has it. */
const pendingRow = ({ content, attachments, to, key }: Draft): ClientMessage => ({
  id: `pending-${key}`,
  ...to,
  authorId: S.user?.id ?? '',
  content,
  createdAt: new Date().toISOString(),
  editedAt: null,
  attachments,
  embeds: [],
  reactions: [],
  pinned: false,
  poll: null,
  fx: ownFx(),
  pending: true,
})

type Outcome = 'sent' | 'queued' | 'refused'

function failed({ content, attachments, to, key, poll }: Draft, error: unknown): Outcome {
  const noAnswer = error instanceof ApiError && error.status === 0
  if (noAnswer && !poll && queueOffline({ id: key, content, attachments, ...to })) {
    toast('📴 Send failed — queued in outbox, will retry')
    return 'queued'
  }
  const words = wordsOf(error)
  const wait = /Slowmode: wait (\d+)s/.exec(words)?.[1]
  if (wait) slowCountdown(Number(wait))
  toast(`⚠️ ${words}`)
  return 'refused'
}

/** Shows the message at once and hands it to the world. */
async function post(written: Draft): Promise<Outcome> {
  const row = pendingRow(written)
  if (isOpenPlace(written.to)) addMessage(row)
  const content = await sealed(written)
  if (content === undefined) {
    dropMessages(row.id)
    return 'refused'
  }
  // The world knows it by what travels.
  if (content !== written.content) changeMessage({ ...row, content })
  const draft = { ...written, content }
  const { attachments, poll, to, key } = draft
  const body = {
    key,
    content,
    replyTo: to.replyTo,
    threadParent: to.threadParent,
    attachments,
    poll,
    tts: content.startsWith('/tts '),
    fx: row.fx,
  }
  try {
    const { message } = await api<{ message: ClientMessage }>(
      'POST',
      path`/api/channels/${to.channelId}/messages`,
      body,
    )
    dropMessages(row.id)
    if (isOpenPlace(to)) addMessage(message)
    burstOnSend(written.content)
    flyOnSend(written.content)
    haptic('send')
    return 'sent'
  } catch (error) {
    const outcome = failed(draft, error)
    // What waits for the connection stays in sight.
    if (outcome !== 'queued') dropMessages(row.id)
    return outcome
  }
}

/** What the world refused goes back to where it was written. */
function handBack(text: string, to: Place) {
  fillComposer(text)
  if (!isOpenPlace(to)) return
  S.replyTo ??= heldMessage(to.replyTo) ?? null
  repaint()
}

/** Texts that are too long for one message go as several, one after another: the first is the reply and has the files. */
async function postAll(draft: Draft, written: string) {
  const { content, poll, to } = draft
  const split = isSealedPlace(to.channelId) ? splitSealed : splitLong
  const parts = poll ? [content] : split(content, msgLenOf(S.user))
  if (parts.length > 1) toast(`✂️ Long message split into ${parts.length} sends`)
  const outcomes = new Set<Outcome>()
  for (const [i, part] of (parts.length ? parts : ['']).entries()) {
    const own = i ? { attachments: [], to: { ...to, replyTo: null } } : {}
    const outcome = await post({ ...draft, ...own, content: part, key: newKey() })
    outcomes.add(outcome)
    if (outcome !== 'refused') continue
    if (written) handBack(i ? parts.slice(i).join('') : written, to)
    break
  }
  return outcomes.size === 1 && outcomes.has('sent')
}

/**
 * Posts the composer's text, or the given one, and answers whether the world took it.
 * It reports every failure itself.
 */
export async function sendMessage(
  text?: string,
  { attachments = [], poll, to = openPlace(), typed = text === undefined }: SendOptions = {},
) {
  if (!to.channelId) return false
  const written = text ?? field()?.value ?? ''
  if (heldMessage(to.threadParent)?.threadArchived && !poll) {
    toast('🔒 Thread archived — start a new thread (mods can reopen it)')
    if (text !== undefined && typed) fillComposer(text)
    return false
  }
  const quick = poll ? undefined : quickPoll(written.trim())
  const content = quick ? `📊 ${quick.question}` : withEmotes(written.trim())
  const asked = poll ?? quick ?? null
  if (!content && !attachments.length && !asked) return false
  const draft: Draft = { content, attachments, poll: asked, to, key: newKey() }
  S.stickBottom = true
  if (S.replyTo?.id === to.replyTo) S.replyTo = null
  if (text === undefined) clearComposer()
  // What is sealed waits sealed: it fails first, and is kept then.
  const waits = !navigator.onLine && !asked && !isSealedPlace(to.channelId)
  if (waits && queueOffline({ id: draft.key, content, attachments, ...to })) {
    toast('📴 Offline — queued, will send on reconnect')
    if (isOpenPlace(to)) addMessage(pendingRow(draft))
    repaint()
    return false
  }
  tellWriting(to.channelId)
  // What is sealed is shown to no translator.
  const isPlain = text === undefined && !asked && !attachments.length && !isSealedPlace(to.channelId)
  if (isPlain) draft.content = await withTranslation(content)
  return postAll(draft, typed ? written : '')
}

let sending = false
const SLOW = 600

/** The composer sends one message at a time. */
export async function sendFromComposer() {
  if (sending || takeCommand(field()?.value ?? '', sendMessage)) return
  sending = true
  const button = document.querySelector('#btn-send')
  const slow = setTimeout(() => button?.setAttribute('aria-busy', 'true'), SLOW)
  try {
    const sent = sendMessage()
    suggestNames()
    await sent
  } finally {
    sending = false
    clearTimeout(slow)
    button?.removeAttribute('aria-busy')
    giveBack()
    autosizeComposer()
    noteDraft()
  }
}
