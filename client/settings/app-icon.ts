/** The app's own sign: in the window's title, in its tab, and on the way home. */
import { html } from 'lit-html'
import { mark } from '../page/icons.ts'
import { S } from '../page/state.ts'

const USUAL = '⚡'
export const appIcon = () => S.tried.settings?.appicon || S.settings.appicon || USUAL
/** The bolt is the mark of the house, and is drawn as it. */
export const homeSign = () => (appIcon() === USUAL ? mark() : html`<span class="app-icon">${appIcon()}</span>`)

export const appTitle = () => `${appIcon()} Brimlake`

function drawn(glyph: string) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 64 })
  const pen = canvas.getContext('2d')
  if (!pen) return ''
  Object.assign(pen, { font: '52px serif', textAlign: 'center', textBaseline: 'middle' })
  pen.fillText(glyph, 32, 36)
  return canvas.toDataURL()
}

let shown = USUAL

export function applyAppIcon() {
  const glyph = appIcon()
  if (glyph === shown) return
  shown = glyph
  const link =
    document.querySelector<HTMLLinkElement>('link[rel=icon]') ??
    document.head.appendChild(Object.assign(document.createElement('link'), { rel: 'icon' }))
  link.href = glyph === USUAL ? '/icon.svg' : drawn(glyph)
}
