/** What is done with messages once they are held: sealed ones are opened, and foreign ones translated where that is on. */
import { refreshE2EE } from './sealed.ts'
import { runScreenTranslate } from './translate-screen.ts'

export function takeIn() {
  refreshE2EE()
  runScreenTranslate()
}
