/** Brim Snake: a game of the page's own, on a board of twenty by twenty. */
import { html } from 'lit-html'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { playLabel } from './drawn.ts'
import { copy } from './status.ts'

/**
 * A square of the board, or a step of one square when it stands for a direction; y grows
 * downwards, so up is -1.
 */
interface Cell {
  x: number
  y: number
}

const SIDE = 20
const CELL = 20
const TICK = 110
const SWIPE = 24
const KEY = 'bm_snake_best'

/**
 * Looked up with the key in lower case, so W with Shift or Caps Lock steers too.
 */
const WAYS: Readonly<Record<string, Cell>> = {
  arrowup: { x: 0, y: -1 },
  arrowleft: { x: -1, y: 0 },
  arrowdown: { x: 0, y: 1 },
  arrowright: { x: 1, y: 0 },
  w: { x: 0, y: -1 },
  a: { x: -1, y: 0 },
  s: { x: 0, y: 1 },
  d: { x: 1, y: 0 },
}

/**
 * Makes new objects at each call, so a restart carries nothing over. The head comes first in
 * `snake`, and the food sits in the corner until freeCell picks its place.
 */
const begin = () => ({
  snake: [10, 9, 8].map((x) => ({ x, y: 10 })) as readonly Cell[],
  way: { x: 1, y: 0 } as Cell,
  food: { x: 0, y: 0 } as Cell,
  score: 0,
  over: false,
  paused: false,
  /** Set while it moves. */
  timer: 0,
})

let SN = begin()
let best = Number(lsGet(KEY)) || 0
let copied = false

/** Moving right now: neither paused, nor over, nor before its first start. */
export const snakeLives = () => !!SN.timer && !SN.paused && !SN.over

const isOn = (cells: readonly Cell[], { x, y }: Cell) => cells.some((own) => own.x === x && own.y === y)

/** A free cell by chance. A snake that fills the board has won: there is none. */
function freeCell() {
  // Numbers 0 to 399 become squares row by row: 45 gives x 5 and y 2.
  const free = Array.from({ length: SIDE * SIDE }, (_, at) => ({ x: at % SIDE, y: Math.floor(at / SIDE) }))
  const left = free.filter((cell) => !isOn(SN.snake, cell))
  // With nothing left the index is 0 on an empty list, which gives undefined; callers must reckon
  // with that.
  return left[Math.floor(Math.random() * left.length)]
}

/**
 * Made once and put into each render by arcadeArea, so the drawing and the focus outlive a repaint
 * of the area.
 */
const canvas = Object.assign(document.createElement('canvas'), { id: 'snake', width: SIDE * CELL, height: SIDE * CELL })
canvas.tabIndex = 0
canvas.setAttribute('role', 'img')
canvas.setAttribute('aria-label', 'Brim Snake')

function snakeDraw() {
  const pen = canvas.getContext('2d')
  if (!pen) return
  const style = getComputedStyle(document.body)
  const colour = (name: string) => style.getPropertyValue(`--${name}`)
  pen.fillStyle = colour('bg3')
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.fillStyle = colour('accent2')
  pen.beginPath()
  pen.arc((SN.food.x + 0.5) * CELL, (SN.food.y + 0.5) * CELL, 0.38 * CELL, 0, 2 * Math.PI)
  pen.fill()
  for (const [at, { x, y }] of SN.snake.entries()) {
    pen.fillStyle = colour(at ? 'accent' : 'text')
    pen.fillRect(x * CELL + 1, y * CELL + 1, CELL - 2, CELL - 2)
  }
  const [words, size] = SN.over ? ['Game over — Start to retry', 22] : SN.paused ? ['Paused (Space)', 18] : ['', 0]
  if (!words) return
  pen.fillStyle = colour('text')
  pen.textAlign = 'center'
  pen.font = `bold ${size}px ${colour('face')}`
  pen.fillText(words, canvas.width / 2, canvas.height / 2)
}

function show() {
  if (SN.score > best) {
    best = SN.score
    lsSet(KEY, String(best))
  }
  snakeDraw()
  repaint()
}

