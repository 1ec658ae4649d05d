/** Light or dark, as this device was set. */
import { S } from './state.ts'

export function applyTheme() {
  const { theme = 'dark' } = S.settings
  const prefersLight = matchMedia('(prefers-color-scheme: light)').matches
  const shown = theme === 'light' || (theme === 'system' && prefersLight) ? 'light' : 'dark'
  document.body.dataset.theme = shown
  document.documentElement.style.colorScheme = shown
}
