/** Styles that members of this world share, once its staff have looked at them. */
import { html } from 'lit-html'
import { api, path } from '../page/api.ts'
import { fill, typedAt } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { harmless } from '../page/shared-styles.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { press } from './admin/controls.ts'

/**
 * Lists the styles the world offers, applies a chosen one and sends in the user's own.
 * renderMarketThemes() fills `offered`, which the section is drawn from: it is empty before the
 * first answer and undefined after a failed one. A pack goes into the same css setting as the
 * Custom CSS tab, so each replaces the other, and submit() sends whatever that setting holds.
 */
interface CommunityTheme {
  id: string
  name: string
  author: string
  kind: 'theme' | 'layout'
}

/** Nothing when the world did not answer. */
let offered: readonly CommunityTheme[] | undefined = []

export async function renderMarketThemes() {
  // A failed call becomes undefined instead of an error, so the repaint follows either way and the
  // first option can say that the marketplace is unreachable.
  offered = await api<{ themes: CommunityTheme[] }>('GET', '/api/themes').then(
    ({ themes }) => themes,
    () => undefined,
  )
  repaint()
}

async function apply() {
  const marketTheme = typedAt('set-market-theme')
  if (!marketTheme) return toast('Pick a community theme first')
  const { css } = await api<{ css: string }>('GET', path`/api/themes/${marketTheme}/css`)
  // The CSS goes through harmless() before it is saved, so the setting holds the result and not
  // the text as it came. The id is saved beside it, to mark the right option at the next drawing.
  changeSettings({ css: harmless(css, { motions: true }), marketTheme })
  return toast('🎨 Community theme applied')
}

function clear() {
  // Both go together: an id left behind would keep a pack selected whose styles are gone.
  changeSettings({ css: '', marketTheme: '' })
  toast('Built-in theme restored')
}

async function submit() {
  const name = typedAt('market-name')
  const { css = '' } = S.settings
  if (!name) return toast('Name your theme first')
  // Looks at the saved setting, so text typed in the other tab but not yet applied does not count,
  // and neither does CSS of blanks alone.
  if (!css.trim()) return toast('No custom CSS applied — write some in the Custom CSS tab first')
  await api('POST', '/api/themes/submit', { name, css, kind: typedAt('market-kind') || 'theme' })
  fill('market-name')
  return toast('🎨 Submitted for host review')
}

const option = ({ id, name, author, kind }: CommunityTheme) =>
  html`<option value=${id} ?selected=${id === S.settings.marketTheme}>${name} — ${author}${kind === 'layout' ? ' 🧩' : ''}</option>`

export const communityThemes = () => html`
  <h3>${label('🎨 Community themes')}</h3>
  <small>sanitized CSS packs, host-approved</small>
  <div class="line">
    <select id="set-market-theme" aria-label="Community theme">
      <option value="">${offered ? 'Built-in only' : 'Marketplace unreachable'}</option>
      ${offered?.map(option)}
    </select>
    ${press('Apply', apply, { id: 'market-apply', look: 'main' })}
    <button type="button" id="market-clear" @click=${clear}>Clear</button>
  </div>
  <div class="line">
    <input id="market-name" maxlength="40" autocomplete="off" aria-label="Theme name" placeholder="Theme name">
    <select id="market-kind" title="Pack kind" aria-label="Pack kind">
      <option value="theme">Theme</option>
      <option value="layout">Layout</option>
    </select>
    ${press('Submit my CSS', submit, { id: 'market-submit' })}
  </div>
  <small>Submit sends your currently applied Custom CSS (Custom CSS tab) for host review.</small>`
