/** A tone that the page makes itself. */

const SILENCE = 0.0001

interface Tone {
  frequency: number
  /** In seconds: how long from now it begins, and how long it sounds. */
  delay: number
  duration: number
  volume: number
  type?: OscillatorType | undefined
}

/** One soft-edged tone. A phrase of several keeps its time. */
export function softTone(audio: AudioContext, { frequency, delay, duration, volume, type = 'sine' }: Tone) {
  const begin = audio.currentTime + delay
  const tone = new OscillatorNode(audio, { frequency, type })
  const loudness = new GainNode(audio, { gain: SILENCE })
  loudness.gain.setValueAtTime(SILENCE, begin)
  loudness.gain.exponentialRampToValueAtTime(volume, begin + 0.02)
  loudness.gain.exponentialRampToValueAtTime(SILENCE, begin + duration)
  tone.connect(loudness).connect(audio.destination)
  tone.start(begin)
  tone.stop(begin + duration + 0.05)
}
