/** Bars that are dragged to give a list, or the game, more room. */
import { html, nothing } from 'lit-html'
import { lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

interface Room {
  /** The element's id, and where its height is kept. */
  id: string
  key: string
  least: number
  /** How much of the window's height stays free of it. */
  free: number
}

const STEP = 40
const heights = new Map<string, number>()

/** The height that someone gave it, in pixels. */
export function heightOf({ key, least }: Pick<Room, 'key' | 'least'>) {
  const height = heights.get(key) ?? Number(lsGet(key))
  return height > least || heights.has(key) ? height : undefined
}

function give({ key, least, free }: Room, height: number) {
  heights.set(key, Math.max(least, Math.min(height, innerHeight - free)))
  repaint()
}

const keep = ({ id, key }: Room) =>
  requestAnimationFrame(() => lsSet(key, String(Math.round(document.getElementById(id)?.offsetHeight ?? 0))))

function drag(room: Room, event: PointerEvent) {
  const bar = event.currentTarget
  const box = document.getElementById(room.id)
  if (!(bar instanceof HTMLElement) || !box) return
  event.preventDefault()
  bar.setPointerCapture(event.pointerId)
  const before = box.offsetHeight
  let moved = false
  bar.onpointermove = ({ clientY }) => {
    moved ||= Math.abs(clientY - event.clientY) > 2
    if (moved) give(room, before + clientY - event.clientY)
  }
  bar.onpointerup = bar.onpointercancel = () => {
    bar.onpointermove = bar.onpointerup = bar.onpointercancel = null
    if (moved) keep(room)
  }
}

export const resizeBar = (room: Room, words: string, tip: string, id?: string) => {
  const reset = () => {
    heights.delete(room.key)
    lsDrop(room.key)
    repaint()
  }
  const byKey = (event: KeyboardEvent) => {
    const way = { ArrowUp: -STEP, ArrowDown: STEP }[event.key]
    if (!way) return
    event.preventDefault()
    give(room, (document.getElementById(room.id)?.offsetHeight ?? 0) + way)
    keep(room)
  }
  return html`
    <div class="resize" id=${id ?? nothing} role="separator" aria-orientation="horizontal" tabindex="0" aria-label=${tip} data-tip=${tip}
      @pointerdown=${(event: PointerEvent) => drag(room, event)} @dblclick=${reset} @keydown=${byKey}><span>${words}</span></div>`
}

/** A list of results that can be made as high as someone likes. */
export const resultBox = (id: string, content: unknown, hidden = false) => {
  const room = { id, key: `bm_retro_h_${id}`, least: 80, free: 120 }
  const height = heightOf(room)
  return html`
    <div id=${id} class="results" ?hidden=${hidden} style=${height ? `max-height: ${height}px` : nothing}>${content}</div>
    ${hidden ? nothing : resizeBar(room, '··· DRAG TO RESIZE ···', 'Drag up/down to resize — double-click resets')}`
}
