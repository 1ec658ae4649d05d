/** What every page has: its theme, notices, menu and dialogs. */
import './dialogs.ts'
import './maintenance.ts'
import './menu.ts'
import './notices.ts'
import './tips.ts'
import { applyTheme } from './theme.ts'

export function startPage() {
  applyTheme()
}
