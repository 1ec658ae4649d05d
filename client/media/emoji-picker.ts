/** The panel from which emoji, GIFs and stickers are picked, for a text or as a reaction. */
import './emoji-picker.css'
import { html, nothing, render } from 'lit-html'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { keepInside } from '../page/views.ts'
import { label } from '../page/words.ts'
import { EMOJI_CATS } from './emoji.ts'
import { type FoundMedia, packedGifs, searchMedia } from './gif-search.ts'
import { redeemPack, sharePack } from './sticker-packs.ts'

const RECENT = 'bm_emoji_recent'
const FAVOURITE = 'bm_emoji_fav'
const KEPT = 24
const SHOWN = 16
const GIFS_SHOWN = 9
const STICKERS_SHOWN = 12
/**
 * Stands for the panel's height when it is placed, since pictures may still be on their way then.
 */
const HEIGHT = 440
/** While someone types, the world is asked only at the end of a word. */
const PAUSE = 350

const stored = (key: string) => jparse<string[]>(lsGet(key), []).filter((value) => typeof value === 'string' && value)
/**
 * Callers put the newest value first, so the cut at 24 drops the oldest.
 */
const keep = (key: string, values: readonly string[]) => lsSet(key, JSON.stringify(values.slice(0, KEPT)))

const TABS = [
  ['emoji', '😀 Emoji'],
  ['gif', '🎞️ GIFs'],
  ['sticker', '✨ Stickers'],
] as const
const QUICK = ['Anime', 'Nyan Cat', 'Chibi', 'Meme', 'Love', 'Party']

type Found = Pick<FoundMedia, 'url' | 'preview'>

interface Picking {
  /** For a text the panel stays open for the next one; a reaction closes it. */
  mode: 'compose' | 'react'
  /** Runs with each picked value: an emoji, a text face, `:name:` for a guild's own, or a sticker's marks. */
  pick: (value: string) => unknown
  /** Sends a GIF as a message of its own. */
  sendGif: (url: string) => unknown
}

/**
 * `before` is what had the focus when the panel opened, so that hideEmoji can hand it back.
 */
let open: { panel: HTMLElement; before: Element | null } | undefined

export function hideEmoji() {
  if (!open) return
  const { panel, before } = open
  // Has to be asked before the panel is removed, because the focus leaves an element that is taken
  // out of the page. Focus that has already moved elsewhere is left alone.
  const hadFocus = panel.contains(document.activeElement)
  open = undefined
  panel.remove()
  if (hadFocus && before instanceof HTMLElement) before.focus()
}

/** A guild's own emoji as its picture, and everything else as it is. */
function drawn(value: string) {
  // Looks through all guilds, not just the active one, as recent and favourite values may come
  // from another. The first match wins, and a name that none of them has stays as its text.
  const emoji = S.guilds.flatMap(({ emojis }) => emojis).find(({ name }) => `:${name}:` === value)
  if (!emoji) return value
  return emoji.url ? html`<img src=${U(emoji.url)} alt=${value}>` : emoji.glyph || '✨'
}

/**
 * Quotes and angle brackets are refused because the address goes into message marks. The length
 * must exceed 10: /uploads/a has exactly 10 characters and fails, /uploads/ab passes.
 */
