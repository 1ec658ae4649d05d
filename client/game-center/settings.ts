/** What each boot hands to the emulator package: controls, the layout for fingers, and how players find each other. */
import type { Binding, TouchControl } from './contract.ts'
import { ask, token } from './world.ts'

/**
 * Holds the fixed tables for keys and touch buttons, and works out which servers help players
 * connect. Both tables use the same input numbers, so a renumbering has to be made in both.
 * iceServers starts from public STUN servers and adds the world's relay if that is offered in
 * time.
 */
export const PLAYER_ONE: Readonly<Record<number, Binding>> = {
  0: { key: 'x', button: 'BUTTON_2' },
  1: { key: 's', button: 'BUTTON_4' },
  2: { key: 'v', button: 'SELECT' },
  3: { key: 'enter', button: 'START' },
  4: { key: 'up arrow', button: 'DPAD_UP' },
  5: { key: 'down arrow', button: 'DPAD_DOWN' },
  6: { key: 'left arrow', button: 'DPAD_LEFT' },
  7: { key: 'right arrow', button: 'DPAD_RIGHT' },
  8: { key: 'z', button: 'BUTTON_1' },
  9: { key: 'a', button: 'BUTTON_3' },
  10: { key: 'q', button: 'LEFT_TOP_SHOULDER' },
  11: { key: 'e', button: 'RIGHT_TOP_SHOULDER' },
  24: { key: '1' },
  25: { key: '2' },
  26: { key: '3' },
  28: { key: 'space' },
}

/**
 * Each slot is a number from PLAYER_ONE: slot 3 is Start here, and there the enter key and START.
 */
export const TOUCH: readonly TouchControl[] = [
  { type: 'dpad', joystick: false, location: 'left', left: '50%', right: '50%', slots: [4, 5, 6, 7] },
  { type: 'button', id: 'rx-a', text: 'A', location: 'right', left: 40, top: 80, bold: true, slot: 8 },
  { type: 'button', id: 'rx-b', text: 'B', location: 'right', left: 81, top: 40, bold: true, slot: 0 },
  { type: 'button', id: 'rx-x', text: 'X', location: 'right', top: 40, bold: true, slot: 9 },
  { type: 'button', id: 'rx-y', text: 'Y', location: 'right', left: 40, bold: true, slot: 1 },
  { type: 'button', id: 'rx-start', text: 'Start', location: 'center', left: 60, block: true, fontSize: 15, slot: 3 },
  { type: 'button', id: 'rx-select', text: 'Select', location: 'center', left: -5, block: true, fontSize: 15, slot: 2 },
]

/** Servers that help two browsers find each other. */
const FINDERS = ['stun:stun.l.google.com:19302', 'stun:stun1.l.google.com:19302', 'stun:stun.cloudflare.com:3478']
const DEFAULT: readonly RTCIceServer[] = FINDERS.map((urls) => ({ urls }))
const LONGEST = 1_200

/**
 * Without addresses or a user name the answer counts as no relay, and DEFAULT is used.
 */
interface Relay {
  urls?: string[]
  username?: string
  credential?: string
}

/** With the world's relay when it has one. No game waits long for it. */
export function iceServers(): Promise<readonly RTCIceServer[]> {
  if (!token()) return Promise.resolve(DEFAULT)
  // With a relay, the finder at index 1 is left out, which leaves two finders and the relay. A
  // refused request gives DEFAULT instead of an error, so the boot goes on.
  const asked = ask<Relay>('GET', '/api/voice/turn').then(
    ({ urls, username, credential = '' }) =>
      urls?.length && username
        ? [{ urls: FINDERS.filter((_, n) => n !== 1) }, { urls, username, credential }]
        : DEFAULT,
    () => DEFAULT,
  )
  // Resolves with DEFAULT after 1,200 ms. If that comes first, the request still runs on, but its
  // late answer is ignored.
  const waited = new Promise<readonly RTCIceServer[]>((done) => setTimeout(done, LONGEST, DEFAULT))
  return Promise.race([asked, waited])
}
