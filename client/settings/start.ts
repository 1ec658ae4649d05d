/** What this device was set to reaches the page; the settings open from anywhere, and come with their code only then. */
import { html, nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { screen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { fxSettingStyle } from '../people/screen-effects.ts'
import { followProposals } from './admin/proposals.ts'
import { applySettings } from './apply.ts'
import { followStyles, isNarrow } from './narrow.ts'

const screenEffect = () => {
  const style = S.user ? fxSettingStyle() : ''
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
  when('settingsChanged', applySettings)
  when('entered', applySettings)
  when('entered', openSidebar)
}
