/** Channel bridges: secret addresses under which outside services write into a channel, and where its messages are sent on to. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, confirmModal, dialog } from '../page/dialogs.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { guildOf } from '../places/find.ts'
import { serverOrigin } from '../places/links.ts'
import { entry, typed } from './section.ts'

interface ChannelBridge {
  id: string
  name: string
  /** Messages of the channel are sent on. */
  hasOut: boolean
}

const ID = 'bridges-modal'
const MASK = '…'

/**
 * Serves for the real address as well as for the masked ones on show, so all have the same form.
 */
const inbound = (token: string) => `${serverOrigin()}/api/bridge/${token}/in`

/**
 * The bridges are fetched before the dialog opens, and that answer is kept for as long as it stays
 * open. Without a server channel, or when the request fails, no dialog appears.
 */
export async function openBridges(channelId: string) {
  if (!guildOf(channelId)) return toast('Open a server channel first')
  const where = path`/api/channels/${channelId}/bridges`
  const answer = await attempt(() => api<{ bridges: ChannelBridge[] }>('GET', where))
  if (!answer) return undefined
  /** Of the one that was made last: it is told once. */
  let fresh = ''

  // The list in the dialog comes from the answer fetched at opening. After a deletion the dialog
  // is therefore closed and opened anew, which asks for the list again.
  async function remove(id: string, button: EventTarget | null) {
    if (!(await confirmModal('Delete bridge?', 'Webhook ingress through this bridge stops immediately.', 'Delete')))
      return
    if (!(await attempt(() => api('DELETE', where + path`/${id}`), button))) return
    toast('Bridge deleted — webhook ingress stops')
    closeDialog(ID)
    openBridges(channelId)
  }

  async function create({ currentTarget }: Event) {
    // An empty name becomes “bridge”. The outbound address may stay empty, as the field says.
    const given = { name: typed('br-name') || 'bridge', outUrl: typed('br-out') }
    const made = await attempt(() => api<{ bridge: { token: string } }>('POST', where, given), currentTarget)
    if (!made) return
    // Kept in this opening of the dialog only. A repaint is enough to show it; opening the dialog
    // anew would start with an empty token, and the address would be lost before it was copied.
    fresh = made.bridge.token
    toast('Bridge created')
    repaint()
  }

  // The listed bridges come without their tokens, so their addresses can be shown only with the
  // mask.
  const row = ({ id, name, hasOut }: ChannelBridge) =>
    entry(
      html`<b>${name}</b><small>in: <code>${inbound(MASK)}</code> (token hidden) · ${hasOut ? 'outbound set' : 'no outbound'}</small>`,
      html`<button type="button" class="small risky" @click=${({ currentTarget }: Event) => remove(id, currentTarget)}>Delete</button>`,
    )

  // The text on the page has dots in place of the token, and the real address goes out only
  // through the button. That is why copying builds it again from the token and does not take what
  // is shown.
  const told = () => html`
    Inbound URL (copy now):<br><code>${inbound('••••••••')}</code>
    <button type="button" class="small" @click=${() => copyText(inbound(fresh))}>Copy URL</button>`

  return dialog(
    ID,
    () => html`
      <h2>${label('🔗 Channel bridges')}</h2>
      <p class="hint">They speak the common chat-webhook format: a JSON body with “content” and “username”.</p>
      ${answer.bridges.length ? html`<ul>${answer.bridges.map(row)}</ul>` : html`<p class="hint">None — bridge bots, GitHub, or any webhook here.</p>`}
      <label class="field"><span>Name</span><input id="br-name" maxlength="40" placeholder="GitHub" autocomplete="off"></label>
      <label class="field"><span>Outbound https URL (optional — posts leave here)</span>
        <input id="br-out" inputmode="url" maxlength="500" placeholder="https://chat.example.org/webhooks/…" autocomplete="off"></label>
      <p id="br-token" class="hint" role="status">${fresh ? told() : nothing}</p>
      <footer>${closeButton(ID, 'Close')}<button type="button" id="br-add" class="main" @click=${create}>Create (token shown once)</button></footer>`,
  )
}
