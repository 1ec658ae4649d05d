/** The composer's text field: its height, its text and what it says while it is empty. */
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { t } from '../page/words.ts'
import { nameOf } from '../people/users.ts'

const HIGHEST = 150

export const field = () => document.querySelector<HTMLTextAreaElement>('#msg-input')

export const NARROW = matchMedia('(max-width: 760px)')

/** Ready to write in what was just opened. On a phone the keyboard would cover it, and on a television arrows go on. */
export function focusField() {
  if (!NARROW.matches && document.body.dataset.display !== 'tv') return field()?.focus()
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export function autosizeComposer() {
  const own = field()
  if (!own) return
  own.style.height = 'auto'
  own.style.height = `${Math.min(HIGHEST, own.scrollHeight)}px`
  own.style.overflowY = own.scrollHeight > HIGHEST + 1 ? 'auto' : 'hidden'
}

/** Texts that wait until the composer is free again. */
let aside: readonly string[] = []

export function setText(text: string) {
  const own = field()
  if (own) own.value = text
  autosizeComposer()
}

/** Whoever is signed in now didn't write it. */
export function forgetTexts() {
  aside = []
  setText('')
}

export const isFree = () => field()?.value.trim() === ''

/** Lets something else be written first. */
export function setAside() {
  const text = field()?.value ?? ''
  if (!text.trim()) return
  aside = [text, ...aside]
  setText('')
}

/** Gives back what was set aside, unless there is something in its place. */
export function giveBack() {
  const [text, ...rest] = aside
  if (!text || !isFree()) return
  aside = rest
  setText(text)
}

/** Gives a text back: at once, or when what was typed meanwhile is sent. */
export function fillComposer(text: string) {
  if (!text.trim()) return
  aside = [...aside, text]
  giveBack()
}

/** Writes into the text, after what is there, and goes on from its end. */
export function addToComposer(text: string) {
  const own = field()
  if (!own) return
  own.value += text
  autosizeComposer()
  own.focus()
}

let wait = 0
let countdown = 0

/** Counts down until the next message is allowed. */
export function slowCountdown(seconds: number) {
  clearInterval(countdown)
  wait = Math.max(1, seconds)
  countdown = window.setInterval(() => {
    wait--
    if (wait <= 0) clearInterval(countdown)
    repaint()
  }, 1_000)
  repaint()
}

/** One voice at a time: a wait, then whom one answers, then a greeting. */
export function placeholder() {
  if (wait > 0) return `Slowmode — wait ${wait}s…`
  if (S.replyTo) return `Replying to ${nameOf(S.replyTo.authorId, S.guildId)}… (Esc cancels)`
  const other = S.activeDM?.memberIds.find((id) => id !== S.user?.id)
  const hello = !S.messages.length && other ? S.users[other]?.dmHello : ''
  return hello ? `Say "${hello}"…` : t('message')
}
