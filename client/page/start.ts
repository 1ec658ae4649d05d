/** What every page has: its notices, menu and dialogs. */
import './build-check.ts'
import './dialogs.ts'
import './error-buffer.ts'
import './installing.ts'
import './maintenance.ts'
import './menu.ts'
import './notices.ts'
import './tips.ts'
