/** Notices: a stack of short texts at the lower right, and the ways in which failures get there. */
import { html, render, type TemplateResult } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { icon } from './icons.ts'
import { view } from './views.ts'
import { splitEmoji } from './words.ts'

type Words = string | TemplateResult

interface Notice {
  id: number
  emoji: string
  words: Words
  /** How long it has from when its time last began, in milliseconds. */
  stays: number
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

const isTemplate = (value: unknown): value is TemplateResult =>
  typeof value === 'object' && value !== null && 'strings' in value

const textOf = (value: unknown): string =>
  isTemplate(value) ? value.strings.reduce((text, part, i) => text + textOf(value.values[i - 1]) + part) : String(value)

/** The emoji that a notice begins with gets a column of its own. */
function apart(words: Words): [emoji: string, words: Words] {
  if (typeof words === 'string') return splitEmoji(words)
  const [first = '', ...rest] = words.strings
  const [value, ...values] = words.values
  if (!first.trim() && typeof value === 'string') {
    const [emoji, start] = splitEmoji(value)
    return [emoji, { ...words, values: [start, ...values] }]
  }
  const [emoji, start] = splitEmoji(first.trimStart())
  const raw = [start, ...rest]
  return emoji ? [emoji, { ...words, strings: Object.assign([...raw], { raw }) }] : ['', words]
}

function drop(notice: Notice) {
  clearTimeout(notice.timer)
  notices = notices.filter((other) => other !== notice)
  paint()
}

function stay(notice: Notice, stays: number) {
  clearTimeout(notice.timer)
  Object.assign(notice, { stays, leaving: false })
  notice.timer = window.setTimeout(() => {
    notice.leaving = true
    notice.timer = window.setTimeout(() => drop(notice), FADE)
    paint()
  }, stays)
  paint()
}

function hold(notice: Notice) {
  clearTimeout(notice.timer)
  notice.leaving = false
  paint()
}

/** A page without a stack tells it at the end of the conversation. */
function tellInConversation(words: Words) {
  const messages = document.getElementById('messages')
  const line = Object.assign(document.createElement('small'), { className: 'told' })
  render(words, line)
  messages?.append(line)
  messages?.scrollTo(0, messages.scrollHeight)
  setTimeout(() => line.remove(), 6_000)
}

/** Shows a short notice. The same text twice within two seconds shows once. */
export function toast(words: Words) {
  const text = textOf(words)
  if (text === last.text && Date.now() - last.at < 2_000) return
  last = { text, at: Date.now() }
  if (!document.getElementById('toasts')) return tellInConversation(words)
  for (const oldest of notices.slice(0, Math.max(0, notices.length - MOST + 1))) drop(oldest)
  const [emoji, rest] = apart(words)
  const notice: Notice = { id: ++count, emoji, words: rest, stays: STAYS, leaving: false, timer: 0 }
  notices = [...notices, notice]
  stay(notice, STAYS)
}

const row = (notice: Notice) => {
  const dismiss = (event: Event) => {
    event.stopPropagation()
    drop(notice)
  }
  return html`
    <div
      class="toast ${notice.leaving ? 'leaving' : ''}"
      style="--stays: ${notice.stays}ms"
      @click=${() => drop(notice)}
      @pointerenter=${() => hold(notice)}
      @pointerleave=${() => stay(notice, STAYS_AFTER_POINTER)}
    >
      <i>${notice.emoji}</i> <p>${notice.words}</p>
      <button type="button" class="icon-button" aria-label="Dismiss notification" @click=${dismiss}>${icon('close')}</button>
    </div>`
}

const paint = view('#toasts', () => html`${repeat(notices, ({ id }) => id, row)}`)

export const wordsOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/** Reports a failure of background work: always on the console, and as a notice at most every ten seconds. */
export function quietErr(where: string, error: unknown) {
  console.warn(`[brimlake:${where}]`, wordsOf(error))
  if (Date.now() - lastHiccup < 10_000) return
  lastHiccup = Date.now()
  toast(`⚠️ Hiccup in ${where} — retry, or reload if it sticks`)
}

/** Answers whether the text is on the clipboard now. */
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
  const waiting = button instanceof HTMLElement ? button : undefined
  if (waiting?.ariaBusy === 'true') return undefined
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
