/** The look that a guild lends its visitors, as long as they chose none of their own. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { applyTheme } from '../page/theme.ts'

/** The theme that a guild lends right now. */
let shown = ''

export function dressPlace() {
  const { theme: own = 'dark' } = { ...S.settings, ...S.tried.settings }
  const { name, themePack } = S.activeGuild ?? {}
  const lent = own === 'dark' ? (themePack?.theme ?? '') : ''
  if (lent === shown) return
  shown = lent
  S.lentTheme = lent
  applyTheme(lent || own)
  if (lent) toast(html`🏠 Showing <b>${name}</b>'s house look — equip any theme to override`)
}
