/** States of games that follow the person's log-in: whatever they save in the emulator's menu comes here as well. */
import { html } from 'lit-html'
import { toBase64 } from '../page/base64.ts'
import { confirmModal } from '../page/dialogs.ts'
import { iconButton } from '../page/icons.ts'
import { wordsOf } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { emulator } from './contract.ts'
import { listing } from './listing.ts'
import { resultBox } from './resizing.ts'
import { lastGame, startGame } from './session.ts'
import { effPresets } from './shelf.ts'
import { chooseSystem, LOG_IN, say, sayMore, size, toTop } from './status.ts'
import { absolute, ask, token } from './world.ts'

/**
 * Uploads each state that the emulator saves, lists what the world stores, and starts a game again
 * from a chosen row. The hook set by takeSaves feeds sync, which sends the state and then reloads
 * the list through loadSaves. The panel paints from shown, while saves keeps the same rows for
 * savesContinueHint to search. Nothing reaches sync before takeSaves has run.
 */
interface CloudSave {
  id: string
  game: string
  sys: string
  size: number
  at: string
  url: string
}

/**
 * 6,291,456 bytes, measured on the raw state, before base64 makes it about a third longer.
 */
const MOST = 6 * 1_048_576

/**
 * Changes only when a load succeeds: after a failure or without a login the earlier rows stay.
 */
let saves: readonly CloudSave[] = []
const shown = listing<readonly CloudSave[]>('No cloud saves yet.')

export async function loadSaves() {
  if (!token()) return shown.show(LOG_IN)
  await shown.load(
    '',
    async () => {
      saves = (await ask<{ saves: CloudSave[] }>('GET', '/api/saves')).saves
      return saves.length ? saves : 'No cloud saves yet — save in the emulator menu (F1).'
    },
    () => 'Could not load saves.',
  )
}

/** Sends a state to the world. The emulator keeps its own copy, whatever becomes of this one. */
async function sync(state: Uint8Array) {
  // Read before the first await, so that the state is filed under the game that was loaded when it
  // was saved.
  const game = lastGame()
  if (!game || !state.length) return
  // Exactly 6,291,456 bytes still pass. A state of 7,000,000 is refused and shown as 7MB, as 6.68
  // rounds up.
  if (state.length > MOST)
    return say(
      `Save too big for cloud (${Math.round(state.length / 1_048_576)}MB > 6MB) — kept locally by the emulator only.`,
    )
  say('Syncing save to cloud…')
  try {
    await ask('POST', '/api/saves', { game: game.name, sys: game.sys, data: toBase64(state) })
    say('Save synced — it follows your login now.')
    await loadSaves()
  } catch (error) {
    say(`Cloud sync failed: ${wordsOf(error)} (kept locally by the emulator).`)
  }
}

export const takeSaves = () => {
  emulator().saved = ({ state }) => void (state && sync(state))
}

export function savesContinueHint() {
  const game = lastGame()
  if (game && token() && saves.some((save) => save.game === game.name))
    sayMore(' — 💾 save found for this game: open the Saves panel → Load to continue.')
}

/** Goes on where it was: in the game that was loaded last, or in the first card of the same game. */
function load({ game: name, sys, url }: CloudSave) {
  const state = absolute(url)
  const last = lastGame()
  // The address of the last game is used again because it may be a file of this device, which
  // needn't be on any card.
  if (last?.name === name) return void startGame(last.url, last.name, last.sys, state)
  // Empty slots are null, hence the question mark. The system has to match too, as one name can
  // exist on several.
  const card = effPresets().find((own) => own?.u && own.n === name && own.s === sys)
  // Set even when no card fits, so the system is already right when the person loads the game by
  // hand.
  chooseSystem(sys)
  if (!card) return say(`Load "${name}" first (preset, shelf, Hub or file), then pick its save here.`)
  startGame(card.u, name, sys, state)
  toTop()
}

async function remove({ id }: CloudSave) {
  if (!(await confirmModal('Delete this cloud save?', '', 'Delete'))) return
  // A failed request ends quietly, and the reload shows whatever the world still has.
  await ask('DELETE', `/api/saves/${encodeURIComponent(id)}`).catch(() => {})
  await loadSaves()
}

const row = (save: CloudSave) => html`
  <li>
    <p><b>${save.game}</b> <small>[${save.sys} · ${size(save.size)} · ${save.at.slice(0, 10)}]</small></p>
    <button type="button" class="small" @click=${() => load(save)}>Load</button>
    ${iconButton('close', 'Delete this cloud save', () => remove(save))}
  </li>`

export const savesPanel = () => html`
  <header>
    <h2>${label('☁ Cloud saves', 'upload')}</h2>
    <button type="button" id="savesgo" class="quiet small" @click=${loadSaves}>Refresh</button>
  </header>
  <p class="hint">save in the emulator menu (F1) — it auto-syncs here and follows your login</p>
  ${resultBox(
    'savesres',
    shown.paint((list) => html`<ul class="list">${list.map(row)}</ul>`),
  )}`
