/** Texts in the person's own language: one on request, and foreign messages as they arrive. */
import { html } from 'lit-html'
import { isSealed } from '../../common/sealed.ts'
import { isRefusal, withoutLinks } from '../../common/translation.ts'
import { api } from '../page/api.ts'
import { closeButton, dialog, inputModal } from '../page/dialogs.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { type ClientMessage, ent, S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { label } from '../page/words.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { speakText } from './sharing.ts'

const LANGUAGE = 'bm_trans_lang'
const EVERYWHERE = 'bm_autotrans'
const CHOSEN = 'bm_autotrans_ch'

/** Whether the person owns one of these tiers of the translator. */
export const translates = (...tiers: readonly number[]) => tiers.some((tier) => ent().includes(`translate_t${tier}`))

export const lastLanguage = (fallback: string) => lsGet(LANGUAGE) || fallback

/** The language that the person names, which is offered the next time. */
export async function askLanguage(title: string, words: string) {
  const target = (await inputModal(title, words, lastLanguage('Spanish')))?.trim()
  if (target) lsSet(LANGUAGE, target)
  return target
}

export async function translationOf(text: string, target: string) {
  const { translation } = await api<{ translation?: string }>('POST', '/api/translate', { text, target })
  return (translation ?? '').trim()
}

export function showTranslationResult(target: string, text: string) {
  const shown = text || '(empty)'
  return dialog(
    'trans-modal',
    () => html`
      <h2>${label('🌐 Translation')}</h2>
      <p id="trans-lang">Translated to ${target}:</p>
      <p id="trans-text" dir="auto">${shown}</p>
      <footer>
        ${closeButton('trans-modal', 'Close')}
        <button type="button" id="trans-listen" @click=${() => speakText(shown)}>${label('🔊 Listen')}</button>
        <button type="button" id="trans-copy" class="main" @click=${() => copyText(shown, 'Translation copied — paste it anywhere')}>${label('📋 Copy')}</button>
      </footer>`,
  )
}

/** The first tier knows one language, the others any. */
export async function translateText(text: string) {
  if (!translates(1, 2, 3)) return toast('🌐 Translator lives in 💎 Shop → Upgrades')
  const target = translates(2, 3)
    ? await askLanguage('Translate to…', 'Language (e.g. Spanish, Japanese, French)')
    : 'English'
  if (!target) return
  toast('🌐 Translating…')
  const translation = await attempt(() => translationOf(text, target))
  if (translation !== undefined) showTranslationResult(target, translation)
}

const chosen = () => jparse<Record<string, 1>>(lsGet(CHOSEN), {})

/** Whether foreign messages of a conversation are translated as they arrive. */
export const autoTransChan = (channelId: string) => !!chosen()[channelId]

export function setAutoTransChan(channelId: string, on: boolean) {
  const { [channelId]: _own, ...others } = chosen()
  lsSet(CHOSEN, JSON.stringify(on ? { ...others, [channelId]: 1 } : others))
}

const isForeign = (text: string) => /\P{ASCII}/u.test(text)

/** Tells what a foreign message says, for those who have that on. The message itself stays as it is. */
export async function autoTranslate({ authorId, channelId, content }: ClientMessage) {
  if (authorId === S.user?.id || !translates(2, 3) || isSealed(content) || !isForeign(content)) return
  if (lsGet(EVERYWHERE) !== '1' && !autoTransChan(channelId)) return
  const text = withoutLinks(content)
  if (!text) return
  const translation = await translationOf(text, lastLanguage('English')).catch(() => '')
  if (!translation || isRefusal(translation)) return
  await ensureUsers([authorId])
  toast(html`🌐 <b>${nameOf(authorId)}</b>: ${translation}`)
}
