/** Handing a message's text to another app, or to the person's ears. */
import { copyText, toast } from '../page/notices.ts'
import { type ClientMessage, ent, S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { nameOf } from '../people/users.ts'

declare global {
  /** Offered by the phone application. */
  var BrimlakeShareOut: { share(text: string): void } | undefined
}
declare module '../page/state.ts' {
  interface ClientSettings {
    /** How the language of the voice that reads begins, such as `de`. */
    ttsLang?: string
  }
}

export async function shareMessage({ authorId, content }: ClientMessage) {
  const text = `${nameOf(authorId, S.guildId)} on Brimlake:\n${content.slice(0, 1_000)}`
  const { BrimlakeShareOut: phone } = globalThis
  if (phone) return phone.share(text)
  // Who closes the sheet shares nothing.
  if ('share' in navigator) return navigator.share({ text }).catch(() => {})
  await copyText(text, 'Share text copied (no share sheet here)')
}

/** The voice that the person chose, or else one for their language. */
function ownVoice() {
  const voices = speechSynthesis.getVoices()
  const speaks = (language: string) => voices.find(({ lang }) => lang.toLowerCase().startsWith(language.toLowerCase()))
  const { ttsLang } = S.settings
  return voices.find(({ name }) => name === lsGet('bm_tts_voice')) ?? (ttsLang && speaks(ttsLang)) ?? speaks('en')
}

export function speakText(text: string) {
  if (!('speechSynthesis' in window)) return toast('🔊 TTS not supported in this window')
  const words = text.replace(/!\[([^\]]{0,500})\]\([^)]{0,2000}\)/g, '$1 (image)')
  const speech = new SpeechSynthesisUtterance(words.slice(0, ent().includes('tts_t1') ? 1_500 : 300))
  const voice = ent().includes('tts_t2') && ownVoice()
  if (voice) Object.assign(speech, { voice, lang: voice.lang, rate: Number(lsGet('bm_tts_rate')) || 1 })
  speechSynthesis.cancel()
  speechSynthesis.speak(speech)
}
