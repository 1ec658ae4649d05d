/** The settings dialog: one pane at a time. */
import './settings.css'
import { html } from 'lit-html'
import { closeButton, dialog } from '../page/dialogs.ts'
import { repaint } from '../page/views.ts'
import { profilePane } from '../profiles/profile-form.ts'
import { openWardrobe, wardrobePane } from '../shop/wardrobe.ts'
import { voicePane } from '../voice/pane.ts'
import { appearancePane } from './appearance.ts'
import { dangerZone, disarm } from './delete-account.ts'
import { askInstances, instancesPane } from './instances.ts'
import { notificationsPane, pushState } from './notifications.ts'
import { knowKeptAway, privacySection } from './privacy.ts'
import { openSecurity, securityPane } from './security.ts'

function openProfile() {
  disarm()
  return knowKeptAway()
}

const panes = {
  profile: { title: 'Profile', pane: () => [profilePane(), privacySection(), dangerZone()], open: openProfile },
  wearing: { title: 'Wearing', pane: wardrobePane, open: openWardrobe },
  appearance: { title: 'Appearance', pane: appearancePane, open: () => {} },
  notifications: { title: 'Notifications', pane: notificationsPane, open: pushState },
  voice: { title: 'Voice', pane: voicePane, open: () => {} },
  security: { title: 'Security', pane: securityPane, open: openSecurity },
  instances: { title: 'Instances', pane: instancesPane, open: askInstances },
} as const
type Pane = keyof typeof panes

let current: Pane = 'profile'

function turnTo(next: Pane) {
  current = next
  panes[next].open()
  repaint()
}

const tab = ([name, { title }]: [string, { title: string }]) => html`
  <button type="button" role="tab" aria-selected=${name === current} @click=${() => turnTo(name as Pane)}>${title}</button>`

export function openSettings(pane = 'profile') {
  turnTo(pane in panes ? (pane as Pane) : 'profile')
  return dialog(
    'settings',
    () => html`
      <h2>Settings</h2>
      <div class="tabs" role="tablist">${Object.entries(panes).map(tab)}</div>
      <div class="pane" role="tabpanel">${panes[current].pane()}</div>
      <footer>${closeButton('settings', 'Done')}</footer>`,
  )
}
