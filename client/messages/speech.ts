/** Speaking instead of typing, and hearing a piece of the conversation. */
import { html } from 'lit-html'
import { AudioLines } from 'lucide'
import { icon } from '../page/icons.ts'
import { LANG_BCP47 } from '../page/languages.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { keepInside, repaint } from '../page/views.ts'
import { noteDraft } from './drafts.ts'
import { field, setText } from './field.ts'
import { speakText } from './sharing.ts'

/** What this page needs of the browser's recogniser. */
interface Recogniser {
  lang: string
  interimResults: boolean
  continuous: boolean
  onresult: (event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void
  onerror: (event: { error: string }) => void
  onend: () => void
  start(): void
  stop(): void
}

declare global {
  var SpeechRecognition: (new () => Recogniser) | undefined
  var webkitSpeechRecognition: (new () => Recogniser) | undefined
}

/** The one that listens. */
let _rec: Recogniser | null = null

export function stopDictate() {
  const own = _rec
  // Let go of before stopping: the handlers compare themselves with this variable, so late results
  // and the end event of the old recogniser do nothing.
  _rec = null
  repaint()
  try {
    own?.stop()
  } catch {}
}

/** The page's language as this device speaks it. */
function speechLocale() {
  const { lang = 'en' } = S.settings
  // With "de" chosen and a browser that lists en-US and de-AT, this gives de-AT. The hyphen asks
  // for a region, so a bare "de" falls through to the table.
  return navigator.languages.find((own) => own.startsWith(`${lang}-`)) ?? LANG_BCP47[lang] ?? 'en-US'
}

/** What is heard follows what was there before. Whoever types something else meanwhile keeps it. */
function write(before: string, heard: string) {
  const text = field()?.value ?? ''
  // Each call brings everything heard so far, so it replaces the earlier guess: "Hi " with "there"
  // and then "there you" ends as "Hi there you".
  setText(text.startsWith(before) ? before + heard : `${text.trimEnd()} ${heard}`)
  noteDraft()
}

function begin(recogniser: Recogniser) {
  const text = field()?.value ?? ''
  // The added space keeps the first heard word apart from the text, and belongs to what write
  // looks for at the start.
  const before = text ? `${text} ` : ''
  // Interim results show words while they may still change, and continuous keeps listening after a
  // pause.
  Object.assign(recogniser, { lang: speechLocale(), interimResults: true, continuous: true })
  recogniser.onresult = ({ results }) => {
    if (_rec === recogniser) write(before, Array.from(results, (result) => result[0]?.transcript ?? '').join(''))
  }
  recogniser.onerror = ({ error }) => {
    // Only a refused microphone is explained. Other errors just end the dictation.
    if (error === 'not-allowed') toast('Microphone blocked - allow it in the browser')
    if (_rec === recogniser) stopDictate()
  }
  // The browser may stop listening by itself, and the button must then go back to its resting
  // state.
  recogniser.onend = () => {
    if (_rec === recogniser) stopDictate()
  }
  try {
    recogniser.start()
  } catch {
    return toast('Dictation unavailable here')
  }
  // Set only once start has not thrown, so a failed start leaves no recogniser behind and the next
  // press tries afresh.
  _rec = recogniser
  repaint()
  return toast('Listening... tap again to stop')
}

export function dictate() {
  const Recognition = globalThis.SpeechRecognition ?? globalThis.webkitSpeechRecognition
  if (!Recognition) return toast('Dictation needs a secure page (HTTPS) or the desktop app + Chrome/Edge voices')
  // The same button starts and stops, so two recognisers are never begun side by side.
  if (_rec) return stopDictate()
  return begin(new Recognition())
}

export const dictateButton = () => {
  const words = _rec ? 'Stop dictation' : 'Dictate'
  return html`
    <button type="button" id="btn-dictate" class="icon-button ${_rec ? 'recording' : ''}" aria-label=${words} data-tip=${words} @click=${dictate}>${icon(AudioLines)}</button>`
}

const SHORTEST = 2
const LONGEST = 500
const LASTS = 6_000
const WIDTH = 122
const ABOVE = 42

/** The button over the text that is marked, while there is one. */
let _speakPop: HTMLButtonElement | null = null

function dropListen() {
  _speakPop?.remove()
  _speakPop = null
}

/** Offers to read what was just marked in the conversation. */
function offerListen({ target }: MouseEvent) {
  // Releasing the mouse on the button itself arrives here before its click does. Without this
  // check the button would be removed and the click lost.
  if (!(target instanceof Element) || target === _speakPop) return
  dropListen()
  const selection = getSelection()
  const text = selection?.toString().trim() ?? ''
  // The place where the mouse was released decides, so a marking that ends outside the
  // conversation offers nothing.
  if (!selection?.rangeCount || text.length < SHORTEST || text.length > LONGEST || !target.closest('#messages')) return
  const { left, top } = selection.getRangeAt(0).getBoundingClientRect()
  const own = Object.assign(document.createElement('button'), {
    type: 'button',
    id: 'speak-pop',
    textContent: 'Listen',
  })
  own.style.left = `${keepInside(left, WIDTH, innerWidth)}px`
  // Sits 42 pixels above the marked text, but at least 8 below the window's edge: a top of 100
  // gives 58, and a top of 30 gives 8.
  own.style.top = `${Math.max(8, top - ABOVE)}px`
  own.onclick = () => {
    // Reads the text as it was when the button appeared, whatever is marked by now.
    speakText(text)
    dropListen()
    selection.removeAllRanges()
  }
  _speakPop = own
  document.body.append(own)
  // Compares first, because by then a newer marking may have put up its own button, which has its
  // own six seconds.
  setTimeout(() => _speakPop === own && dropListen(), LASTS)
}

/**
 * The listener is one and the same function, so calling this twice still registers it once.
 */
export const followSelection = () => document.addEventListener('mouseup', offerListen)
