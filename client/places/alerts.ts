/** Getting the person's attention: a sound, a vibration, a notice of the system. */

import type { Message } from '../../common/records/message.ts'
import { previewOf } from '../../common/sealed.ts'
import { desktopAlerts } from '../page/desktop.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { softTone } from '../page/tone.ts'
import { nameOf } from '../people/users.ts'
import { effNotif, guildSound, inQuietHours, isPriority, isWelcome, wordHit } from './attention.ts'
import { chanNameOf, guildOf } from './find.ts'
import { isOpen } from './open.ts'
import { mentionText } from './unread.ts'

let audio: AudioContext | undefined

/** Browsers keep sound locked until the page was touched. */
function unlock() {
  audio ??= new AudioContext()
  audio.resume().catch(() => {})
}
for (const touch of ['pointerdown', 'keydown']) addEventListener(touch, unlock, { once: true })

/** One tone, so many seconds from now. */
export function notifTone(frequency: number, delay = 0, duration = 0.22, volume = 0.18, type?: OscillatorType) {
  if (audio) softTone(audio, { frequency, delay, duration, volume, type })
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
  airhorn: [[440, 0, 0.5, 0.12, 'sawtooth']],
  drum: [[120, 0, 0.8, 0.3]],
  cricket: [[4000, 0, 0.15, 0.06, 'sawtooth']],
  silent: [],
}

export const notifSoundOn = () => lsGet('bm_notifsound') !== '0'

export function pingSound(kind: 'mention' | 'message', own = '') {
  const chosen = SOUNDS[own || (lsGet(`bm_snd_${kind}`) ?? 'def')] ?? SOUNDS[kind] ?? []
  for (const tone of chosen) notifTone(...tone)
}

const PATTERNS: Readonly<Record<string, number[]>> = { send: [10, 40, 10], mention: [0, 60, 40, 60], tap: [15] }

export function haptic(kind: string) {
  if (lsGet('bm_haptics') !== '0') navigator.vibrate?.(PATTERNS[kind] ?? [15])
}

const isLookedAt = () => !document.hidden && document.hasFocus()

/** A notice of the system, where the person allowed them. */
export function notifySystem(title: string, body: string) {
  const shell = desktopAlerts()
  if (shell?.notify) return shell.notify({ title, body })
  if (!('Notification' in window) || Notification.permission !== 'granted') return
  // On phones only the service worker may show one, and it does for what is pushed.
  try {
    const notice = new Notification(title, { body, icon: '/icon-192.png' })
    notice.onclick = () => window.focus()
  } catch {}
}

function desktopNotify({ authorId, channelId, content }: Message, important: boolean) {
  if (isLookedAt()) return
  const title = important ? `📣 ${nameOf(authorId)}` : `💬 ${chanNameOf(channelId)}`
  notifySystem(title, previewOf(content).slice(0, 200) || '(attachment)')
}

/** Every message passes here: most of them silently. */
export function notifPing(message: Message) {
  const { authorId, channelId, content } = message
  if (!isWelcome(message) || inQuietHours()) return
  const calls = mentionText(message) || !!wordHit(message) || isPriority(authorId)
  const speaksToMe = calls || S.dms.some(({ id }) => id === channelId)
  if (!speaksToMe && effNotif(channelId) !== 'all') return
  if (isOpen(channelId) && isLookedAt()) return
  if (notifSoundOn()) {
    pingSound(speaksToMe ? 'mention' : 'message', guildSound(guildOf(channelId)?.id ?? ''))
    if (speaksToMe) haptic('mention')
    desktopNotify(message, speaksToMe)
  }
  // What calls the person has a notice of its own, wherever it was written.
  if (speaksToMe && !calls && !isOpen(channelId))
    toast(`📣 ${nameOf(authorId)}: ${previewOf(content).slice(0, 80) || '(attachment)'}`)
}
