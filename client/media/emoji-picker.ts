/** The panel from which emoji are picked, for a text or as a reaction. */
import './emoji-picker.css'
import { html, nothing, render } from 'lit-html'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { keepInside } from '../page/views.ts'
import { EMOJI_CATS } from './emoji.ts'

const RECENT = 'bm_emoji_recent'
const FAVOURITE = 'bm_emoji_fav'
const KEPT = 24
const SHOWN = 16
const HEIGHT = 440

const stored = (key: string) => jparse<string[]>(lsGet(key), []).filter((value) => typeof value === 'string' && value)
const keep = (key: string, values: readonly string[]) => lsSet(key, JSON.stringify(values.slice(0, KEPT)))

let open: { panel: HTMLElement; before: Element | null } | undefined
let typed = ''

export function hideEmoji() {
  if (!open) return
  const { panel, before } = open
  const hadFocus = panel.contains(document.activeElement)
  open = undefined
  panel.remove()
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

interface Pick {
  /** Runs with each picked value: an emoji, a text face, or `:name:` for a guild's own. */
  pick: (value: string) => unknown
  /** Stays open for the next one. */
  stays?: boolean
}

export function openEmojiPicker(x: number, y: number, { pick, stays = false }: Pick) {
  hideEmoji()
  typed = ''
  const panel = Object.assign(document.createElement('div'), {
    id: 'emoji-picker',
    className: 'floating',
    role: 'dialog',
    ariaLabel: 'Emoji',
  })
  open = { panel, before: document.activeElement }

  function choose(value: string) {
    keep(RECENT, [value, ...stored(RECENT).filter((own) => own !== value)])
    pick(value)
    if (stays) paint()
    else hideEmoji()
  }

  function favour(event: Event, value: string) {
    event.preventDefault()
    const known = stored(FAVOURITE)
    keep(FAVOURITE, known.includes(value) ? known.filter((own) => own !== value) : [value, ...known])
    paint()
  }

  const own = (value: string) => {
    const emoji = S.guilds.flatMap(({ emojis }) => emojis).find(({ name }) => `:${name}:` === value)
    return emoji?.url ? html`<img src=${U(emoji.url)} alt=${value}>` : (emoji?.glyph ?? value)
  }
  const button = (value: string) => html`
    <button type="button" title=${value} @click=${() => choose(value)} @contextmenu=${(event: Event) => favour(event, value)}>${own(value)}</button>`
  const section = (name: string, values: readonly string[], kind = '') =>
    values.length ? html`<section class=${kind}><h3>${name}</h3><div>${values.map(button)}</div></section>` : nothing

  const atHand = () => {
    const recent = stored(RECENT)
    const favourites = stored(FAVOURITE).filter((value) => !recent.includes(value))
    return [...favourites, ...recent].slice(0, SHOWN)
  }

  function paint() {
    const wanted = typed.trim().toLowerCase()
    const here = S.activeGuild?.emojis.filter(({ name }) => name.toLowerCase().includes(wanted)) ?? []
    const found = EMOJI_CATS.filter(({ name, keys }) => `${name} ${keys}`.toLowerCase().includes(wanted))
    const search = ({ target }: Event) => {
      typed = target instanceof HTMLInputElement ? target.value : ''
      paint()
    }
    render(
      html`
        <label class="with-icon">${icon('search')}<span class="spoken">Search emoji…</span><input type="search" placeholder="Search emoji…" autocomplete="off" @input=${search}></label>
        <div class="grid">
          ${wanted ? nothing : section('Recent & favourites', atHand())}
          ${section(
            'This server',
            here.map(({ name }) => `:${name}:`),
          )}
          ${found.map(({ name, list }) => section(name, list, name === 'Kaomoji' ? 'texts' : ''))}
          ${here.length || found.length ? nothing : html`<p class="hint">No match — try “cat”, “fire”, “party”…</p>`}
        </div>`,
      panel,
    )
  }

  paint()
  document.body.append(panel)
  const { offsetWidth: width } = panel
  panel.style.left = `${keepInside(x - width / 2, width, innerWidth)}px`
  panel.style.top = `${keepInside(y - HEIGHT - 12, HEIGHT, innerHeight)}px`
  panel.querySelector('input')?.focus({ preventScroll: true })
}

addEventListener(
  'click',
  ({ target }) => {
    if (target instanceof Element && !target.closest('#emoji-picker, #ctx-menu')) hideEmoji()
  },
  true,
)
addEventListener(
  'keydown',
  (event) => {
    if (event.key !== 'Escape' || !open) return
    event.stopPropagation()
    hideEmoji()
  },
  true,
)
