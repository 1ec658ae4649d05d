/** Beside the call: a line or two in the channel's own chat. */
import { html, nothing } from 'lit-html'
import type { Message } from '../../common/records/message.ts'
import { md } from '../messages/markdown.ts'
import { api, path } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt } from '../page/notices.ts'
import { paintNow, repaint } from '../page/views.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { call } from './call.ts'

/**
 * Shows the last messages of the call's channel and lets the person answer there. The list is read
 * when the dock opens and after each message sent from it, and addToDock appends those that arrive
 * in between. It remembers which channel it belongs to, so that a change of call never shows the
 * old channel's lines.
 */
const MOST = 8
const LONGEST_SHOWN = 160

let isOpen = false
let shown: { channelId: string; messages: readonly Message[] } = { channelId: '', messages: [] }

export const isDockOpen = () => isOpen

function toEnd() {
  repaint()
  // The new lines must be in the page before the height is measured, or the list would stop short
  // of them.
  paintNow()
  const list = document.querySelector('#voice-dock-msgs')
  list?.scrollTo(0, list.scrollHeight)
}

/** Reads the last messages anew. What can't be had leaves the list as it was. */
export async function renderVoiceDock() {
  const { channel } = call
  if (!channel || !isOpen) return
  const answer = await api<{ messages: Message[] }>('GET', path`/api/channels/${channel}/messages?limit=${MOST}`)
  // The person may have changed calls while the answer was on its way.
  if (channel !== call.channel) return
  shown = { channelId: channel, messages: answer.messages }
  toEnd()
  // The lines are already shown by now; names that had to be fetched are filled in by a second
  // painting.
  if (await ensureUsers(answer.messages.map(({ authorId }) => authorId))) repaint()
}

export function toggleDock() {
  isOpen = !isOpen
  repaint()
  renderVoiceDock().catch(() => {})
}

export function addToDock(message: Message) {
  if (!isOpen || message.channelId !== call.channel) return
  // A message that is already listed is replaced and moves to the end, so it never shows twice.
  // With eight in the list, a ninth pushes out the first.
  const others = shown.messages.filter(({ id }) => id !== message.id)
  shown = { ...shown, messages: [...others, message].slice(-MOST) }
  toEnd()
}

async function send(event: SubmitEvent) {
  event.preventDefault()
  // Taken before the first await, since the browser clears currentTarget once the event has been
  // handled.
  const form = event.currentTarget
  if (!(form instanceof HTMLFormElement) || !call.channel) return
  const content = String(new FormData(form).get('text') ?? '').trim()
  const where = path`/api/channels/${call.channel}/messages`
  // When sending fails, the text stays in the field.
  if (!content || !(await attempt(() => api('POST', where, { content }), event.submitter))) return
  form.reset()
  await renderVoiceDock().catch(() => {})
}

const line = ({ authorId, content }: Message) =>
  html`<p><b dir="auto">${nameOf(authorId, call.gid ?? undefined)}</b>: ${md(content.slice(0, LONGEST_SHOWN))}</p>`

export const voiceDock = () => {
  if (!isOpen) return nothing
  const messages = shown.channelId === call.channel ? shown.messages : []
  return html`
    <aside id="voice-dock" aria-label="Chat in this voice channel">
      <div id="voice-dock-msgs">${messages.length ? messages.map(line) : html`<p class="hint">No chatter yet — say hi below.</p>`}</div>
      <form @submit=${send}>
        <input id="voice-dock-input" name="text" maxlength="2000" autocomplete="off" placeholder="Chat in this voice channel…" aria-label="Chat in this voice channel">
        <button id="voice-dock-send" class="main" aria-label="Send">${icon('send')}</button>
      </form>
    </aside>`
}
