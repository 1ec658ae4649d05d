/** Other ways to show the conversation, chosen by the page's address: on a television, a watch, a stream, a headset. */
import './display-modes.css'
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { paintNow, repaint, view } from '../page/views.ts'
import { openChannel } from '../places/open.ts'
import { isVoice } from '../places/rights.ts'
import { toggleReact } from './reactions.ts'

const EVERY = 2_000

/** To the next channel or the one before, round and round. */
function turnChannel(event: KeyboardEvent) {
  const by = Number(event.key === 'ArrowDown') - Number(event.key === 'ArrowUp')
  const { target } = event
  if (!by || (target instanceof Element && target.closest('input, textarea, select, dialog, #ctx-menu'))) return
  const channels = S.activeGuild?.channels.filter((channel) => !isVoice(channel)) ?? []
  const at = channels.findIndex(({ id }) => id === S.channelId)
  const next = channels.at((at + by) % channels.length)
  if (!next) return
  event.preventDefault()
  event.stopPropagation()
  openChannel(next.id)
}

function react(emoji: string) {
  const newest = S.messages.findLast(({ authorId, pending }) => !pending && authorId !== S.user?.id)
  if (!newest) return toast('Nothing to react to yet')
  toggleReact(newest.id, emoji)
  return toast(`Sent ${emoji}`)
}

/** An element of this mode's own, beside the page. */
function addPlace(id: string) {
  document.body.append(Object.assign(document.createElement('div'), { id }))
  return `#${id}`
}

function watch() {
  view(addPlace('watch-bar'), () =>
    ['👍', '❤️', '😂'].map(
      (emoji) => html`<button type="button" aria-label="React ${emoji}" @click=${() => react(emoji)}>${emoji}</button>`,
    ),
  )
}

/** The newest rows stay at the lower edge. */
function overlay() {
  // A dark page paints a ground of its own.
  document.documentElement.style.setProperty('color-scheme', 'normal', 'important')
  setInterval(() => {
    S.stickBottom = true
    repaint()
    paintNow()
    const list = document.querySelector('#messages')
    if (list) list.scrollTop = list.scrollHeight
  }, EVERY)
}

const SHOWN = 12
const FAREST = 160

/** The same picture for either eye, which moves as the person drags it. */
function headset() {
  const halves = [0, 1].map(() => document.createElement('div'))
  const room = Object.assign(document.createElement('div'), { id: 'headset' })
  room.append(...halves)
  document.body.append(room)
  let [from, moved, shown] = [0, 0, '']
  const drag = ({ clientX }: PointerEvent) => {
    const by = Math.max(-FAREST, Math.min(FAREST, moved + clientX - from))
    for (const half of halves) half.style.translate = `${by}px`
    return by
  }
  room.addEventListener('pointerdown', (press) => {
    from = press.clientX
    addEventListener('pointermove', drag)
    const release = (event: PointerEvent) => {
      moved = drag(event)
      removeEventListener('pointermove', drag)
    }
    addEventListener('pointerup', release, { once: true })
  })
  setInterval(() => {
    const rows = [...document.querySelectorAll('#messages .message')].slice(-SHOWN)
    const now = rows.map(({ outerHTML }) => outerHTML).join('')
    if (now === shown) return
    shown = now
    for (const half of halves) {
      half.replaceChildren(...rows.map((row) => row.cloneNode(true)))
      for (const named of half.querySelectorAll('[id]')) named.removeAttribute('id')
    }
  }, EVERY)
}

const MODES = {
  tv: () => addEventListener('keydown', turnChannel, true),
  watch,
  overlay,
  xr: headset,
}

export function displayModes() {
  const query = new URLSearchParams(location.search)
  const mode = (Object.keys(MODES) as (keyof typeof MODES)[]).find((name) => query.has(name))
  if (!mode) return
  document.body.dataset.display = mode
  MODES[mode]()
}
