/** What gets the person's attention: pushes to this device, sounds, words they watch for, hours of quiet, texts to their phone. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'
import { endPush, pushSubscription } from '../people/push.ts'
import { pingSound } from '../places/alerts.ts'
import { getWatchwords, quietHours, setQuietHours, setWatchwords } from '../places/attention.ts'
import { keptSwitch } from './switches.ts'

/**
 * Draws the settings for push, sounds, friend alerts, haptics, quiet hours, watch words and SMS,
 * and carries out their changes. Push involves both the browser and the server, and `pushState`
 * afterwards writes the shared `status` line from what the browser reports and repaints. Sound
 * choices are kept in this device's storage, while quiet hours and watch words go through the
 * attention module. The gateway belongs to the account: it is sent to the server, whose answer
 * becomes the known user.
 */
const WORKER = '/sw.js'

/**
 * This text stands until `pushState` has run for the first time.
 */
let status = 'Mentions + DMs arrive natively when the app is closed.'

/**
 * Both are needed: the worker receives messages while no page is open, and the push manager makes
 * the subscription.
 */
const isSupported = () => 'serviceWorker' in navigator && 'PushManager' in window

/**
 * A failure to read the subscription becomes a status text and not a rejection, so callers need no
 * handling of their own for it.
 */
export async function pushState() {
  if (!isSupported()) status = 'Push not supported in this browser.'
  else
    status = await pushSubscription().then(
      (own) => (own ? '✅ Push is ON for this device.' : 'Push is off for this device.'),
      () => 'Push unavailable.',
    )
  repaint()
}

/**
 * Decodes URL-safe base64, whose `-` and `_` the browser's `atob` does not accept. `-_8` becomes
 * `+/8` and gives the bytes 251 and 255. Missing padding does no harm, as `atob` copes without it.
 */
const bytesOf = (key: string) =>
  Uint8Array.from(atob(key.replaceAll('-', '+').replaceAll('_', '/')), (sign) => sign.charCodeAt(0))

/**
 * Each step needs the one before it: the server's key and a registered worker, the person's
 * permission, an active worker, the subscription, and last the message to the server. A failure on
 * the way skips the rest, so the server isn't told of a subscription that was not made.
 */
async function enable({ target }: Event) {
  if (!isSupported()) return toast('⚠️ Push not supported here')
  const done = await attempt(async () => {
    const { publicKey } = await api<{ publicKey: string }>('GET', '/api/push/key')
    const registration = await navigator.serviceWorker.register(WORKER)
    // A dismissed question leaves the permission at `default`, which counts as a refusal here too.
    if ((await Notification.requestPermission()) !== 'granted') throw new Error('Notification permission denied')
    // `register` can resolve while the worker is still installing, but subscribing needs an active
    // one.
    await navigator.serviceWorker.ready
    // Some browsers refuse a subscription that doesn't promise a visible notification for each
    // push.
    const options = { userVisibleOnly: true, applicationServerKey: bytesOf(publicKey) }
    const sub = await registration.pushManager.subscribe(options)
    await api('POST', '/api/push/subscribe', { sub: sub.toJSON() })
    return true
  }, target)
  // Runs whether or not the steps succeeded, so the line tells the actual state; the toast is for
  // success alone.
  await pushState()
  if (done) toast('🔔 Push enabled')
}

async function disable() {
  const own = await endPush()
  // There may be no subscription, in which case nothing is left to cancel and the status is simply
  // read again.
  await own?.unsubscribe()
  await pushState()
  toast('Push disabled')
}

/**
 * The first of each pair is what gets stored. The default is not listed, because each select words
 * it differently and adds it itself.
 */
const SOUNDS = [
  ['blip', 'Blip'],
  ['chime', 'Chime'],
  ['deep', 'Deep'],
  ['airhorn', 'Airhorn'],
  ['drum', 'Drum'],
  ['cricket', 'Cricket'],
  ['silent', 'Silent'],
] as const

/**
 * The choice is kept under `bm_snd_mention` or `bm_snd_message`, and no entry counts as `def`. It
 * must be stored before the sample is played, since `pingSound` is given just the kind and not the
 * chosen sound.
 */
const sound = (kind: 'mention' | 'message', words: string, usual: string) => {
  const chosen = lsGet(`bm_snd_${kind}`) ?? 'def'
  const choose = ({ target }: Event) => {
    if (target instanceof HTMLSelectElement) lsSet(`bm_snd_${kind}`, target.value)
    pingSound(kind)
  }
  return html`<label class="field"><span>${words}</span><select id="snd-${kind}" @change=${choose}>
    ${[['def', usual] as const, ...SOUNDS].map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
  </select></label>`
}

async function editWords() {
  const ask = 'Comma-separated words that ping you like an @mention (whole-word match):'
  const typed = await inputModal('Watch words', ask, getWatchwords().join(', '))
  // Null means that the dialog was cancelled and changes nothing. An empty text goes on and clears
  // the list.
  if (typed === null) return
  setWatchwords(typed)
  repaint()
  // Counted from the stored list and not from the typed text, so the toast tells what is really
  // being watched.
  const { length } = getWatchwords()
  toast(length ? `🔎 Watching ${length} ${length === 1 ? 'word' : 'words'}` : '🔎 Watch words cleared')
}

