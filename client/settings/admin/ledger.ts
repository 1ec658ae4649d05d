/** The discipline ledger: everyone with a record, the riskiest first. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { press, rowPress, typed } from './controls.ts'

/**
 * One account with its whole record, so opening a row needs no further call. Warnings and server
 * bans may carry the message that was the latest at the time; `msg` is null where there was none.
 */
interface Recorded {
  id: string
  username: string
  discriminator: string
  strikes: number
  warns: { reason: string; by: string; at: string; strike: number; msg: { text: string; where: string } | null }[]
  /** How often the strikes were cleared. */
  pardons: number
  /**
   * Bans from the whole world. They alone decide whether a row offers "Unban"; those in `sbans`
   * belong to single servers.
   */
  gbans: { reason: string; by: string; at: string; expiresAt: number }[]
  sbans: { guild: string; reason: string; by: string; msg: { text: string } | null }[]
  kicks: { guild: string; action: string; by: string; detail: string }[]
  risk: number
  level: 'high' | 'watch' | 'low' | 'clean'
}

/**
 * Needs an entry for each `level`, as `row` looks its dot up here.
 */
const DOTS = { high: '🔴', watch: '🟡', low: '🟠', clean: '⚪' }

/**
 * The name is handed in at each load, and a blank one leaves the query out, which asks for
 * everyone on record.
 */
const list = fetched(async (name: string) => {
  const where = name ? path`/api/admin/ledger?q=${name}` : '/api/admin/ledger'
  return (await api<{ users: Recorded[] }>('GET', where)).users
})
/**
 * Reads the search field at the moment of the call. `unban` and `pardon` come through here too, so
 * the list they renew is still narrowed to the name in the field.
 */
export const renderLedger = () => list.load(typed('ledger-q').trim())

const quoted = (text: string, about: string) => html`<br>💬 “${text}” <small>${about}</small>`

/**
 * Gathers five kinds of record into one list in a fixed order: warnings, pardons, bans from the
 * world, server bans, kicks. Empty kinds add no line.
 */
const details = ({ warns, pardons, gbans, sbans, kicks }: Recorded) => {
  // Mixes templates with a plain string for the pardons; lit draws either inside the paragraph
  // that wraps each line.
  const lines = [
    ...warns.map(
      ({ strike, reason, by, at, msg }) => html`
        ⚠️ <b>#${strike}</b> ${reason} — by ${by}${at ? `, ${new Date(at).toLocaleString()}` : ''}${
          msg ? quoted(msg.text, `(their latest in ${msg.where || '?'} at action time)`) : nothing
        }`,
    ),
    ...(pardons ? [`✅ Pardoned ×${pardons}`] : []),
    ...gbans.map(
      ({ expiresAt, reason, by }) =>
        html`🔨 <b>APP BAN</b>${expiresAt ? ` till ${new Date(expiresAt).toLocaleDateString()}` : ' PERMANENT'} — ${reason} — by ${by}`,
    ),
    ...sbans.map(
      ({ guild, reason, by, msg }) =>
        html`🚫 <b>${guild}</b> server ban — ${reason || 'no reason'} — by ${by}${msg ? quoted(msg.text, '(latest at action time)') : nothing}`,
    ),
    ...kicks.map(
      ({ action, guild, by, detail }) =>
        html`👢 ${action} in <b>${guild}</b> — by ${by}${detail ? ` — ${detail}` : ''}`,
    ),
  ]
  // An account can be listed with none of the five, and then gets a sentence instead of an empty
  // space.
  return lines.length ? lines.map((line) => html`<p>${line}</p>`) : html`<p>No details.</p>`
}

/**
 * Lifts the ban from the whole world only; bans from single servers stay on the record.
 */
async function unban({ id }: Recorded) {
  await api('DELETE', path`/api/admin/global-ban/${id}`)
  toast('Unbanned')
  await renderLedger()
}

/**
 * Clears all strikes at once, and the server answers how many there were, which the toast repeats.
 */
async function pardon({ id }: Recorded) {
  const { cleared } = await api<{ cleared: number }>('POST', path`/api/admin/users/${id}/unwarn`, {})
  toast(`✅ Pardoned (cleared ${cleared})`)
  await renderLedger()
}

/**
 * The hammer counts both kinds of ban, so one from the world and two from servers show as 3.
 * "Unban" looks at the first kind alone, and an account with only server bans therefore has a
 * count but no button.
 */
const row = (own: Recorded) => html`
  <li>
    <details>
      <summary>
        <span aria-hidden="true">${DOTS[own.level]}</span>
        <span><b>${own.username}#${own.discriminator}</b>
        <small> · ⚠️${own.strikes} · 🔨${own.gbans.length + own.sbans.length} · risk ${own.risk} (${own.level})</small></span>
      </summary>
      ${details(own)}
      <div class="deeds">
        ${own.gbans.length ? rowPress('Unban', () => unban(own)) : nothing}
        ${own.strikes ? rowPress('Pardon', () => pardon(own), '', 'Clears all strikes') : nothing}
      </div>
    </details>
  </li>`

/**
 * Typing in the field does not search by itself; "Look up" does.
 */
export const ledger = () => html`
  <div class="line">
    <input id="ledger-q" type="search" autocomplete="off" aria-label="Search users" placeholder="Search users…">
    ${press('Look up', renderLedger, { id: 'ledger-go' })}
  </div>
  <div id="ledger-list">${list.show((all) => html`<ul class="long">${all.map(row)}</ul>`, 'Clean — nobody on record.')}</div>`
