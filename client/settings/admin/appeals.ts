/** What banned people wrote in their defence, and the staff's votes on it. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { S } from '../../page/state.ts'
import { nameOf } from '../../people/users.ts'
import { renderBans } from './bans.ts'
import { rowPress } from './controls.ts'
import { searchAgain } from './people.ts'

interface Appeal {
  id: string
  userId: string
  username: string
  text: string
  at: string
  status: string
  /** Epoch milliseconds. */
  deadline: number
  /** Who voted. */
  reviewers: string[]
}

/**
 * The answer may hold appeals in other states. Only open ones are kept, so one that has been
 * decided leaves the list at the next load.
 */
const list = fetched(async () => {
  const { appeals } = await api<{ appeals: Appeal[] }>('GET', '/api/admin/appeals')
  return appeals.filter(({ status }) => status === 'open')
})
/**
 * Bound to the holder's load, so calling it fetches the list again, and the drawing follows from
 * what the holder then has.
 */
export const renderAppeals = list.load

/**
 * One press is one vote and may not be enough. The answer tells whether the ban still stands:
 * pending means that the vote was only recorded.
 */
async function unban({ id }: Appeal) {
  const { pending } = await api<{ pending?: boolean }>('POST', path`/api/admin/appeals/${id}`, { action: 'unban' })
  toast(pending ? '🗳️ Vote recorded — needs a second staffer' : 'Unbanned')
  // After a recorded vote only the appeals have changed, so only they are loaded again, with the
  // new voter in the row. After a real unban the ban list and the people search would be out of
  // date too, and all three are renewed together.
  await Promise.all([renderAppeals(), ...(pending ? [] : [renderBans(), searchAgain()])])
}

async function dismiss({ id, username }: Appeal) {
  const words = html`<b>${username}</b> stays banned, and this appeal is closed for good.`
  // Asked first because dismissing closes the appeal for good. Unbanning has no such question.
  if (!(await confirmModal('Dismiss appeal?', words, 'Dismiss'))) return
  await api('POST', path`/api/admin/appeals/${id}`, { action: 'dismiss' })
  await renderAppeals()
}

/**
 * A deadline of 0 counts as none, and the note about automatic dismissal is left out. The votes
 * hold user ids, which are turned into names at each drawing.
 */
const row = (own: Appeal) => html`
  <li>
    <div>
      <b>${own.username}</b>
      <small>📝 ${own.text}</small>
      <small>${new Date(own.at).toLocaleString()}${own.deadline ? ` · ⏳ auto-dismisses ${new Date(own.deadline).toLocaleDateString()}` : ''}</small>
      ${own.reviewers.length ? html`<small>🗳️ votes: ${own.reviewers.map((id) => nameOf(id)).join(', ')}</small>` : nothing}
    </div>
    ${rowPress('Unban (needs 2 votes)', () => unban(own), '', S.user?.founder ? 'Yours alone is enough: you are the founder' : '')}
    ${rowPress('Dismiss', () => dismiss(own))}
  </li>`

export const appeals = () => html`
  <div id="admin-appeals">${list.show((all) => html`<ul>${all.map(row)}</ul>`, 'No open appeals.')}</div>`
