/** Getting the person's attention: a sound, a vibration, a notice of the system. */
import type { Message } from '../../common/records/message.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { nameOf } from '../people/users.ts'
import { effNotif, inQuietHours, isMuted, isPriority, snoozedUntil, wordHit } from './attention.ts'
import { isOpen } from './open.ts'
import { mentionText } from './unread.ts'

let audio: AudioContext | undefined

/** Browsers keep sound locked until the page was touched. */
function unlock() {
  audio ??= new AudioContext()
  audio.resume().catch(() => {})
}
for (const touch of ['pointerdown', 'keydown']) addEventListener(touch, unlock, { once: true })

/** One soft tone, so many seconds from now. */
export function notifTone(frequency: number, at = 0, duration = 0.22, volume = 0.18) {
  if (!audio) return
  const [begin, silence] = [audio.currentTime + at, 0.0001]
  const tone = new OscillatorNode(audio, { frequency })
  const gain = new GainNode(audio, { gain: silence })
  gain.gain.setValueAtTime(silence, begin)
  gain.gain.exponentialRampToValueAtTime(volume, begin + 0.02)
  gain.gain.exponentialRampToValueAtTime(silence, begin + duration)
  tone.connect(gain).connect(audio.destination)
  tone.start(begin)
  tone.stop(begin + duration + 0.05)
}

type Tone = Parameters<typeof notifTone>
const SOUNDS: Readonly<Record<string, readonly Tone[]>> = {
  mention: [
    [880, 0, 0.18, 0.2],
    [1318, 0.14, 0.24, 0.18],
  ],
  message: [[660, 0, 0.14, 0.12]],
  blip: [[660, 0, 0.16, 0.16]],
  chime: [
    [880, 0, 0.16, 0.16],
    [1318, 0.12, 0.2, 0.14],
  ],
  deep: [
    [330, 0, 0.16, 0.16],
    [220, 0.12, 0.2, 0.14],
  ],
  silent: [],
}

export const notifSoundOn = () => lsGet('bm_notifsound') !== '0'

export function pingSound(kind: 'mention' | 'message') {
  const chosen = SOUNDS[lsGet(`bm_snd_${kind}`) ?? 'def'] ?? SOUNDS[kind] ?? []
  for (const tone of chosen) notifTone(...tone)
}

const PATTERNS: Readonly<Record<string, number[]>> = { send: [10, 40, 10], mention: [0, 60, 40, 60], tap: [15] }

export function haptic(kind: string) {
  if (lsGet('bm_haptics') !== '0') navigator.vibrate?.(PATTERNS[kind] ?? [15])
}

const isLookedAt = () => !document.hidden && document.hasFocus()

const placeName = (id: string) => {
  const channel = S.guilds.flatMap(({ channels }) => channels).find((own) => own.id === id)
  return channel ? `#${channel.name}` : 'Direct message'
}

function desktopNotify({ authorId, channelId, content }: Message, important: boolean) {
  if (isLookedAt() || !('Notification' in window) || Notification.permission !== 'granted') return
  const title = important ? `📣 ${nameOf(authorId)}` : `💬 ${placeName(channelId)}`
  // On phones only the service worker may show one, and it does for what is pushed.
  try {
    const notice = new Notification(title, { body: content.slice(0, 200) || '(attachment)', icon: '/icon-192.png' })
    notice.onclick = () => window.focus()
  } catch {}
}

/** Whether a message may ask for attention at all, and whether it speaks to this person. */
export function weigh(message: Message) {
  const { authorId, channelId } = message
  const close = isPriority(authorId)
  const level = effNotif(channelId)
  const isHeld = !close && (isMuted(channelId) || !!snoozedUntil(authorId) || S.mutes.includes(authorId))
  const speaksToMe = mentionText(message) || S.dms.some(({ id }) => id === channelId) || !!wordHit(message) || close
  return { alerts: level !== 'nothing' && !isHeld && (speaksToMe || level === 'all'), speaksToMe }
}

/** Every message passes here: most of them silently. */
export function notifPing(message: Message) {
  const { authorId, channelId, content } = message
  if (authorId === S.user?.id || S.blocks.includes(authorId) || inQuietHours()) return
  const { alerts, speaksToMe } = weigh(message)
  if (!alerts || (isOpen(channelId) && isLookedAt())) return
  if (notifSoundOn()) {
    pingSound(speaksToMe ? 'mention' : 'message')
    if (speaksToMe) haptic('mention')
    desktopNotify(message, speaksToMe)
  }
  if (speaksToMe && !isOpen(channelId)) toast(`📣 ${nameOf(authorId)}: ${content.slice(0, 80) || '(attachment)'}`)
}
