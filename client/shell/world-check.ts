/** Makes sure that the page's world answers, and finds another one when nobody is signed in yet. */
import { html, type TemplateResult } from 'lit-html'
import { when } from '../page/announce.ts'
import { setMaintenance } from '../page/maintenance.ts'
import { toast } from '../page/notices.ts'
import { askHealth, probeServer, serverPool } from '../page/probes.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { bare, bmOracleOnly, ownOrigin, shortHost } from '../page/worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

const answers = (url: string) =>
  askHealth(url).then(
    () => true,
    () => false,
  )

/** Whether someone wrote an address into the server box: then it stays theirs. */
const boxTouched = () => {
  const box = document.querySelector<HTMLInputElement>('#auth-server')
  return !!box && box.value !== box.defaultValue
}

function moveTo(url: string, words: TemplateResult) {
  S.apiBase = url
  setMaintenance(false)
  toast(words)
  repaint()
}

/** Asks all at once and answers the quickest; an address that others can reach goes before this machine's own. */
async function race(urls: readonly string[]) {
  const live = await Promise.all(
    urls.map(async (url) => {
      try {
        const { ms, health } = await askHealth(url)
        const { users = '?' } = await health.catch(() => ({ users: '?' }))
        return { url, ms, users }
      } catch {
        return undefined
      }
    }),
  )
  const byPace = live.filter((one) => one !== undefined).sort((a, b) => a.ms - b.ms)
  return byPace.find(({ url }) => !/localhost|127\.0\.0\.1/.test(url)) ?? byPace[0]
}

/** Looks for a world that answers, when the current one is silent before anyone signed in. */
async function findWorld(silent: string, chosen: string) {
  const own = ownOrigin()
  if (own && !bmOracleOnly()) {
    if (!chosen) {
      const winner = await race([...new Set([own, ...DEFAULT_SERVERS.map(bare)])])
      if (winner) {
        lsSet('bm_server_url', winner.url)
        const { url, ms, users } = winner
        return moveTo(url, html`📡 Auto-connected to fastest server <b>${shortHost(url)}</b> (${ms}ms, ${users} users)`)
      }
    }
    if (bare(silent) !== own && (await answers(own)))
      return moveTo(own, html`📡 Using this PC directly (<b>${shortHost(own)}</b>) — faster than the tunnel`)
  }
  for (const url of serverPool().filter((one) => one !== bare(silent))) {
    const { ok, users } = await probeServer(url)
    if (!ok) continue
    const unreachable = chosen ? ' — your saved address was unreachable' : ''
    return moveTo(url, html`📡 Auto-connected to <b>${shortHost(url)}</b> (${users} users)${unreachable}`)
  }
  return setMaintenance(true)
}

/** `asked` when a person wants it: the check at start leaves a server box alone that someone wrote into. */
export async function verifyWorld(asked = true) {
  const current = S.apiBase || ownOrigin()
  if (current && (await answers(current))) {
    setMaintenance(false)
    return repaint()
  }
  // A signed-in page stays: its token belongs to this world alone, and one slow answer is no reason to go.
  if (S.token || S.user || (!asked && boxTouched())) return setMaintenance(true)
  return findWorld(current, lsGet('bm_server_url') ?? '')
}

export function startWorldCheck() {
  when('worldWanted', () => {
    verifyWorld().catch(() => toast('⚠️ Still unreachable — try another server'))
  })
  setTimeout(verifyWorld, 1_500, false)
}
