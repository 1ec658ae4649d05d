/** The strip at the foot of the sidebar: who you are here, and how others see you. */
import { html } from 'lit-html'
import { iconButton } from '../page/icons.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { shownStatus } from '../people/accounts.ts'
import { avatar, STATUS_WORDS } from '../people/avatar.ts'
import { plate } from '../people/wearing.ts'
import { toggleYouMenu } from './identity-menu.ts'

export const youBar = () => {
  const { user } = S
  // Before anyone is signed in the strip stays empty.
  if (!user) return ''
  // Used twice: as the class of the mark on the avatar, and for the words under the name when
  // there is neither an emoji nor a text of their own. With only one of those, it stands alone
  // without a stray space.
  const status = shownStatus()
  return html`
    <button type="button" id="you" aria-haspopup="true" @click=${toggleYouMenu}>
      <span id="you-avatar" class="person">${avatar(user.id)}<i class="level ${status}"></i></span>
      <span><b id="you-name">${plate(user.id, user.username)}</b><small id="you-status">${[user.statusEmoji, user.customStatus].filter(Boolean).join(' ') || STATUS_WORDS[status]}</small></span>
    </button>
    ${iconButton('settings', 'Settings', () => openScreen('settings'))}`
}