const watched = () => {
  const words = getWatchwords()
  return words.length
    ? `Watching: ${words.join(', ')} (mention-grade alerts)`
    : 'No watch words — add some to get pinged when they appear.'
}

const field = (id: string) => document.querySelector<HTMLInputElement>(`#${id}`)

/** Turning them off keeps the hours for the next time. */
function setQuiet({ target }: Event) {
  // Makes a whole hour from 0 to 23 out of whatever the field holds: 25 becomes 23, 7.9 becomes 7,
  // and -3, an empty field or a missing one becomes 0.
  const hour = (id: string) => Math.min(23, Math.max(0, Math.trunc(Number(field(id)?.value)) || 0))
  const isOn = !!field('quiet-on')?.checked
  setQuietHours({ start: hour('quiet-start'), end: hour('quiet-end'), off: !isOn })
  // The handler sits on the surrounding element and so also runs when an hour changes; that is
  // saved without a toast.
  if (target === field('quiet-on'))
    toast(isOn ? '😴 Quiet hours on — unread still accrues for later' : '🔔 Quiet hours off')
}

const quiet = () => {
  // With nothing stored the switch is off and the fields offer 22 to 7, a span across midnight. A
  // stored entry without `off` counts as on.
  const { start = 22, end = 7, off = false } = quietHours() ?? { off: true }
  return html`
    <div class="quiet-hours" @change=${setQuiet}>
      <label class="choice"><input type="checkbox" class="switch" id="quiet-on" ?checked=${!off}>Quiet hours (no pings, sounds, or popups)</label>
      <span>from <input type="number" id="quiet-start" aria-label="From hour" min="0" max="23" .defaultValue=${String(start)}>
      to <input type="number" id="quiet-end" aria-label="To hour" min="0" max="23" .defaultValue=${String(end)}> (24h)</span>
    </div>`
}

/**
 * Sends address and events together, so unticking both boxes sends an empty list. The boxes are
 * found by the ids that `event` gives them, and a new kind of event has to be added both here and
 * in `gateway`.
 */
async function saveGateway() {
  const smsEvents = ['mention', 'dm'].filter((event) => field(`sms-${event}`)?.checked)
  const smsUrl = field('sms-url')?.value.trim() ?? ''
  const { user } = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { smsUrl, smsEvents })
  knowSelf(user)
  // The world keeps the address that it has when the new one is of no use.
  const own = field('sms-url')
  // Set by hand, because the template fills in only the default value, which no longer shows once
  // someone has typed in the field.
  if (own) own.value = user.smsUrl ?? ''
  toast(user.smsUrl ? '📱 SMS alerts on' : '📱 SMS alerts off')
}

const event = (name: string, words: string) => html`
  <label class="choice"><input type="checkbox" id="sms-${name}" ?checked=${S.user?.smsEvents?.includes(name)}>${words}</label>`

/**
 * Unlike the switches above it, this section saves nothing until the button is pressed.
 */
const gateway = () => html`
  <section>
    <h3>${label('📱 SMS alerts')}</h3>
    <small>bring-your-own https gateway — 10/day</small>
    <div class="line">
      <input id="sms-url" type="url" maxlength="500" autocomplete="off" aria-label="Gateway address" placeholder="https://gateway.example/send"
        .defaultValue=${S.user?.smsUrl ?? ''}>
      <button type="button" id="sms-save" @click=${({ currentTarget }: Event) => attempt(saveGateway, currentTarget)}>Save</button>
    </div>
    <div class="line">${event('mention', 'mentions')}${event('dm', 'DMs')}</div>
    <small id="sms-status">${S.user?.smsUrl ? 'Alerts POST to your gateway (10/day).' : 'Off — paste a gateway URL to get texts while offline.'}</small>
  </section>`

/**
 * Both push buttons stay usable whatever the status says, so push can be enabled again on a device
 * where it is already on. The status line has the role `status`, which lets screen readers
 * announce its changes.
 */
export const notificationSections = () => html`
  <section id="notifications">
    <h3>${label('🔔 Push notifications')}</h3>
    <p id="push-status" class="hint" role="status">${status}</p>
    <div class="line">
      <button type="button" id="push-enable" class="main" @click=${enable}>Enable push</button>
      <button type="button" id="push-disable" @click=${disable}>Disable</button>
    </div>
  </section>
  <section>
    <h3>Sounds and alerts</h3>
    ${keptSwitch(
      'bm_notifsound',
      'snd-msg',
      "🔊 Message sounds — soft blip for new messages, chime for mentions (silent while you're watching the channel)",
      ['🔊 Message sounds on', '🔇 Message sounds off'],
    )}
    <div class="two">${sound('mention', 'Mention sound', 'Default chime')}${sound('message', 'Message sound', 'Default blip')}</div>
    ${keptSwitch('bm_friendnotif', 'friendnotif', '🟢 Friend online alerts', ['🟢 Friend online alerts on', 'Friend alerts off'], '0')}
    ${keptSwitch('bm_haptics', 'set-haptics', '📳 Haptics — vibrate on mentions, sends, call join/leave (mobile)', ['📳 Haptics on', '📳 Haptics off'])}
    ${quiet()}
    <div class="line">
      <button type="button" id="watchwords-btn" @click=${editWords}>${label('🔎 Watch words…')}</button>
      <small id="watchwords-line">${watched()}</small>
    </div>
  </section>
  ${gateway()}`
