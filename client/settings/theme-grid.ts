/** Every theme as a card: one that is theirs goes on at a tap, another is sold right there. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { ent, S } from '../page/state.ts'
import { themeOwned, themeSwatch } from '../page/theme.ts'
import { THEME_BASE, THEMES, type Theme } from '../page/themes.ts'
import { knowSelf } from '../people/own.ts'
import { claimPerk } from '../shop/buying.ts'
import { type PricedPerk, stock } from '../shop/stock.ts'
import { shownBalance } from '../shop/wallet.ts'

/**
 * Ties a theme to its ware by id: the theme `dark` would be sold as `theme_dark`. Undefined while
 * the stock has no value, and also for a theme that isn't sold; callers can't tell the two apart.
 */
const perkFor = ({ id }: Theme) => stock.value?.perks.find((perk) => perk.id === `theme_${id}`)

/** The glow that goes with it is put on as well, when they have it. */
async function wearGlow(glow: string | undefined) {
  // No request goes out for a theme without a glow, for a glow that `ent()` doesn't list, or for
  // the one already worn.
  if (!glow || !ent().includes(glow) || S.user?.glow === glow) return
  const { user } = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { glow })
  knowSelf(user)
  toast('✨ Paired glow auto-equipped')
}

/**
 * The theme is put on and announced first. The glow follows without being awaited, and its failure
 * stays silent because the theme is on by then.
 */
function applyThemePick({ id, name, glow }: Theme) {
  changeSettings({ theme: id })
  toast(`🎨 ${name} applied`)
  wearGlow(glow).catch(() => {})
}

/**
 * Confirms, claims, then applies, in that order: a "no" or a failed claim returns before the theme
 * changes. Without a perk there is no price to ask for, so only a hint to the shop is shown.
 */
async function buyTheme(theme: Theme, perk: PricedPerk | undefined, button: EventTarget | null) {
  const { name } = theme
  if (!perk) return toast(`🔒 ${name} — find it in the 💎 Shop`)
  const text = html`💎${perk.price} — yours forever, applies instantly.<br><small>Balance: 💎${shownBalance()}</small>`
  if (!(await confirmModal(`Unlock ${name}?`, text, `Unlock 💎${perk.price}`))) return
  if (!(await claimPerk(perk.id, button))) return
  toast(html`✅ <b>${name}</b> unlocked!`)
  applyThemePick(theme)
}

/**
 * The theme's own values lie over `THEME_BASE`, so a colour that a theme leaves out comes from the
 * base.
 */
const sample = (theme: Theme) => {
  const { bg1, text, accent, accent2 } = { ...THEME_BASE, ...theme.v }
  return html`
    <span class="swatch" style="background: ${themeSwatch(theme.id)}">
      <i style="background: ${bg1}; color: ${text}">Aa<u style="background: linear-gradient(90deg, ${accent}, ${accent2})"></u></i>
    </span>`
}

const card = (theme: Theme, i: number) => {
  const { id, name, genre } = theme
  const perk = perkFor(theme)
  const owned = themeOwned(id)
  const current = (S.settings.theme ?? 'dark') === id
  const hint = owned ? name : perk ? `${name} (💎${perk.price} — click to unlock)` : `${name} (unlock in 💎 Shop)`
  // `currentTarget` is handed over right in the handler: the browser clears it after the event,
  // and `buyTheme` awaits before it uses the button.
  const press = ({ currentTarget }: Event) => (owned ? applyThemePick(theme) : buyTheme(theme, perk, currentTarget))
  // A genre is written only where it differs from the card before: genres A, A, B give headings on
  // the first and third card. The first has no predecessor and so gets one. This relies on
  // `THEMES` keeping a genre's themes together.
  return html`
    <li>
      <h4>${THEMES[i - 1]?.genre === genre ? nothing : genre}</h4>
      <button type="button" class="theme ${current ? 'sel' : ''} ${owned ? '' : 'locked'}" title=${hint} aria-pressed=${current} @click=${press}>
        ${sample(theme)}
        <b>${name}</b>
        <small>${owned ? (current ? '✓ active' : nothing) : html`${icon('lock')}<span class="spoken">🔒</span> 💎${perk?.price}`}</small>
      </button>
    </li>`
}

function showCustom() {
  changeSettings({ theme: 'custom' })
  toast('🖼️ Custom background applied (upload one above)')
}

/**
 * Not an entry of `THEMES`, so it has neither perk nor lock and is added after the mapped cards.
 */
const custom = () => {
  const current = S.settings.theme === 'custom'
  return html`
    <li>
      <h4>Custom</h4>
      <button type="button" class="theme ${current ? 'sel' : ''}" aria-pressed=${current} @click=${showCustom}>
        <span class="swatch" style="background: linear-gradient(135deg, #5865F2, #EB459E)"></span>
        <b>🖼️ Custom background</b>
        <small>${current ? '✓ active' : nothing}</small>
      </button>
    </li>`
}

export const themeGrid = () => html`<ul id="theme-grid">${THEMES.map(card)}${custom()}</ul>`
