/** The soundboard: short sounds that everyone in the call hears. */
import { html, nothing } from 'lit-html'
import type { SoundPack } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { call } from './call.ts'
import { callOffers } from './offers.ts'
import { routeMediaEl } from './output.ts'
import { sounds } from './tones.ts'

type Tone = readonly [frequency: number, seconds: number, type: OscillatorType]
type PackSound = SoundPack['sounds'][number]

const TONES: Readonly<Record<string, Tone>> = {
  airhorn: [440, 0.5, 'sawtooth'],
  gg: [660, 0.25, 'sawtooth'],
  drum: [120, 0.8, 'sine'],
  cricket: [4_000, 0.15, 'sawtooth'],
  quack: [300, 0.18, 'sawtooth'],
  golfclap: [880, 0.12, 'sawtooth'],
  sadhorn: [220, 0.6, 'sawtooth'],
  badumtss: [150, 0.4, 'sine'],
}
/**
 * Stands in for a name that TONES doesn't hold, so an unknown word still makes a sound.
 */
const OTHER: Tone = [520, 0.3, 'sawtooth']

/**
 * The second word of each pair goes out as the sound, so it has to be a key of TONES or it plays
 * as OTHER.
 */
const SUGGESTED = [
  ['🦆 quack', 'quack'],
  ['📯 airhorn', 'airhorn'],
  ['🦗 cricket', 'cricket'],
  ['👏 golf clap', 'golfclap'],
  ['🎺 sad horn', 'sadhorn'],
  ['🥁 ba dum tss', 'badumtss'],
] as const

const LOUDEST = 150

/**
 * One stored object holds the percent of each sound by its id. It is read anew at each call, so a
 * volume just set counts for the next play.
 */
const volumes = () => jparse<Record<string, number>>(lsGet('bm_volsnd'), {})
/** How loud a sound of a guild's pack plays on this device, in percent. */
export const sndVol = (id: string) => volumes()[id] ?? 100

/**
 * Without a guild the list is empty and nothing is requested. Of several packs only the first is
 * used.
 */
const pack = fetched(async (guildId: string) => {
  if (!guildId) return []
  const { packs } = await api<{ packs: SoundPack[] }>('GET', path`/api/guilds/${guildId}/soundpacks`)
  return packs[0]?.sounds ?? []
})

/**
 * Tells the two kinds of sound apart: a web address or an upload path is a file, and anything else
 * is looked up as a tone's name.
 */
const isAddress = (kind: string) => /^(https?:\/\/|\/uploads\/)/i.test(kind)

function playFile(address: string) {
  // A sound travels as its address alone, so its id is found again by comparing addresses. That
  // way the listener's own volume applies; a file outside the loaded pack plays at 100.
  const id = pack.value?.find(({ url }) => url === address)?.id
  // An audio element takes a volume from 0 to 1 and throws above that: 60 becomes 0.6, and 150 is
  // held at 1.
  const volume = Math.min(1, (id ? sndVol(id) : 100) / 100)
  const audio = Object.assign(new Audio(U(address)), { volume })
  routeMediaEl(audio)
  audio.play().catch(() => {})
}

function playTone([frequency, seconds, type]: Tone) {
  const audio = sounds()
  const now = audio.currentTime
  const tone = new OscillatorNode(audio, { frequency, type })
  const loudness = new GainNode(audio)
  loudness.gain.setValueAtTime(0.25, now)
  // An exponential ramp can't end at zero, so it fades to 0.001, which is as good as silent, just
  // as the tone stops.
  loudness.gain.exponentialRampToValueAtTime(0.001, now + seconds)
  tone.connect(loudness).connect(audio.destination)
  tone.onended = () => loudness.disconnect()
  tone.start()
  tone.stop(now + seconds)
}

/** Plays a sound here only: a file by its address, or one of the page's own by name. */
export function playSoundboard(kind: string) {
  try {
    if (isAddress(kind)) playFile(kind)
    else playTone(TONES[kind] ?? OTHER)
  } catch {}
}

/** The press has played it already for whoever sent it. */
export function soundHeard({ sound, from }: { sound: string; from: string }) {
  // Being deafened silences what others send, while one's own press still plays, since send
  // doesn't ask.
  if (from !== S.user?.id && !call.deaf) playSoundboard(sound)
}

function send(sound: string) {
  playSoundboard(sound)
  // Outside a call the press is heard on this page only.
  if (call.channel) tell('soundboard', { channelId: call.channel, sound })
}

async function askVolume(event: Event, { id, name }: PackSound) {
  event.preventDefault()
  const typed = await inputModal('Sound volume', `${name} volume 0–150:`, String(sndVol(id)))
  if (typed === null) return
  // Number('') would be 0, so an empty answer is made NaN first and means back to 100, as words
  // do. Typing 200 gives 150, and -5 gives 0.
  const number = typed.trim() ? Number(typed) : Number.NaN
  const percent = Number.isNaN(number) ? 100 : Math.min(LOUDEST, Math.max(0, number))
  // The stored volumes are spread in first, or setting one sound would lose all the others.
  lsSet('bm_volsnd', JSON.stringify({ ...volumes(), [id]: percent }))
  toast(`🔊 ${name} → ${percent}%`)
  repaint()
}

const button = (words: string, sound: string, hint = `Play: ${words}`) =>
  html`<button type="button" class="small" title=${hint} @click=${() => send(sound)}>${words}</button>`

const packButton = (sound: PackSound) => {
  const { id, name, url, glyph } = sound
  return html`
    <button type="button" class="small" title="Volume ${sndVol(id)}% — right-click to set" @click=${() => send(url)} @contextmenu=${(event: Event) => askVolume(event, sound)}>${glyph || '🔊'} ${name}</button>`
}

/**
 * A call without a guild loads the pack with an empty id, which replaces the last guild's sounds
 * by none.
 */
export function openSoundboard() {
  callOffers.load()
  pack.load(call.gid ?? '')
}

export const soundRow = () => html`
  <small>⭐ Suggested:</small>
  ${SUGGESTED.map(([words, sound]) => button(words, sound))}
  ${callOffers.value?.soundboard.map(({ glyph, name, sound }) => button(`${glyph || '🔊'} ${name || 'Sound'}`, sound, `Play: ${name || 'sound'}`))}
  ${pack.value?.length ? html`<small>📦 Pack:</small>${pack.value.map(packButton)}` : nothing}`
