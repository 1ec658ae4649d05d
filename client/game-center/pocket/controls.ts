/** What the player holds down: keys, a gamepad and fingers, each by the controls that the page settled. */
import { html, nothing } from 'lit-html'
import type { EmulatorSettings, Slot, TouchControl } from '../contract.ts'

/** Which key of the machine each control presses: its games steer with 5, 7, 8 and 9 and do things with 6. */
const KEYPAD: Readonly<Record<Slot, number>> = {
  0: 4,
  1: 1,
  2: 14,
  3: 15,
  4: 5,
  5: 8,
  6: 7,
  7: 9,
  8: 6,
  9: 3,
  10: 10,
  11: 11,
}

/** A gamepad's buttons, in the order in which browsers count them. */
const BUTTONS = [
  ...['BUTTON_1', 'BUTTON_2', 'BUTTON_3', 'BUTTON_4'],
  ...['LEFT_TOP_SHOULDER', 'RIGHT_TOP_SHOULDER', 'LEFT_BOTTOM_SHOULDER', 'RIGHT_BOTTOM_SHOULDER'],
  ...['SELECT', 'START', 'LEFT_STICK', 'RIGHT_STICK', 'DPAD_UP', 'DPAD_DOWN', 'DPAD_LEFT', 'DPAD_RIGHT'],
]
const LEAN = 0.5

const nameOf = ({ key }: KeyboardEvent) => {
  const arrow = /^Arrow(\w+)/.exec(key)?.[1]
  return (arrow ? `${arrow} arrow` : key === ' ' ? 'space' : key).toLowerCase()
}

const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || /^(INPUT|SELECT|TEXTAREA)$/.test(target.tagName))

export function controls({ controls: [first = {}], touch }: EmulatorSettings, act: (slot: Slot) => void) {
  const slots = Object.entries(first).map(([slot, binding]) => ({ slot: Number(slot), ...binding }))
  const byKey = new Map(slots.map(({ key, slot }) => [key, slot]))
  const byButton = new Map(slots.map(({ button, slot }) => [button, slot]))
  const keys = new Set<Slot>()
  const fingers = new Map<number, readonly Slot[]>()
  /** Pressed since the machine last looked: a quick tap counts as well. */
  let tapped: Slot[] = []

  function press(event: KeyboardEvent) {
    const slot = byKey.get(nameOf(event))
    if (slot === undefined || isField(event.target) || event.ctrlKey || event.metaKey || event.altKey) return
    // A button that has the focus takes these for itself.
    if (event.target instanceof HTMLButtonElement && /^(Enter| )$/.test(event.key)) return
    event.preventDefault()
    if (slot in KEYPAD) {
      keys.add(slot)
      tapped.push(slot)
    } else if (!event.repeat) act(slot)
  }

  /** What a gamepad holds right now; its stick leans like the cross. */
  function* held(pad: Gamepad) {
    for (const [at, { pressed }] of pad.buttons.entries()) if (pressed) yield byButton.get(BUTTONS[at])
    const [x = 0, y = 0] = pad.axes
    if (Math.abs(x) > LEAN) yield x < 0 ? 6 : 7
    if (Math.abs(y) > LEAN) yield y < 0 ? 4 : 5
  }

  const lift = ({ pointerId }: PointerEvent) => fingers.delete(pointerId)

  /** The side of the cross that a finger lies on, or two between them. */
  function lean(event: PointerEvent, [up, down, left, right]: readonly [Slot, Slot, Slot, Slot]) {
    if (!(event.currentTarget instanceof Element) || (event.type === 'pointermove' && !fingers.has(event.pointerId)))
      return
    const box = event.currentTarget.getBoundingClientRect()
    const x = (event.clientX - box.left) / box.width - 0.5
    const y = (event.clientY - box.top) / box.height - 0.5
    const sides = [x < -0.17 && left, x > 0.17 && right, y < -0.17 && up, y > 0.17 && down]
    fingers.set(
      event.pointerId,
      sides.filter((side) => side !== false),
    )
  }

  const hold = (event: PointerEvent) => {
    event.preventDefault()
    if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId)
  }

  const size = (value: number | string | undefined) => (typeof value === 'number' ? `${value}px` : value)
  const control = (own: TouchControl) => {
    if (own.type === 'dpad') {
      const take = (event: PointerEvent) => {
        hold(event)
        lean(event, own.slots)
      }
      return html`<div class="dpad" @pointerdown=${take} @pointermove=${(event: PointerEvent) => lean(event, own.slots)}
        @pointerup=${lift} @pointercancel=${lift}></div>`
    }
    const take = (event: PointerEvent) => {
      hold(event)
      fingers.set(event.pointerId, [own.slot])
      tapped.push(own.slot)
    }
    return html`<button type="button" id=${own.id} class=${own.block ? 'block' : 'round'}
      style="left: ${size(own.left) ?? 0}; top: ${size(own.top) ?? 0}; font-size: ${own.fontSize ?? 17}px"
      @pointerdown=${take} @pointerup=${lift} @pointercancel=${lift}>${own.text}</button>`
  }

  return {
    press,
    lift: (event: KeyboardEvent) => keys.delete(byKey.get(nameOf(event)) ?? -1),
    letGo: () => keys.clear(),
    /** The machine's keys that are down. */
    down() {
      const pads = navigator.getGamepads?.() ?? []
      const all = [
        ...tapped,
        ...keys,
        ...[...fingers.values()].flat(),
        ...pads.flatMap((pad) => (pad ? [...held(pad)] : [])),
      ]
      tapped = []
      return new Set(all.flatMap((slot) => (slot === undefined ? [] : (KEYPAD[slot] ?? []))))
    },
    pad: () =>
      touch.length
        ? html`<div class="pad">${(['left', 'center', 'right'] as const).map(
            (side) => html`<div class=${side}>${touch.filter(({ location }) => location === side).map(control)}</div>`,
          )}</div>`
        : nothing,
  }
}
