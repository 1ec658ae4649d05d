/** Everything on screen in one language, until that is turned off: each message as it comes, the newest first. */
import { html } from 'lit-html'
import { isSealed } from '../../common/sealed.ts'
import { linksOf, withoutLinks } from '../../common/translation.ts'
import { ApiError } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { md } from './markdown.ts'
import { askLanguage, lastLanguage, translates, translationOf } from './translate.ts'

interface Screen {
  target: string
  /** Translations by the text that they are of, oldest first. */
  mem: Map<string, string>
  /** A pass is under way, and whether something came meanwhile. */
  busy: boolean
  again: boolean
}

/** Null while it is off. */
let transScreen: Screen | null = null

const ROWS = 80
const KEPT = 200
const LONGEST = 500
const TRIES = 3
const BETWEEN = 400
/** The world translates one text every three seconds for each person. */
const THROTTLED = 3_400

/** What a text says in the chosen language, once that is known. */
export const screenTranslation = (text: string) => transScreen?.mem.get(text)

/** The same as it is shown in place of the text, with its links and pictures. */
export const translatedText = (text: string, translation: string) =>
  html`${translation} ${md(linksOf(text))} <small class="translated">🌐 ${transScreen?.target.slice(0, 12)}</small>`

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

async function translate(text: string, { target }: Screen) {
  for (let i = 0; i < TRIES; i++) {
    try {
      const translation = await translationOf(text.slice(0, LONGEST), target)
      await pause(BETWEEN)
      return translation
    } catch (error) {
      if (!(error instanceof ApiError) || error.status !== 429) return ''
      await pause(THROTTLED)
    }
  }
  return ''
}

/** What was shown elsewhere since this began, such as someone's words about themselves. */
const others = new Set<string>()

/** What there is to translate, the newest message first. */
const texts = () => [
  ...S.messages
    .slice(-ROWS)
    .map(({ content }) => content)
    .reverse(),
  ...others,
]

const isDue = (text: string, { mem }: Screen) => !mem.has(text) && !isSealed(text) && !!withoutLinks(text)

async function translateAll(own: Screen) {
  let count = 0
  for (const text of texts()) {
    if (!isDue(text, own)) continue
    const translation = await translate(text, own)
    if (transScreen !== own) return 0
    if (!translation) continue
    own.mem.set(text, translation)
    const [oldest] = own.mem.keys()
    if (own.mem.size > KEPT && oldest !== undefined) own.mem.delete(oldest)
    repaint()
    if (++count % 5 === 0) toast(`🌐 Translated ${count}… (tap 🌐 anytime to stop)`)
  }
  return count
}

/** One pass at a time. What arrives during one is left to the next. */
export async function runScreenTranslate() {
  const own = transScreen
  if (!own) return
  own.again = own.busy
  if (own.busy) return
  own.busy = true
  const count = await translateAll(own)
  own.busy = false
  if (transScreen !== own) return
  if (count) toast(html`🌐 Screen in <b>${own.target}</b> ✅ — tap 🌐 to restore originals`)
  if (own.again) runScreenTranslate()
}

export function screenTranslateOn(target = 'English') {
  transScreen = { target, mem: new Map(), busy: false, again: false }
  toast(html`🌐 Translating screen to <b>${target}</b>… tap 🌐 again to restore`)
  repaint()
  return runScreenTranslate()
}

/** A text that stands elsewhere on the page, in the chosen language once that is known. */
export function inScreenLanguage(text: string) {
  const translation = screenTranslation(text)
  if (translation) return translatedText(text, translation)
  if (transScreen && !others.has(text)) {
    others.add(text)
    setTimeout(runScreenTranslate)
  }
  return md(text)
}

export function screenTranslateOff() {
  transScreen = null
  others.clear()
  toast('🌐 Screen translation off — originals back')
  repaint()
}

function isAllowed() {
  if (translates(3)) return true
  toast('🌐 Screen translation is Translate Tier 3 (💎 Shop → Upgrades)')
  return false
}

export function screenTranslateToggle() {
  if (!isAllowed()) return
  if (transScreen) screenTranslateOff()
  else screenTranslateOn(lastLanguage('Spanish'))
}

const LONG_PRESS = 600

/** On a touch screen a long press asks for the language; the click that ends it does nothing more. */
let pressed = 0
let isLong = false

function press({ pointerType }: PointerEvent) {
  isLong = false
  if (pointerType !== 'touch') return
  pressed = window.setTimeout(() => {
    isLong = true
    navigator.vibrate?.(30)
    screenTranslateAsk()
  }, LONG_PRESS)
}

const release = () => clearTimeout(pressed)

function rightClick(event: Event) {
  event.preventDefault()
  release()
  if (!isLong) screenTranslateAsk()
  isLong = true
}

const HINT = 'Translate everything on screen (left-click: on/off · right-click: pick language)'

export const screenTranslateButton = () => html`
  <button type="button" id="btn-transcreen" class="icon-button" aria-label=${HINT} data-tip=${HINT} aria-pressed=${!!transScreen}
    @click=${() => isLong || screenTranslateToggle()} @contextmenu=${rightClick} @pointerdown=${press} @pointerup=${release} @pointercancel=${release}>${icon('world')}</button>`

export async function screenTranslateAsk() {
  if (!isAllowed()) return
  const words = 'Language for everything you see (e.g. Spanish, Japanese, French)'
  const target = await askLanguage('Translate screen to…', words)
  if (target) screenTranslateOn(target)
}
