/** The page in the desktop application: its tray and taskbar show what waits, and their buttons work here. */
import { html } from 'lit-html'
import { when } from '../page/announce.ts'
import { desktopAlerts } from '../page/desktop.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { chooseStatus } from '../people/accounts.ts'
import { totalUnread } from '../places/unread.ts'

const STATUSES = ['online', 'idle', 'dnd', 'invisible']
const CALL_KEYS = ['mute', 'leave', 'deafen']

/**
 * No count equals -1, so the first one is passed on even when it is 0, which clears a number left
 * from before.
 */
let told = -1

function tellUnread() {
  const count = totalUnread()
  if (count === told) return
  told = count
  desktopAlerts()?.unread?.(count)
}

/**
 * Without `desktopAlerts()`, as in a browser, nothing is registered. The single hooks are optional
 * too, hence the `?.` calls.
 */
export function followDesktop() {
  const alerts = desktopAlerts()
  if (!alerts) return
  when('newsCounted', tellUnread)
  when('entered', tellUnread)
  addEventListener('focus', () => alerts.read?.())
  alerts.onThumb?.((action) => {
    // Only the listed actions reach the call screen; others from the taskbar are dropped.
    if (CALL_KEYS.includes(action)) openScreen('call-control', action)
  })
  alerts.onUi?.((action, status) => {
    if (action === 'open-settings') openScreen('settings')
    // The status comes from outside the page, so it has to be one of `STATUSES` before it is
    // chosen.
    if (action !== 'set-status' || !status || !STATUSES.includes(status)) return
    chooseStatus(status)
    toast(html`Status → ${status}`)
  })
}
