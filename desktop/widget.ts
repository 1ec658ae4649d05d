/** The window over a running game: where it stands, whether it stays on top, and whether clicks go through it. */
import type { WidgetContext } from '../common/bridge.ts'
import { push, quietly, type Shell } from './shell.ts'
import { load, openWindow } from './windows.ts'

const MARGIN = 14

/** How far along a free stretch it stands: at its start, its middle or its end. */
const SPOTS: Readonly<Record<string, readonly [across: 0 | 0.5 | 1, down: 0 | 0.5 | 1]>> = {
  tl: [0, 0],
  mt: [0.5, 0],
  tr: [1, 0],
  ml: [0, 0.5],
  mr: [1, 0.5],
  bl: [0, 1],
  mb: [0.5, 1],
  br: [1, 1],
}
const CORNER = [0, 1] as const

const along = (start: number, room: number, size: number, part: 0 | 0.5 | 1) => {
  const ends = { 0: start + MARGIN, 0.5: start + (room - size) / 2, 1: start + room - size - MARGIN }
  return Math.round(ends[part])
}

export function placeWidget(shell: Shell, spot = '') {
  const { widget } = shell.windows
  if (!widget?.isOpen) return
  shell.widgetDock = spot || shell.widgetDock
  quietly(() => {
    const { x, y, width, height } = shell.runtime.workArea()
    const size = widget.size()
    const [across, down] = Object.hasOwn(SPOTS, shell.widgetDock) ? (SPOTS[shell.widgetDock] ?? CORNER) : CORNER
    widget.moveTo(along(x, width, size.width, across), along(y, height, size.height, down))
  })
}

export function setWidgetTop(shell: Shell, on?: unknown) {
  shell.widgetTop = on !== false
  quietly(() => shell.windows.widget?.setOnTop(shell.widgetTop ? 'games' : null))
  return shell.widgetTop
}

export function setWidgetLock(shell: Shell, on?: unknown) {
  shell.widgetLocked = !!on
  quietly(() => shell.windows.widget?.passClicks(shell.widgetLocked))
}

const addressOf = ({ settings }: Shell, context: WidgetContext | null) =>
  `${settings.appUrl}/game-overlay.html${
    context?.cid ? `#cid=${encodeURIComponent(context.cid)}&name=${encodeURIComponent(context.name || '#chat')}` : ''
  }`

export function openWidget(shell: Shell, context: WidgetContext | null = null) {
  const { windows } = shell
  const known = windows.widget
  if (known?.isOpen) {
    quietly(() => {
      known.show()
      known.focus()
    })
    if (context) push(known, 'widget-ctx', context)
    return
  }
  const widget = openWindow(shell, {
    ...{ title: 'Brimlake Game Chat', width: 380, height: 520, minWidth: 280, minHeight: 360 },
    ...{ frameless: true, transparent: true, onTop: 'games', unlisted: true, bridged: true },
  })
  windows.widget = widget
  widget.on('ready', () => {
    placeWidget(shell)
    setWidgetTop(shell, shell.widgetTop)
  })
  widget.on('closed', () => {
    delete windows.widget
    shell.widgetLocked = false
  })
  load(widget, addressOf(shell, context))
}

export const closeWidget = ({ windows }: Shell) => quietly(() => windows.widget?.close())

/** What came as one from a page, or null. */
const contextFrom = (given: unknown): WidgetContext | null => {
  if (typeof given !== 'object' || given === null) return null
  const { cid = '', name = '' }: Partial<Record<keyof WidgetContext, unknown>> = given
  return cid ? { cid: String(cid), name: String(name ?? '') } : null
}

export function workWidget(shell: Shell, action: unknown, about?: unknown) {
  switch (action) {
    case 'open':
      openWidget(shell, contextFrom(about))
      return true
    case 'close':
      closeWidget(shell)
      return true
    case 'isOpen':
      return !!shell.windows.widget?.isOpen
    case 'dock':
      placeWidget(shell, String(about || 'bl'))
      return true
    case 'lock':
      setWidgetLock(shell, about)
      return true
    case 'top':
      return setWidgetTop(shell, about)
    default:
      throw new Error('unknown widget action')
  }
}
