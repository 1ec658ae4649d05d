/** What the community reported, by the person reported. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { rowPress } from './controls.ts'

/**
 * Lists reported people and lets staff lift their bans or wipe the reports against them. Either
 * deed sends a request and then loads the list again, so what a row shows afterwards is the
 * server's answer.
 */
interface Reported {
  userId: string
  username: string
  /** Different people who reported them. */
  count: number
  /** The latest ones. */
  reasons: string[]
  bans: { expiresAt?: number }[]
}

const list = fetched(async () => (await api<{ reports: Reported[] }>('GET', '/api/admin/reports')).reports)
export const renderReports = list.load

/**
 * The request names the person and not a single report. The id stands in for an empty username in
 * the question.
 */
async function dismiss({ userId, username }: Reported) {
  const words = html`Wipe ALL reports against <b>${username || userId}</b>? (Evidence gone — bans already issued stay)`
  if (!(await confirmModal('Dismiss reports?', words, 'Dismiss all'))) return
  await api('DELETE', path`/api/admin/reports/${userId}`)
  await renderReports()
}

/**
 * Sent at once, without a confirmation. It names the person, not one of the bans listed on the
 * row.
 */
async function unban({ userId }: Reported) {
  await api('DELETE', path`/api/admin/global-ban/${userId}`)
  toast('Unbanned')
  await renderReports()
}

/**
 * A missing end, or an end of 0, reads as a ban for life.
 */
const until = ({ expiresAt }: { expiresAt?: number }) =>
  expiresAt ? `banned till ${new Date(expiresAt).toLocaleDateString()}` : 'BANNED FOR LIFE'

const row = (own: Reported) => html`
  <li>
    <div>
      <b>${own.username}</b> — <b>${own.count}</b> reports
      <small>${own.reasons.join(' · ')}</small>
      ${own.bans.length ? html`<small>🔨 ${own.bans.map(until).join(', ')}</small>` : nothing}
    </div>
    ${own.bans.length ? rowPress('Unban', () => unban(own)) : nothing}${rowPress('Dismiss', () => dismiss(own))}
  </li>`

export const reports = () => html`
  <div id="admin-reports">${list.show((all) => html`<ul>${all.map(row)}</ul>`, 'No reports. Good community!')}</div>`
