/** Push-to-talk: the microphone is open while a key is held, and a moment longer. */
import { lsGet } from '../page/storage.ts'
import { call } from './call.ts'
import { holdTalkKey } from './microphone.ts'

const LONGEST_DELAY = 2_000

export const pttKey = () => lsGet('bm_ptt_key') || 'Space'
export const pttDelay = () => Math.min(LONGEST_DELAY, Math.max(0, Number(lsGet('bm_ptt_delay') ?? 150) || 0))

let release = 0

const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable)

function follow(event: KeyboardEvent) {
  if (!call.ptt || !call.channel || event.code !== pttKey()) return
  const isDown = event.type === 'keydown'
  if (isDown && isTyping(event.target)) return
  // Space would press the button that was used last.
  if (!isTyping(event.target)) event.preventDefault()
  clearTimeout(release)
  if (isDown) holdTalkKey(true)
  else release = window.setTimeout(holdTalkKey, pttDelay(), false)
}

export function followTalkKey() {
  addEventListener('keydown', follow)
  addEventListener('keyup', follow)
  // What is let go over another window is never heard of here.
  addEventListener('blur', () => holdTalkKey(false))
}
