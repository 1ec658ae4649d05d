/** Who is banned from the whole world, and erasing what they left. */
import { html } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { S } from '../../page/state.ts'
import { rowPress } from './controls.ts'
import { searchAgain } from './people.ts'

/**
 * A ban from the whole world, as the server lists it. The pane draws it as a row, and `exports.ts`
 * writes the same six fields into a table.
 */
export interface Ban {
  userId: string
  username: string
  reason: string
  /** A staff member's id, or `auto`. */
  by: string
  /**
   * Not drawn in the pane; it goes into the exported table in whichever form it came.
   */
  at: string | number
  /** Epoch milliseconds; 0 for ever. */
  expiresAt: number
}

/**
 * Asks the server at each call. It stands apart from `list` so that the export can have the bans
 * even when this pane has not loaded them.
 */
export const allBans = async () => (await api<{ bans: Ban[] }>('GET', '/api/admin/bans')).bans

const list = fetched(allBans)
export const renderBans = list.load

/**
 * The ban is lifted first, then the ban list and the search for people are renewed side by side,
 * as neither needs the other's answer. If one of them fails, the ban is lifted all the same.
 */
async function unban({ userId }: Ban) {
  await api('DELETE', path`/api/admin/global-ban/${userId}`)
  toast('Unbanned')
  await Promise.all([renderBans(), searchAgain()])
}

/**
 * Puts the reason on file into the question, so that it is read once more before the deletion.
 * Both lists are renewed afterwards, as in `unban`.
 */
async function erase({ userId, username, reason }: Ban) {
  const words = html`
    <b>${username}</b><br>Reason on file: <b>${reason || 'no reason'}</b><br><br>
    You reviewed it — confirm permanent deletion of profile, messages, memberships and login.`
  if (!(await confirmModal('DELETE account forever?', words, 'Delete forever'))) return
  await api('POST', path`/api/admin/users/${userId}/erase`, {})
  toast('🗑️ Account erased')
  await Promise.all([renderBans(), searchAgain()])
}

/**
 * An `expiresAt` of 0 counts as false and gives "PERMANENT". The one who banned is shown by
 * username if the page knows the id, otherwise by the raw value, such as `auto`, and by `?` if
 * that is empty.
 */
const row = (own: Ban) => html`
  <li>
    <div>
      <b>${own.username}</b> — ${own.expiresAt ? `till ${new Date(own.expiresAt).toLocaleDateString()}` : html`<b>PERMANENT</b>`}
      <small>📝 ${own.reason || 'no reason'} · by ${S.users[own.by]?.username ?? (own.by || '?')}</small>
    </div>
    ${rowPress('Unban', () => unban(own))}${rowPress('Delete account', () => erase(own), 'risky')}
  </li>`

export const bans = () => html`
  <div id="admin-bans">${list.show((all) => html`<ul>${all.map(row)}</ul>`, 'Ban list empty.')}</div>`
