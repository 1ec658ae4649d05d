/** The worlds that this one is paired with: what is announced here reaches them, and the other way round. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast, wordsOf } from '../../page/notices.ts'
import { clear, press, rowPress, typed } from './controls.ts'

/**
 * Another world as this server keeps it. `lastOk` and `outbox` tell whether it can be reached: a
 * growing queue beside an old time means that things are not arriving.
 */
interface Peer {
  id: string
  url: string
  name: string
  /** Epoch milliseconds; 0 for never. */
  lastOk: number
  /**
   * When empty, the row shows `inbox #?`.
   */
  inboxChannelId: string
  /** How much waits for it. */
  outbox: number
  /** It lies in the server's own network, which is closed to it. */
  barred?: boolean
}

/**
 * Keeps the whole answer and not only the peers, because the total in `outbox` feeds the note at
 * the foot of the pane.
 */
const list = fetched(() => api<{ peers: Peer[]; outbox: number }>('GET', '/api/admin/fed/peers'))
export const renderFedPeers = list.load

/**
 * The question shows the address rather than the name, and the deletion goes by id.
 */
async function unpair({ id, url }: Peer) {
  if (!(await confirmModal('Unpair host?', url, 'Unpair'))) return
  await api('DELETE', path`/api/admin/fed/peers/${id}`)
  await renderFedPeers()
}

/**
 * The secret may be blank, which asks the server to make one; the answer then brings it along.
 */
const ask = (url: string, secret: string) =>
  api<{ secret?: string; attached: number }>('POST', '/api/admin/fed/peers', { url, secret }).catch((error) => {
    // Thrown again with a clearer beginning instead of being swallowed: `pair` has to stop here,
    // with both fields still filled in for another try.
    throw new Error(`Pair failed: ${wordsOf(error)}`)
  })

/**
 * The address is required and the secret is not. The fields are emptied only once the server has
 * agreed. When there is a secret to hand over, the list is loaded after that is finished, so it
 * waits until the dialog, if one opens, is closed.
 */
async function pair() {
  const url = typed('fed-url').trim()
  if (!url) return toast('Paste the peer host URL first')
  const { secret, attached } = await ask(url, typed('fed-secret').trim())
  clear('fed-url', 'fed-secret')
  if (secret) await handOver(secret, attached)
  else toast(`Paired ✅ — ${attached} queued follows attached.`)
  return renderFedPeers()
}

/** The world shows it this once. Where the clipboard refuses it, it has to be copied by hand. */
async function handOver(secret: string, attached: number) {
  // A refused write becomes `false` instead of an error. Without that, `pair` would break off and
  // the secret, shown this once, would be lost.
  const copied = await navigator.clipboard.writeText(secret).then(
    () => true,
    () => false,
  )
  if (copied)
    return toast(`Paired ✅ — fresh secret copied, send it to the other host. ${attached} queued follows attached.`)
  const words = html`Send this secret to the other host. It is shown only now.<br><code class="secret">${secret}</code>`
  return confirmModal('Paired ✅', words, 'Done', 'Close')
}

/**
 * Puts the address of this very peer into the setting, so that the line can be copied as it
 * stands.
 */
const barred = (url: string) => html`
  <small class="caution">⚠️ Nothing reaches this host yet: its address is on your own network, which stays closed until you
  allow it. Add <code>PRIVATE_WORLDS=${url}</code> to this server's settings and restart it.</small>`

/**
 * A `lastOk` of 0 must not reach `Date`, which would make it a day in 1970; it reads "never"
 * instead. The caution about a barred address comes below the other facts.
 */
const row = (own: Peer) => {
  const { name, url, inboxChannelId, lastOk, outbox } = own
  const seen = lastOk ? new Date(lastOk).toLocaleString() : 'never'
  return html`
    <li>
      <div>
        <b>🌐 ${name}</b>
        <small>${[url, `inbox #${inboxChannelId || '?'}`, `last ok ${seen}`, `outbox ${outbox}`].join(' · ')}</small>
        ${own.barred ? barred(url) : nothing}
      </div>
      ${rowPress('Unpair', () => unpair(own))}
    </li>`
}

/**
 * The list is inside an object here, so its emptiness is tested by hand within `show`. The note
 * below counts what waits for all peers together and falls back to a general sentence at 0 or
 * before loading.
 */
export const federation = () => html`
  <div id="fed-peer-list">${list.show(({ peers }) =>
    peers.length
      ? html`<ul>${peers.map(row)}</ul>`
      : html`<p class="hint">No paired hosts. Pair below (or loopback-test with your own address).</p>`,
  )}</div>
  <div class="line">
    <input id="fed-url" inputmode="url" autocomplete="off" aria-label="The other host's address" placeholder="https://friend-host…">
    <input id="fed-secret" type="password" autocomplete="new-password" aria-label="Their secret" placeholder="their secret (blank = make one)">
    ${press('Pair', pair, { id: 'fed-add' })}
  </div>
  <small id="fed-note">${
    list.value?.outbox
      ? `${list.value.outbox} activities queued for unreachable peers (auto-retry).`
      : 'Announcement publishes relay to all paired peers automatically.'
  }</small>`
