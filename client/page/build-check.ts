/** Whether this page is as new as its world's: a browser offers to load it anew, the desktop application fetches it. */
import { html, nothing } from 'lit-html'
import { when } from './announce.ts'
import { toast } from './notices.ts'
import { askHealth } from './probes.ts'
import { BM_BUILD } from './state.ts'
import { lsGet, lsSet, ssGet, ssSet } from './storage.ts'
import { repaint, view } from './views.ts'
import { bare, ownOrigin } from './worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

const MOST = 4
const SEEN = 'bm_seen_build'

/** The only worlds that bring the desktop application up to date. */
export const updateSources = () => DEFAULT_SERVERS.map(bare).slice(0, MOST)

const page = { isBehind: false, isBannerUp: false }

/** What follows an update is the page itself, loaded anew. */
export const reloadSoon = (after: number) => void setTimeout(() => location.reload(), after)

/** Tries each build once in a session, so that an update that fails does not go round in circles. */
export async function desktopAutoSync(build: string) {
  const apply = globalThis.brimlakeDesktop && globalThis.brimlakeClientUpdate?.apply
  if (!apply) return false
  const tried = `bm_autosync_${build}`
  if (ssGet(tried)) return true
  ssSet(tried, '1')
  try {
    const { version } = await apply(updateSources())
    lsSet('bm_client_ver', version)
    toast(html`⬆️ App updated to <b>v${version}</b> — reloading…`)
    reloadSoon(1_500)
    return true
  } catch {
    return false
  }
}

/** Loading anew brings what the page's own server has, and the application fetches from the default worlds: others don't matter. */
const canBring = (world: string) =>
  globalThis.brimlakeDesktop ? updateSources().includes(bare(world)) : bare(world) === ownOrigin()

/** A world that runs from its sources was never built, and has nothing to compare. */
const UNBUILT = 'dev'

export function checkClientBuild(build: string, world: string) {
  if (!canBring(world) || build === UNBUILT) return
  const isBehind = build !== BM_BUILD
  if (isBehind && globalThis.brimlakeDesktop) return void desktopAutoSync(build)
  if (isBehind && lsGet(SEEN) !== build) {
    page.isBannerUp = true
    lsSet(SEEN, build)
  }
  if (page.isBehind === isBehind && !page.isBannerUp) return
  page.isBehind = isBehind
  repaint()
}

/** In the header while a newer page waits. */
export const updatePill = () =>
  page.isBehind
    ? html`<button type="button" id="update-pill" class="icon-button" aria-label="Update ready" title="Update ready — tap to reload" @click=${() => location.reload()}><i></i></button>`
    : nothing

const banner = () =>
  page.isBannerUp
    ? html`<button type="button" @click=${() => location.reload()}>🔄 New app version ready — tap here to reload</button>`
    : nothing

view('#bm-update', banner)
when('buildSeen', ({ world, build }) => checkClientBuild(build, world))
// A world that comes back after a pause may have been brought up to date.
when('reconnected', () => void askHealth(ownOrigin()).catch(() => {}))
