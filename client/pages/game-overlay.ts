/** The small window over a running game: the last messages of one conversation, a line to write, the call's buttons. */
import './overlay/game-overlay.css'
import { html, nothing, render } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { repeat } from 'lit-html/directives/repeat.js'
import type { Message } from '../../common/records/message.ts'
import { icon, iconButton } from '../page/icons.ts'
import { attachmentsOf } from './overlay/attachments.ts'
import {
  askForContext,
  complain,
  drawnBy,
  followContext,
  loadChannels,
  openConversation,
  poll,
  send,
  shown,
  textGroups,
  writer,
} from './overlay/conversation.ts'
import { kept } from './overlay/kept.ts'
import { ask, isSignedIn } from './overlay/own-world.ts'
import {
  applyLook,
  command,
  panels,
  panelsDrawnBy,
  place,
  settingsPanel,
  stayOnTop,
  voicePanel,
} from './overlay/panels.ts'
import { textOf } from './overlay/text.ts'

const TICK = 2_500
const state = { isLocked: false, isAsking: false }

/** Everyone has a colour of their own, which follows from their id. */
const hueOf = (id: string) => [...Array(id.length).keys()].reduce((hue, at) => (hue * 31 + id.charCodeAt(at)) % 360, 0)

/** What a row shows: while it stays the same, so does the row. */
const signature = ({ attachments = [], content, editedAt = '', reactions = [] }: Message) =>
  [content, attachments.map(({ url }) => url).join(','), reactions.length, editedAt].join('|')

const time = (at: string) => new Date(at).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' })

/**
 * Rich content, meaning drawn emojis and attachments, belongs to the enhanced mode; otherwise the
 * row has the writer, the text and the time.
 */
const row = (message: Message) => {
  const { attachments, authorId, content, createdAt } = message
  const isRich = kept.mode === 'enhanced'
  const draw = () => html`
    <b style="color: hsl(${hueOf(authorId)} 80% 72%)">${writer(authorId)}</b>
    <span dir="auto">${textOf(content, isRich ? shown.emojis : undefined)}</span>
    ${isRich ? attachmentsOf(attachments, () => paint(true)) : nothing}
    <time>${time(createdAt)}</time>`
  // `guard` compares these one by one by identity and calls `draw` again only when one differs.
  // The writer is among them because a name may be learnt after the row was drawn, `shown.emojis`
  // because takeEmojis puts a new Map in its place, and `redraws` so that paint(true) can force a
  // redraw. Whatever else `draw` comes to depend on must be added here, or the row goes stale.
  const state = [signature(message), writer(authorId), kept.mode, kept.vq, shown.emojis, redraws]
  return html`<li class=${authorId === shown.me?.id ? 'own' : ''}>${guard(state, draw)}</li>`
}

function choose({ currentTarget: picker }: Event) {
  if (!(picker instanceof HTMLSelectElement)) return
  openConversation({ cid: picker.value, name: picker.selectedOptions[0]?.text.trim() ?? '' })
}

/**
 * The conversation may be in none of the groups, for example before the channels have loaded. It
 * then gets an option of its own at the end, so that the picker doesn't show some other channel as
 * chosen.
 */
const channelPicker = () => html`
  <select id="channel" aria-label="Channel" title="Channel" @change=${choose}>
    ${textGroups().map(
      ({ label, channels }) => html`
        <optgroup label=${label}>
          ${channels.map(({ id, name }) => html`<option value=${id} ?selected=${id === shown.cid}>${name}</option>`)}
        </optgroup>`,
    )}
    ${textGroups().some(({ channels }) => channels.some(({ id }) => id === shown.cid)) ? nothing : html`<option value=${shown.cid} selected>${shown.name}</option>`}
  </select>`

/**
 * The request goes out through localStorage, and followContext looks for the answer at every tick.
 * The "…" stays for 3 seconds, a little longer than one tick of 2.5, and goes whether or not an
 * answer came.
 */
function follow() {
  askForContext()
  state.isAsking = true
  paint()
  setTimeout(() => {
    state.isAsking = false
    paint()
  }, 3_000)
}

function toggleLock() {
  state.isLocked = !state.isLocked
  globalThis.brimlakeWidget?.lock(state.isLocked).catch(() => {})
  paint()
}

function toggleSettings() {
  panels.settingsOpen = !panels.settingsOpen
  paint()
}

/**
 * The steps go from the surest to the last resort: the desktop bridge if there is one, then the
 * browser's own close. The message is seen only if the window outlived both.
 */
