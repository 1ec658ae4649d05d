/** What this device was set to, brought onto the page: later steps win over earlier ones. */
import { S } from '../page/state.ts'
import { applyTheme, paintColors } from '../page/theme.ts'
import { repaint } from '../page/views.ts'
import { applyAppIcon } from './app-icon.ts'
import { applyLayout } from './layout.ts'
import { applyNarrow } from './narrow.ts'

const ROOT_SIZES: Readonly<Record<string, number>> = { S: 14, M: 16, L: 18, XL: 20 }

const APART = { ok: '#56B4E9', danger: '#E69F00', warn: '#F0E442' }
const AIDS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  deutan: APART,
  protan: APART,
  tritan: { accent: '#0072B2', accent2: '#CC79A7', ok: '#009E73' },
}

function applySizes() {
  const { font = 100, zoom = 'M' } = S.settings
  const root = ROOT_SIZES[zoom] ?? 16
  document.documentElement.style.fontSize = `${root}px`
  document.body.style.setProperty('--zoom', String(root / 16))
  document.body.style.setProperty('--font-scale', String((font || 100) / 100))
}

function applyReading() {
  const { mode = 'cozy', stickerSize = 'M', motion = false, contrast = false, cvd = '' } = S.settings
  const { dataset, classList, style } = document.body
  Object.assign(dataset, { mode, sticker: stickerSize, cvd })
  classList.toggle('reduce-motion', motion)
  classList.toggle('high-contrast', contrast)
  for (const name of Object.keys(APART)) style.removeProperty(`--${name}`)
  paintColors(AIDS[cvd] ?? {})
}

/** The last sheet of the page. Its text is never read as markup. */
function applyOwnStyles() {
  const sheet =
    document.getElementById('custom-css') ??
    document.body.appendChild(Object.assign(document.createElement('style'), { id: 'custom-css' }))
  const { css = '' } = S.settings
  if (sheet.textContent !== css) sheet.textContent = css
}

/** Taken over once, so that it can be turned off. */
function applyOldSparkle() {
  const { sparkle, ...settings } = S.settings
  if (sparkle) S.settings = { ...settings, fx: settings.fx || 'sparkle' }
}

/** A guild may lend its look to those who chose none. */
function applyOwnTheme() {
  const { theme = 'dark' } = { ...S.settings, ...S.tried.settings }
  applyTheme(theme === 'dark' && S.lentTheme ? S.lentTheme : theme)
}

/** One that fails leaves the others to do their work. */
const STEPS = [
  ...[applyOwnTheme, applySizes, applyReading, applyLayout, applyNarrow, applyOwnStyles, applyOldSparkle, applyAppIcon],
]

export function applySettings() {
  for (const step of STEPS) {
    try {
      step()
    } catch (error) {
      reportError(error)
    }
  }
  repaint()
}