function snakeTick() {
  // The interval keeps firing through a pause and after the end; this line makes those ticks do
  // nothing until a resume or snakeStart.
  if (SN.over || SN.paused) return
  const [head] = SN.snake
  if (!head) return
  const next = { x: head.x + SN.way.x, y: head.y + SN.way.y }
  const isOut = Math.min(next.x, next.y) < 0 || Math.max(next.x, next.y) >= SIDE
  if (isOut || isOn(SN.snake, next)) {
    SN.over = true
    return show()
  }
  const eats = isOn([SN.food], next)
  // Keeping the last square is what makes the snake grow: 3 squares become 4 after food and stay 3
  // otherwise.
  SN.snake = [next, ...(eats ? SN.snake : SN.snake.slice(0, -1))]
  if (eats) {
    SN.score += 10
    // The grown snake must be in place first, since freeCell leaves out the squares of SN.snake.
    const food = freeCell()
    if (food) SN.food = food
    else SN.over = true
  }
  show()
}

function snakeStart() {
  // A second start without this would leave two intervals moving one snake, at twice the speed.
  clearInterval(SN.timer)
  SN = begin()
  SN.food = freeCell() ?? SN.food
  SN.timer = window.setInterval(snakeTick, TICK)
  copied = false
  show()
  // Keys steer from here on instead of pressing the button again.
  canvas.focus({ preventScroll: true })
}

/** Turning back onto itself is no way. */
function steer(way: Cell) {
  if (SN.over || SN.paused || (way.x === -SN.way.x && way.y === -SN.way.y)) return
  SN.way = way
}

function pause() {
  if (SN.over) return
  SN.paused = !SN.paused
  show()
}

function takeKey(event: KeyboardEvent) {
  const { target, key } = event
  const types = target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'))
  // The listener sits on the window, so it must let go of keys typed into a field, browser
  // shortcuts, and anything pressed while the canvas is out of sight.
  if (types || !canvas.checkVisibility() || event.ctrlKey || event.metaKey || event.altKey) return
  const way = WAYS[key.toLowerCase()]
  if (key !== ' ' && !way) return
  event.preventDefault()
  if (way) steer(way)
  else pause()
}

/** A finger steers by where it is drawn to. */
function takeSwipe(event: PointerEvent) {
  let from = event
  canvas.setPointerCapture(event.pointerId)
  // Assigned as a property, so a new touch replaces the former handler instead of adding one.
  canvas.onpointermove = (now) => {
    const [x, y] = [now.clientX - from.clientX, now.clientY - from.clientY]
    if (Math.max(Math.abs(x), Math.abs(y)) < SWIPE) return
    // Measuring starts anew from each turn, so one long drag can turn several times.
    from = now
    // 30 right and 10 down steers right; equal distances count as up or down.
    steer(Math.abs(x) > Math.abs(y) ? { x: Math.sign(x), y: 0 } : { x: 0, y: Math.sign(y) })
  }
}

export function startSnake() {
  SN.food = freeCell() ?? SN.food
  snakeDraw()
  addEventListener('keydown', takeKey)
  canvas.addEventListener('pointerdown', takeSwipe)
}

async function copyScore() {
  const words = `🐍 Brim Snake: I scored ${SN.score} (best ${best}) — beat that in Retro Room!`
  copied = await copy(words, 'Score copied.')
  repaint()
}

export const arcadeArea = () => html`
  <header>
    <h2>🐍 Brim Snake</h2>
    <p class="hint">Our own game: no ROM, no download, works offline. Arrows or W/A/S/D steer, Space pauses, and a finger steers by swiping.</p>
  </header>
  ${canvas}
  <footer>
    <span id="snakescore">Score ${SN.score} · Best ${best}${copied ? ' — copied, paste in chat' : ''}</span>
    <button type="button" id="snakego" class="main" @click=${snakeStart}>${playLabel('Start')}</button>
    <button type="button" id="snakepost" data-tip="Copy your score for chat" @click=${copyScore}>${label('📋 Copy score')}</button>
  </footer>`
