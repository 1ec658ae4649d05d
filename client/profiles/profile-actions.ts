/** What can be done with whoever the profile shows. */
import { html, nothing } from 'lit-html'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { type IconName, icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { type KnownUser, S } from '../page/state.ts'
import { label, splitEmoji } from '../page/words.ts'
import { isFriend, nameOf } from '../people/users.ts'
import { refreshFriends } from '../places/lists.ts'
import { openDmWith } from '../places/open.ts'
import { guildCan } from '../places/rights.ts'
import { askWhy, isBlocked, reportUser, setBlocked } from './contact.ts'

/** Shows the person anew, as something was done. */
export type Refresh = () => Promise<unknown>

/**
 * Gives the profile dialog its buttons and the calls behind them. Buttons that lead elsewhere are
 * wrapped in leave, which closes the profile before it runs the rest. Those that change how one
 * stands to the person make their call, stop if it gave nothing, and otherwise run the caller's
 * refresh so that the dialog shows the new state. firstActions makes the buttons beside the name
 * and actions the others; both leave out what can't be done with oneself.
 */
const leave = (run: () => unknown) => () => {
  closeDialog('profile-modal')
  return run()
}

/**
 * Without a result from attempt there is neither a message nor a reload, so the button stays as it
 * was.
 */
async function befriend(id: string, refresh: Refresh, button: EventTarget | null) {
  if (!(await attempt(() => api('POST', path`/api/friends/${id}`), button))) return
  toast('📨 Friend request sent')
  // The friends list and the profile are reloaded side by side, and a failure of one does not keep
  // the other from finishing.
  await Promise.allSettled([refreshFriends(), refresh()])
}

async function unfriend(id: string, refresh: Refresh) {
  if (!(await confirmModal('Remove friend?', html`Remove <b>${nameOf(id)}</b>?`, 'Remove'))) return
  if (!(await attempt(() => api('DELETE', path`/api/friends/${id}`)))) return
  toast('💔 Removed')
  await Promise.allSettled([refreshFriends(), refresh()])
}

/**
 * The message after a gift is written from this answer and not from what was typed, so it tells
 * what the world really booked.
 */
interface Gifted {
  gifted: number
  anonymous: boolean
}

/**
 * Asks for amount, note and anonymity in turn, and sends only after the last. Only a cancelled or
 * blank amount stops it; a skipped note goes out blank. Amounts are rounded down and never
 * negative: 12.7 becomes 12, while "abc" and -5 become 0 and are still sent.
 */
export async function gift({ id, username }: Pick<KnownUser, 'id' | 'username'>) {
  const words = `Amount to gift ${username ?? 'this user'} (max 250,000/gift · 250,000/day)`
  const typed = await inputModal('Gift diamonds', words)
  if (!typed?.trim()) return
  // What is no amount the world refuses, and says why.
  const amount = Math.max(0, Math.floor(Number(typed)) || 0)
  const note = (await inputModal('Gift note (optional)', 'Add a note (enter to skip):')) ?? ''
  const asked = html`Send <b>anonymously</b>? They will see “someone anonymous”, not your name.`
  // The second answer does not call the gift off: it is sent then too, with the name.
  const anonymous = await confirmModal('Wrap it?', asked, 'Yes, anonymous', 'No, with my name')
  // The note is cut to its first 60 characters here, as the question sets no limit.
  const given = { userId: id, amount, note: note.slice(0, 60), anonymous }
  // The balance comes from the world by itself.
  const done = await attempt(() => api<Gifted>('POST', '/api/gift', given))
  if (done)
    toast(
      html`🎁 Gifted <b>💎${done.gifted}</b>${done.anonymous ? ' anonymously' : ''} to <b>${username ?? 'them'}</b>!`,
    )
}

async function showQr({ id, username }: KnownUser, button: EventTarget | null) {
  // Fetched before the dialog opens, so a failure opens nothing and the template always has its
  // picture at hand.
  const answer = await attempt(() => api<{ qr: string }>('GET', path`/api/users/${id}/qr`), button)
  if (!answer) return
  await dialog(
    'qr-modal',
    () => html`
      <h2>${label(`📷 ${username ?? 'User'}`)}</h2>
      <img class="qr" src=${answer.qr} alt="QR code of ${username}" width="200" height="200">
      <small>Scan to friend — works for members of your shared servers.</small>
      <footer>${closeButton('qr-modal', 'Done')}</footer>`,
  )
}

async function toggleBlock(id: string, refresh: Refresh, button: EventTarget | null) {
  const words = html`Block <b>${nameOf(id)}</b>? (DMs close, their messages hide — reversible anytime)`
  // Settled once, before anything is awaited, because isBlocked may answer differently after
  // setBlocked. Only blocking asks first; unblocking goes ahead at once.
  const blocks = !isBlocked(id)
  if (blocks && !(await confirmModal('Block user?', words, 'Block'))) return
  if (!(await setBlocked(id, blocks, button))) return
  // The reason is asked for only once the block is in place, so the block does not depend on an
  // answer.
  if (blocks) await askWhy(id)
  await refresh()
}

async function showDiamonds({ id, showDiamonds: shown }: KnownUser, refresh: Refresh, button: EventTarget | null) {
  const where = path`/api/admin/users/${id}/diamond-visibility`
  // Only an explicit false counts as hidden. With false the call asks to show them; with true or
  // no value it asks to hide them, which fits the words on the button.
  const answer = await attempt(() => api<{ showDiamonds: boolean }>('POST', where, { show: shown === false }), button)
  if (!answer) return
  toast(answer.showDiamonds ? '👁 Diamonds visible' : '🙈 Diamonds hidden')
  await refresh()
}

/**
 * The first of each pair is the kind that is sent, the second what the button says.
 */
const COMMENDS = [
  ['gg', '⚔️ GG'],
  ['shot', '🎯 Shotcaller'],
  ['whole', '💛 Wholesome'],
] as const

async function commend(id: string, kind: string, refresh: Refresh, button: EventTarget | null) {
  if (!(await attempt(() => api('POST', path`/api/users/${id}/commend`, { kind }), button))) return
  toast('Commended! (one per player per week)')
  await refresh()
}

/**
 * Handlers get the button itself and not the event. It is read during the click, so it is still
 * there after questions and calls have been awaited.
 */
type Press = (button: EventTarget | null) => unknown
const button = (id: string, words: string, press: Press) =>
  html`<button type="button" id=${id} class="small" @click=${({ currentTarget }: Event) => press(currentTarget)}>${label(words)}</button>`

/**
 * With only a drawing to see, the words go to the label for screen readers in full, and the second
 * part of splitEmoji goes to the tip.
 */
const tool = (id: string, drawing: IconName, words: string, run: () => unknown) =>
  html`<button type="button" id=${id} class="square" aria-label=${words} data-tip=${splitEmoji(words)[1]} @click=${run}>${icon(drawing)}</button>`

const call = (id: string) => async () => {
  await openDmWith(id)
  // Read only after the conversation has been opened, so that the call goes to its channel; with
  // none open, no call is announced.
  if (S.dmId) announce('voiceWanted', { channelId: S.dmId })
}

/** The first thing that one wants to do stands beside the name. */
export const firstActions = (user: KnownUser) => {
  const { id } = user
  // On one's own profile, editing takes the place of message, call and gift. Gift alone is not
  // wrapped in leave, so the profile stays open behind its questions.
  if (id === S.user?.id)
    return html`<button type="button" autofocus @click=${leave(() => openScreen('settings', 'profile'))}>${label('✏️ Edit profile')}</button>`
  return html`
    <button type="button" class="main" id="prof-dm" autofocus @click=${leave(() => openDmWith(id))}>${label('💬 Message')}</button>
    ${tool('prof-call', 'phoneCall', 'Call', leave(call(id)))}${tool('prof-gift', 'gift', '🎁 Gift', () => gift(user))}`
}

/**
 * The buttons that make sense only toward someone else. Moderate depends on the viewer's rights in
 * the active guild, and the diamonds button on two things at once: the viewer is a founder and the
 * person shown a co-owner.
 */
const toward = (user: KnownUser, refresh: Refresh) => {
  const { id, coowner, showDiamonds: shown } = user
  const mayModerate = guildCan(S.activeGuild, 'MANAGE_CHANNELS')
  return html`
    ${
      isFriend(id)
        ? button('prof-unfriend', 'Remove Friend', () => unfriend(id, refresh))
        : button('prof-friend', 'Add Friend', (own) => befriend(id, refresh, own))
    }
    ${button('prof-block', isBlocked(id) ? 'Unblock' : 'Block', (own) => toggleBlock(id, refresh, own))}
    ${button('prof-report', 'Report', () => reportUser(id))}
    ${
      mayModerate
        ? button(
            'prof-mod',
            'Moderate',
            leave(() => openScreen('moderate', S.guildId, id)),
          )
        : nothing
    }
    ${
      S.user?.founder && coowner
        ? html`<span title="Founder: show/hide their diamonds">${button('prof-diamonds', shown === false ? '👁 Show 💎' : '🙈 Hide 💎', (own) => showDiamonds(user, refresh, own))}</span>`
        : nothing
    }`
}

/**
 * One's own profile keeps only the QR code and the room; friendship, blocking, reporting and
 * commending are left out.
 */
export const actions = (user: KnownUser, refresh: Refresh) => {
  const { id } = user
  const isOwn = id === S.user?.id
  return html`
    <div id="prof-actions">
      ${button('prof-qr', '📷 QR', (own) => showQr(user, own))}
      ${button(
        'prof-room',
        '🏠 Room',
        leave(() => openScreen('room', id)),
      )}
      ${isOwn ? nothing : toward(user, refresh)}
    </div>
    ${
      isOwn
        ? nothing
        : html`<div id="prof-commend"><small>Commend:</small>${COMMENDS.map(([kind, words]) => html`<button type="button" class="small" @click=${({ currentTarget }: Event) => commend(id, kind, refresh, currentTarget)}>${words}</button>`)}</div>`
    }`
}
