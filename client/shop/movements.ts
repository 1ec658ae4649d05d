/** The wallet's last movements. */
import './entries.css'
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt } from '../page/notices.ts'

/**
 * Fetches the user's own record afresh at each opening and shows lifetime shop spending and recent
 * diamond movements in a dialog.
 */
interface Self extends SelfUser {
  /** Diamonds that went into the shop over the account's life. */
  shopSpend?: number
}

export async function openWalletHistory() {
  const answer = await attempt(() => api<{ user: Self }>('GET', '/api/auth/me'))
  // A failed request opens no dialog.
  if (!answer) return
  // A record without these fields counts as no movements and nothing spent.
  const { diamondTx: moves = [], shopSpend = 0 } = answer.user
  // Negative amounts bring their own minus, so 5 reads +5 and -5 stays -5.
  const line = ({ amount, reason, at }: (typeof moves)[number]) => html`
    <li title=${new Date(at).toLocaleString()}>${amount < 0 ? '' : '+'}${amount} — ${reason}</li>`
  const content = html`
    <p>Lifetime shop spend: <b>💎${shopSpend}</b></p>
    <ul id="wallet-moves">${moves.length ? moves.map(line) : html`<li>No movements yet — chat to earn!</li>`}</ul>`
  await confirmModal('💎 Last movements', content, 'Close')
}
