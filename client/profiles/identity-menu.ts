/** The menu over the you-bar: your status, the accounts on this device, and the way out. */
import { html, nothing } from 'lit-html'
import { CircleQuestionMark } from 'lucide'
import type { SelfUser, Status } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { closeButton, confirmModal, dialog } from '../page/dialogs.ts'
import { type Drawing, iconButton } from '../page/icons.ts'
import { attempt, copyText } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { disconnect } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { jparse, lsDrop, lsGet, ssDrop } from '../page/storage.ts'
import { paintNow, repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import {
  chooseStatus,
  forgetAccount,
  isIncognito,
  setIncognito,
  shownStatus,
  switchAccount,
} from '../people/accounts.ts'
import { face, STATUS_WORDS } from '../people/avatar.ts'
import { endPhonePush } from '../people/phone-push.ts'
import { endPush } from '../people/push.ts'
import { remember } from '../people/users.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** The log-in screen is open for a further account. */
    accountWanted: Record<string, never>
  }
}

/**
 * Looked up at each use and possibly absent, which the callers allow for.
 */
const menu = () => document.querySelector<HTMLElement>('#you-menu')

export function hideYouMenu() {
  const element = menu()
  if (!element || element.hidden) return
  // Read before hiding, since a hidden element can't keep the focus. It goes back to the you-bar
  // only if it was in the menu, so closing by a click elsewhere does not pull it away.
  const hadFocus = element.contains(document.activeElement)
  element.hidden = true
  if (hadFocus) document.querySelector<HTMLElement>('#you')?.focus()
}

/** Opened by key, it takes the focus along. */
export function toggleYouMenu({ detail }: MouseEvent) {
  const element = menu()
  // A missing menu lands here too, and hideYouMenu then does nothing.
  if (!element?.hidden) return hideYouMenu()
  element.hidden = false
  repaint()
  // A drawing at once is needed because the next line looks for a button to focus.
  paintNow()
  // A click's `detail` counts the presses of the pointer and is 0 when the button was worked by
  // key. Mouse users therefore keep the focus where it was.
  if (!detail) element.querySelector('button')?.focus()
}

async function setStatus(status: Status) {
  await attempt(async () => {
    const { user } = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { status })
    // The answer's user replaces the own record, goes among the known people and settles the
    // chosen status, so that these agree. If the request fails none of them changes, yet the menu
    // closes either way.
    S.user = user
    remember([user])
    chooseStatus(user.status)
  })
  hideYouMenu()
}

async function logOut() {
  const name = S.user?.username
  const sure = await confirmModal(
    'Log out?',
    `Log out of ${name}? Other saved accounts stay on this device.`,
    'Log Out',
  )
  if (!sure) return
  // Both kinds of push are ended before the log-out request and before the tokens are dropped,
  // while the session still stands. A failure to end the phone's does not hold up the rest.
  await Promise.all([endPush(), endPhonePush().catch(() => {})])
  // Leaving must work without a connection as well, so a failed request is passed over and the
  // device is cleared all the same.
  await api('POST', '/api/auth/logout', {}).catch(() => {})
  disconnect()
  if (S.user) forgetAccount(S.user.id)
  // The token is dropped from both storages before the reload, as the page would otherwise find it
  // again when it starts.
  lsDrop('brimlake_token')
  ssDrop('brimlake_token')
  lsDrop('bm_login')
  // Starting afresh also clears what the page holds in memory about this account.
  location.reload()
}

function openClips() {
  // The list lives on this device only. Missing storage counts as no clips, and no more than the
  // first 20 entries are shown.
  const clips = jparse<{ url: string; at: number }[]>(lsGet('bm_clips'), []).slice(0, 20)
  return dialog(
    'clips-modal',
    () => html`
      <h2 id="clips-title">My Clips</h2>
      ${clips.length ? nothing : html`<p>No clips yet — join voice and hit ⏺️ to record one.</p>`}
      ${clips.map(
        ({ url, at }) => html`
          <figure>
            <video src=${U(url)} controls preload="metadata"></video>
            <small>${new Date(at).toLocaleString()} · <a href=${U(url)} target="_blank" rel="noopener">open</a></small>
          </figure>`,
      )}
      <footer>${closeButton('clips-modal', 'Close')}</footer>`,
  )
}

