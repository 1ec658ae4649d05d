/** Notices on this device while the page is closed. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { endPush, pushSubscription } from '../people/push.ts'
import { pingSound } from '../places/alerts.ts'
import { getWatchwords, quietHours, setQuietHours, setWatchwords } from '../places/attention.ts'

const WORKER = '/sw.js'

let status = 'Mentions + DMs arrive natively when the app is closed.'

const isSupported = () => 'serviceWorker' in navigator && 'PushManager' in window

export async function pushState() {
  if (!isSupported()) status = 'Push not supported in this browser.'
  else
    status = await pushSubscription().then(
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
  const own = await endPush()
  await own?.unsubscribe()
  await pushState()
  toast('Push disabled')
}

/** A switch that this device keeps; on at first, unless said otherwise. */
const kept = (key: string, id: string, words: string, [on, off]: readonly [string, string], atFirst = '1') => {
  const toggle = ({ target }: Event) => {
    const isOn = target instanceof HTMLInputElement && target.checked
    lsSet(key, isOn ? '1' : '0')
    toast(isOn ? on : off)
  }
  return html`<label class="choice"><input type="checkbox" class="switch" id=${id} ?checked=${(lsGet(key) ?? atFirst) === '1'} @change=${toggle}>${words}</label>`
}

const SOUNDS = [
  ['def', 'Default'],
  ['blip', 'Blip'],
  ['chime', 'Chime'],
  ['deep', 'Deep'],
  ['silent', 'Silent'],
] as const

const sound = (kind: 'mention' | 'message', words: string) => {
  const chosen = lsGet(`bm_snd_${kind}`) ?? 'def'
  const choose = ({ target }: Event) => {
    if (target instanceof HTMLSelectElement) lsSet(`bm_snd_${kind}`, target.value)
    pingSound(kind)
  }
  return html`<label class="field"><span>${words}</span><select id="snd-${kind}" @change=${choose}>
    ${SOUNDS.map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
  </select></label>`
}

async function editWords() {
  const ask = 'Comma-separated words that ping you like an @mention (whole-word match):'
  const typed = await inputModal('Watch words', ask, getWatchwords().join(', '))
  if (typed === null) return
  setWatchwords(typed)
  repaint()
  toast('🔎 Watch words saved')
}

function setQuiet() {
  const value = (name: string) => document.querySelector<HTMLInputElement>(`#quiet-${name}`)
  const hour = (name: string, usual: number) => Math.min(23, Math.max(0, Number(value(name)?.value ?? usual) || 0))
  setQuietHours({ start: hour('start', 22), end: hour('end', 7), off: !value('on')?.checked })
  repaint()
}

const quiet = () => {
  const { start = 22, end = 7, off = true } = quietHours() ?? {}
  return html`
    <div @change=${setQuiet}>
      <label class="choice"><input type="checkbox" class="switch" id="quiet-on" ?checked=${!off}>Quiet hours (no pings, sounds, or popups)</label>
      <div class="line">
        <label class="field"><span>From (hour)</span><input type="number" id="quiet-start" min="0" max="23" .defaultValue=${String(start)}></label>
        <label class="field"><span>To (hour)</span><input type="number" id="quiet-end" min="0" max="23" .defaultValue=${String(end)}></label>
      </div>
    </div>`
}

export const notificationsPane = () => html`
  <h3>Push notifications</h3>
  <p id="push-status" class="hint" role="status">${status}</p>
  <div class="line">
    <button type="button" id="push-enable" class="main" @click=${enable}>${icon('notify')}Enable push</button>
    <button type="button" id="push-disable" @click=${disable}>Disable</button>
  </div>
  ${kept('bm_notifsound', 'snd-msg', 'Message sounds', ['🔊 Message sounds on', '🔇 Message sounds off'])}
  <div class="two">${sound('mention', 'Mention sound')}${sound('message', 'Message sound')}</div>
  ${kept('bm_friendnotif', 'friendnotif', 'Friend online alerts', ['🟢 Friend online alerts on', 'Friend alerts off'], '0')}
  ${kept('bm_haptics', 'set-haptics', 'Haptics: vibrate on mentions and sends (phones)', ['📳 Haptics on', 'Haptics off'])}
  ${quiet()}
  <div class="line">
    <button type="button" id="watchwords-btn" @click=${editWords}>${icon('search')}Watch words…</button>
    <small id="watchwords-line">${getWatchwords().join(', ') || 'None yet'}</small>
  </div>`
