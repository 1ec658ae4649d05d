/** The page: what to play in the header, the panels, the game beside them, and a line on what goes on. */

import { html, nothing } from 'lit-html'
import { emptyPlace } from '../page/fetched.ts'
import { typedAt } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { pickBios } from './bios.ts'
import { playLabel, snakeLabel } from './drawn.ts'
import { earned } from './earning.ts'
import { loadAndPlay } from './intake.ts'
import { keepEmulator, keptEmulator } from './native.ts'
import { packageVersion } from './packages.ts'
import { focused, panelBar, panels } from './panels.ts'
import { heightOf, resizeBar } from './resizing.ts'
import { lastGame } from './session.ts'
import { arcadeArea } from './snake.ts'
import { copyRomLinks, playTiny } from './starters.ts'
import { chosenSystem, copy, status } from './status.ts'
import { ROM_FILES, SYSTEMS } from './systems.ts'
import { API, absolute } from './world.ts'

/**
 * One record for both `heightOf` and `resizeBar`, so that the height painted and the height
 * dragged belong to the same area. Its `id` is that of the element in `frame` that takes the
 * height.
 */
const GAME = { id: 'game', key: 'bm_retro_gameh', least: 200, free: 160 }

/**
 * Kept outside the template, so it outlives each repaint.
 */
let tab: 'emulator' | 'arcade' = 'emulator'

/** Nothing stops: what runs behind the other tab runs on. */
const showTab = (next: typeof tab) => () => {
  tab = next
  repaint()
}

/**
 * All that the link carries stands behind the `#`, which browsers don't send to the server. Each
 * value is encoded, since a bare `&` in a ROM's address would end the `rom` part early: `a&b`
 * travels as `a%26b`. With no address typed, the link names just the system, because a picked file
 * has no address to share.
 */
function copyPlayLink() {
  const url = absolute(typedAt('romurl'))
  const link = `${API}/retro.html#api=${encodeURIComponent(API)}&sys=${encodeURIComponent(chosenSystem())}`
  return url
    ? copy(`${link}&rom=${encodeURIComponent(url)}`, 'Play-link copied — paste it in chat.')
    : copy(link, 'Play-link copied (ROM file stays on your device — only URL ROMs are shareable).')
}

/**
 * The fields here have no value bound to them, so a repaint leaves what was typed or picked alone.
 * Other modules find them by id, as `loadAndPlay` does with `romfile` and `romurl`; renaming an id
 * here means renaming it there too.
 */
const header = () => {
  // Asked anew at each paint. The system's select repaints on change, which is what shows or hides
  // the GameCube's own select and hint.
  const cube = chosenSystem() === 'gamecube'
  return html`
    <div class="top">
      <h1>${label('🕹️ Brimlake Retro Room')}</h1>
      <div class="tabs" role="tablist">
        <button type="button" role="tab" aria-selected=${tab === 'emulator'} @click=${showTab('emulator')}>${label('🎮 Emulator')}</button>
        <button type="button" role="tab" aria-selected=${tab === 'arcade'} @click=${showTab('arcade')}>${snakeLabel('Brim Snake (original)')}</button>
      </div>
    </div>
    <div class="tools intake">
      <select id="sys" aria-label="System" @change=${repaint}>${SYSTEMS.map(({ id, label }) => html`<option value=${id}>${label}</option>`)}</select>
      <select id="gcemu" aria-label="GameCube emulator" ?hidden=${!cube} @change=${keepEmulator}>
        ${[
          ['dolphin', '🐬 Dolphin'],
          ['gamecube', '🍷 WhineCube r7'],
        ].map(([id, name]) => html`<option value=${id} ?selected=${id === keptEmulator()}>${name}</option>`)}
      </select>
      <span id="gchint" class="hint" ?hidden=${!cube}>needs the desktop app + DirectX (DX errors? install the official DirectX End-User Runtime, then retry)</span>
      <input type="file" id="romfile" accept=${ROM_FILES} aria-label="ROM file">
      <input type="url" id="romurl" placeholder="…or paste a direct ROM URL (must allow hotlinking)" aria-label="ROM URL">
      <button type="button" id="start" class="main" @click=${loadAndPlay}>${playLabel('Load + Play')}</button>
      <button type="button" id="biospick" @click=${pickBios}>${label('💾 BIOS', 'key')}</button>
      <button type="button" id="copylink" @click=${copyPlayLink}>${label('🔗 Play-link')}</button>
      <button type="button" id="romlinks" @click=${copyRomLinks}>${label('📋 ROM links')}</button>
    </div>`
}

/**
 * The earned line is painted here, so the repaint that `earning.ts` asks for after a beat brings
 * its new words to this place.
 */
const rights = () => html`
  <section class="rights" ?hidden=${focused()}>
    <details>
      <summary>${label('⚖️ ROM rights notice', 'shield')}</summary>
      <p class="hint">Every ROM belongs to its makers, and Brimlake claims no rights to any of them. This room plays free ROMs from the open internet and homebrew that members made, at your own risk. Play only what you own or what is freely licensed.</p>
    </details>
    <p class="hint">5 ACTIVE play hours = 1,000💎 ${earned()}</p>
  </section>`

/**
 * Stands in the game's sheet until `lastGame` gives something, and then leaves at the next
 * repaint.
 */
const nothingYet = () =>
  emptyPlace(
    icon('game'),
    'No game yet',
    'Pick one from a panel, or drop a ROM you own anywhere on this page. Night Boat comes with every world.',
    html`<button type="button" class="main" id="playtiny" @click=${playTiny}>${playLabel('Play Night Boat')}</button>`,
  )

/**
 * Runs again at each repaint. The element `game` has no expression between its tags, so lit-html
 * never touches what is built inside it; adding one would put the running game at risk. For the
 * same reason both tabs stay in the page and are merely hidden: taking one out would destroy what
 * runs in it.
 */
export const frame = () => {
  // Without a height of its own the sheet gets neither the class nor a style, and the stylesheet
  // decides. A height of 420 gives the class `fixed` and `height: 420px`.
  const height = heightOf(GAME)
  return html`
    <header id="room-head">${header()}</header>
    ${panelBar()}
    <div id="panels" ?hidden=${focused()}>${rights()}${panels()}</div>
    <div id="stage">
      <div id="gamesheet" class=${height ? 'fixed' : ''} ?hidden=${tab !== 'emulator'}>
        <div id="game" style=${height ? `height: ${height}px` : nothing}></div>
        ${lastGame() ? nothing : nothingYet()}
      </div>
      ${tab === 'emulator' ? resizeBar(GAME, '⋯ DRAG TO RESIZE ⋯', 'Drag up/down to resize the game area — double-click resets', 'gamedrag') : nothing}
      <div id="arcade" ?hidden=${tab !== 'arcade'}>${arcadeArea()}</div>
    </div>
    <footer id="room-foot">
      <p id="stat" role="status">${status()}</p>
      <p class="hint">Netplay: after a game starts, the emulator's netplay button hosts or joins. The same ROM name means the same lobby. Play only what you may. <span id="ejsver">${packageVersion()}</span></p>
    </footer>`
}