/** The guide is a page of its own: the conversation stays as it is. */
const openHelp = () => open('/help.html', '_blank', 'noopener')

/** Leaves the app standing behind the log-in; whoever signs in there is saved beside the others. */
function addAccount() {
  // Only the two screens' visibility is switched. The session is not ended and the page is not
  // reloaded, so the present account stays signed in. The announcement follows once the log-in is
  // visible.
  document.querySelector('#app')?.toggleAttribute('hidden', true)
  document.querySelector('#auth-screen')?.toggleAttribute('hidden', false)
  announce('accountWanted', {})
  repaint()
}

const entry = (
  words: string,
  run: () => unknown,
  { pressed, drawing }: { pressed?: boolean; drawing?: Drawing } = {},
) => {
  // The menu closes before the action runs. Its focus has then already returned to the you-bar,
  // and whatever the action opens can take it from there.
  const press = () => {
    hideYouMenu()
    run()
  }
  // Without `pressed` the attribute is left out altogether, so only a switch such as Incognito is
  // announced as pressed or not.
  return html`<button type="button" aria-pressed=${pressed ?? nothing} @click=${press}>${label(words, drawing)}</button>`
}

/**
 * The button shows just a coloured mark, so its words are given to screen readers and to the tip.
 */
const statusButton = (status: Status) => html`
  <button type="button" aria-label=${STATUS_WORDS[status]} data-tip=${STATUS_WORDS[status]}
    aria-pressed=${shownStatus() === status} @click=${() => setStatus(status)}><i class="level ${status}"></i></button>`

const accountRow = (id: string, username: string) => {
  // The account in use gets neither button: there is nothing to switch to, and forgetting it is
  // part of logging out.
  if (id === S.user?.id) return html`<li class="current"><b>${username}</b> • current</li>`
  return html`
    <li>
      <button type="button" @click=${() => switchAccount(id)}><b>${username}</b></button>
      ${iconButton('close', 'Forget account', () => forgetAccount(id))}
    </li>`
}

export const youMenu = () => {
  const { user } = S
  // Before anyone is signed in there is no user to draw, and the menu stays empty.
  if (!user) return ''
  return html`
    <header id="ym-head">
      ${face(user.username, user.avatarColor, user.avatar)}
      <span><b>${user.username}</b><small>${STATUS_WORDS[shownStatus()]}</small></span>
    </header>
    <h3>Status</h3>
    <div class="statuses">${(['online', 'idle', 'dnd', 'invisible'] as const).map(statusButton)}</div>
    ${entry('👤 View Profile', () => openScreen('profile', user.id))}
    ${entry('✏️ Edit Profile', () => openScreen('settings', 'profile'))}
    ${entry('🎬 My Clips', openClips)}
    ${entry('💎 Transactions', () => openScreen('wallet-history'))}
    ${entry('🔄 Trades', () => openScreen('trades'))}
    ${entry('🏠 My Room', () => openScreen('room', user.id))}
    ${entry('🥷 Incognito', () => setIncognito(!isIncognito()), { pressed: isIncognito() })}
    <h3>Switch accounts</h3>
    <ul id="ym-accounts">${Object.entries(S.accounts).map(([id, { username }]) => accountRow(id, username))}</ul>
    ${entry('➕ Add Account', addAccount)}
    ${entry('🆔 Copy My User ID', () => copyText(user.id, 'Your User ID copied'))}
    ${entry('❓ Help Center', openHelp, { drawing: CircleQuestionMark })}
    ${entry('🚪 Log Out', logOut)}`
}

addEventListener('click', ({ target }) => {
  // A click's own handler may redraw the menu and take the pressed element off the page. It would
  // then no longer be found inside the menu, so such clicks are passed over. The you-bar is left
  // out because toggleYouMenu answers for it, and closing here as well would undo its opening.
  if (target instanceof Element && target.isConnected && !target.closest('#you-menu, #you')) hideYouMenu()
})
addEventListener('keydown', ({ key }) => {
  // Harmless while the menu is closed, as hideYouMenu returns early then.
  if (key === 'Escape') hideYouMenu()
})
