/** Live captions: what the person says, in words, beside what happened in the call. They stay in this page. */
import { html, nothing } from 'lit-html'
import { tfmt } from '../page/format.ts'
import { wordsOf } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { takesPart } from './call.ts'
import { callLog, voiceLog } from './log.ts'

type Recogniser = InstanceType<NonNullable<typeof SpeechRecognition>>

const LONGEST_SHOWN = 200
const LAST_EVENTS = 12
const PAUSE = 500

let isOpen = false
let said: unknown = ''
/**
 * The one that counts at present. `onend` starts a recogniser again only if it is still this one.
 */
let recogniser: Recogniser | undefined

export const areCaptionsOpen = () => isOpen

function show(words: unknown) {
  said = words
  repaint()
}

/**
 * The variable is cleared before the stop, so that the `onend` which follows sees another value
 * and does not start listening again.
 */
function stopCaptionMic() {
  const own = recogniser
  recogniser = undefined
  own?.stop()
}

function startCaptionMic() {
  const Recognition = globalThis.SpeechRecognition ?? globalThis.webkitSpeechRecognition
  if (!Recognition)
    return show('Live captions need Chrome/Edge (self speech only — remote captions need a host STT service).')
  stopCaptionMic()
  // `continuous` keeps it listening beyond the first sentence, and `interimResults` brings words
  // before they are final.
  const own = Object.assign(new Recognition(), { continuous: true, interimResults: true })
  own.onresult = ({ results }) => {
    // The results cover everything since this start, so they are joined anew each time. Only the
    // last 200 characters are shown, which keeps the newest words in view.
    const text = Array.from(results, (result) => result[0]?.transcript ?? '').join('')
    show(html`💬 <b>You:</b> ${text.slice(-LONGEST_SHOWN)}`)
  }
  own.onerror = ({ error }) => {
    // Silence is no failure: it goes on listening.
    if (error === 'no-speech' || error === 'aborted') return
    // Any other error ends the captions' listening: with the variable cleared, `onend` does not
    // try again, and the error stays on show.
    recogniser = undefined
    show(`⚠️ ${error}`)
  }
  // It ends by itself after a while.
  own.onend = () => setTimeout(() => recogniser === own && takesPart() && own.start(), PAUSE)
  // Set before `start`, so that the handlers find their own recogniser here.
  recogniser = own
  try {
    own.start()
    show('🎤 Captioning your mic…')
  } catch (error) {
    show(`⚠️ ${wordsOf(error)}`)
  }
}

/**
 * Needs no repaint of its own for the recogniser: a restart that is already waiting out its pause
 * finds the variable changed and does nothing.
 */
export function closeCaptions() {
  isOpen = false
  stopCaptionMic()
}

/**
 * The panel counts as open even where the browser cannot recognise speech; it then shows that
 * message and the call log.
 */
export function toggleCaptions() {
  if (isOpen) return closeCaptions()
  isOpen = true
  voiceLog('captions on')
  startCaptionMic()
}

/**
 * Of the log, only the 12 newest entries are listed.
 */
export const captions = () =>
  isOpen
    ? html`
      <div id="voice-captions" aria-label="Live captions + call log">
        <p id="caption-lines" aria-live="polite">${said}</p>
        <details id="call-log">
          <summary><b>📝 Call log</b></summary>
          <ul>${callLog()
            .slice(-LAST_EVENTS)
            .map(({ at, evt }) => html`<li>${tfmt(at)} — ${evt}</li>`)}</ul>
        </details>
      </div>`
    : nothing
