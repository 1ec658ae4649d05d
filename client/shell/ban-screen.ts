/** The end of the page for a banned account. */
import { html, render } from 'lit-html'
import { when } from '../page/announce.ts'
import { disconnect, hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { dropToken, forgetAccounts } from './session-end.ts'

export function banScreen(reason: string) {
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
      <small>Contact the founder if this is a mistake.</small>`,
    screen,
  )
  // Nothing of the app stays; a reload starts at the log-in.
  document.body.replaceChildren(screen)
}

export function startBanScreen() {
  when('banned', ({ reason }) => banScreen(reason))
  hear('banned', ({ reason }) => banScreen(reason))
}
