/** The theme on screen: its colours as the page's variables, and what lies behind the page. */
import { cssUrl, U } from './address.ts'
import { BG_TILES, paintThemeBg } from './backdrop.ts'
import { ent, S } from './state.ts'
import { THEME_BASE, THEMES, type ThemeColors } from './themes.ts'

const first = THEMES[0] as (typeof THEMES)[number]

export const themeDef = (id: string) => THEMES.find((theme) => theme.id === id) ?? first

export function themeOwned(id: string) {
  const { free, id: known } = themeDef(id)
  return !!free || ent().includes(`theme_${known}`)
}

/** A background that shows what a theme looks like. */
export function themeSwatch(id: string) {
  const theme = THEMES.find((own) => own.id === id)
  if (!theme) return 'linear-gradient(135deg, var(--accent), var(--accent2))'
  const { img, repeat, grad } = theme.bg ?? {}
  const { accent, bg1 } = { ...THEME_BASE, ...theme.v }
  const plain = `linear-gradient(135deg, ${accent}, ${bg1})`
  if (img) return `${cssUrl(BG_TILES[img] ?? U(img))} center / ${repeat ? '70px' : 'cover'}, ${plain}`
  // A gradient between its two grounds would hide the colours.
  const lights = grad?.filter((own) => !own.startsWith('linear')) ?? []
  return [...lights, plain].join(', ')
}

/** Sets variables where everything derived from them follows. */
export function paintColors(colors: Readonly<Record<string, string>>) {
  for (const [name, color] of Object.entries(colors)) document.body.style.setProperty(`--${name}`, color)
}

function paint(id: string, scheme: string, colors: ThemeColors) {
  paintColors({ ...THEME_BASE, ...colors })
  document.body.dataset.theme = id
  document.documentElement.style.colorScheme = scheme
  document
    .querySelector<HTMLMetaElement>('meta[name=theme-color]')
    ?.setAttribute('content', colors.bg0 ?? THEME_BASE.bg0)
}

const SHINING = ['Prism', 'Holo', 'Dragon']
const shine = (genre = '') => document.getElementById('theme-bg')?.classList.toggle('sheen', SHINING.includes(genre))

/** Shows a theme. One that is not theirs shows only where it was lent: as a guild's look, or to try it on. */
export function applyTheme(id: string) {
  if (id === 'custom') {
    paint('dark', 'dark', {})
    paintThemeBg(undefined, S.settings.bgCustom)
    shine()
    return
  }
  const asked = themeOwned(id) || id === S.lentTheme || id === S.tried.settings?.theme ? themeDef(id) : first
  const prefersLight = matchMedia('(prefers-color-scheme: light)').matches
  const theme = asked.system ? themeDef(prefersLight ? 'light' : 'dark') : asked
  paint(theme.id, theme.scheme ?? 'dark', theme.v)
  paintThemeBg(theme.bg)
  shine(theme.genre)
}
