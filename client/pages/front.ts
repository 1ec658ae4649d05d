/** The landing page and the guide: how each world is doing, the way in, and how often the apps were fetched. */
import './front.css'
import { bare, ownOrigin, shortHost } from '../page/worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

/**
 * The JSON answer is cast to this shape, not checked against it, so every field may be missing and
 * statusOf fills the gaps.
 */
interface Health {
  online?: number
  users?: number
  guilds?: number
  loadPct?: number
}

/**
 * Without default worlds the list still holds one entry, the page's own origin, so one card is
 * drawn. That entry is empty unless the page came over http or https.
 */
const WORLDS = DEFAULT_SERVERS.length ? DEFAULT_SERVERS.map(bare) : [ownOrigin()]
const STANDING = ['Primary world.', 'Second world.', 'Third world.', 'Fourth world.']

/** The guide opens worlds, the landing page enters them. */
const isLanding = document.body.dataset.page === 'landing'

function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  own: Partial<HTMLElementTagNameMap[Name]>,
  ...inside: Node[]
) {
  // The properties go on before the children: a `textContent` in `own` that was set afterwards
  // would wipe the children out.
  const made = Object.assign(document.createElement(name), own)
  made.append(...inside)
  return made
}

async function copyW(button: HTMLElement, address: string) {
  const words = button.textContent
  try {
    await navigator.clipboard.writeText(address)
    button.textContent = isLanding ? 'Copied ✅' : 'Copied ✅ — paste it to friends'
    setTimeout(() => (button.textContent = words), 2_500)
  } catch {
    // Reached when the clipboard is absent or refuses the text; the dialog holds the address, to
    // be copied by hand.
    prompt(isLanding ? 'Copy:' : 'Copy this address:', address)
  }
}

function statusOf({ online, users = 0, guilds = 0, loadPct }: Health) {
  // An `online` of 0 is still a number and is shown. With online 12, guilds 3 and loadPct 40 the
  // line reads "🟢 12 online · 3 servers · 40% load."; without `online` the users are given
  // instead.
  const people = typeof online === 'number' ? `${online} online` : `${users} users`
  const load = typeof loadPct === 'number' ? ` · ${loadPct}% load` : ''
  return `🟢 ${people} · ${guilds} servers${load}.`
}

async function ask(address: string, live: HTMLElement, stat: HTMLElement) {
  try {
    const health: Health = await (await fetch(`${address}/api/health`)).json()
    live.textContent = '🟢 online'
    stat.textContent = statusOf(health)
  } catch {
    // The paragraph below is left alone, so it goes on showing the words from STANDING.
    live.textContent = '🔴 unreachable'
  }
}

function card(address: string, i: number) {
  const at = i + 1
  const name = DEFAULT_SERVERS.length ? `Server ${at}` : 'This server'
  const live = element('span', { id: `s${at}-live`, className: 'live', textContent: '…' })
  const stat = element('p', { id: `s${at}-stat`, textContent: STANDING[i] ?? '' })
  const words = DEFAULT_SERVERS.length ? `${isLanding ? 'Enter' : 'Open'} ${name} →` : 'Enter →'
  const enter = element('a', { className: 'button main', href: `${address}/`, textContent: words })
  const copy = element('button', { type: 'button', className: 'quiet', textContent: '📋 Copy' })
  copy.addEventListener('click', () => copyW(copy, address))
  // Not awaited: the card is returned with "…" in it and filled in when the answer comes. Failures
  // are caught inside `ask`.
  ask(address, live, stat)
  return element(
    'article',
    {},
    element('h3', { textContent: name }),
    live,
    stat,
    element('code', { textContent: shortHost(address) }),
    element('footer', {}, enter, copy),
  )
}

/** A world without the apps has nothing to offer here. */
async function countDownloads() {
  const answer = await fetch('/api/dl/public')
  if (!answer.ok) return
  const { offered, ...counts }: Readonly<Record<string, unknown>> = await answer.json()
  const isOffered = (app: string) => Array.isArray(offered) && offered.includes(app)
  for (const counter of document.querySelectorAll<HTMLElement>('[data-dlcount]')) {
    const app = counter.dataset.dlcount ?? ''
    const count = counts[app]
    counter.textContent = typeof count === 'number' ? `⬇ ${count.toLocaleString()}` : ''
    counter.closest('article')?.toggleAttribute('hidden', !isOffered(app))
  }
  // Has to follow the loop above, which decides which articles are hidden; a part is hidden when
  // no article in it is left to see.
  for (const part of document.querySelectorAll<HTMLElement>('[data-downloads]'))
    part.hidden = !part.querySelector('article:not([hidden])')
}

document.querySelector('#worlds')?.append(...WORLDS.map(card))
countDownloads().catch(() => {})