const isPicture = (url: string) => /^(https?:\/\/|\/uploads\/)[^"<>]+$/.test(url) && url.length > 10

export function openEmojiPicker(x: number, y: number, { mode, pick, sendGif }: Picking) {
  // Closing a former panel first also returns its focus, so `before` below becomes the element
  // outside and not a search field that is gone.
  hideEmoji()
  const panel = Object.assign(document.createElement('div'), {
    id: 'emoji-picker',
    className: 'floating',
    role: 'dialog',
    ariaLabel: 'Emoji, GIFs and stickers',
  })
  open = { panel, before: document.activeElement }
  // The search text is shared by the tabs: a word typed under GIFs is also the one searched under
  // Stickers.
  const EPC = { tab: 'emoji' as (typeof TABS)[number][0], q: '' }
  /** What the world found for the open tab; absent while it searches. */
  let found: readonly Found[] | undefined
  let newest = 0
  let typing = 0

  function epPickEmoji(value: string) {
    if (!value) return toast('⚠️ That emoji has no value — try another')
    // A value picked again moves to the front instead of standing twice: picking c from a, b, c
    // leaves c, a, b.
    keep(RECENT, [value, ...stored(RECENT).filter((own) => own !== value)])
    pick(value)
    return mode === 'react' ? hideEmoji() : paint()
  }

  function epSticker({ url: whole, preview }: Found) {
    const url = whole || preview
    if (!isPicture(url)) return toast(`⚠️ That sticker has no image (${url.slice(0, 60) || '(empty)'}) — pick another`)
    // In a text the sticker becomes an inline image mark and the panel stays open; as a reaction
    // it travels as `sticker:` with its address and the panel closes.
    if (mode === 'compose') {
      pick(` ![sticker](${url})`)
      return toast('✨ Sticker added inline — send when ready')
    }
    pick(`sticker:${url}`)
    return hideEmoji()
  }

  function takeGif({ url }: Found) {
    hideEmoji()
    sendGif(url)
  }

  function favour(event: Event, value: string) {
    // Keeps the browser's own menu away when this comes from a right click on an emoji.
    event.preventDefault()
    const known = stored(FAVOURITE)
    keep(FAVOURITE, known.includes(value) ? known.filter((own) => own !== value) : [value, ...known])
    paint()
  }

  /** Only the newest search may show anything. */
  async function search() {
    // Example: search 1 is still waiting when search 2 starts, so `newest` is 2. When the answer
    // to 1 arrives, 1 is not 2 and it is dropped, even if it comes last.
    const own = ++newest
    const { tab } = EPC
    if (tab === 'emoji') return
    // Painting with nothing found yet is what shows the waiting state of the tab.
    found = undefined
    paint()
    const q = EPC.q.trim().toLowerCase()
    const media = await searchMedia(q || (tab === 'sticker' ? 'anime' : ''), tab)
    if (own !== newest) return
    // GIFs fall back on the packed ones when the world finds none. Stickers keep the empty list,
    // which their tab words as "No stickers".
    found = media.length || tab === 'sticker' ? media : packedGifs(q, 'all')
    paint()
  }

  // Paints by itself because search returns early for the emoji tab and would leave the old one on
  // show.
  function turnTo(tab: typeof EPC.tab) {
    EPC.tab = tab
    newest++
    paint()
    search()
  }

  function type({ target }: Event) {
    EPC.q = target instanceof HTMLInputElement ? target.value : ''
    // Each keystroke starts the wait of 350 milliseconds over, so a quickly typed word costs one
    // search. Emoji are filtered in the page and need no wait.
    clearTimeout(typing)
    if (EPC.tab === 'emoji') return paint()
    typing = window.setTimeout(search, PAUSE)
    return undefined
  }

  function searchFor(word: string) {
    EPC.q = word.toLowerCase()
    const field = panel.querySelector('input')
    // The template doesn't bind the field's value, so it is set by hand. That fires no input
    // event, hence the direct search.
    if (field) field.value = EPC.q
    search()
  }

  const button = (value: string) => html`
    <button type="button" title=${value} @click=${() => epPickEmoji(value)} @contextmenu=${(event: Event) => favour(event, value)}>${drawn(value)}</button>`
  const section = (name: string, values: readonly string[], kind = '') =>
    values.length ? html`<section class=${kind}><h3>${name}</h3><div>${values.map(button)}</div></section>` : nothing

  const atHand = () => {
    const [recent, favourites] = [stored(RECENT), stored(FAVOURITE)]
    // Favourites that are not among the recent ones come first, so the cut takes from the oldest
    // recent: 3 of them leave room for 13 recent values.
    const values = [...favourites.filter((value) => !recent.includes(value)), ...recent].slice(0, SHOWN)
    const star = (value: string) => html`
      <button type="button" class="star" title="Favorite" aria-label="Favorite" aria-pressed=${favourites.includes(value)} @click=${(event: Event) => favour(event, value)}>★</button>`
    return values.length
      ? html`<section><h3>RECENT & ★</h3><div>${values.map((value) => html`<span>${button(value)}${star(value)}</span>`)}</div></section>`
      : nothing
  }

  // An empty search matches everything, since every text includes the empty one. The recent row
  // and the favourites show just then, and the tip on names just during a search.
  const emojis = () => {
    const wanted = EPC.q.trim().toLowerCase()
    const here = S.activeGuild?.emojis.filter(({ name }) => name.toLowerCase().includes(wanted)) ?? []
    const categories = EMOJI_CATS.filter(({ name, keys }) => `${name} ${keys}`.toLowerCase().includes(wanted))
    const own = here.map(({ name }) => `:${name}:`)
    if (!own.length && !categories.length) return html`<p class="hint">No match — try "cat", "fire", "party"…</p>`
    return html`
      ${wanted ? nothing : atHand()}
      ${section('THIS SERVER', own)}
      ${categories.map(({ name, list }) => section(name.toUpperCase(), list, name === 'Kaomoji' ? 'texts' : ''))}
      ${wanted ? html`<p class="hint">TIP: custom :names: work too — try :wave:</p>` : nothing}`
  }

  const pictures = (most: number, words: string, take: (media: Found) => unknown) => html`
    <div class="pictures">
      ${found?.slice(0, most).map(
        (media) => html`
          <button type="button" title=${words} aria-label=${words} @click=${() => take(media)}><img src=${U(media.preview || media.url)} alt="" loading="lazy"></button>`,
      )}
    </div>`

  // `found` has three states here: absent while searching, empty when nothing matched, and filled.
  // The two pack buttons close the panel before their own step begins.
  const stickers = () => html`
    <div class="chips">${QUICK.map((word) => html`<button type="button" class="small" @click=${() => searchFor(word)}>${word}</button>`)}</div>
    <div class="chips">
      <button type="button" class="small quiet" @click=${() => [hideEmoji(), sharePack()]}>${label('📤 Share pack…')}</button>
      <button type="button" class="small quiet" @click=${() => [hideEmoji(), redeemPack()]}>${label('📥 Redeem code…')}</button>
    </div>
    ${
      found?.length
        ? pictures(STICKERS_SHOWN, mode === 'react' ? 'React with this sticker' : 'Send as mini sticker', epSticker)
        : html`<p class="hint" role="status">${found ? 'No stickers — try another word.' : label('✨ Searching animated stickers…')}</p>`
    }`

  const gifs = () => html`
    <p class="hint">Type to search live GIFs…</p>
    ${found ? pictures(GIFS_SHOWN, 'Send this GIF', takeGif) : html`<div class="pictures">${Array.from({ length: GIFS_SHOWN }, () => html`<i></i>`)}</div>`}`

  // The keys are the names in TABS, so paint can pick the content by the open tab.
  const CONTENT = { emoji: emojis, gif: gifs, sticker: stickers }

  function chooseFree({ target }: Event) {
    if (target instanceof HTMLInputElement) changeSettings({ freeEmoji: target.checked })
  }

  function paint() {
    const { tab } = EPC
    const words = tab === 'gif' ? 'Search GIFs…' : 'Search emoji…'
    const tabButton = ([own, text]: (typeof TABS)[number]) => html`
      <button type="button" role="tab" aria-selected=${own === tab} @click=${() => turnTo(own)}>${label(text, own === 'gif' ? 'clip' : undefined)}</button>`
    // lit-html keeps the elements from one paint to the next, so the search field holds its text
    // and focus while the rest changes.
    render(
      html`
        <div class="tabs wide" role="tablist">${TABS.map(tabButton)}</div>
        <label class="with-icon">${icon('search')}<span class="spoken">${words}</span><input type="search" placeholder=${words} maxlength="120" autocomplete="off" @input=${type}></label>
        <div class="grid" role="tabpanel">${CONTENT[tab]()}</div>
        <label class="choice"><input type="checkbox" class="switch" ?checked=${S.settings.freeEmoji !== false} @change=${chooseFree}><span>Free emoji — :names: embed as images, visible everywhere</span></label>`,
      panel,
    )
  }

  // The order matters: the panel needs its content and a place in the document before its width
  // can be measured, and before its field can take the focus.
  paint()
  document.body.append(panel)
  const { offsetWidth: width } = panel
  // Centred on x and 12 pixels above y, then held within the window: x 500 with a width of 300
  // asks for 350, and y 600 asks for 148.
  panel.style.left = `${keepInside(x - width / 2, width, innerWidth)}px`
  panel.style.top = `${keepInside(y - HEIGHT - 12, HEIGHT, innerHeight)}px`
  panel.querySelector('input')?.focus({ preventScroll: true })
}

// Listening in the capture phase runs this before the clicked button's own handler. A button that
// opens the picker thus has the old panel closed first, and the new one isn't shut by the very
// click that opened it.
addEventListener(
  'click',
  ({ target }) => {
    if (target instanceof Element && !target.closest('#emoji-picker, #ctx-menu')) hideEmoji()
  },
  true,
)
// Caught on the way down and stopped, so one Escape closes the panel without also reaching
// handlers further in. With no panel open the key passes untouched.
addEventListener(
  'keydown',
  (event) => {
    if (event.key !== 'Escape' || !open) return
    event.stopPropagation()
    hideEmoji()
  },
  true,
)
