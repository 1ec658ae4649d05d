/** The sides of the app: the sidebar as wide as someone likes it, or out of the way; on a phone, drawers that follow the thumb. */
import { when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { closeDrawers } from '../places/open.ts'
import { isNarrow } from '../settings/narrow.ts'

const [NARROWEST, WIDEST] = [180, 480]
const HIDDEN = 'bm_side_hidden'

const applySide = () => document.body.classList.toggle('side-hidden', lsGet(HIDDEN) === '1')

function toggleSide() {
  if (isNarrow()) return document.body.classList.toggle('mnav-open')
  const hides = lsGet(HIDDEN) !== '1'
  lsSet(HIDDEN, hides ? '1' : '0')
  applySide()
  return toast(hides ? 'Panel hidden — ☰ to bring it back' : 'Panel shown')
}

const clamped = (width: number) => Math.round(Math.min(WIDEST, Math.max(NARROWEST, width)))

const keepWidth = (sideW: number) => changeSettings({ layout: { ...S.settings.layout, sideW: clamped(sideW) } })

/** How far the pointer is from the rail. */
function widthAt({ clientX }: PointerEvent) {
  const rail = document.querySelector('#guild-rail')
  if (!rail) return NARROWEST
  const { left, right } = rail.getBoundingClientRect()
  return clamped(rail.matches(':dir(rtl)') ? left - clientX : clientX - right)
}

/** The page follows at once; the settings take it over when the grip is let go. */
function drag(event: PointerEvent) {
  const grip = event.currentTarget
  if (!(grip instanceof HTMLElement)) return
  grip.setPointerCapture(event.pointerId)
  let width = 0
  const move = (own: PointerEvent) => {
    width = widthAt(own)
    document.body.style.setProperty('--side-w', `${width}px`)
  }
  const end = () => {
    grip.removeEventListener('pointermove', move)
    if (width) keepWidth(width)
  }
  grip.addEventListener('pointermove', move)
  grip.addEventListener('lostpointercapture', end, { once: true })
}

const STEP = 10
const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -STEP, ArrowRight: STEP }

function byKey(event: KeyboardEvent) {
  const step = STEPS[event.key]
  const side = document.querySelector('#side')
  if (!step || !side) return
  const by = side.matches(':dir(rtl)') ? -step : step
  event.preventDefault()
  keepWidth((Number.parseInt(getComputedStyle(document.body).getPropertyValue('--side-w'), 10) || 240) + by)
}

function addGrip() {
  const words = 'Drag to resize (double-click to hide)'
  const grip = Object.assign(document.createElement('div'), { id: 'side-drag', title: words, tabIndex: 0 })
  grip.role = 'separator'
  grip.ariaLabel = words
  grip.addEventListener('pointerdown', drag)
  // It selects no text on its way.
  grip.addEventListener('mousedown', (event) => event.preventDefault())
  grip.addEventListener('dblclick', toggleSide)
  grip.addEventListener('keydown', byKey)
  document.querySelector('#side')?.append(grip)
}

const EDGE = 24
const SHORTEST = 60

/** From the left edge the channels come in, and a push to the left takes them away. */
function followSwipes() {
  let from: { x: number; y: number; on: Element } | undefined
  addEventListener(
    'touchstart',
    ({ touches, target }) => {
      const [finger] = touches
      const isOne = finger && touches.length === 1 && target instanceof Element
      from = isOne ? { x: finger.clientX, y: finger.clientY, on: target } : undefined
    },
    { passive: true },
  )
  addEventListener(
    'touchend',
    ({ changedTouches: [finger] }) => {
      if (!from || !finger || !isNarrow()) return
      const { x, y, on } = from
      const by = finger.clientX - x
      if (Math.abs(finger.clientY - y) > SHORTEST || Math.abs(by) < SHORTEST) return
      const isOpen = document.body.classList.contains('mnav-open')
      if (by > 0 && x < EDGE && !isOpen && on.closest('#main')) {
        document.body.classList.remove('mright-open')
        document.body.classList.add('mnav-open')
      } else if (by < 0 && isOpen && on.closest('#side')) closeDrawers()
    },
    { passive: true },
  )
}

export function startSides() {
  applySide()
  addGrip()
  followSwipes()
  when('sideToggled', toggleSide)
}
