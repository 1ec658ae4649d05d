// Composes the ringtones in public/sounds/rings, each from a few lines of notes. Needs ffmpeg, with flite for the voices.
import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { root } from './setup.js'

const RATE = 22_050
/**
 * In seconds. Each ring gets a buffer of 6 * 22,050 = 132,300 samples, and what would sound after
 * that is cut off.
 */
const LONGEST = 6
const into = `${root}public/sounds/rings`

const NAMES = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B']
/**
 * Counts semitones from A4, which is 440 Hz. C4 gives 0 + 12 * 0 - 9 = -9, so 440 * 2 ** (-9 /
 * 12), about 261.6 Hz. The octave is the last character, a single digit, and NAMES knows sharps
 * only: E flat has to be written D#.
 */
const pitch = (note) => 440 * 2 ** ((NAMES.indexOf(note.slice(0, -1)) + 12 * (Number(note.at(-1)) - 4) - 9) / 12)

/** Partials of one tone, each as [times the pitch, how loud, how long in seconds]. */
const bell = [
  [0.5, 0.35, 3],
  [1, 0.8, 2.2],
  [1.19, 0.4, 1.6],
  [1.5, 0.25, 1.3],
  [2, 0.5, 1.1],
  [2.74, 0.25, 0.7],
  [3.76, 0.12, 0.4],
]
const chime = [
  [1, 0.8, 1.1],
  [2, 0.2, 0.7],
  [3.01, 0.25, 0.4],
  [5.4, 0.08, 0.2],
]
const sleigh = [
  [4, 0.25, 0.12],
  [5.3, 0.25, 0.1],
  [6.7, 0.2, 0.09],
  [8.1, 0.15, 0.08],
]
const piano = [
  [1, 0.7, 1.3],
  [2, 0.35, 0.9],
  [3, 0.16, 0.6],
  [4, 0.1, 0.4],
  [5, 0.05, 0.3],
]
/**
 * A length of 0 means that the partial doesn't ring out by itself: toneAt holds it for as long as
 * the note lasts.
 */
const organ = [
  [0.5, 0.3, 0],
  [1, 0.5, 0],
  [2, 0.3, 0],
  [3, 0.15, 0],
  [4, 0.12, 0],
]
/**
 * The first three partials lie so close together that they beat like several singers: for A4 they
 * are 440, 442.6 and 437.8 Hz.
 */
const choir = [
  [1, 0.4, 0],
  [1.006, 0.4, 0],
  [0.995, 0.35, 0],
  [2.01, 0.12, 0],
  [3, 0.06, 0],
]
/**
 * The first seven harmonics of a sawtooth, each as loud as its number divides 0.5: 0.5, 0.25,
 * 0.167 and so on.
 */
const synth = [1, 2, 3, 4, 5, 6, 7].map((n) => [n, 0.5 / n, 0])
const bass = [
  [1, 0.9, 0],
  [2, 0.3, 0],
  [3, 0.15, 0],
]

/** Notes one after another, `step` seconds apart; a dot is a rest, and joined notes sound together. */
const play = (voice, notes, step, { at = 0, lasts = step, volume = 0.5 } = {}) =>
  notes
    .split(' ')
    .flatMap((chord, i) =>
      chord === '.'
        ? []
        : chord.split('+').map((note) => ({ voice, pitch: pitch(note), at: at + i * step, lasts, volume })),
    )

/**
 * `soft` goes from 0, a bright hiss, towards 1, a dull rumble. It has to stay below 1, because
 * mixIn divides by the root of 1 - soft.
 */
const noise = (at, lasts, volume, soft = 0) => ({ noise: true, at, lasts, volume, soft })
const kick = (at) => ({ kick: true, at, lasts: 0.25, volume: 0.9 })
/**
 * Bars have four beats, with a kick and a short noise in turn. At tempo 120 the beats are 0.5
 * seconds apart, and the hats fall between them, the first at 30 / 120 = 0.25.
 */
const beat = (tempo, bars, hats = true) =>
  Array.from({ length: bars * 4 }, (_, i) => i * (60 / tempo)).flatMap((at, i) => [
    ...(i % 2 ? [noise(at, 0.14, 0.4, 0.3)] : [kick(at)]),
    ...(hats ? [noise(at + 30 / tempo, 0.04, 0.2)] : []),
  ])
/**
 * `deep` multiplies the speed of the voice: below 1 it is deeper and slower, above 1 higher and
 * faster.
 */
