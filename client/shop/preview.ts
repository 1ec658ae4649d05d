/** Trying something on: it shows on this page alone, until someone buys it or takes it off again. */
import './preview.css'
import { html, nothing } from 'lit-html'
import type { Perk } from '../../common/perks/perk.ts'
import { announce, when } from '../page/announce.ts'
import { unfold } from '../page/folding.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint, view } from '../page/views.ts'
import { deviceChange } from './device-perks.ts'
import { changeFor } from './worn-fields.ts'

/**
 * Keeps a preview in S.tried, apart from what the user really wears: settings for device perks,
 * look for the rest. Starting one merges it in, rewrites the user's entry in S.users and announces
 * changed settings; clearing empties it and does the same again. The last perk tried and the bar's
 * visibility are separate, since the bar can go while the preview stays.
 */
let tried: Perk | undefined
let barShows = false

export const canTry = (perk: Perk) => !!(deviceChange(perk) ?? changeFor(perk, true))

/** Their record as others see it, with what they try on over what they wear. */
function wear() {
  const { user, users, tried: own } = S
  if (!user) return
  const { banner, glow, frame, frameUrl = '', deco, plate, effect, layout, lottie = '' } = user
  const worn = { banner, glow, frame, frameUrl, deco, plate, effect, layout, lottie }
  // The order of spreading decides: real wear replaces earlier previewed fields, then the current
  // look goes on top. That is how a cleared preview disappears.
  S.users = { ...users, [user.id]: { ...users[user.id], id: user.id, ...worn, ...own.look } }
}

/** What was tried on before stays on, as far as this leaves room for it. */
export function startPreview(perk: Perk) {
  const { settings, look } = S.tried
  // A second glow replaces the first, while a banner tried before stays.
  S.tried = { settings: { ...settings, ...deviceChange(perk) }, look: { ...look, ...changeFor(perk, true) } }
  tried = perk
  barShows = true
  wear()
  announce('settingsChanged', {})
  toast(html`👁️ Previewing <b>${perk.name}</b> — buy it in the 💎 Shop to keep it forever`)
  // Device perks show where one is, so just the worn ones lead to the profile settings.
  if (!changeFor(perk, true)) return
  unfold('pf-style')
  openScreen('settings', 'profile', 'pf-style')
}

export function clearPreview() {
  barShows = false
  repaint()
  if (!tried) return
  tried = undefined
  // Must be emptied before wear runs, or the old look would be laid on again.
  S.tried = {}
  wear()
  announce('settingsChanged', {})
}

function buy() {
  const { name = '' } = tried ?? {}
  // Hides the bar but leaves the preview on while the shop opens with the perk's name.
  barShows = false
  openScreen('shop', 'perks', name)
  toast('Buy it below to keep it!')
}

function revert() {
  clearPreview()
  toast('Preview reverted')
}

const bar = () =>
  barShows
    ? html`
      <div class="floating">
        ${icon('visible')}<span id="preview-text">Previewing <b>${tried?.name}</b></span>
        <button type="button" id="preview-buy" class="small main" @click=${buy}>Buy</button>
        <button type="button" id="preview-revert" class="small" @click=${revert}>Revert</button>
      </div>`
    : nothing

// Entering starts without a leftover preview.
when('entered', clearPreview)
document.body.append(Object.assign(document.createElement('div'), { id: 'preview-bar', role: 'status' }))
view('#preview-bar', bar)
