/** What the world says of itself: to pages that choose one or are in it, and to people who wonder how it does. */
import { isThere } from '../../common/gateway.ts'
import { backupNames } from './backups.ts'
import { userById } from './look-ups.ts'
import type { World } from './world.ts'

/** People who are here for all to see; invisible ones and bots don't count. */
export const presenceOnlineIds = (world: World) =>
  [...world.gateway.presence]
    .filter(([id, { status }]) => isThere(status) && !userById(world, id)?.bot)
    .map(([id]) => id)

/**
 * Works everything out afresh on each call, for `/api/health` and for `statusPage` alike, so both
 * tell the same numbers. `users` is the length of the whole account list, bots included, while
 * `online` leaves bots out.
 */
function healthReport(world: World) {
  const { settings, store } = world
  const online = presenceOnlineIds(world).length
  // `loadPct` is a whole percentage that stops at 100: with a cap of 200, 31 people online give
  // 15.5, rounded to 16, and 230 give 115, cut to 100.
  return {
    ok: true,
    app: 'Brimlake',
    version: settings.version,
    clientBuild: settings.clientBuild,
    users: store.users.length,
    guilds: store.guilds.length,
    messages: store.messages.length,
    online,
    cap: settings.worldCap,
    loadPct: Math.min(100, Math.round((online * 100) / settings.worldCap)),
    voice: { provider: settings.livekitUrl ? 'livekit' : 'mesh' },
  }
}

/**
 * Hours run on past a day, and minutes are what remains of the hour: 93,784,000 ms gives `26h 3m`.
 */
const duration = (ms: number) => `${Math.floor(ms / 3_600_000)}h ${Math.floor(ms / 60_000) % 60}m`

async function statusPage(world: World) {
  const { settings, gateway, startedAt } = world
  const { version, clientBuild, users, guilds, messages } = healthReport(world)
  // A failed listing counts as an empty one, so the page still comes and its row says `none yet`.
  // Of a longer list, the first five names are shown.
  const backups = (await backupNames(settings.serverFolder).catch(() => [])).slice(0, 5)
  // Keys become the row labels, in this order. Values enter the table as markup, which is what
  // lets `<br>` part the backup names.
  const rows = {
    Version: `${version} (${clientBuild})`,
    Uptime: duration(Date.now() - startedAt),
    'Users / Servers / Messages': `${users} / ${guilds} / ${messages}`,
    'Online now': gateway.presence.size,
    'Voice transport': settings.livekitUrl ? 'LiveKit SFU' : 'Mesh P2P',
    'Peer updates': settings.updateToken ? 'publishing' : 'off',
    'Latest backups': backups.join('<br>') || 'none yet',
  }
  const state = world.isRefused
    ? '<span class="trouble">● changes can’t be saved: is the disk full?</span>'
    : '<span>● operational</span>'
  // Style stands in the page itself, so it needs no stylesheet from the public folder. The snippet
  // to copy carries `publicUrl` because it is for other sites; the picture beside it loads by path
  // alone.
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Brimlake status</title>
<style>
  body { margin: 0; padding: 6vmin; background: #0e1017; color: #e8e9ee; font: 16px/1.5 system-ui, sans-serif }
  main { max-width: 40rem; margin: auto; padding: 1.5rem; border-radius: 16px; background: #151824 }
  h1 { margin: 0 0 1rem; font-size: 1.4rem }
  h1 span { color: #3ba55c; font-size: 1rem; font-weight: 400 }
  h1 .trouble { color: #f0616d }
  th, td { padding: .4rem 1rem .4rem 0; text-align: left; vertical-align: top; overflow-wrap: anywhere }
  th { color: #a3a7b8; font-weight: 400 }
  img { vertical-align: middle }
</style>
<main>
<h1>⚡ Brimlake ${state}</h1>
<table>
${Object.entries(rows)
  .map(([label, value]) => `<tr><th>${label}</th><td>${value}</td></tr>`)
  .join('\n')}
</table>
<p>Embeddable widget (Phase 11): <code>&lt;img src="${settings.publicUrl}/api/online.svg"&gt;</code> → <img src="/api/online.svg" alt="online now"></p>
</main>
</html>
`
}

/**
 * Width is reckoned from the label's length, since nothing here measures text: `12 online` has 9
 * characters, so 34 + 7 × 9 makes 97.
 */
function badge(online: number) {
  const label = `${online} online`
  const width = 34 + 7 * label.length
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="20">
<rect width="${width}" height="20" rx="10" fill="#151824"/>
<circle cx="12" cy="10" r="5" fill="#3ba55c"/>
<text x="22" y="14" font-family="system-ui" font-size="11" fill="#eee">${label}</text>
</svg>
`
}

export function health(world: World) {
  const { http } = world
  http.get('/api/health', { open: true }, () => healthReport(world))
  http.get('/api/config', { open: true }, () => {
    const { publicUrl, version, clientBuild } = world.settings
    return { publicUrl, version, clientBuild }
  })
  // Without `open`, the guard has to admit the caller before this handler runs.
  http.get('/api/meta', () => {
    const { soundboard, activities, voiceRegions } = world.store
    return { soundboard, activities, voiceRegions }
  })
  http.get('/status', { open: true }, async ({ reply }) => {
    reply.type('text/html; charset=utf-8')
    return statusPage(world)
  })
  // `no-cache` has a browser ask again before it reuses a stored badge, so an embedded one keeps
  // up with the count.
  http.get('/api/online.svg', { open: true }, ({ reply }) => {
    reply.type('image/svg+xml').header('cache-control', 'no-cache')
    return badge(presenceOnlineIds(world).length)
  })
}