const say = (text, at, { deep = 1, volume = 1 } = {}) => ({ text, at, deep, volume })
const laugh = (at, deep) => say('ha ha ha ha ha, ha, ha', at, { deep, volume: 0.9 })
const wind = (volume = 0.12) => noise(0, LONGEST, volume, 0.97)

/**
 * The keys become file names. Each event carries its own start, so the order in a list doesn't
 * decide when something sounds.
 */
const RINGTONES = {
  'hw-tolling-bells': [...play(bell, 'A3 . A3 . A3', 0.85), wind(0.08)],
  'hw-multiple-churches': [...play(bell, 'D4 A3 F4 D4 A3 F4', 0.7), ...play(bell, 'D3 . D3', 1.5, { at: 0.3 })],
  'hw-half-hour': play(bell, 'G4 F4 D#4 A#3 . A#3 F4 G4', 0.55),
  'hw-st-peter-paul': [...play(bell, 'C4 G4 E4 C4 G4 E4 C4', 0.5), ...play(bell, 'C3 C3 C3', 1.3)],
  'hw-church-bell': play(bell, 'F3 . . F3', 1.1, { volume: 0.8 }),
  'xm-jingle-remix': [
    ...play(chime, 'E5 E5 E5 . E5 E5 E5 . E5 G5 C5 D5 E5', 0.25),
    ...beat(120, 2),
    ...play(sleigh, 'C5 C5 C5 C5 C5 C5 C5 C5', 0.5),
  ],
  'xm-jingle-004': play(sleigh, 'C5 D5 C5 C5 D5 C5 C5 D5 C5 C5 D5 C5 C5 D5 C5 C5', 0.19, { volume: 0.9 }),
  'xm-xmas-loop': [...beat(112, 2), ...play(chime, 'C5 E5 G5 E5 F5 A5 G5 E5', 0.53)],
  'xm-christmas-bells-1': play(bell, 'C5 B4 A4 G4 F4 E4 D4 C4', 0.45),
  'xm-santa-bells': [...play(chime, 'G5 E5 C5 G5 E5 C5 D5 E5 G5', 0.36), ...play(sleigh, 'C5 C5 C5 C5 C5 C5', 0.6)],
  'hw2-spooky-haunted': [...play(bell, 'D4 D#4 . D4 G#3', 0.75), ...play(choir, 'D3+G#3', 5, { volume: 0.25 })],
  'hw2-zorv-doorbell': play(organ, 'A5 G5 A5 . G5 F5 E5 D5 C#5 D5', 0.2, { lasts: 0.34, volume: 0.35 }),
  'hw2-thunder-dingdong': [noise(0, 2.6, 0.8, 0.985), ...play(chime, 'E5 C5', 0.8, { at: 2 })],
  'hw2-dingdong': play(chime, 'E5 C5 . E5 C5', 0.75, { volume: 0.8 }),
  'hw2-doorbell-2016': [...play(chime, 'D#5 B4', 0.7), laugh(1.6, 0.7)],
  'hw2-midnight-coursed': [...play(bell, 'G4 E4 F4 C4 . C4 F4 G4 E4', 0.48), wind()],
  'hw2-whos-there': [...play(chime, 'F4 F4 F4', 0.25, { volume: 0.6 }), say('Who is there?', 1.2, { deep: 0.8 })],
  'hw2-bloody-terror': [
    ...play(organ, 'D3+G#3', 1.2, { volume: 0.4 }),
    say('bloody, terror', 1.2, { deep: 0.62 }),
    wind(),
  ],
  'hw2-wanna-play': [...play(chime, 'E5 D5 C5 D5 E5 E5', 0.28), say('do you want to play?', 2, { deep: 1.25 })],
  'hw2-intro-2026': [
    ...play(organ, 'D3 F3 G#3 D4', 0.4, { lasts: 0.5, volume: 0.35 }),
    noise(1.6, 1.6, 0.5, 0.98),
    ...play(bell, 'D4 D4', 1.2, { at: 2 }),
  ],
  'hw2-loop-128': [...beat(128, 2), ...play(synth, 'D4 D4 F4 D4 G#4 G4 F4 D#4', 0.47, { lasts: 0.2, volume: 0.25 })],
  'hw3-witch-choir': [...play(choir, 'D4+F4 D#4+G4 D4+F4', 1.6, { volume: 0.3 }), laugh(1, 1.45)],
  'hw3-eerie-piano': play(piano, 'E5 D#5 E5 B4 . C5 B4 G4 E4', 0.5),
  'hw3-mad-magician': [...play(piano, 'C4 D#4 F#4 A4 C5', 0.12), laugh(0.9, 0.85)],
  'hw3-mystical-whisper': [
    wind(0.25),
    ...play(choir, 'A4+E5', 5, { volume: 0.18 }),
    say('can you hear me', 1.2, { deep: 0.9, volume: 0.6 }),
  ],
  'hw3-evil-voice': [say('happy halloween', 0.4, { deep: 0.58, volume: 1.2 }), ...play(bell, 'D3', 1)],
  'hw3-ghost-dungeon': [
    wind(0.2),
    ...play(choir, 'G3 A#3 C#4', 1.7, { volume: 0.3 }),
    say('leave this place', 1, { deep: 0.7, volume: 0.8 }),
  ],
  'mx-happy-feelings': [...beat(116, 2), ...play(piano, 'C4+E4+G4 . F4+A4 G4+B4 C4+E4+G4 . F4+A4 C5', 0.52)],
  'hw4-trick-or-treat': [...beat(124, 2), say('trick or treat', 0.4), say('trick or treat', 2.3, { deep: 0.8 })],
  'hw4-happy-halloween2': play(chime, 'A4 C5 E5 D#5 E5 C5 A4 . A4 E4', 0.34),
  'hw4-halloween-intro': [...play(organ, 'A3 C4 E4 D#4 A3', 0.5, { lasts: 0.6, volume: 0.35 }), wind()],
  'hw5-werewolf-intro': [
    wind(0.2),
    { howl: true, at: 0.5, lasts: 2.8, volume: 0.5 },
    ...play(bell, 'A3', 1, { at: 3 }),
  ],
  'hw5-rockabye': play(chime, 'G4 A#4 A4 . G4 D5 C5 . A#4', 0.48),
  'hw5-sequence1': play(synth, 'A3 C4 E4 G#4 E4 C4 A3 C4 F4 A4 F4 C4', 0.28, { lasts: 0.22, volume: 0.25 }),
  'hw5-halloween-intro2': [
    ...play(piano, 'D3 A3 D4 F4 G#4 A4', 0.42),
    ...play(choir, 'D4+A4', 2.5, { at: 2.4, volume: 0.25 }),
  ],
  'hw5-forever': [
    ...play(choir, 'A3+C4+E4 F3+A3+C4 G3+B3+D4', 1.5, { volume: 0.25 }),
    ...play(piano, 'E5 C5 A4 C5 D5 B4 G4', 0.6),
  ],
  'hw5-ghost-jig': play(piano, 'E4 G4 B4 E5 D5 B4 G4 F#4 A4 D5 F#5 E5 B4 G4 E4', 0.19),
  'hw5-labyrinth': [
    ...play(bass, 'E2 F2 E2 D#2', 1, { volume: 0.5 }),
    ...play(chime, 'B4 C5 E5 D#5 B4 G4 F#4 E4', 0.5),
  ],
  'hw5-mystical': [...play(choir, 'D4+A4 C4+G4 D4+A4', 1.5, { volume: 0.25 }), ...play(bell, 'A4 D5 F5 E5', 0.8)],
  'mx2-spiritual': [
    ...play(choir, 'C4+G4 F4+C5 C4+G4', 1.6, { volume: 0.25 }),
    ...play(bell, 'G4 C5 E5', 1.2, { volume: 0.3 }),
  ],
  'mx2-synthwave': [
    ...beat(110, 2),
    ...play(bass, 'A2 A2 A2 A2 F2 F2 G2 G2', 0.54, { lasts: 0.3 }),
    ...play(synth, 'A4 C5 E5 C5 F4 A4 B4 G4', 0.54, { volume: 0.16 }),
  ],
}

