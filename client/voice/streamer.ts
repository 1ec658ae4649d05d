/** Streamer mode: whatever is marked as secret on the page is blurred. */
import { call } from './call.ts'

export function setStreamer(on: boolean) {
  call.streamer = on
  document.body.classList.toggle('streamer-mode', on)
}
