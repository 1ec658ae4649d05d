/** The one menu of each player: it shows copies to choose from, or how subtitles look. */
import './player-controls.css'
import { render } from 'lit-html'

type Mode = 'q' | 'cc'

/** Presses anywhere else close it. */
const OWN = '[data-bmvmenu], [data-bmvq], [data-bmvcc], [data-vq]'

export const playerOf = (control: Element | null) => control?.closest('[data-bmv]') ?? null
export const menuOf = (control: Element) => control.closest<HTMLElement>('[data-bmvmenu]')

const openMenus = () => [...document.querySelectorAll<HTMLElement>('[data-bmvmenu]:not([hidden])')]

export function closeBmvMenus() {
  for (const menu of openMenus()) {
    const hadFocus = menu.contains(document.activeElement)
    menu.hidden = true
    if (hadFocus) playerOf(menu)?.querySelector<HTMLElement>('[data-bmvq]')?.focus()
  }
}

/** Opens a player's menu, or closes it where its button was pressed again; the gear closes it whatever it shows. */
export function openMenu(player: Element | null, mode: Mode) {
  const menu = player?.querySelector<HTMLElement>('[data-bmvmenu]')
  if (!menu) return undefined
  const before = menu.hidden ? undefined : menu.dataset.mode
  closeBmvMenus()
  if (before === mode || (before && mode === 'q')) return undefined
  menu.dataset.mode = mode
  menu.hidden = false
  return menu
}

export function paintMenu(menu: HTMLElement, content: unknown) {
  render(content, menu)
  menu.scrollIntoView({ block: 'nearest' })
}

addEventListener('click', ({ target }) => {
  if (target instanceof Element && !target.closest(OWN)) closeBmvMenus()
})
addEventListener(
  'keydown',
  (event) => {
    if (event.key !== 'Escape' || !openMenus().length) return
    event.stopPropagation()
    closeBmvMenus()
  },
  true,
)
