/** The worlds that the log-in screen offers, with how each is doing. */
import { html, nothing } from 'lit-html'
import { confirmModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { offeredWorlds, probeServer, type WorldProbe } from '../page/probes.ts'
import { S } from '../page/state.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { splitEmoji } from '../page/words.ts'
import { bare, ownOrigin, serverLabel, shortHost, worldName } from '../page/worlds.ts'
import { verifyWorld } from './world-check.ts'

/**
 * Draws a button for each offered world and asks a world how it is doing the first time its button
 * is drawn. `asked` holds the addresses that were asked and `probes` the answers; an answer that
 * comes in repaints, which turns the placeholder into a name and a crowd. Pressing a button probes
 * again, makes that world the current one and leaves the last check to `verifyWorld`.
 */
const probes = new Map<string, WorldProbe>()
const asked = new Set<string>()

async function ask(url: string) {
  // Marked before the wait: a repaint in the meantime would otherwise send a second probe.
  asked.add(url)
  probes.set(url, await probeServer(url))
  repaint()
}

async function pick(url: string) {
  // Probed anew, since the answer in `probes` may be as old as the page.
  if (!(await probeServer(url)).ok) {
    const text = html`<b>${shortHost(url)}</b> did not answer. Switch anyway (you can tap the banner to recover)?`
    if (!(await confirmModal('Server unreachable?', text, 'Switch anyway'))) return
  }
  S.apiBase = url
  lsSet('bm_server_url', url)
  toast(`Server → ${shortHost(url)} — log in`)
  repaint()
  await verifyWorld()
}

/** Who is there, and how full it is. */
function crowd({ ok, online, loadPct, users }: WorldProbe) {
  if (!ok) return 'silent'
  // With 12 online and a load of 40 this reads `12 on · 40%`; without a number for `online` the
  // count of users stands in.
  if (typeof online === 'number') return `${online} on${typeof loadPct === 'number' ? ` · ${loadPct}%` : ''}`
  return users === '?' ? '' : users
}

const chip = (url: string) => {
  if (!asked.has(url)) ask(url)
  const probe = probes.get(url)
  // There is no room to say everywhere whose worlds they are.
  const name = worldName(url) ?? splitEmoji(serverLabel(url))[1]
  const current = bare(S.apiBase || ownOrigin()) === url
  return html`
    <button type="button" class="world" title=${url} aria-pressed=${current} @click=${() => pick(url)}>
      <i class="level ${probe ? (probe.ok ? 'online' : 'dnd') : ''}"></i>
      <span>${probe ? name : `… ${shortHost(url)}`}</span>
      <small>${probe ? crowd(probe) : nothing}</small>
    </button>`
}

export const worldChips = () => {
  const urls = offeredWorlds()
  return urls.length ? html`<p class="spoken">Found servers — tap to join:</p>${urls.map(chip)}` : nothing
}
