/** Settings open from anywhere, and come with their code only then. */
import { screen } from '../page/screens.ts'

export function startSettings() {
  screen('settings', async () => (await import('./settings-dialog.ts')).openSettings)
  screen('privacy-checkup', async () => (await import('./privacy-checkup.ts')).openWizard)
}
