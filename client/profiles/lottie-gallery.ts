/** The gallery: animations that come with every world, a page of them at a time. */
import './lottie-gallery.css'
import { html } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { GalleryItem } from '../../common/lottie-gallery.ts'
import { U } from '../page/address.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { emptyPlace } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { ent } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { lottieSlot } from '../people/lottie.ts'
import { bringsFrames } from './art-rights.ts'

/**
 * Shows the animations of the index in a dialog, narrowed by tab and search and cut into pages,
 * and hands the address of the picked file to whoever opened it. Opening fetches the index first
 * and then sets the list, the callback and the view before the dialog is drawn. After that, tabs,
 * search and page buttons go through change, which alters the view and asks for a repaint, and
 * content works everything out anew from it. All of this is kept once for the module, so it serves
 * one gallery at a time.
 */
const TABS = { all: '🌐 All', anime: '⛩️ Anime', game: '🎮 Game', random: '🎲 Random' } as const
const A_PAGE = 24

let items: readonly GalleryItem[] = []
/**
 * The page counts from 0, and the query is kept trimmed and in lower case, as found relies on.
 */
const shown = { tab: 'all', query: '', page: 0 }
/** What is done with the file that someone picked. */
let pick = (_url: string) => {}

function change(next: Partial<typeof shown>) {
  // Page 0 is put in before the wanted changes, so a new tab or query returns to the first page,
  // while a change that names a page overrides it and leaves tab and query alone.
  Object.assign(shown, { page: 0 }, next)
  // The list element stays the same from page to page, so without this a new page would begin
  // where the last one was scrolled to.
  document.querySelector('#lottie-grid')?.scrollTo(0, 0)
  repaint()
}

/**
 * Name and file are searched as one text, so a word from the file's path finds an item too. A
 * blank query is part of every text and leaves only the tab to choose.
 */
const found = () =>
  items.filter(
    ({ cat, name, file }) =>
      (shown.tab === 'all' || cat === shown.tab) && `${name} ${file}`.toLowerCase().includes(shown.query),
  )

function wear({ file, name }: GalleryItem) {
  pick(`/lottie/${file}`)
  closeDialog('lottie-modal')
  toast(html`✨ <b>${name}</b> picked — save the profile to wear it`)
}

/** Whoever may bring their own may have any; the others have those that they bought. */
const mayWear = ({ file }: GalleryItem) =>
  bringsFrames() || ent().includes(`lot_${file.replace('.json', '').replace(/[/-]/g, '_')}`)

/**
 * Whoever may not wear an item still sees it, with the button disabled. Without the right to bring
 * frames, the needed perk is made from the file: anime/paw-1.json asks for lot_anime_paw_1.
 */
const cell = (item: GalleryItem) => html`
  <li>
    <div>${lottieSlot(`/lottie/${item.file}`)}</div>
    <small title=${item.name}>${item.name}</small>
    <button type="button" class="small" ?disabled=${!mayWear(item)} title=${mayWear(item) ? '' : 'Buy it in the shop first'} @click=${() => wear(item)}>Wear</button>
  </li>`

const search = ({ target }: Event) =>
  target instanceof HTMLInputElement && change({ query: target.value.trim().toLowerCase() })

const tab = ([name, words]: [string, string]) => html`
  <button type="button" role="tab" aria-selected=${name === shown.tab} @click=${() => change({ tab: name })}>${label(words)}</button>`

function content() {
  const all = found()
  // Nothing found still counts as one page, so the footer reads 1/1 and not 1/0. With 50 found
  // there are 3 pages, the last holding 2.
  const pages = Math.max(1, Math.ceil(all.length / A_PAGE))
  // This is the upper bound for the page, since turn only guards against going below 0. It must
  // come before the page is read for the slice and the buttons.
  shown.page = Math.min(shown.page, pages - 1)
  const { page } = shown
  const turn = (to: number) => () => change({ page: Math.max(0, to) })
  return html`
    <h2>${label('🎬 Lottie gallery')}</h2>
    <p id="lottie-text">${items.length} animations</p>
    <div class="tabs" role="tablist">${Object.entries(TABS).map(tab)}</div>
    <input type="search" aria-label="Search" placeholder="Search — drake, paw, coin, snow…" autocomplete="off" @input=${search}>
    <ul id="lottie-grid" tabindex="0" aria-label="Animations">
      ${
        all.length
          ? repeat(all.slice(page * A_PAGE, (page + 1) * A_PAGE), ({ file }) => file, cell)
          : html`<li class="none">${emptyPlace(icon('search'), 'Nothing found', 'Try another word, or look at all of them.')}</li>`
      }
    </ul>
    <footer>
      <button type="button" ?disabled=${!page} @click=${turn(page - 1)}>‹ Prev</button>
      <small>Page ${page + 1}/${pages} · ${all.length}</small>
      <button type="button" ?disabled=${page === pages - 1} @click=${turn(page + 1)}>Next ›</button>
      ${closeButton('lottie-modal', 'Close')}
    </footer>`
}

export async function openLottieGallery(take: typeof pick) {
  const answer = await fetch(U('/lottie/index.json'), { cache: 'no-store' }).catch(() => undefined)
  // A failed request, a bad status and unreadable JSON all end up as an index without items. That
  // case returns before the module's list and callback are touched.
  const index: { items?: GalleryItem[] } = answer?.ok ? await answer.json().catch(() => ({})) : {}
  if (!index.items) return toast('⚠️ Gallery index missing — update the app')
  items = index.items
  pick = take
  // The view outlasts the dialog, so without this the gallery would open with the tab, search and
  // page of the last time.
  Object.assign(shown, { tab: 'all', query: '', page: 0 })
  return dialog('lottie-modal', content)
}
