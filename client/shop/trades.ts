/** Trades: perks offered to others for diamonds or for nothing, and what others offer. */
import './entries.css'
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, confirmModal, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { written } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { userNamed } from '../people/users.ts'

/**
 * An accepted trade still has the status pending, so `accepted` has to be read together with
 * `status`.
 */
interface Trade {
  id: string
  to: string
  give: string[]
  wantDiamonds: number
  accepted?: boolean
  status: string
  fromName: string
  toName: string
}

const trades = fetched(async () => (await api<{ trades: Trade[] }>('GET', '/api/trades')).trades)

/**
 * Nothing is sent until the person confirms. A request that fails ends here too, so the toast and
 * the new list come only after a cancellation that went through.
 */
async function cancel({ id }: Trade) {
  if (!(await confirmModal('Cancel trade?', 'Kill this offer for good?', 'Cancel trade'))) return
  if (!(await attempt(() => api('POST', path`/api/trades/${id}/cancel`, {})))) return
  toast('Offer cancelled')
  trades.load()
}

/**
 * The button goes to `attempt` along with the request. The list is loaded again afterwards because
 * the page does not change its own copy of the trade.
 */
async function accept({ id }: Trade, button: EventTarget | null) {
  if (!(await attempt(() => api('POST', path`/api/trades/${id}/accept`, {}), button))) return
  toast('🤝 Accepted — the trade goes through when its hour is over')
  trades.load()
}

/**
 * Any status without an entry here gets ❌ in `row`, so a new kind of status shows as failed until
 * it is added.
 */
const MARKS: Readonly<Record<string, string>> = { pending: '⏳', done: '✅' }

/**
 * With `give` of two perks a and b and `wantDiamonds` 1500, the line reads "gives a, b for 💎1,500"
 * in an English locale; with 0 it ends in "free". Accept shows only to the addressee, and only
 * until they accept. Cancel stays for as long as the trade is pending, even once it is accepted.
 */
const row = (trade: Trade) => {
  const { to, give, wantDiamonds, accepted, status, fromName, toName } = trade
  const isPending = status === 'pending'
  return html`
    <li>
      <i title=${status}>${MARKS[status] ?? '❌'}</i>
      <div>
        <b>${fromName}</b> → <b>${toName}</b>
        <small>gives ${give.join(', ')}${wantDiamonds > 0 ? ` for 💎${wantDiamonds.toLocaleString()}` : ' free'}${isPending && accepted ? ' · accepted' : ''}</small>
      </div>
      ${isPending && !accepted && to === S.user?.id ? html`<button type="button" class="small" @click=${({ currentTarget }: Event) => accept(trade, currentTarget)}>Accept</button>` : nothing}
      ${isPending ? html`<button type="button" class="small quiet" @click=${() => cancel(trade)}>Cancel</button>` : nothing}
    </li>`
}

/**
 * The button is taken from the event before the first await, because the browser clears
 * `currentTarget` once the click has been dispatched.
 */
async function offer({ currentTarget: button }: Event) {
  if (!(button instanceof HTMLButtonElement) || !button.form) return
  const { form } = button
  const data = new FormData(form)
  // The typed name is looked up among the users the page knows, and only the id found there is
  // sent.
  const to = userNamed(written(data, 'to'))
  if (!to) return toast('⚠️ Unknown user (open their profile once first)')
  const parts = written(data, 'give').split(',')
  // Blanks and empty parts fall away: "a, ,b" gives a and b, and an empty field gives an empty
  // list.
  const give = parts.map((part) => part.trim()).filter(Boolean)
  // An empty field or one that is no number counts as 0, which makes the offer a free one.
  const wantDiamonds = Number(written(data, 'want')) || 0
  if (!(await attempt(() => api('POST', '/api/trades', { to: to.id, give, wantDiamonds }), button))) return
  toast('🔄 Offer sent — executes in 1h unless cancelled')
  // Cleared only after success, so a refused offer keeps what was typed. The diamonds go back to
  // the field's default of 0.
  form.reset()
  trades.load()
}

const content = () => html`
  <h2>${label('🔄 Trades')} <small>(1h fraud-review hold)</small></h2>
  ${trades.show((all) => html`<ul class="entries">${all.map(row)}</ul>`, 'No trades yet.')}
  <fieldset class="offer">
    <legend>New offer</legend>
    <label class="field"><span>To</span><input id="trade-to" name="to" maxlength="64" autocomplete="off" placeholder="username"></label>
    <label class="field"><span>For ${icon('diamond')}</span><input type="number" id="trade-want" name="want" min="0" max="500000" .defaultValue=${'0'}></label>
    <label class="field wide"><span>You give</span><input id="trade-give" name="give" maxlength="320" autocomplete="off" placeholder="perk ids, comma"></label>
  </fieldset>
  <footer>${closeButton('trades-modal', 'Close')}<button type="button" class="main" id="trade-make" @click=${offer}>Offer</button></footer>`

/**
 * Each opening asks for the trades anew, without waiting for the answer before the dialog is
 * handed back.
 */
export function openTrades() {
  trades.load()
  return dialog('trades-modal', content)
}
