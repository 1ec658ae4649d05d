/** The security tab: who gets into the account, what gets through to the person, and what they take along. */
import { dataSection } from './data.ts'
import { notificationSections, pushState } from './notifications.ts'
import { openSecurity, securityPane } from './security.ts'

export function open() {
  openSecurity()
  pushState()
}

export const pane = () => [securityPane(), notificationSections(), dataSection()]
