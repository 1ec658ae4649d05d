/** The instances pane: the worlds that this device knows, and how each is doing. */
import { html, nothing } from 'lit-html'
import { iconButton } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { probeServer, type WorldProbe } from '../page/probes.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { splitEmoji } from '../page/words.ts'
import {
  bare,
  bmAllowed,
  bmOracleList,
  bmOracleOnly,
  defaultWorld,
  isBridgedWorld,
  isWeb,
  ownOrigin,
  serverLabel,
} from '../page/worlds.ts'
import { followLocalServer, localServerCard, publicAddress } from './hosting.ts'

/**
 * Lists the worlds this device knows and lets the person add, join, open or remove them. `known`
 * gathers the addresses, `open` sends a probe to each, and the answers land in the `probes` map,
 * from which the rows are drawn after a repaint. Changes to the saved list go through
 * `saveInstances`, which writes memory and storage and then probes again. Joining takes another
 * path: it stores the address and reloads the page.
 */
declare const DEFAULT_SERVERS: readonly string[]

const isLoopback = (url: string) => /^https?:\/\/(localhost|127\.|0\.0\.0\.0|\[::1\])/i.test(url)
const firstWord = (text: string) => bare(text.trim().split(/\s/)[0] ?? '')

/**
 * Each address is brought to one form, and what is not a web address or comes twice is dropped;
 * the first place in the order is kept. `S.instances` must be set before `open()`, because `known`
 * reads it to decide what to probe.
 */
function saveInstances(urls: readonly string[]) {
  S.instances = [...new Set(urls.map(firstWord).filter(isWeb))]
  lsSet('bm_instances', JSON.stringify(S.instances))
  open()
  repaint()
}

/** In a window of its own where the desktop application offers one, else in a new tab. */
async function openInstance(url: string) {
  const desktop = globalThis.brimlakeOpenWindow
  if (!desktop) return void window.open(url, '_blank', 'noopener')
  await desktop.open(url).catch((error) => toast(`⚠️ ${wordsOf(error) || 'could not open'}`))
}

/** Starts this page anew on another world. */
export function joinServer(address: string) {
  const url = bare(address)
  if (bmOracleOnly() && !bmAllowed(url)) return toast('🔒 Phone build is Oracle-only')
  // Stored before the reload, which discards whatever is held in memory.
  lsSet('bm_server_url', url)
  location.reload()
}

/**
 * The checks run from the build's own limit to the address itself, and a refusal leaves the typed
 * text in the field to be corrected. The duplicate check compares the shortened form, the same one
 * that `saveInstances` stores. The field is emptied only after saving.
 */
function addInstance(box: HTMLInputElement | null) {
  if (!box) return undefined
  if (bmOracleOnly()) return toast('🔒 Phone build is Oracle-only')
  const url = firstWord(box.value)
  if (!url) return undefined
  if (!isWeb(url)) return toast('⚠️ That is not an address — paste ONE http(s) URL, e.g. https://chat.example.org')
  if (S.instances.includes(url)) return toast('Already added')
  saveInstances([...S.instances, url])
  box.value = ''
  return toast('Instance added ✅')
}

/**
 * The last answer for each address. A row without one shows no level and no figures, and an older
 * answer stays visible while a new probe is under way.
 */
const probes = new Map<string, WorldProbe>()

/**
 * Repaints for each answer, so a quick world shows its state without waiting for a slow one.
 */
async function ask(url: string) {
  probes.set(url, await probeServer(url))
  repaint()
}

/** How each of them is doing, asked when they come into view. */
export function open() {
  // The probes are not awaited and so run side by side.
  for (const url of known()) ask(url)
  followLocalServer()
}

/**
 * Twelve users on version 1.4 answering in 35 ms read `12 users · v1.4 · 35ms`; without a version
 * the middle part is left out.
 */
const about = ({ ok, users, version, ms }: WorldProbe) =>
  ok ? `${users} users${version ? ` · v${version}` : ''} · ${ms}ms` : 'unreachable'

/**
 * The current world offers neither Join nor Open, and a loopback address no Open. Joining a
 * bridged world leads to the `move` screen instead of a reload. Remove appears just for saved
 * addresses, as the others are put together anew by `known` and could not be taken away here.
 */
const instance = (url: string) => {
  const probe = probes.get(url)
  const here = bare(S.apiBase || ownOrigin()) === url
  return html`
    <li>
      <i class="level ${probe ? (probe.ok ? 'online' : 'dnd') : ''}"></i>
      <div>
        <b>${splitEmoji(serverLabel(url))[1]}${here ? ' · here now' : ''}</b>
        <small>${url}${probe ? ` · ${about(probe)}` : ''}</small>
      </div>
      ${here ? nothing : html`<button type="button" title="Switch to this server (reloads)" @click=${() => (isBridgedWorld(url) ? openScreen('move', url) : joinServer(url))}>Join</button>`}
      ${
        here || isLoopback(url)
          ? nothing
          : html`<button type="button" title="Open in new tab" @click=${() => openInstance(url)}>Open</button>`
      }
      ${S.instances.includes(url) ? iconButton('close', 'Remove', () => saveInstances(S.instances.filter((own) => own !== url))) : nothing}
    </li>`
}

/** Saved ones first, then this page's own address when others can reach it, the worlds to move between, and what the desktop found. */
function known() {
  // In this build the fixed list replaces the saved, default and found worlds altogether.
  if (bmOracleOnly()) return bmOracleList()
  const own = ownOrigin()
  // The set keeps the first place of a repeated address: a saved world that is also a default
  // appears once, among the saved ones. Of the found worlds at most five are taken, before repeats
  // are dropped.
  return [
    ...new Set([
      ...S.instances,
      ...(isLoopback(own) ? [] : [own]),
      ...DEFAULT_SERVERS.map(bare),
      ...S.worldServers.slice(0, 5).map(bare),
    ]),
  ].filter(isWeb)
}

const copyAddress = (address: string) =>
  navigator.clipboard.writeText(address).then(
    () => toast('Copied ✅ — send it to friends'),
    () => toast('⚠️ copy failed — long-press the address to copy'),
  )

const worldwide = () => {
  const address = defaultWorld()
  if (!address) return nothing
  return html`
    <p id="instance-world-hint">
      🌍 Worldwide address — copy it to friends: <code>${address}</code>
      <button type="button" @click=${() => copyAddress(address)}>Copy</button>
    </p>`
}

/**
 * Enter does the same as the Connect button, with the field itself as the argument.
 */
function submitOnEnter(event: KeyboardEvent) {
  if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  addInstance(event.target)
}

export const pane = () => {
  // This can be empty, for instance when the page is served from a loopback address and no world
  // is saved, default or found.
  const rows = known()
  return html`
    ${localServerCard()}
    <section>
      <p>Connect extra self-hosted Brimlake servers.</p>
      <div class="line">
        <input id="instance-url" inputmode="url" aria-label="Address" placeholder="http://my-server:2828" @keydown=${submitOnEnter}>
        <button type="button" id="instance-add" class="main" @click=${() => addInstance(document.querySelector('#instance-url'))}>Connect</button>
      </div>
      ${worldwide()}
      <ul id="instance-list">${rows.length ? rows.map(instance) : 'Only this instance. Add your self-hosted URL above.'}</ul>
    </section>
    ${publicAddress()}`
}
