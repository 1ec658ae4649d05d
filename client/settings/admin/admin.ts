/** The staff's console: the world at a glance, its people, and everything that is decided about them and it. */
import './admin.css'
import { html } from 'lit-html'
import { Package, Puzzle, Satellite, Swords } from 'lucide'
import { api } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { splitEmoji } from '../../page/words.ts'
import { appeals, renderAppeals } from './appeals.ts'
import { apps, renderApps } from './apps.ts'
import { backups } from './backups.ts'
import { bans, renderBans } from './bans.ts'
import { broadcast, renderBroadcast } from './broadcast.ts'
import { type Part, part } from './controls.ts'
import { downloadStats } from './download-stats.ts'
import { exports } from './exports.ts'
import { faults } from './faults.ts'
import { federation, renderFedPeers } from './federation.ts'
import { fleetAdmin, renderFleetAdmin } from './fleet.ts'
import { flows } from './flows.ts'
import { hostPack, renderHostpack } from './host-pack.ts'
import { ledger, renderLedger } from './ledger.ts'
import { lookup } from './lookup.ts'
import { adminUserSearch, people } from './people.ts'
import { pluginList, renderPlugins } from './plugins.ts'
import { renderReports, reports } from './reports.ts'
import { renderThemes, themeReview } from './themes.ts'
import { trials } from './trials.ts'
import { renderUpdates, updates } from './updates.ts'

interface Overview {
  users: number
  humans: number
  guilds: number
  messages: number
  online: number
  /**
   * This count and the two after it may be absent from the answer. The line at the top then shows
   * 0 for them, so a 0 there can also mean that no number was sent.
   */
  reports?: number
  bans?: number
  appeals?: number
  /** In seconds. */
  uptime: number
}

/**
 * Takes no argument, as the figures cover the whole instance. The first part draws them through
 * show with glance as the formatter.
 */
const overview = fetched(() => api<Overview>('GET', '/api/admin/overview'))

/**
 * Starts the loading for the console without awaiting any of it, so a slow list does not hold up
 * the others. Backups, exports, flows, trials, lookup, faults and download stats are not started
 * from here. A new part with a list of its own needs its loader added to one of the loops, unless
 * it loads in some other way.
 */
export function open() {
  overview.load()
  // Runs the people search with an empty query, so that part is filled before anything has been
  // typed.
  adminUserSearch('')
  for (const render of [renderReports, renderAppeals, renderBans, renderLedger, renderFedPeers]) render()
  for (const render of [renderApps, renderPlugins, renderThemes, renderBroadcast]) render()
  for (const render of [renderFleetAdmin, renderUpdates, renderHostpack]) render()
}

/**
 * Builds one line of text, its pieces joined by dots. Uptime is rounded down to whole minutes and
 * is not split into hours: 3,725 seconds give 62.08 and show as "uptime 62m".
 */
const glance = (own: Overview) =>
  [
    `👥 ${own.users} users (${own.humans} humans)`,
    `🏠 ${own.guilds} servers`,
    `💬 ${own.messages} messages`,
    `🟢 ${own.online} online`,
    `🚩 ${own.reports ?? 0} reports`,
    `🔨 ${own.bans ?? 0} bans`,
    `📣 ${own.appeals ?? 0} appeals`,
    `uptime ${Math.floor(own.uptime / 60)}m`,
  ].join(' · ')

/**
 * Puts the figures and the people search into one part, so the overview stands at the head of the
 * page and has no entry of its own among the ways.
 */
const first = () => html`
  <p id="admin-overview">${overview.show(glance)}</p>
  ${people()}`

/**
 * The order here is the order of the parts on the page and of the buttons that lead to them. Each
 * name must be unique, because goTo looks a part up by it and takes the first match. The content
 * is the function itself, not its result. Limits and formulas in the hints, such as the report
 * steps or the weights of the risk score, are plain text. Nothing here calculates with them, so
 * they must be changed by hand when the rules change.
 */
