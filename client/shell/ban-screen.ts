/** The end of the page for a banned account. */
import { html, nothing, render } from 'lit-html'
import { when } from '../page/announce.ts'
import { disconnect, hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { dropToken, forgetAccounts } from './session-end.ts'

const LONGEST = 500

/** An appeal is the one thing that the world still takes with the banned account's token. */
async function appeal(event: SubmitEvent, { token, apiBase }: Pick<typeof S, 'token' | 'apiBase'>) {
  event.preventDefault()
  const form = event.target
  if (!(form instanceof HTMLFormElement)) return
  const told = form.querySelector('output')
  const button = form.querySelector('button')
  if (!told || !button) return
  button.disabled = true
  const answer = await fetch(`${apiBase}/api/appeals`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    body: JSON.stringify({ text: new FormData(form).get('text') }),
  }).catch(() => undefined)
  button.disabled = !!answer?.ok
  told.textContent = answer?.ok
    ? 'Sent to the staff. If they lift the ban, you can log in again.'
    : 'Not sent. What you wrote is still here: try again in a moment.'
}

const appealForm = (account: Pick<typeof S, 'token' | 'apiBase'>) => html`
  <form @submit=${(event: SubmitEvent) => appeal(event, account)}>
    <label class="field"><span>Ban appeal</span>
      <textarea name="text" rows="4" maxlength=${LONGEST} required placeholder="What happened?"></textarea></label>
    <button class="main">Send to the staff</button>
    <output></output>
  </form>`

export function banScreen(reason: string) {
  // Requests still on their way are refused as well. What is being written stays.
  if (document.querySelector('.ban-screen')) return
  const { token, apiBase } = S
  // A saved account would lead every reload back here.
  forgetAccounts(S.token, S.apiBase)
  dropToken()
  disconnect()
  const screen = document.createElement('main')
  screen.className = 'ban-screen'
  render(
    html`
      <i>🔨</i>
      <h1>Account banned</h1>
      <p>${reason || 'This account has been banned.'}</p>
      <small>Contact the founder if this is a mistake.</small>
      ${token ? appealForm({ token, apiBase }) : nothing}`,
    screen,
  )
  // Nothing of the app stays; a reload starts at the log-in.
  document.body.replaceChildren(screen)
}

export function startBanScreen() {
  when('banned', ({ reason }) => banScreen(reason))
  hear('banned', ({ reason }) => banScreen(reason))
}
