/** Pictures over the whole window, to be looked at closely. */
import './lightbox.css'
import { html, render } from 'lit-html'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'

const MOST = 50
const STEP = 1.4
const PRESETS = [1, 2, 10, 20, 50]

/**
 * Set only while a lightbox is open, so closing twice does nothing.
 */
let close: (() => void) | undefined
export const closeLightbox = () => close?.()

const round = (scale: number) => Math.round(scale * 100) / 100

async function save(url: string, label: string, button: EventTarget | null) {
  if (button instanceof HTMLButtonElement) button.disabled = true
  try {
    const answer = await fetch(url)
    // `fetch` doesn't reject on a status such as 404, which would otherwise be saved as a picture.
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    // The bytes go through an object URL because browsers ignore the `download` name for addresses
    // of another origin.
    const href = URL.createObjectURL(await answer.blob())
    const download = label.split('/').at(-1)?.slice(0, 80) || 'brimlake-image'
    Object.assign(document.createElement('a'), { href, download }).click()
    // Revoking at once could cut off a download that is just starting.
    setTimeout(() => URL.revokeObjectURL(href), 5_000)
  } catch {
    toast('⚠️ Download failed')
  }
  if (button instanceof HTMLButtonElement) button.disabled = false
}

export function openLightbox(url: string, label = 'image') {
  // Closing comes first: it gives the focus back, so `before` below is the page's own element and
  // not a button of the box just removed.
  closeLightbox()
  if (!url) return
  const before = document.activeElement
  const box = Object.assign(document.createElement('div'), { id: 'bm-lightbox', role: 'dialog', ariaLabel: label })
  let scale = 1
  // How far the picture is shifted, in window pixels; the scale doesn't multiply it.
  let at = { x: 0, y: 0 }
  let drag: { x: number; y: number } | undefined
  /** Where each finger is: two of them spread the picture. */
  const fingers = new Map<number, PointerEvent>()
  const picture = () => box.querySelector('img')

  function draw() {
    const own = picture()
    if (!own) return
    own.style.transform = `translate(${at.x}px, ${at.y}px) scale(${scale})`
    own.classList.toggle('zoomed', scale > 1)
  }

  function reset() {
    scale = 1
    at = { x: 0, y: 0 }
    draw()
  }

  /** The point stays where it is; the middle of the picture when none is given. */
  function zoom(factor: number, point?: { clientX: number; clientY: number }) {
    // The rectangle on screen already includes the present shift and scale, so distances in it are
    // window pixels.
    const shown = picture()?.getBoundingClientRect()
    if (!shown) return
    const x = point ? point.clientX - shown.left : shown.width / 2
    const y = point ? point.clientY - shown.top : shown.height / 2
    const next = Math.min(MOST, Math.max(1, round(scale * factor)))
    // Taken from the limited scale, not from `factor`: at the upper limit it is 0 and the picture
    // doesn't creep.
    const grows = next / scale - 1
    // The sum counts on scaling from the top left corner. From 1 to 2, a point 100 pixels in would
    // land at 200, so the picture shifts by -100. At scale 1 it returns to its place.
    at = next === 1 ? { x: 0, y: 0 } : { x: Math.round(at.x - x * grows), y: Math.round(at.y - y * grows) }
    scale = next
    draw()
  }

  const preset = (wanted: number) => () => {
    // Back to 1 first, so that the factor given to `zoom` is the wanted scale itself.
    reset()
    if (wanted > 1) zoom(wanted)
  }
  const wheel = (event: WheelEvent) => {
    event.preventDefault()
    zoom(event.deltaY < 0 ? 1.2 : 1 / 1.2, event)
  }
  const twice = (event: MouseEvent) => (scale > 1 ? reset() : zoom(2.5, event))
  const press = (event: PointerEvent) => {
    if (!(event.currentTarget instanceof Element)) return
    fingers.set(event.pointerId, event)
    // With the pointer captured, moves still arrive when it leaves the picture.
    if (scale > 1 || fingers.size > 1) event.currentTarget.setPointerCapture(event.pointerId)
    // Keeps the pointer's place less the shift: pressed at 300 with a shift of 40 gives 260, and a
    // move to 310 then gives 50. A second finger ends the drag, so that spreading and dragging
    // don't both move the picture.
    drag = scale > 1 && fingers.size === 1 ? { x: event.clientX - at.x, y: event.clientY - at.y } : undefined
  }
  function spread(event: PointerEvent) {
    const other = [...fingers.values()].find(({ pointerId }) => pointerId !== event.pointerId)
    const before = fingers.get(event.pointerId)
    if (!other || !before) return
    // Fingers at the same point count as 1 pixel apart, which avoids dividing by 0.
    const apart = (own: PointerEvent) => Math.hypot(own.clientX - other.clientX, own.clientY - other.clientY) || 1
    const factor = apart(event) / apart(before)
    // The scale keeps two decimals: smaller steps add up until they show.
    if (round(scale * factor) === scale) return
    // Stored only once a step counts. From 200 to 200.8 pixels at scale 1 rounds to no change, so
    // the next move is still measured from 200.
    fingers.set(event.pointerId, event)
    zoom(factor, { clientX: (event.clientX + other.clientX) / 2, clientY: (event.clientY + other.clientY) / 2 })
  }
  const move = (event: PointerEvent) => {
    if (fingers.size > 1) spread(event)
    if (!drag) return
    at = { x: Math.round(event.clientX - drag.x), y: Math.round(event.clientY - drag.y) }
    draw()
  }
  const release = ({ pointerId }: PointerEvent) => {
    fingers.delete(pointerId)
    // A finger that stays down must press anew before it drags.
    drag = undefined
  }
  // Clicks on the picture and the bar bubble up to here too; only the bare ground around them
  // closes.
  const beside = ({ target }: Event) => target === box && closeLightbox()
  const acts: Readonly<Record<string, () => void>> = {
    Escape: closeLightbox,
    '+': () => zoom(STEP),
    '-': () => zoom(1 / STEP),
    '0': reset,
  }
  const keys = (event: KeyboardEvent) => {
    const act = acts[event.key]
    // With Ctrl or Meta held, keys such as + remain the browser's own zoom.
    if (event.ctrlKey || event.metaKey || !act) return
    // Caught on the window in the capture phase, so handlers further down don't also act on
    // Escape.
    event.stopPropagation()
    act()
  }

  close = () => {
    close = undefined
    // The `true` must match the one given when listening, or the listener would stay after
    // closing.
    removeEventListener('keydown', keys, true)
    box.remove()
    if (before instanceof HTMLElement) before.focus()
  }
  render(
    html`
      <img src=${url} alt=${label} draggable="false" @wheel=${wheel} @dblclick=${twice} @pointerdown=${press} @pointermove=${move} @pointerup=${release} @pointercancel=${release}>
      <div class="bm-lb-bar">
        <span>${label}</span>
        <button type="button" data-lbzoom="out" title="Zoom out" aria-label="Zoom out" @click=${() => zoom(1 / STEP)}>−</button>
        <button type="button" data-lbzoom="reset" title="Reset" aria-label="Reset" @click=${reset}>${icon('retry')}</button>
        <button type="button" data-lbzoom="in" title="Zoom in" aria-label="Zoom in" @click=${() => zoom(STEP)}>+</button>
        ${PRESETS.map((own) => html`<button type="button" data-lbset=${own} title="${own}00%" @click=${preset(own)}>${own}x</button>`)}
        <button type="button" data-lbdl title="Download" aria-label="Download" @click=${({ currentTarget }: Event) => save(url, label, currentTarget)}>${icon('download')}</button>
        <button type="button" data-lbx title="Close" aria-label="Close" @click=${closeLightbox}>${icon('close')}</button>
      </div>`,
    box,
  )
  box.addEventListener('click', beside)
  addEventListener('keydown', keys, true)
  // The box must be in the page before its close button can take the focus.
  document.body.append(box)
  box.querySelector<HTMLElement>('[data-lbx]')?.focus()
}
