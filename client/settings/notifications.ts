/** Notices on this device while the page is closed. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const WORKER = '/sw.js'

let status = 'Mentions + DMs arrive natively when the app is closed.'

const isSupported = () => 'serviceWorker' in navigator && 'PushManager' in window

async function subscription() {
  const registration = await navigator.serviceWorker.getRegistration()
  return (await registration?.pushManager.getSubscription()) ?? null
}

export async function pushState() {
  if (!isSupported()) status = 'Push not supported in this browser.'
  else
    status = await subscription().then(
      (own) => (own ? '✅ Push is ON for this device.' : 'Push is off for this device.'),
      () => 'Push unavailable.',
    )
  repaint()
}

const bytesOf = (key: string) =>
  Uint8Array.from(atob(key.replaceAll('-', '+').replaceAll('_', '/')), (sign) => sign.charCodeAt(0))

async function enable({ target }: Event) {
  if (!isSupported()) return toast('⚠️ Push not supported here')
  const done = await attempt(async () => {
    const { publicKey } = await api<{ publicKey: string }>('GET', '/api/push/key')
    const registration = await navigator.serviceWorker.register(WORKER)
    if ((await Notification.requestPermission()) !== 'granted') throw new Error('Notification permission denied')
    await navigator.serviceWorker.ready
    const options = { userVisibleOnly: true, applicationServerKey: bytesOf(publicKey) }
    const sub = await registration.pushManager.subscribe(options)
    await api('POST', '/api/push/subscribe', { sub: sub.toJSON() })
    return true
  }, target)
  await pushState()
  if (done) toast('🔔 Push enabled')
}

async function disable() {
  const own = await subscription().catch(() => null)
  if (own) {
    await api('POST', '/api/push/unsubscribe', { sub: own.toJSON() }).catch(() => {})
    await own.unsubscribe()
  }
  await pushState()
  toast('Push disabled')
}

function toggleFriends({ target }: Event) {
  const on = target instanceof HTMLInputElement && target.checked
  lsSet('bm_friendnotif', on ? '1' : '0')
  toast(on ? '🟢 Friend online alerts on' : 'Friend alerts off')
}

export const notificationsPane = () => html`
  <h3>Push notifications</h3>
  <p id="push-status" class="hint" role="status">${status}</p>
  <div class="line">
    <button type="button" id="push-enable" class="main" @click=${enable}>${icon('notify')}Enable push</button>
    <button type="button" id="push-disable" @click=${disable}>Disable</button>
  </div>
  <label class="choice"><input type="checkbox" class="switch" id="friendnotif" ?checked=${lsGet('bm_friendnotif') === '1'} @change=${toggleFriends}>Friend online alerts</label>`