async function closeWindow() {
  await globalThis.brimlakeWidget?.close().catch(() => {})
  window.close()
  complain('Close me with your window controls (web pages cannot close themselves)', true)
}

/**
 * Without preventDefault the browser would submit the form itself and load the page anew.
 */
function write(event: Event) {
  event.preventDefault()
  const field = document.querySelector<HTMLInputElement>('#say')
  if (field) send(field)
}

const page = () => html`
  <header>
    <h1 dir="auto">${shown.name}</h1>
    ${state.isAsking ? '…' : iconButton('pin', "Follow main window's channel", follow)}
    ${iconButton('settings', 'Widget settings', toggleSettings, panels.settingsOpen)}
    ${iconButton(state.isLocked ? 'lock' : 'unlock', 'Lock: clicks pass through to the game (Ctrl+Shift+F)', toggleLock, state.isLocked)}
    ${iconButton('close', 'Close widget', closeWindow)}
  </header>
  ${channelPicker()}
  <ol id="list" role="log" aria-label="Messages">${repeat(shown.messages, ({ id }) => id, row)}</ol>
  ${voicePanel()}
  ${settingsPanel()}
  ${
    isSignedIn
      ? html`<form id="composer" @submit=${write}><input id="say" maxlength="2000" placeholder="Message…" aria-label="Message" autocomplete="off"><button class="icon-button main" aria-label="Send">${icon('send')}</button></form>`
      : nothing
  }
  <p id="fault" role="alert" ?hidden=${!shown.fault}>${shown.fault}</p>`

/**
 * The array that was last drawn, compared by identity: a new conversation or a poll with other
 * message ids puts a new array in `shown`, while a change of panels leaves it as it is.
 */
let painted: readonly Message[] | undefined
let redraws = 0

/** The list follows its newest message. `whole` draws every row anew. */
function paint(whole = false) {
  if (whole) redraws++
  const place = document.querySelector<HTMLElement>('#overlay')
  if (!place) return
  render(page(), place)
  // Stops here when the messages are the same array, so that opening the settings or a voice
  // update doesn't pull a reader who has scrolled up back to the end. Scrolling comes after render
  // because scrollHeight must include the new rows.
  if (painted === shown.messages) return
  painted = shown.messages
  const list = document.querySelector('#list')
  list?.scrollTo(0, list.scrollHeight)
}

/** A picture shows whole at a press, and small again at the next. */
function togglePicture({ target }: Event) {
  // Listens on the document, since pictures come and go with their rows. The class is changed on
  // the element itself, and a repaint keeps it because the template's class is fixed text.
  if (target instanceof HTMLImageElement && target.matches('.shown')) target.classList.toggle('whole')
}

function followWindow() {
  const bridge = globalThis.brimlakeWidget
  if (!bridge) return
  // The listener is set before the command below is given, so a voice event that follows from it
  // is not missed.
  bridge.onVoice((voice) => {
    panels.voice = voice
    paint()
  })
  command('state')
}

async function start() {
  // Both hooks come first: until drawnBy has run, `complain` would store its words without drawing
  // them.
  drawnBy(paint)
  panelsDrawnBy(paint)
  applyLook()
  followWindow()
  document.addEventListener('click', togglePicture)
  if (!isSignedIn) return complain('Log in (with Remember me) in the main window first, then reopen me with 🎮.')
  // The address ends in something like #cid=42&name=%23general, which gives cid "42" and name
  // "#general". An absent or empty name becomes "#chat".
  const given = new URLSearchParams(location.hash.slice(1))
  Object.assign(shown, { cid: given.get('cid') ?? '', name: given.get('name') || '#chat' })
  paint()
  globalThis.brimlakeWidget?.onCtx((context) => void openConversation(context))
  place()
  stayOnTop()
  try {
    const { user } = await ask<{ user: NonNullable<typeof shown.me> }>('GET', '/api/auth/me')
    shown.me = user
    shown.names.set(user.id, user.username)
  } catch (error) {
    // The start goes on after this; without `shown.me` no row is marked as one's own.
    complain(`Auth failed: ${error instanceof Error ? error.message : error}`)
  }
  // With no cid from the address, `poll` returns at once and loadChannels opens the first text
  // channel. Both swallow their own failures, so the timer below is set even when the first
  // requests fail.
  await Promise.all([poll(), loadChannels()])
  setInterval(() => {
    // Goes first because it changes `shown.cid` before it returns, so the poll after it already
    // asks for the new conversation.
    followContext()
    poll()
  }, TICK)
}

start()
