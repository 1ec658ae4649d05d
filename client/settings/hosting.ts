/** For who runs a world on their own computer: the desktop application's own world, and the address that links carry. */
import { html, nothing } from 'lit-html'
import type { ServerStatus } from '../page/desktop.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { bare } from '../page/worlds.ts'
import { keptSwitch } from './switches.ts'

/**
 * Draws the card for the desktop application's own server and the field for the address that
 * invite links carry. `refresh` writes the shared `status` and `fault` and repaints, and the card
 * reads them. A timer repeats this every ten seconds while the card is in the page, and the
 * buttons go through `control`, which ends with a refresh of its own. Without `brimlakeServer`
 * there is neither card nor polling, but the address field works all the same.
 */
const EVERY = 10_000

/**
 * Undefined until the first answer, which the card shows as `…`.
 */
let status: ServerStatus | undefined
let fault = ''
let timer = 0

/**
 * A failed request leaves the last known `status` in place and sets `fault`. The line of text then
 * shows the fault, while the buttons still go by the older status. The next success clears the
 * fault. The error is caught here, so the timer can call this without awaiting it.
 */
async function refresh() {
  try {
    status = await globalThis.brimlakeServer?.control('status')
    fault = ''
  } catch (error) {
    fault = wordsOf(error)
  }
  repaint()
}

/** Looks after the card for as long as someone sees it. */
export function followLocalServer() {
  if (!globalThis.brimlakeServer) return
  refresh()
  // Opening the pane again would otherwise leave two timers running. The initial 0 belongs to no
  // timer, so the first call clears nothing.
  clearInterval(timer)
  timer = window.setInterval(() => {
    // The timer ends itself on the first tick that finds no card; `followLocalServer` must be
    // called again to resume.
    if (document.querySelector('#local-server-card')) refresh()
    else clearInterval(timer)
  }, EVERY)
}

/** Does it to the world as it is by now, whatever the card still shows. */
async function control(event: Event, otherwise: string, work: (server: NonNullable<typeof brimlakeServer>) => unknown) {
  // Read before the first await, because the browser sets `currentTarget` to null once the event
  // has been dispatched.
  const button = event.currentTarget
  const server = globalThis.brimlakeServer
  // `ariaBusy` doubles as a lock: a second click on the same button is ignored until the work has
  // ended.
  if (!server || !(button instanceof HTMLButtonElement) || button.ariaBusy === 'true') return
  button.ariaBusy = 'true'
  try {
    await work(server)
  } catch (error) {
    toast(`⚠️ ${wordsOf(error) || otherwise}`)
  } finally {
    button.ariaBusy = null
  }
  // Runs after a failure too, so the card shows what the server is really doing and not what was
  // asked of it.
  await refresh()
}

const startOrStop = (event: Event) =>
  control(event, 'server control failed', async (server) => {
    const { running } = await server.control('status')
    await server.control(running ? 'stop' : 'start')
  })

const restart = (event: Event) =>
  control(event, 'restart failed', (server) => {
    toast('Server restarting…')
    return server.control('restart')
  })

/**
 * The order matters: a fault hides the older status, and a missing status must be caught before it
 * is taken apart. A running server of version 1.2 that is not managed reads `Running at <url> ·
 * v1.2 (external server)`.
 */
const about = () => {
  if (fault) return fault
  if (!status) return '…'
  const { managed, running, url, version } = status
  if (!running) return 'Stopped.'
  return `Running at ${url}${version ? ` · v${version}` : ''}${managed ? '' : ' (external server)'}`
}

/**
 * Until a status is known both flags count as false, so the main button offers a launch. A server
 * that runs but is not managed disables that button; one that is managed can be stopped with it.
 */
export const localServerCard = () => {
  if (!globalThis.brimlakeServer) return nothing
  const { managed = false, running = false } = status ?? {}
  const words = running ? (managed ? 'Stop Server' : 'Running (external)') : 'Launch Server'
  return html`
    <section id="local-server-card">
      <h3>${label('🖥️ This PC — built-in server')}</h3>
      <p id="local-server-status" role="status">${about()}</p>
      <div class="line">
        <button type="button" id="local-server-btn" class="main" ?disabled=${running && !managed} @click=${startOrStop}>${words}</button>
        <button type="button" id="local-server-restart" @click=${restart}>Restart</button>
      </div>
      <p>Closing the window hides the app into the tray — the server keeps running with nothing on screen. Quit from the tray icon to stop everything.</p>
      ${keptSwitch('bm_gamedetect', 'set-gamedetect', 'Auto-detect games on this PC (desktop app)')}
    </section>`
}

function savePublicAddress() {
  const field = document.querySelector<HTMLInputElement>('#public-url')
  if (!field) return
  lsSet('bm_public_url', bare(field.value))
  toast('🌍 Public address saved — invite links now use it')
}

/**
 * The stored address is set as `defaultValue`, so the repaints of the ten-second poll don't
 * overwrite what someone is typing.
 */
export const publicAddress = () => html`
  <section>
    <h3>${label('🌍 Host for the world')}</h3>
    <div class="line">
      <input id="public-url" inputmode="url" aria-label="Public address" placeholder="https://my-tunnel.example.org" .defaultValue=${lsGet('bm_public_url') ?? ''}>
      <button type="button" id="public-save" @click=${savePublicAddress}>Save</button>
    </div>
    <p>Invite links use this address. Enter a tunnel address or this computer’s own address on port 2828; the host’s <code>host-tunnel</code> script makes a worldwide one.</p>
  </section>`
