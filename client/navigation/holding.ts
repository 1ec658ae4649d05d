/** Press and hold opens the menu that a right-click does, also on phones whose browser has no such event. */
const HOLD = 600
/** A finger is never quite still. */
const STILL = 10

let timer = 0

const stop = () => clearTimeout(timer)

/** The press that opened the menu does nothing else when it ends. */
const swallow = () =>
  addEventListener('touchend', (event) => event.preventDefault(), { capture: true, once: true, passive: false })

export function followHolding() {
  let from = { x: 0, y: 0 }
  addEventListener(
    'touchstart',
    ({ touches, target }) => {
      stop()
      const [finger] = touches
      if (!finger || touches.length > 1 || !(target instanceof Element) || target.closest('input, textarea')) return
      const { clientX, clientY } = finger
      from = { x: clientX, y: clientY }
      timer = window.setTimeout(() => {
        const asked = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY })
        // Whoever opens a menu of the page's own takes the event for itself.
        if (!target.dispatchEvent(asked)) swallow()
      }, HOLD)
    },
    { passive: true },
  )
  addEventListener(
    'touchmove',
    ({ touches: [finger] }) => {
      if (finger && Math.hypot(finger.clientX - from.x, finger.clientY - from.y) > STILL) stop()
    },
    { passive: true },
  )
  for (const end of ['touchend', 'touchcancel']) addEventListener(end, stop)
  // The browser has one of its own.
  addEventListener('contextmenu', stop, true)
}