const PARTS: readonly Part[] = [
  { name: 'people', title: '🛡️ Instance Admin', hint: '(founder + co-owners)', content: first },
  {
    name: 'reports',
    title: '🚩 Reports',
    hint: '(20 → 1 day · 30 → 1 week · 40 → 1 month · 50 → life)',
    content: reports,
  },
  {
    name: 'appeals',
    title: '📣 Ban appeals',
    drawing: 'announce',
    hint: '(banned users can plead here)',
    content: appeals,
  },
  { name: 'exports', title: '📥 Exports', content: exports },
  {
    name: 'broadcast',
    title: '📣 Broadcast',
    drawing: 'announce',
    hint: 'A banner at the top of everyone’s page until its time is over or they close it.',
    content: broadcast,
  },
  {
    name: 'apps',
    title: '🔌 API apps',
    drawing: 'key',
    hint: 'scoped bot/integration tokens (shown once)',
    content: apps,
  },
  {
    name: 'plugins',
    title: '🧩 Plugins',
    drawing: Puzzle,
    hint: 'Plug-in files go into the server’s plugins/ folder. They run sandboxed, without module loading or network, but read every message: add only what you trust.',
    content: pluginList,
  },
  { name: 'themes', title: '🎨 Theme review', content: themeReview },
  {
    name: 'backups',
    title: '🔐 Encrypted off-site backups',
    hint: 'AES-256-GCM, key lives in memory only (re-set after reboot) or BACKUP_PASSPHRASE env',
    content: backups,
  },
  {
    name: 'flows',
    title: '💸 Diamond flows',
    drawing: 'diamond',
    hint: 'latest movements instance-wide',
    content: flows,
  },
  {
    name: 'trials',
    title: '⚔️ GOD trials',
    drawing: Swords,
    hint: 'founder-only community challenges',
    content: trials,
  },
  {
    name: 'bans',
    title: '🔨 Ban list',
    hint: '(cheat bans land here with reasons — review, then unban or delete)',
    content: bans,
  },
  {
    name: 'ledger',
    title: '📒 Discipline Ledger',
    drawing: 'inbox',
    hint: 'every rap sheet — risk = strikes×2 + app-bans×5 + server-bans×3 + kicks',
    content: ledger,
  },
  { name: 'lookup', title: 'Message lookup', drawing: 'search', content: lookup },
  {
    name: 'federation',
    title: '🌐 Federation',
    hint: 'pair hosts (shared secret) — announcement publishes relay outward + land here',
    content: federation,
  },
  {
    name: 'fleet',
    title: '🛰️ Fleet',
    drawing: Satellite,
    hint: '(community boxes — approve to admit, nothing auto-joins)',
    content: fleetAdmin,
  },
  {
    name: 'downloads',
    title: '📥 Download stats',
    hint: 'clicks + installed builds guide updates',
    content: downloadStats,
  },
  {
    name: 'updates',
    title: '🔄 Updates',
    hint: 'Pull the newest version from a trusted host. Only hosts YOU add here are ever contacted — nothing phones home. Files are backed up before applying; restart the server after.',
    content: updates,
  },
  {
    name: 'hostpack',
    title: '📦 Host pack',
    drawing: Package,
    hint: 'everything another host needs to run Brimlake',
    content: hostPack,
  },
  {
    name: 'faults',
    title: '⚠️ Faults',
    hint: 'The last hundred. People who met one were told its #id.',
    content: faults,
  },
]

/**
 * Returns the handler, so the search for the part happens at the press and not while the buttons
 * are being drawn, when the parts may not be in the page yet. It looks only inside the settings
 * dialog. If nothing carries the name, the press does nothing.
 */
const goTo = (name: string) => () =>
  document.querySelector(`#settings [data-part="${name}"]`)?.scrollIntoView({ block: 'start', behavior: 'smooth' })

/** The way to each part: there are many. */
const ways = () => html`
  <div class="ways" role="navigation" aria-label="Parts of this page">
    ${PARTS.map(({ name, title }) => html`<button type="button" class="small quiet" @click=${goTo(name)}>${splitEmoji(title)[1] || title}</button>`)}
  </div>`

/**
 * The buttons and the parts come from the same list, so a part added to it gets its button without
 * further work. Because map also passes the position and the whole list, part would receive them
 * if it were ever given further parameters.
 */
export const pane = () => html`${ways()}<div class="staff">${PARTS.map(part)}</div>`
