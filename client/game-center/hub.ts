/** A search through what homebrew authors publish. Each game comes straight from its author. */

import { html } from 'lit-html'
import { fill, typedAt } from '../page/fields.ts'
import { wordsOf } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { playLabel } from './drawn.ts'
import { listing } from './listing.ts'
import { resultBox } from './resizing.ts'
import { startGame } from './session.ts'
import { surprise } from './starters.ts'
import { chooseSystem, toTop } from './status.ts'
import { ask, token } from './world.ts'

/**
 * `slug` and `file` together name the game when `play` asks for its address; the entry itself
 * carries none.
 */
interface HubEntry {
  title: string
  dev: string
  license: string
  slug: string
  file: string
}
/**
 * The system is kept with its entries because the select may have changed since the search, and
 * `play` must ask for the system that these entries came from.
 */
interface Found {
  sys: string
  entries: readonly HubEntry[]
}

/**
 * The keys serve twice: as the choices in the panel's select and as the `sys` that the world is
 * asked with. A line added here therefore also appears in the form.
 */
const CORES: Readonly<Record<string, string>> = { gb: 'mgba-gb', gbc: 'mgba-gbc', gba: 'mgba-gba', nes: 'fceumm' }

const found = listing<Found>()

/**
 * Without `preventDefault` the form would load the page anew and end a running game. Each early
 * return shows its words through `found`, which also makes an answer still under way count for
 * nothing.
 */
async function search(event: Event) {
  event.preventDefault()
  const [q, sys] = [typedAt('hubq'), typedAt('hubsys')]
  if (!token()) return found.show('Log in to the main app first (Hub search uses your session).')
  if (!q) return found.show('Type a word above to search the Hub (e.g. mario).')
  await found.load(
    'Searching the Hub…',
    async () => {
      const { entries } = await ask<{ entries: HubEntry[] }>(
        'GET',
        `/api/retro/search?${new URLSearchParams({ q, sys })}`,
      )
      // A string is shown as a line of words, while an object goes to `hits`.
      return entries.length ? { sys, entries } : 'No matches — try another word.'
    },
    (error) => `Search failed: ${error}`,
  )
}

/**
 * Takes two steps: the world first turns the entry into an address, then the game starts from it.
 * The words shown meanwhile replace the list of hits, so another pick needs another search.
 */
async function play({ title, license, slug, file }: HubEntry, sys: string) {
  found.show(`Resolving ${title}…`)
  try {
    const { url } = await ask<{ url: string }>('GET', `/api/retro/rom?${new URLSearchParams({ slug, file, sys })}`)
    // `gba` gives `mgba-gba`; a system that the table lacks falls back to `mgba-gb`.
    const core = CORES[sys] ?? 'mgba-gb'
    // The header is set to the same system and address that start below, so its play-link copies
    // this game.
    chooseSystem(core)
    fill('romurl', url)
    found.show(`Playing ${title}.`)
    startGame(url, `${title} (${license})`, core)
    toTop()
  } catch (error) {
    found.show(`Could not resolve ROM: ${wordsOf(error)} — try the author repo link on the Hub.`)
  }
}

/**
 * Called through `found.paint`, and so just when a search has brought entries, never for a line of
 * words.
 */
const hits = ({ sys, entries }: Found) => html`
  <ul class="list">
    ${entries.map(
      (entry) => html`
        <li>
          <p><b>${entry.title}</b> <small>by ${entry.dev} · ${entry.license}</small></p>
          <button type="button" class="small" @click=${() => play(entry, sys)}>${playLabel('Play')}</button>
        </li>`,
    )}
  </ul>
  <p class="hint">You pick, your browser streams it from the author — Brimlake hosts nothing. Respect each license.</p>`

export const hubPanel = () => html`
  <header><h2>${label('🔎 Homebrew Hub search')}</h2></header>
  <p class="hint">GB/GBC/GBA/NES homebrew indexes</p>
  <form class="tools" @submit=${search}>
    <input id="hubq" type="search" maxlength="40" placeholder="mario, zelda, puzzle…" aria-label="Word to search">
    <select id="hubsys" aria-label="System">
      ${Object.keys(CORES).map((sys) => html`<option value=${sys}>${sys.toUpperCase()}</option>`)}
    </select>
    <button id="hubgo" class="small">Search</button>
    <button type="button" id="hubdice" class="small" data-tip="Boot a random bundled homebrew" @click=${surprise}>${label('🎲 Surprise me', 'sparkles')}</button>
  </form>
  ${resultBox('hubres', found.paint(hits), found.isEmpty)}
  <p class="hint">The Hub indexes the Game Boy family and NES only. For SNES and Genesis, look on the homebrew pages of their communities: paste a file's address above, or share it.</p>`
