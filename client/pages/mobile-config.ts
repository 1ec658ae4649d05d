/**
 * The phone page: keeps the client to the worlds that the phone build knows, takes over the client's page, and says
 * what went wrong when that fails. It runs before the client, whose script it brings.
 */
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { bare } from '../page/worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

const LOG = 'bm_bootlog'
const MOST_LINES = 20
const SHOWN = 3

function button(mark: 'retry' | 'hide', textContent: string) {
  const made = Object.assign(document.createElement('button'), { type: 'button', textContent })
  made.dataset[mark] = ''
  return made
}

const hasStarted = () => 'BM_BUILD' in globalThis

function notice(text: string) {
  const known = document.getElementById('bm-booterr')
  const box = known ?? Object.assign(document.createElement('div'), { id: 'bm-booterr', role: 'alert' })
  // Whoever is in the app already may go on.
  box.replaceChildren(text, button('retry', '↻ Retry'), ...(hasStarted() ? [button('hide', 'Close')] : []))
  // Outside the page's body, which is replaced when the client comes.
  if (!known) document.documentElement.append(box)
}

/** The last lines stay in the phone, so that they can still be read after a reload. */
function bootReport(message: string) {
  const stored = jparse<unknown>(lsGet(LOG), [])
  const line = `${new Date().toISOString()} ${message.slice(0, 300)}`
  const lines = [...(Array.isArray(stored) ? stored.map(String) : []), line].slice(-MOST_LINES)
  lsSet(LOG, JSON.stringify(lines))
  notice(`⚠️ Boot trouble (tap Retry, or screenshot this):\n${lines.slice(-SHOWN).join('\n')}`)
}

const wordsOf = (reason: unknown) => (reason instanceof Error ? reason.message : String(reason))

addEventListener('error', ({ message, type, lineno }) => {
  // Browsers report so that a size settled one frame later: nothing failed.
  if (!/^ResizeObserver/.test(message)) bootReport(`error: ${message || type} @${lineno || '?'}`)
})
addEventListener('unhandledrejection', ({ reason }) => bootReport(`rejection: ${wordsOf(reason)}`))
addEventListener('click', ({ target }) => {
  if (!(target instanceof Element)) return
  if (target.closest('[data-retry]')) location.reload()
  if (target.closest('[data-hide]')) document.getElementById('bm-booterr')?.remove()
})

/** A phone whose world is none of them is given the next one in turn. */
function chooseWorld(worlds: readonly string[]) {
  if (worlds.includes(bare(lsGet('bm_server_url') ?? ''))) return
  const turn = Number.parseInt(lsGet('bm_world_rot') ?? '', 10) || 0
  lsSet('bm_server_url', worlds[turn % worlds.length] ?? '')
  lsSet('bm_world_rot', String((turn + 1) % worlds.length))
}

const worlds = DEFAULT_SERVERS.map(bare)
Object.assign(globalThis, {
  __bmBootReport: bootReport,
  // Without such worlds the page's own server is the one.
  BM_ORACLE_ONLY: true,
  BM_ORACLE_URL: worlds[0] ?? '',
  BM_ORACLE_URLS: worlds,
})
if (worlds.length) {
  chooseWorld(worlds)
  lsSet('bm_instances', '[]')
}

const SLOW = 12_000
async function bringClient() {
  if (document.getElementById('guild-rail')) return
  setTimeout(() => hasStarted() || notice('📶 Still loading Brimlake… slow connection?'), SLOW)
  try {
    const answer = await fetch('index.html', { cache: 'no-store' })
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    const page = new DOMParser().parseFromString(await answer.text(), 'text/html')
    for (const script of page.querySelectorAll('script')) script.remove()
    document.head.append(...page.head.querySelectorAll('style'))
    document.body.replaceChildren(...page.body.childNodes)
    // By the name under which it is on its way already.
    const { href = '/app.js' } = document.querySelector<HTMLLinkElement>('#client') ?? {}
    document.head.append(Object.assign(document.createElement('script'), { type: 'module', src: href }))
  } catch {
    const text = document.getElementById('mboot-text')
    if (text) text.textContent = 'Could not load app — check connection to the Open World server.'
  }
}

addEventListener('DOMContentLoaded', bringClient)
