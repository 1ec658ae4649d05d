/** The cheat browser: named codes by game, to copy or to arm for the next one. */

import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { typedAt } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { type ArmedCheat, armedNow, enabledCheats, toggleCheat } from './armed.ts'
import { resultBox } from './resizing.ts'
import { tell } from './status.ts'

/**
 * The shape of the JSON that the table scripts push. Nothing checks it at run time, so a change
 * here must be made in the tables as well.
 */
interface CheatGame {
  id: string
  title: string
  sys: string
  formats: readonly string[]
  groups: readonly { name: string; codes: readonly (readonly [label: string, code: string])[] }[]
  tips: readonly string[]
}

/**
 * All three may be undefined, when a script did not load, so each reader below falls back or
 * leaves the part out.
 */
declare global {
  // Filled by the tables under cheats/, which load before the page's own script.
  var BM_CHEATS: { games: CheatGame[] } | undefined
  var BM_CHEAT_FORMATS: readonly { sys: string; name: string; formats: string }[] | undefined
  var BM_CHEAT_HOWTO: readonly string[] | undefined
}

/**
 * Milliseconds for which a button reads 'Copied'.
 */
const COPIED = 1_200

const games = () => globalThis.BM_CHEATS?.games ?? []
const formatOf = (sys: string) => globalThis.BM_CHEAT_FORMATS?.find((own) => own.sys === sys)

/** The systems that have codes, in the order of their first game. */
export const cheatSystems = () =>
  [...new Set(games().map(({ sys }) => sys))].map((sys) => {
    // A system without a row among the formats is shown by its bare key instead of being dropped.
    const format = formatOf(sys)
    return { sys, name: format ? `${format.name} — ${format.formats}` : sys }
  })

/** A game shows whole when its title, a group or a code is what was searched. */
export function cheatsFor(query: string, system: string) {
  // Lowers the text but not the query, so the caller must pass it in lower case, as paintCheats
  // does.
  const has = (text: string) => text.toLowerCase().includes(query)
  // An empty system or query lets everything through. Label and code are searched as one text, so
  // a query may run from the end of a name into its code.
  return games().filter(
    ({ sys, title, groups }) =>
      (!system || sys === system) &&
      (!query ||
        has(title) ||
        groups.some(({ name, codes }) => has(name) || codes.some(([words, code]) => has(`${words} ${code}`)))),
  )
}

/**
 * What the last search found, empty until paintCheats has run once. Each search puts a new array
 * here, and that is how the guard in cheatsPanel notices it.
 */
let shown: readonly CheatGame[] = []

export function paintCheats() {
  shown = cheatsFor(typedAt('cheatq').toLowerCase(), typedAt('cheatsys'))
  repaint()
}

function arm(cheat: ArmedCheat) {
  // toggleCheat answers whether the cheat is armed after the call, which picks the message.
  const words = toggleCheat(cheat)
    ? `Armed: ${cheat.name} — start any game on this system, toggle ON in emulator Cheats menu`
    : 'Cheat disarmed'
  toast(words.replace(/<[^>]*>/g, ''))
  repaint()
}

/** The code that was copied just now: its button says so for a moment. */
let copied = ''

function markCopied(code: string) {
  copied = code
  repaint()
}

/**
 * Where the clipboard is missing or refuses, the catch shows the code in a box to be copied by
 * hand.
 */
async function copyCode(code: string) {
  try {
    await navigator.clipboard.writeText(code)
    markCopied(code)
    // Clears the mark only if it is still this code's. Copy A, then B half a second later: A's
    // timer finds B marked and leaves it.
    setTimeout(() => copied === code && markCopied(''), COPIED)
  } catch {
    tell('Copy this code', html`<code>${code}</code>`)
  }
}

const codeRow = (
  { sys, title }: CheatGame,
  [name, code]: readonly [string, string],
  isOn: ReturnType<typeof armedNow>,
) => {
  // Armed state hangs on system, name and code together, so the same code under another name has
  // its own button.
  const on = isOn(sys, name, code)
  return html`
    <li>
      <p>${name}<br><code>${code}</code></p>
      <button type="button" class="small" aria-pressed=${on} data-tip="Arm for next game on this system — toggle ON in the emulator Cheats menu"
        @click=${() => arm({ sys, game: title, name, code })}>${on ? label('✅ On') : 'Enable'}</button>
      <button type="button" class="small quiet" @click=${() => copyCode(code)}>${copied === code ? 'Copied' : 'Copy'}</button>
    </li>`
}

/**
 * Opens by itself when the search leaves a single game. The count runs over all groups of the
 * game, including those that did not match the search.
 */
const block = (game: CheatGame, isOn: ReturnType<typeof armedNow>) => {
  const { title, sys, formats, groups, tips } = game
  const count = groups.reduce((sum, { codes }) => sum + codes.length, 0)
  return html`
    <details ?open=${shown.length === 1}>
      <summary><b>${title}</b> <small>[${formats.join(' + ')} · ${count} codes]</small></summary>
      <small>${formatOf(sys)?.formats}</small>
      ${groups.map(
        ({ name, codes }) =>
          html`<h3>${name}</h3><ul class="list">${codes.map((own) => codeRow(game, own, isOn))}</ul>`,
      )}
      ${tips.length ? html`<h3>💡 Tips</h3><ul class="tips">${tips.map((tip) => html`<li>${tip}</li>`)}</ul>` : nothing}
    </details>`
}

function blocks() {
  // Asked once per painting and handed down to every row, so all rows show the same moment.
  const isOn = armedNow()
  return shown.length
    ? html`
        ${shown.map((game) => block(game, isOn))}
        <details>
          <summary>❓ How to enter cheats (every emulator)</summary>
          <ul class="tips">${globalThis.BM_CHEAT_HOWTO?.map((line) => html`<li>${line}</li>`)}</ul>
        </details>`
    : html`<p class="hint">No cheats match — try another game or code.</p>`
}

const search = (event: Event) => {
  // Without this the browser would submit the form and load the page anew.
  event.preventDefault()
  paintCheats()
}

/**
 * The guard calls blocks again only when one of its three values changes, which spares drawing
 * thousands of rows on each repaint. It compares them one by one, by identity, so the armed cheats
 * go in as text to be compared by content. Any further state that a row reads must join that list,
 * or the rows go stale.
 */
export const cheatsPanel = () => html`
  <header><h2>${label('💥 Cheats', 'bolt')}</h2></header>
  <p class="hint">GameShark · Action Replay · CodeBreaker with names — copy, paste into the emulator Cheats menu</p>
  <form class="tools" @submit=${search}>
    <input id="cheatq" type="search" maxlength="40" placeholder="search codes, games…" aria-label="Code or game">
    <select id="cheatsys" aria-label="System">
      <option value="">all systems</option>${cheatSystems().map(({ sys, name }) => html`<option value=${sys}>${name}</option>`)}
    </select>
    <button id="cheatgo" class="small">Search</button>
  </form>
  ${resultBox('cheatres', guard([shown, copied, JSON.stringify(enabledCheats())], blocks))}`
