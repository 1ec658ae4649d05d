/** What a ring sounds like: the page's own two tones, one of the world's ringtones, or one that the person brought along. */
import { U } from '../page/address.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { routeMediaEl } from './output.ts'
import { type RingKind, ringClassic } from './tones.ts'

export interface CustomRing {
  id: string
  name: string
  url: string
}

/** By their ids: the file's name without its ending, and what the picker calls it. */
const RINGTONES = `
hw-tolling hw-tolling-bells Haunted Tolling Bells
hw-multiple hw-multiple-churches Midnight Church Bells
hw-halfhour hw-half-hour Half-Hour Bell
hw-stpeter hw-st-peter-paul Cathedral Bells
hw-churchbell hw-church-bell Lonely Church Bell
xm-jingle-remix xm-jingle-remix Jingle Bells Remix
xm-jingle-004 xm-jingle-004 Multi Jingle Bells
xm-xmas-loop xm-xmas-loop Xmas Drums + Bells
xm-christmas-1 xm-christmas-bells-1 Christmas Bells
xm-santa xm-santa-bells Bells of Santa Claus
hw2-spooky-haunted hw2-spooky-haunted Haunted Chilling Bells
hw2-zorv-doorbell hw2-zorv-doorbell Zorv Toccata Doorbell
hw2-thunder-dingdong hw2-thunder-dingdong Thunder Ding-Dong
hw2-dingdong hw2-dingdong Classic Ding-Dong
hw2-doorbell-2016 hw2-doorbell-2016 Creepy Laugh Doorbell
hw2-midnight-coursed hw2-midnight-coursed Midnight Coursed Bells
hw2-whos-there hw2-whos-there Who's There? (vocal)
hw2-bloody-terror hw2-bloody-terror Bloody Terror (vocal)
hw2-wanna-play hw2-wanna-play Do You Want to Play (vocal)
hw2-intro-2026 hw2-intro-2026 Halloween Intro 2026
hw2-loop-128 hw2-loop-128 Halloween Loop 128bpm
hw3-witch-choir hw3-witch-choir Witch Laugh + Choir (vocal)
hw3-eerie-piano hw3-eerie-piano Eerie Horror Piano
hw3-mad-magician hw3-mad-magician Mad Magician Laugh (vocal)
hw3-mystical-whisper hw3-mystical-whisper Mystical Whisper (vocal)
hw3-evil-voice hw3-evil-voice Happy Halloween Evil Voice
hw3-ghost-dungeon hw3-ghost-dungeon Horror Ghost Voice (vocal)
mx-happy-feelings mx-happy-feelings Happy Feelings Loop
hw4-trick-or-treat hw4-trick-or-treat Trick or Treat DJ Jingle (vocal)
hw4-happy-halloween2 hw4-happy-halloween2 Happy Halloween 2
hw4-halloween-intro hw4-halloween-intro Halloween Intro
hw5-werewolf-intro hw5-werewolf-intro Werewolf Intro
hw5-rockabye hw5-rockabye RockABye
hw5-sequence1 hw5-sequence1 Halloween Sequence 1
hw5-halloween-intro2 hw5-halloween-intro2 Halloween Intro II
hw5-forever hw5-forever Forever
hw5-ghost-jig hw5-ghost-jig Halloween Ghost Jig
hw5-labyrinth hw5-labyrinth Labyrinth of Silhouettes
hw5-mystical hw5-mystical Mystical Halloween
mx2-spiritual mx2-spiritual Spiritual Journey
mx2-synthwave mx2-synthwave X Future Synthwave`

export const RINGTONE_CATALOG: ReadonlyMap<string, { name: string; file?: string }> = new Map<
  string,
  { name: string; file?: string }
>([
  ['classic', { name: 'Classic' }],
  ...RINGTONES.trim()
    .split('\n')
    .map((line) => {
      const [id = '', file = '', ...name] = line.split(' ')
      return [id, { name: name.join(' '), file: `${file}.mp3` }] as const
    }),
])

const MOST = 20

export const customRings = () => jparse<CustomRing[]>(lsGet('bm_custom_rings'), [])
/** The newest stay. */
export const saveCustomRings = (list: readonly CustomRing[]) =>
  lsSet('bm_custom_rings', JSON.stringify(list.slice(-MOST)))

export const isRing = (id: string) => RINGTONE_CATALOG.has(id) || customRings().some((own) => own.id === id)

/** By month, from 0 on; the classic one otherwise. */
const SEASONS: Readonly<Record<number, string>> = { 9: 'hw-tolling', 11: 'xm-jingle-remix' }

/** The ringtone of this moment: the person's choice, or that of the season. */
export function ringId() {
  const chosen = lsGet('bm_ring') ?? 'seasonal'
  return isRing(chosen) ? chosen : (SEASONS[new Date().getMonth()] ?? 'classic')
}

/** From one burst to the next, in milliseconds: a file takes longer than two tones. */
const GAPS: Readonly<Record<RingKind, number>> = { out: 7_000, in: 5_000 }

let playing: HTMLAudioElement | undefined

export function stopRingAudio() {
  playing?.pause()
  playing?.removeAttribute('src')
  playing = undefined
}

/** Rings once, unless it still does. Answers when the next burst is due. */
export function ringBurst(kind: RingKind) {
  const id = ringId()
  const file = RINGTONE_CATALOG.get(id)?.file
  const source = file ? `/sounds/rings/${file}` : customRings().find((own) => own.id === id)?.url
  if (!source) return ringClassic(kind)
  if (playing && !playing.ended && !playing.paused) return GAPS[kind]
  stopRingAudio()
  playing = Object.assign(new Audio(U(source)), { volume: 0.5 })
  routeMediaEl(playing)
  playing.play().catch(() => {})
  return GAPS[kind]
}
