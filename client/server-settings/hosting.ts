/** What the server's upkeep costs, and who pays it: its host decides. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { flag, line, select } from './section.ts'

/**
 * The phase decides which other fields are read: daysLeft for a trial, dueAt for paid, debt for
 * due. An exempt server needs none of them, and cohostName is null when nobody shares the bill.
 */
interface Hosting {
  phase: 'trial' | 'paid' | 'due'
  tier: string
  amount: number
  debt: number
  daysLeft: number
  dueAt: number
  exempt: boolean
  lapsed: boolean
  reprivateFee: number
  notice: { text: string } | null
  cohostName: string | null
}

/** Null when the world doesn't say. */
const hosting = fetched((id: string) => api<Hosting>('GET', path`/api/guilds/${id}/hosting`).catch(() => null))

export const askHosting = hosting.load

/** Who shares the bill, as far as is known: undefined before the world has told it. */
export const cohostNow = () => (hosting.value ? (hosting.value.cohostName ?? '') : undefined)

/**
 * Digits are grouped by the reader's locale, so 1200 shows as 💎1,200 in US English.
 */
const money = (amount: number) => `💎${amount.toLocaleString()}`

/**
 * The order of the tests matters: exempt comes first and hides whatever the phase says. The last
 * return serves 'due' by elimination, so a phase added later would read as past due until it gets
 * a line of its own.
 */
function standing({ exempt, phase, daysLeft, amount, tier, dueAt, debt }: Hosting) {
  const monthly = `${money(amount)}/mo`
  if (exempt) return '👑 legends exempt'
  if (phase === 'trial') return `🆓 trial — ${daysLeft}d free left, then ${monthly} ${tier}`
  if (phase === 'paid') return `✅ paid through ${new Date(dueAt).toLocaleDateString()} (${monthly} ${tier})`
  return `⚠️ PAST DUE ${money(debt)} — ${tier} ${monthly}`
}

/**
 * Undefined and null are different answers here: undefined means still asking, null means the call
 * failed.
 */
function status() {
  const known = hosting.value
  if (known === undefined) return 'Hosting: checking…'
  if (!known) return 'Hosting: unavailable'
  const { lapsed, reprivateFee, notice } = known
  // Parts that don't apply come out as false or undefined, and the filter drops them so that no
  // stray dots are joined in.
  const more = [lapsed && `re-private costs ${money(reprivateFee)}`, notice?.text].filter(Boolean)
  return [`Hosting: ${standing(known)}`, ...more].join(' · ')
}

const SPLITS = [
  ['host', 'Host pays all'],
  ['cohost', 'Co-host pays all'],
  ['half', 'Half host / half co-host'],
  ['all', 'Split across ALL members'],
] as const

/**
 * Only an explicit false unticks the renewal box: a server that never chose shows it ticked, with
 * the host paying all.
 */
export const hostingFields = ({ hostingAuto, hostingSplit = 'host' }: GuildView) => html`
  <p id="ss-hosting-status" class="hint" role="status">${status()}</p>
  ${flag('hostauto', '💎 Auto-renew hosting (pulls from host wallet when funded)', hostingAuto !== false)}
  <div class="pair">
    ${select('hostsplit', 'Bill split', SPLITS, hostingSplit)}
    ${line('cohost', 'Co-host username', cohostNow(), { most: 40 })}
  </div>`
