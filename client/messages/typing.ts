/** Who is writing in the open conversation. */
import { html, nothing } from 'lit-html'
import { isRecording } from '../media/recorder.ts'
import { isUploading } from '../media/upload.ts'
import { hear, tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { isIncognito } from '../people/accounts.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { openId } from './held.ts'

/**
 * A typist vanishes this many milliseconds after the last sign of life. It has to stay above
 * EVERY: someone who keeps typing is told again after 2,500 ms, which renews the 3,000 ms before
 * they run out, so the line doesn't flicker.
 */
const LASTS = 3_000
const EVERY = 2_500

interface Typist {
  timer: number
  /** What they do instead of typing. */
  how: string
}

/** By conversation and person, in the order in which they began. */
const typists = new Map<string, Map<string, Typist>>()

const someone = (id: string) => html`<b>${nameOf(id, S.guildId)}</b>`

/**
 * What someone does instead of typing is told only while they are alone. From two people on, all
 * count as typing: with four ids the line names two and adds "2 more".
 */
function words([first = '', second = '', ...more]: readonly string[], how: string) {
  if (!second) return html`${someone(first)} is ${how || 'typing…'}`
  if (!more.length) return html`${someone(first)} and ${someone(second)} are typing…`
  return html`${someone(first)}, ${someone(second)} and ${more.length} more are typing…`
}

/**
 * Shows the open conversation only, though typists of others are kept too.
 */
const paint = view('#typing', () => {
  const here = typists.get(openId())
  const ids = [...(here?.keys() ?? [])]
  return ids.length
    ? html`<i class="ripple" aria-hidden="true"></i><span id="typing-text">${words(ids, here?.get(ids[0] ?? '')?.how ?? '')}</span>`
    : nothing
})

/**
 * Runs when the time is up and also when a message arrives, so the person may not be listed at
 * all; then nothing but a repaint happens. An emptied conversation is dropped from the map.
 */
function stop(channelId: string, userId: string) {
  const here = typists.get(channelId)
  clearTimeout(here?.get(userId)?.timer)
  here?.delete(userId)
  if (!here?.size) typists.delete(channelId)
  paint()
}

async function showTyping({ channelId, userId, how }: { channelId: string; userId: string; how: string }) {
  if (!userId || userId === S.user?.id) return
  const here = typists.get(channelId) ?? new Map<string, Typist>()
  typists.set(channelId, here)
  // The old timer has to go first, or it would remove the person in the middle of the renewed
  // time. Setting an existing key again keeps its place, so the order of names stays steady.
  clearTimeout(here.get(userId)?.timer)
  here.set(userId, { how, timer: window.setTimeout(stop, LASTS, channelId, userId) })
  paint()
  // The line is painted at once and again when the name had to be fetched.
  if (await ensureUsers([userId])) paint()
}

export function followTyping() {
  hear('typing', showTyping)
  hear('message_create', ({ channelId, authorId }) => stop(channelId, authorId))
}

/** Tells the others that something is being written there, unless the person is here incognito. */
export function tellWriting(channelId: string, how?: string) {
  if (!isIncognito()) tell('typing', { channelId, ...(how && { how }) })
}

/**
 * When typing was last told, in epoch milliseconds. All conversations share it, so after a switch
 * the next one may wait up to 2,500 ms.
 */
let told = 0

/** Tells the others, every few seconds at most. */
export function tellTyping() {
  const channelId = openId()
  if (!channelId || Date.now() - told < EVERY) return
  told = Date.now()
  tellWriting(channelId, isRecording() ? 'recording 🎤' : isUploading() ? 'uploading 📤' : undefined)
}
