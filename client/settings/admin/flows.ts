/** Where diamonds went lately, and help from the charity pool. */
import { html } from 'lit-html'
import { api } from '../../page/api.ts'
import { confirmModal, inputModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { S } from '../../page/state.ts'
import { press } from './controls.ts'

interface Movement {
  user: string
  /**
   * Below zero when diamonds went out.
   */
  amount: number
  reason: string
  at: string
}

/**
 * The most movements drawn; the rest of the answer is kept but not shown.
 */
const SHOWN = 30
const list = fetched(async () => (await api<{ flows: Movement[] }>('GET', '/api/admin/flows')).flows)

/**
 * Asks for the name, then the amount, then a confirmation. Leaving any of the three ends it with
 * nothing sent.
 */
async function grant() {
  const given = await inputModal('Grant to', 'Username:')
  // Whatever follows a `#` is dropped and case is ignored, so `Ann#0042` is looked up as `ann`. A
  // closed dialog and a blank name both end at the next line.
  const name = given?.split('#')[0]?.trim().toLowerCase()
  if (!name) return undefined
  // Searches only the users this page already holds, without asking the server, and takes the
  // first match. Some may have no username, hence the `?.`.
  const user = Object.values(S.users).find(({ username }) => username?.toLowerCase() === name)
  if (!user) return toast('⚠️ Unknown user')
  const typed = await inputModal('Amount', 'Diamonds (max 50,000):', '100')
  if (!typed) return undefined
  // Commas are removed first, since `Number` does not take them: `5,000` becomes 5000. What is no
  // number becomes 0, and the question shows the amount as it was understood.
  const amount = Number(typed.replaceAll(',', '')) || 0
  const words = html`Pay <b>💎${amount.toLocaleString()}</b> from the charity pool to <b>${user.username}</b>?`
  if (!(await confirmModal('Grant charity?', words, 'Grant'))) return undefined
  const { balance } = await api<{ balance: number }>('POST', '/api/charity/grant', { userId: user.id, amount })
  return toast(`💝 Granted — pool 💎${balance.toLocaleString()}`)
}

/**
 * A minus comes with the number itself, so only the plus has to be added; 0 gets one too.
 */
const row = ({ user, amount, reason, at }: Movement) => html`
  <li title=${new Date(at).toLocaleString()}><div>${amount < 0 ? '' : '+'}${amount.toLocaleString()} — <b>${user}</b> · ${reason}</div></li>`

export const flows = () => html`
  <div class="line">${press('Load flows', list.load, { id: 'flows-load' })}${press('Charity grant…', grant, { id: 'charity-grant' })}</div>
  <div id="admin-flows">${list.show((all) => html`<ul class="long tight">${all.slice(0, SHOWN).map(row)}</ul>`, 'No movements.')}</div>`
