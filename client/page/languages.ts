/** The page's languages: their names, how devices call them, and turning the page to the chosen one. */
import { when } from './announce.ts'
import { ENGLISH, packOf } from './english.ts'
import { S } from './state.ts'
import { repaint } from './views.ts'
import { packs } from './words.ts'

/** In English as well where messages can be read aloud and translated in it. */
const LANGUAGES: readonly (readonly [code: string, name: string, tag: string, english?: string])[] = [
  ['en', 'English', 'en-US', 'English'],
  ['es', 'Español', 'es-ES', 'Spanish'],
  ['pt', 'Português', 'pt-BR', 'Portuguese'],
  ['de', 'Deutsch', 'de-DE', 'German'],
  ['fr', 'Français', 'fr-FR', 'French'],
  ['it', 'Italiano', 'it-IT', 'Italian'],
  ['nl', 'Nederlands', 'nl-NL', 'Dutch'],
  ['ru', 'Русский', 'ru-RU', 'Russian'],
  ['uk', 'Українська', 'uk-UA', 'Ukrainian'],
  ['pl', 'Polski', 'pl-PL', 'Polish'],
  ['tr', 'Türkçe', 'tr-TR', 'Turkish'],
  ['ar', 'العربية', 'ar-SA', 'Arabic'],
  ['hi', 'हिन्दी', 'hi-IN', 'Hindi'],
  ['ja', '日本語', 'ja-JP', 'Japanese'],
  ['zh', '中文', 'zh-CN', 'Chinese'],
  ['ko', '한국어', 'ko-KR', 'Korean'],
  ['th', 'ไทย', 'th-TH'],
  ['vi', 'Tiếng Việt', 'vi-VN'],
  ['id', 'Bahasa Indonesia', 'id-ID'],
  ['ms', 'Bahasa Melayu', 'ms-MY'],
  ['sv', 'Svenska', 'sv-SE'],
  ['nb', 'Norsk', 'nb-NO'],
  ['da', 'Dansk', 'da-DK'],
  ['fi', 'Suomi', 'fi-FI'],
  ['el', 'Ελληνικά', 'el-GR'],
  ['he', 'עברית', 'he-IL'],
  ['cs', 'Čeština', 'cs-CZ'],
  ['sk', 'Slovenčina', 'sk-SK'],
  ['ro', 'Română', 'ro-RO'],
  ['hu', 'Magyar', 'hu-HU'],
  ['bg', 'Български', 'bg-BG'],
  ['hr', 'Hrvatski', 'hr-HR'],
  ['ca', 'Català', 'ca-ES'],
]

export const LANG_NAMES = LANGUAGES.map(([code, name]) => [code, name] as const)
export const LANG_BCP47: Readonly<Record<string, string>> = Object.fromEntries(
  LANGUAGES.map(([code, , tag]) => [code, tag]),
)
/**
 * A language without an English name becomes an empty array, which flatMap drops: 'th' leaves
 * nothing, 'es' gives ['es', 'Spanish'].
 */
export const LANG_TTS = LANGUAGES.flatMap(([code, , , english]) => (english ? [[code, english] as const] : []))

// English is there from the start, so applyI18n returns early for it and loads nothing.
packs.en = ENGLISH

const RIGHT_TO_LEFT = ['ar', 'he']

/**
 * The page's language and direction change at once, its texts only after the import: 'ar' gives
 * 'rtl' right away, then its pack is stored and the page repainted.
 */
export async function applyI18n() {
  const { lang = 'en' } = S.settings
  const page = document.documentElement
  page.lang = lang
  page.dir = RIGHT_TO_LEFT.includes(lang) ? 'rtl' : 'ltr'
  // A pack already kept needs no second load, and a code outside the table, such as 'xx', has none
  // to look for.
  if (packs[lang] || !(lang in LANG_BCP47)) return
  const { LANGS } = await import('./language-packs.ts')
  // The code was read before the wait, so a choice made meanwhile cannot put this pack under
  // another language.
  packs[lang] = packOf(LANGS[lang] ?? '')
  repaint()
}

/** Without its texts the page stays in English. */
const follow = () => void applyI18n().catch(() => {})
// Runs once at load for the language already in the settings; the listener below covers later
// changes.
follow()
when('settingsChanged', follow)
