/** A first look around: one part of the app after another, with a few words on each. */
import './tour.css'
import { html, nothing } from 'lit-html'
import { lsGet, lsSet } from '../page/storage.ts'
import { paintNow, repaint, view } from '../page/views.ts'

/**
 * Leads a visitor through a fixed list of page elements, one card at a time. `startTour` keeps the
 * steps whose element exists, and `turnTo` then moves the index `at`, opens the drawer that is
 * needed, scrolls and repaints. `card` draws from `steps` and `at` alone, so emptying `steps` in
 * `end` is what takes the card away. Every way out goes through `end`, which also stores that the
 * tour was seen.
 */
interface TourStep {
  target: string
  text: string
}

const TOUR_STEPS: readonly TourStep[] = [
  {
    target: '#guild-rail',
    text: 'Your servers live here, with the HQ server pinned under your DMs. Right-click a server for its options.',
  },
  {
    target: '#channel-list',
    text: 'Channels are grouped by category. Moderators get a ＋ there, which opens a new channel with all its options.',
  },
  { target: '#msg-input', text: 'Markdown, GIFs, polls and voice notes all send from here. Ctrl+K jumps anywhere.' },
  { target: '#right', text: 'Who is online. Click anyone for their profile.' },
  {
    target: '#btn-shop, #wallet-pill',
    text: 'Free diamonds live in the shop: claim the daily reward every day.',
  },
]

const KEY = 'bm_tour'

/** Without a mouse and keys, their names would lead nowhere. */
const byTouch = (text: string) =>
  matchMedia('(pointer: coarse)').matches
    ? text.replace('Right-click', 'Hold').replace('Click', 'Tap').replace(' Ctrl+K jumps anywhere.', '')
    : text

/**
 * Empty while no tour runs: `card` then draws nothing and the window listeners ask for no repaint.
 */
let steps: readonly TourStep[] = []
let at = 0
/** What had the focus when it began. */
let before: Element | null = null

/**
 * A selector list such as `#btn-shop, #wallet-pill` gives whichever comes first in the document,
 * not first in the list.
 */
const targetOf = (step: TourStep | undefined) => (step ? document.querySelector<HTMLElement>(step.target) : null)

/** On a phone the sides are drawers: the one that is spoken of opens. */
function openDrawer(target: Element | null) {
  // The `!!` matters: without a target the result is undefined, and `toggle` would then flip the
  // class instead of removing it.
  document.body.classList.toggle('mnav-open', !!target?.closest('#guild-rail, #side'))
  document.body.classList.toggle('mright-open', !!target?.closest('#right'))
}

function end() {
  // Asked before the repaint, because the focus is lost once the card is gone.
  const hadFocus = document.querySelector('#tour')?.contains(document.activeElement)
  steps = []
  lsSet(KEY, '1')
  openDrawer(null)
  repaint()
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

function turnTo(step: number) {
  at = step
  // With five steps, Done on index 4 calls `turnTo(5)`, which ends the tour.
  if (at >= steps.length) return end()
  const target = targetOf(steps[at])
  openDrawer(target)
  target?.scrollIntoView({ block: 'nearest' })
  repaint()
}

const light = (target: HTMLElement | null) => {
  if (!target) return nothing
  const { left, top, width, height } = target.getBoundingClientRect()
  return html`<i class="light" style="left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px"></i>`
}

const leave = ({ key }: KeyboardEvent) => key === 'Escape' && end()

const card = () => {
  const step = steps[at]
  if (!step) return nothing
  return html`
    ${light(targetOf(step))}
    <div class="floating" role="dialog" aria-labelledby="tour-title" @keydown=${leave}>
      <h3 id="tour-title">Take the tour (${at + 1}/${steps.length})</h3>
      <p aria-live="polite">${byTouch(step.text)}</p>
      <footer>
        <button type="button" class="quiet small" @click=${end}>Skip</button>
        <button type="button" class="main small" @click=${() => turnTo(at + 1)}>${at + 1 < steps.length ? 'Next' : 'Done'}</button>
      </footer>
    </div>`
}

/** Shows it to whoever has not seen it in this browser, or once more to those who ask for it. */
export function startTour(force?: string) {
  if (!force && lsGet(KEY)) return
  // The holder is made once, so a second tour adds neither another view nor more listeners.
  if (!document.querySelector('#tour')) {
    document.body.append(Object.assign(document.createElement('div'), { id: 'tour' }))
    view('#tour', card)
    for (const event of ['resize', 'transitionend']) addEventListener(event, () => steps.length && repaint())
  }
  // Elements that are not in the page drop out here, so the count on the card covers just the
  // steps that will come.
  steps = TOUR_STEPS.filter(targetOf)
  if (!steps.length) return
  before = document.activeElement
  turnTo(0)
  // The button has to be in the page before the next line can focus it.
  paintNow()
  document.querySelector<HTMLElement>('#tour .main')?.focus()
}
