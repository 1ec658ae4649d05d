/** Push-to-talk: the microphone is open while a key is held, and a moment longer. */
import { lsGet } from '../page/storage.ts'
import { call } from './call.ts'
import { holdTalkKey } from './microphone.ts'

const LONGEST_DELAY = 2_000

export const pttKey = () => lsGet('bm_ptt_key') || 'Space'
export const pttDelay = () => Math.min(LONGEST_DELAY, Math.max(0, Number(lsGet('bm_ptt_delay') ?? 150) || 0))

let release = 0
/** The key that opened the microphone: with another one beside it, it may come back up by another name. */
let held = ''

/** People name a key by what is written on it. */
const isTalkKey = ({ code, key }: KeyboardEvent) => {
  const chosen = pttKey().toLowerCase()
  return [code, key].some((name) => name?.toLowerCase() === chosen)
}

const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable)

const opens = (event: KeyboardEvent) => call.ptt && !!call.channel && isTalkKey(event) && !isTyping(event.target)

/** Letting go counts always: the call may have ended meanwhile, and the next one must not begin with an open microphone. */
function follow(event: KeyboardEvent) {
  const isDown = event.type === 'keydown'
  if (isDown ? !opens(event) : !held || event.code !== held) return
  // Space would press the button that was used last.
  if (!isTyping(event.target)) event.preventDefault()
  clearTimeout(release)
  held = isDown ? event.code : ''
  if (isDown) holdTalkKey(true)
  else release = window.setTimeout(holdTalkKey, pttDelay(), false)
}

export function followTalkKey() {
  addEventListener('keydown', follow)
  addEventListener('keyup', follow)
  // What is let go over another window is never heard of here.
  addEventListener('blur', () => holdTalkKey(false))
}
