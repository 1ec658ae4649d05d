/** Play that pays: the page tells the world of each minute that someone really played. */
import { html } from 'lit-html'
import { repaint } from '../page/views.ts'
import { emulator } from './contract.ts'
import { snakeLives } from './snake.ts'
import { ask } from './world.ts'

/**
 * `banked` and `lifetime` are seconds, which `hours` turns into tenths of an hour; `paid` matters
 * just by being above zero.
 */
interface Earned {
  banked?: number
  lifetime?: number
  paid?: number
}

const BEAT = 60_000
/** Whoever touches nothing for this long has gone away. */
const ATTENTION = 90_000

let arcadeLastInput = 0
let words = ''

/** Tenths of an hour, rounded down. */
const hours = (seconds = 0) => Math.floor(seconds / 360) / 10

export const earned = () => html`<span id="arcadestat">${words}</span>`

function tell(next: string) {
  words = next
  repaint()
}

/**
 * A gamepad's buttons raise no event on the document, so they are read here, and a button held at
 * this moment counts as input. The last input begins at 0, so nothing counts before the first
 * touch or key.
 */
function arcadeActive() {
  if (document.hidden || !(snakeLives() || emulator().settings?.gameUrl)) return false
  const pads = navigator.getGamepads?.() ?? []
  if (pads.some((pad) => pad?.buttons.some(({ pressed }) => pressed))) arcadeLastInput = Date.now()
  return Date.now() - arcadeLastInput <= ATTENTION
}

async function beat() {
  if (!arcadeActive()) return
  // A failed request leaves the line as it stood, and the next beat tries again.
  const answer = await ask<Earned>('POST', '/api/arcade/heartbeat', { secs: BEAT / 1_000 }).catch(() => undefined)
  if (!answer) return
  const paid = (answer.paid ?? 0) > 0
  // With 9,359 seconds banked the line reads 2.5h: 25 whole tenths, the rest dropped.
  tell(
    paid
      ? '🎉 +1,000💎 for 5h of play! Keep going — next 1,000💎 at the next 5h.'
      : `⛏️ ${hours(answer.banked)}h / 5h banked`,
  )
}

export async function startEarning() {
  // Capturing at the document notes the input even when the element below stops the event from
  // rising.
  for (const event of ['keydown', 'pointerdown', 'touchstart'])
    document.addEventListener(event, () => (arcadeLastInput = Date.now()), { passive: true, capture: true })
  setInterval(beat, BEAT)
  const status = await ask<Earned>('GET', '/api/arcade/status').catch(() => undefined)
  if (typeof status?.banked === 'number')
    tell(`⛏️ ${hours(status.banked)}h / 5h banked · lifetime ${hours(status.lifetime)}h`)
}
