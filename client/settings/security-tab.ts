/** The security tab: who gets into the account, what gets through to the person, and what they take along. */
import { dataSection } from './data.ts'
import { notificationSections, pushState } from './notifications.ts'
import { e2eeStatus, sealedSection } from './sealed-keys.ts'
import { openSecurity, securityPane } from './security.ts'

export function open() {
  openSecurity()
  pushState()
  e2eeStatus()
}

export const pane = () => [securityPane(), sealedSection(), notificationSections(), dataSection()]
