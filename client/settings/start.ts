/** What this device was set to reaches the page; the settings open from anywhere, and come with their code only then. */
import { html, nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { screen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint, view } from '../page/views.ts'
import { followProposals } from './admin/proposals.ts'
import { applySettings } from './apply.ts'
import { followStyles, isNarrow } from './narrow.ts'

let fxStyle = () => ''

/** Few people have an effect over the screen: its drawings come once one is chosen. */
async function fetchEffects() {
  if (!(S.tried.settings?.fx ?? S.settings.fx)) return
  fxStyle = (await import('../people/screen-effects.ts')).fxSettingStyle
  repaint()
}
const followEffects = () => void fetchEffects().catch(() => {})

const screenEffect = () => {
  const style = S.user ? fxStyle() : ''
  return style ? html`<div class="fxlayer" style=${style}></div>` : nothing
}

function openSidebar() {
  if (S.settings.layout?.startOpen === 'on' && isNarrow())
    setTimeout(() => document.body.classList.add('mnav-open'), 600)
}

export function startSettings() {
  screen('settings', async () => (await import('./settings-dialog.ts')).openSettings)
  screen('safety-center', async () => (await import('./safety-center.ts')).openSafetyCenter)
  screen('privacy-checkup', async () => (await import('./privacy-checkup.ts')).openWizard)
  document.body.append(Object.assign(document.createElement('div'), { id: 'screen-effect', ariaHidden: 'true' }))
  view('#screen-effect', screenEffect)
  followStyles()
  followProposals()
  for (const event of ['settingsChanged', 'entered'] as const) {
    when(event, applySettings)
    when(event, followEffects)
  }
  when('entered', openSidebar)
}