/**
 * The text stands between single quotes in a filter of ffmpeg, where a quote of its own would end
 * it early.
 */
const asText = (text) => text.replace(/[^\w ,?]/g, '')

/** A voice, deeper or higher than it speaks by itself, in a large room. */
function spoken({ text, deep }) {
  // Reading the voice at another rate shifts it: with 0.7, 16,000 becomes 11,200, and it takes
  // 1.43 times as long. Resampling has to follow, since mixIn counts on RATE samples a second. The
  // echoes come after 120 and 260 milliseconds.
  const room = `asetrate=16000*${deep},aresample=${RATE},aecho=0.8:0.7:120|260:0.35|0.2`
  const voice = [
    '-f',
    'lavfi',
    '-i',
    `flite=text='${asText(text)}':voice=slt`,
    '-af',
    room,
    '-ac',
    '1',
    '-f',
    'f32le',
    '-',
  ]
  // Sound takes 88,200 bytes a second here, so Node's usual limit of 1 MiB would be reached before
  // 12 seconds.
  const { stdout, status, stderr } = spawnSync('ffmpeg', ['-v', 'error', ...voice], { maxBuffer: 2 ** 26 })
  if (status) throw new Error(String(stderr))
  // The copy starts at offset 0, as a Float32Array needs an offset that 4 divides, and `& ~3`
  // drops an unfinished sample at the end.
  return new Float32Array(stdout.buffer.slice(stdout.byteOffset, stdout.byteOffset + (stdout.length & ~3)))
}

