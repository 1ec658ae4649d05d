/** Painting: every view on screen follows the page's state, once a frame. */
import { render } from 'lit-html'

interface View {
  selector: string
  template: () => unknown
  place: HTMLElement | null
}

const views: View[] = []
let due = 0

function paint(view: View) {
  if (!view.place?.isConnected) view.place = document.querySelector<HTMLElement>(view.selector)
  // What stands in a hidden part of the page is painted when that part is shown.
  if (!view.place || view.place.closest('[hidden]')) return
  try {
    render(view.template(), view.place)
  } catch (error) {
    reportError(error)
  }
}

/** Gives the element its content, now and at every repaint. Answers a function that repaints it alone. */
export function view(selector: string, template: () => unknown) {
  const own = { selector, template, place: null }
  views.push(own)
  repaint()
  return () => paint(own)
}

/** Paints every view on screen, once, in the next frame. */
export function repaint() {
  due ||= requestAnimationFrame(paintNow)
}

/** Paints what is due at once, so that the next line may measure, scroll or focus. */
export function paintNow() {
  if (!due) return
  cancelAnimationFrame(due)
  due = 0
  for (const view of views) paint(view)
}

const EDGE = 8

/** Where something of that size may stand along one side of the window, as near as can be to `at`, so that all of it shows. */
export const keepInside = (at: number, size: number, room: number) => Math.max(EDGE, Math.min(at, room - size - EDGE))
