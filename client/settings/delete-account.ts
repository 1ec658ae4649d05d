/** The end of one's account, behind a switch, a question and the password. */
import { html, nothing } from 'lit-html'
import { api } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { disconnect } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsDrop, ssDrop } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { forgetAccount } from '../people/accounts.ts'

/**
 * Deletes the account once three hurdles are passed: the switch, which brings up the button, then
 * a question, then the password. The world is asked first, and only after its answer are the
 * connection, the remembered account and the token on this device dropped. The page is then loaded
 * anew.
 */
const LOSS = html`
  <p>This <b>permanently and irreversibly</b> deletes your profile, <b>all your messages</b>, memberships and login.</p>
  <p><b>NOT recoverable — no undo, no restore, no appeal. Once it is gone, it is gone forever.</b></p>`

/**
 * Kept outside the drawing, so that a repaint does not lose it. disarm() lets other code set the
 * switch back.
 */
let armed = false

export const disarm = () => {
  armed = false
}

function arm({ target }: Event) {
  armed = target instanceof HTMLInputElement && target.checked
  // The button exists only while `armed` is true, so the section must be drawn again to show or
  // remove it.
  repaint()
}

async function deleteAccount() {
  const { user } = S
  if (!user) return
  if (!(await confirmModal('ARE YOU SURE YOU WANT TO DELETE THIS ACCOUNT?', LOSS, 'Yes, delete forever'))) return
  const password = await inputModal('Confirm password', 'Your password (blank if none set)', '', true)
  // Null means the dialog was cancelled. A blank password goes on, because an account may have
  // none.
  if (password === null) return
  const { messagesDeleted } = await api<{ messagesDeleted: number }>('DELETE', '/api/auth/me', { password })
  // A failed call throws before this line, which leaves the user signed in with everything in
  // place.
  disconnect()
  forgetAccount(user.id)
  lsDrop('brimlake_token')
  // The token is dropped from both stores, since one left in either would outlive the account.
  ssDrop('brimlake_token')
  toast(`🗑️ Account deleted (${messagesDeleted} messages removed) — goodbye!`)
  // Waits a second and a half, so that the toast can be read before the page goes.
  setTimeout(() => location.reload(), 1_500)
}

export const dangerZone = () => html`
  <section>
    <h3>${label('☠️ Danger Zone')}</h3>
    <small>Permanently deletes your profile, all your messages, memberships and login. NOT recoverable — no undo, no restore.</small>
    <label class="choice"><input type="checkbox" id="delete-arm" .checked=${armed} @change=${arm}>I understand my account can NEVER be recovered</label>
    ${armed ? html`<button type="button" class="danger" id="delete-account" @click=${({ currentTarget }: Event) => attempt(deleteAccount, currentTarget)}>Delete My Account Forever</button>` : nothing}
  </section>`
