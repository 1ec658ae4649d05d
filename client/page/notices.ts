/** Notices: a stack of short texts at the lower right, and the ways in which failures get there. */
import { html, type TemplateResult } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { icon } from './icons.ts'
import { paintNow, repaint, view } from './views.ts'
import { splitEmoji } from './words.ts'

type Words = string | TemplateResult

interface Notice {
  id: number
  emoji: string
  words: readonly Words[]
  leaving: boolean
  timer: number
}

const MOST = 4
const STAYS = 4_500
const STAYS_AFTER_POINTER = 1_500
const FADE = 320

let notices: Notice[] = []
let count = 0
let last = { text: '', at: 0 }
let lastHiccup = 0

const plain = (words: Words): string =>
  typeof words === 'string' ? words : words.strings.reduce((text, part, i) => `${text}${words.values[i - 1]}${part}`)

function drop(notice: Notice) {
  clearTimeout(notice.timer)
  notices = notices.filter((other) => other !== notice)
  repaint()
}

function leave(notice: Notice) {
  notice.leaving = true
  notice.timer = window.setTimeout(() => drop(notice), FADE)
  repaint()
}

function stay(notice: Notice, ms: number) {
  clearTimeout(notice.timer)
  notice.timer = window.setTimeout(() => leave(notice), ms)
}

/** Shows a short notice. The same text twice within two seconds shows once. */
export function toast(...words: Words[]) {
  const text = words.map(plain).join('')
  if (text === last.text && Date.now() - last.at < 2_000) return
  last = { text, at: Date.now() }
  for (const oldest of notices.slice(0, Math.max(0, notices.length - MOST + 1))) drop(oldest)
  const [first = '', ...rest] = words
  const [emoji, start] = typeof first === 'string' ? splitEmoji(first) : ['', first]
  const notice: Notice = { id: ++count, emoji, words: [start, ...rest], leaving: false, timer: 0 }
  stay(notice, STAYS)
  notices = [...notices, notice]
  repaint()
  // Frames stop behind another tab, but whoever reads the page aloud should hear of it.
  if (document.hidden) paintNow()
}

const row = (notice: Notice) => html`
  <div
    class="toast ${notice.leaving ? 'leaving' : ''}"
    @click=${() => drop(notice)}
    @pointerenter=${() => clearTimeout(notice.timer)}
    @pointerleave=${() => stay(notice, STAYS_AFTER_POINTER)}
  >
    <i>${notice.emoji}</i>
    <p>${notice.words}</p>
    <button type="button" class="icon-button" aria-label="Dismiss notification">${icon('close')}</button>
  </div>`

view('#toasts', () => html`${repeat(notices, ({ id }) => id, row)}`)

export const wordsOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/** Reports a failure of background work: always on the console, and as a notice at most every ten seconds. */
export function quietErr(where: string, error: unknown) {
  console.warn(`[brimlake:${where}]`, wordsOf(error))
  if (Date.now() - lastHiccup < 10_000) return
  lastHiccup = Date.now()
  toast(`⚠️ Hiccup in ${where} — retry, or reload if it sticks`)
}

export async function copyText(text: string, what = 'Copied') {
  try {
    await navigator.clipboard.writeText(text)
    toast(`📋 ${what}`)
    return true
  } catch {
    toast('⚠️ Copy blocked by browser')
    return false
  }
}

/** Does something that may be refused: the pressed button waits, and a refusal becomes a notice and changes nothing. */
export async function attempt<Answer>(work: () => Promise<Answer>, button?: EventTarget | null) {
  const waiting = button instanceof HTMLButtonElement ? button : undefined
  waiting?.setAttribute('aria-busy', 'true')
  try {
    return await work()
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
    return undefined
  } finally {
    waiting?.removeAttribute('aria-busy')
  }
}
