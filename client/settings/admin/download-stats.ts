/** How often the apps were fetched, and which builds people use. */
import { html, nothing } from 'lit-html'
import { api } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { press } from './controls.ts'

/**
 * One line of a tally: `k` is drawn as its label and `n` as its number.
 */
interface Count {
  k: string
  n: number
}

interface Stats {
  clicks: number
  /** Addresses, each counted once a day. */
  uniques: number
  /**
   * This tally and the next come as lists and are drawn in the order received, whereas those
   * within `installs` come as plain objects and are sorted here.
   */
  byVersion: Count[]
  byPlatform: Count[]
  days: { day: string; android: number; windows: number; total: number }[]
  installs: { total: number; active7d: number; byVersion: Record<string, number>; byPlatform: Record<string, number> }
}

/**
 * Nothing is asked for until "Load stats" is pressed.
 */
const stats = fetched(() => api<Stats>('GET', '/api/admin/dl/stats'))

const row = (words: unknown, value: unknown) => html`<li><div>${words}</div><b>${value}</b></li>`

/**
 * An empty tally shows the words of `none` in place of its rows. Where `none` is not given, the
 * title stands above an empty list.
 */
const rows = (title: string, counts: readonly Count[], none?: string) => html`
  <small>${title}</small>
  ${counts.length || !none ? html`<ul class="tight">${counts.map(({ k, n }) => row(k, n))}</ul>` : html`<p class="hint">${none}</p>`}`

/**
 * Turns an object into the list that `rows` takes, largest number first: `{ a: 2, b: 5 }` becomes
 * b with 5, then a with 2. Equal numbers keep the order they had in the object.
 */
const mostFirst = (counts: Record<string, number>) =>
  Object.entries(counts)
    .map(([k, n]) => ({ k, n }))
    .sort((a, b) => b.n - a.n)

/**
 * Draws the whole answer in one go; it is handed to `stats.show`, which calls for it when there is
 * something to draw.
 */
const all = ({ clicks, uniques, byVersion, byPlatform, days, installs }: Stats) => html`
  <ul class="tight">${row(html`<b>Clicks</b>`, `${clicks} (${uniques} unique-days)`)}</ul>
  ${rows('By version (most downloaded first)', byVersion, 'none yet')}
  ${rows('By platform (click device)', byPlatform)}
  <small>Last 14 days</small>
  <ul class="tight">${days.map(({ day, total, android, windows }) => row(day, `⬇${total} (🤖${android} 🖥${windows})`))}</ul>
  <ul class="tight">${row(html`<b>Installed/used</b>`, `${installs.total} accounts (${installs.active7d} active 7d)`)}</ul>
  ${rows('Installed builds (most used first)', mostFirst(installs.byVersion), 'none yet')}
  ${rows('Installed platforms', mostFirst(installs.byPlatform))}`

/**
 * `show` can come back with lit's `nothing`, and the hint "Not loaded." then takes its place, so
 * that the box is not blank.
 */
export const downloadStats = () => {
  const shown = stats.show(all)
  return html`
    <div class="line">${press('Load stats', stats.load, { id: 'dlstats-load' })}</div>
    <div id="dl-stats">${shown === nothing ? html`<p class="hint">Not loaded.</p>` : shown}</div>`
}
