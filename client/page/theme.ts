/** Light or dark, as this device was set. */
import { S } from './state.ts'

export function applyTheme() {
  const { theme = 'dark' } = S.settings
  const prefersLight = matchMedia('(prefers-color-scheme: light)').matches
  document.body.dataset.theme = theme === 'light' || (theme === 'system' && prefersLight) ? 'light' : 'dark'
}
