/** Perks that are worn on one's own device: themes, effects over the screen, app icons. */
import { html } from 'lit-html'
import type { Perk } from '../../common/perks/perk.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'

const themeOf = ({ id, css }: Perk) => css || id.replace(/^theme_/, '')

/** What putting it on would change; nothing for what is not worn on a device. */
export function deviceChange(perk: Perk): Pick<typeof S.settings, 'theme' | 'fx' | 'appicon'> | undefined {
  const { id, kind, css = '' } = perk
  if (kind === 'theme') return { theme: themeOf(perk) }
  if (kind === 'fx') return { fx: `fx:${id}` }
  return kind === 'appicon' ? { appicon: css } : undefined
}

export function isOnDevice(perk: Perk) {
  if (perk.kind === 'theme') return S.settings.theme === themeOf(perk)
  if (perk.kind === 'fx') return S.settings.fx === `fx:${perk.id}`
  return perk.kind === 'appicon' && S.settings.appicon === perk.css
}

/** Answers whether it is such a perk. */
export function wearOnDevice(perk: Perk, on: boolean) {
  const { id, kind, name, css = '' } = perk
  if (kind === 'theme') {
    changeSettings({ theme: on ? themeOf(perk) : 'dark' })
    toast(on ? `✅ Theme applied: ${name}` : 'Theme removed')
  } else if (kind === 'fx') {
    changeSettings({ fx: on ? `fx:${id}` : '' })
    toast(on ? `✅ Equipped ${name} — look at the screen!` : `Removed ${name}`)
  } else if (kind === 'appicon') {
    changeSettings({ appicon: on ? css : '' })
    toast(html`${on ? css : '⚡'} app icon applied`)
  } else return false
  return true
}