// The same in every run.
let state = 7
/**
 * Gives numbers from -1 to just below 1. Math.imul keeps the low 32 bits exact, which a plain
 * product of this size would lose. All rings draw from the one state, so another noise in one ring
 * changes the noise in those after it.
 */
const chance = () => {
  state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff
  return state / 0x40000000 - 1
}

function toneAt({ voice, pitch, lasts }, t) {
  // Rising over 6 milliseconds keeps a note from starting with a click.
  const edge = Math.min(1, t / 0.006)
  return voice.reduce((sum, [times, loud, rings]) => {
    // A ringing partial is down to exp(-4), about 2 percent, after `rings` seconds. A held one
    // keeps its loudness until the last 0.08 seconds.
    const fade = rings ? Math.exp((-4 * t) / rings) : Math.max(0, Math.min(1, (lasts - t) / 0.08))
    return sum + loud * fade * edge * Math.sin(2 * Math.PI * pitch * times * t)
  }, 0)
}

/**
 * Adds to what `out` holds already, so sounds may overlap freely. Whatever goes past its end is
 * left out.
 */
function mixIn(out, event) {
  const { at, volume, lasts = 0, voice } = event
  const from = Math.round(at * RATE)
  if (event.text) {
    for (const [i, sample] of spoken(event).entries()) if (from + i < out.length) out[from + i] += sample * volume
    return
  }
  // A voice with ringing partials is computed to the end of the buffer whatever its `lasts` says,
  // so bells sound on under the notes that follow.
  const length = voice?.some(([, , rings]) => rings) ? LONGEST : lasts
  let [last, phase] = [0, 0]
  for (let i = 0; i < length * RATE && from + i < out.length; i++) {
    const t = i / RATE
    let sample = 0
    if (voice) sample = toneAt(event, t)
    if (event.noise) {
      // Each sample keeps a share of the one before, which takes the high sounds away; with `soft`
      // 0 the noise stays as drawn.
      last = event.soft * last + (1 - event.soft) * chance()
      // Smoothing also makes it quieter, and the division makes up for that: at 0.97 it is about
      // 5.8 times.
      sample = (last * Math.min(1, t / 0.01) * Math.max(0, 1 - t / lasts)) / Math.sqrt(1 - event.soft)
    }
    // The pitch drops from 45 + 9 * 30 = 315 Hz to 45 within a moment, which makes the thump.
    if (event.kick) sample = Math.sin(2 * Math.PI * (45 * t + 9 * (1 - Math.exp(-30 * t)))) * Math.exp(-14 * t)
    if (event.howl) {
      // The pitch changes all the time, so the phase is summed up sample by sample; multiplying by
      // `t` would bend it wrongly. It climbs from 260 Hz to about 490 a third of the way through
      // and sinks back, with a slight tremble.
      phase +=
        (2 * Math.PI * (260 + 230 * Math.sin(Math.PI * Math.min(1, t / lasts) ** 0.6) + 6 * Math.sin(34 * t))) / RATE
      sample = (Math.sin(phase) + 0.3 * Math.sin(2 * phase)) * Math.sin((Math.PI * t) / lasts)
    }
    out[from + i] += sample * volume
  }
}

mkdirSync(into, { recursive: true })
for (const [name, events] of Object.entries(RINGTONES)) {
  const out = new Float32Array(LONGEST * RATE)
  for (const event of events) mixIn(out, event)
  // Every ring is scaled to a peak of at most 0.85, so volumes count only against others in the
  // same ring. It needs at least one sound, or this would be a division by zero.
  const peak = out.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  // Softly to its end.
  const samples = out.map((sample, i) => (0.85 * sample * Math.min(1, (out.length - i) / RATE)) / peak)
  // The input has no header, so format, rate and channels have to match the samples made above.
  const how = ['-f', 'f32le', '-ar', `${RATE}`, '-ac', '1', '-i', '-', '-b:a', '40k', '-y', `${into}/${name}.mp3`]
  const { status, stderr } = spawnSync('ffmpeg', ['-v', 'error', ...how], { input: Buffer.from(samples.buffer) })
  if (status) throw new Error(`${name}: ${stderr}`)
}
