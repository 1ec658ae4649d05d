/** Sound that the page makes itself: rings, and the tones at a call's end. */
import { softTone } from '../page/tone.ts'

let context: AudioContext | undefined

/** The one place where calls make and change sound. Browsers hold it back until the page was touched. */
export function sounds() {
  context ??= new AudioContext()
  if (context.state === 'suspended') context.resume().catch(() => {})
  return context
}

/** One tone, so many seconds from now. */
export function callTone(frequency: number, duration: number, delay = 0, type: OscillatorType = 'sine', volume = 0.07) {
  softTone(sounds(), { frequency, delay, duration, volume, type })
}

export type RingKind = 'out' | 'in'

interface Phrase {
  /** From one burst to the next, in milliseconds. */
  gap: number
  frequency: number
  duration: number
  /** When its tones begin, in seconds. */
  at: readonly number[]
}

const RING_PHRASE: Readonly<Record<RingKind, Phrase>> = {
  out: { gap: 4_000, frequency: 440, duration: 0.4, at: [0, 0.6] },
  in: { gap: 2_500, frequency: 523, duration: 0.25, at: [0, 0.35] },
}

/** Rings once, with two tones. Answers when the next burst is due. */
export function ringClassic(kind: RingKind) {
  const { gap, frequency, duration, at } = RING_PHRASE[kind]
  for (const delay of at) callTone(frequency, duration, delay, 'sine', 0.06)
  return gap
}
