/** Choosing a picture of one's own for a guild on the rail: uploaded, found, painted, or by its address. */
import { html, nothing } from 'lit-html'
import { packedGifs, searchMedia } from '../media/gif-search.ts'
import { uploadFetch } from '../media/upload.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { dialog } from '../page/dialogs.ts'
import { wordsOf } from '../page/notices.ts'
import { onEnter } from '../page/press.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { buttons, entered, input } from './look-pickers.ts'

const TABS = {
  upload: '📤 Upload',
  gifs: '🎬 GIFs',
  stickers: '✨ Stickers',
  ai: '🎨 AI',
  url: '🔗 URL',
}
type Tab = keyof typeof TABS

const MOST_GIFS = 18
const MOST_STICKERS = 60
/** The world searches for each person once in two seconds. */
const PAUSE = 600

const typedIn = ({ target }: Event) => (target instanceof HTMLInputElement ? target.value : '')

/** An address, an empty text for the default, or null when nobody chose. */
export async function pictureModal(title: string, current = '') {
  // All six variables below live in this one call, so each opened dialog starts fresh. The
  // handlers only change them and repaint; content() reads them anew on every paint.
  let tab: Tab = 'upload'
  let chosen = current
  let note = ''
  let gifs: readonly string[] = []
  // Number of the latest search started. A search that finds a higher number here when its answer
  // arrives has been overtaken and drops its result.
  let newest = 0
  let typing = 0

  /** The field holds what is chosen, wherever it came from. */
  function choose(address: string) {
    // The compare with the trimmed field value keeps typing undisturbed: after "abc " the choice
    // is "abc", the two match, and the field keeps its trailing space. A thumbnail, upload or
    // painted picture differs from the field, so its address is written in, which matters because
    // the form is read from that field at the end.
    chosen = address.trim()
    const field = input('#picture-url')
    if (field && field.value.trim() !== chosen) field.value = chosen
    repaint()
  }

  function say(words: string) {
    note = words
    repaint()
  }

  async function upload({ target }: Event) {
    const file = target instanceof HTMLInputElement ? target.files?.[0] : undefined
    // Closing the file chooser without a file leaves the choice and the note as they were.
    if (!file) return
    say('Uploading…')
    try {
      // The choice changes only after the upload has answered. If it fails, the earlier picture
      // stays chosen and only the note tells of the error.
      choose((await uploadFetch(file)).url)
      say('Uploaded ✅ — hit OK to use it')
    } catch (error) {
      say(`⚠️ ${wordsOf(error)}`)
    }
  }

  async function search(typed: string) {
    // Answers may come back out of order. With searches 1 and 2 under way, an answer to 1 sees
    // newest at 2 and returns, so it can't replace the results of 2.
    const own = ++newest
    const found = await searchMedia(typed.trim(), 'gif')
    if (own !== newest) return
    // When the search finds nothing, the packed GIFs for the same words take its place, so the
    // hint about no GIFs needs both to be empty.
    gifs = (found.length ? found : packedGifs(typed, 'all')).map(({ url }) => url)
    repaint()
  }

  function searchSoon(event: Event) {
    const typed = typedIn(event)
    // Each keystroke cancels the waiting search and starts the 600 ms again, so only the last text
    // of a quick burst is searched. The text is read at the keystroke and handed on through the
    // timer.
    clearTimeout(typing)
    typing = window.setTimeout(search, PAUSE, typed)
  }

  async function paint() {
    const prompt = input('#picture-prompt')?.value.trim()
    if (!prompt) return
    say('🎨 Painting… (~30s, free AI)')
    try {
      const { url } = await api<{ url?: string }>('GET', path`/api/ai/image?prompt=${prompt}`)
      // An answer without an address is turned into an error here, so that it ends in the same
      // note as a failed request and leaves the choice alone.
      if (!url) throw new Error('no image returned')
      choose(url)
      say('Painted ✅ — hit OK to use it (Generate again for a new take)')
    } catch (error) {
      say(`⚠️ ${wordsOf(error)}`)
    }
  }

  const turnTo = (next: Tab) => () => {
    tab = next
    note = ''
    // The first visit to the GIFs tab fills it with a search for the empty text. Later visits keep
    // the results, unless the list is still empty.
    if (tab === 'gifs' && !gifs.length) search('')
    repaint()
  }

  const thumbs = (urls: readonly string[], none: string) =>
    urls.length
      ? html`<div class="thumbs">${urls.map((url) => html`<button type="button" aria-label="Use this picture" aria-pressed=${url === chosen} @click=${() => choose(url)}><img src=${U(url)} alt="" loading="lazy"></button>`)}</div>`
      : html`<p class="hint">${none}</p>`

  // Only the part that differs between tabs. The url pane is empty because the address field is
  // drawn below every pane and merely hidden on the other tabs; it has to stay in the form, since
  // the result is taken from it.
  const panes: Readonly<Record<Tab, () => unknown>> = {
    upload: () => html`
      <input type="file" id="picture-file" accept="image/*" aria-label="Picture" @change=${upload}>
      <p class="hint">Pick an image or GIF from your device.</p>`,
    gifs: () => html`
      <input type="search" aria-label="Search GIFs" placeholder="Search GIFs…" autocomplete="off" @input=${searchSoon}>
      ${thumbs(gifs.slice(0, MOST_GIFS), 'No GIFs found — try another search.')}`,
    stickers: () =>
      thumbs(
        (S.user?.stickers ?? []).slice(0, MOST_STICKERS).map(({ url }) => url),
        'Your sticker shelf is empty — add stickers in Settings → Profile first.',
      ),
    ai: () => html`
      <div class="line">
        <input id="picture-prompt" class="grow" maxlength="300" autocomplete="off" aria-label="What to paint" placeholder="Describe the icon — free AI paints it…" @keydown=${onEnter(paint)}>
        <button type="button" @click=${paint}>${label('🎨 Generate')}</button>
      </div>`,
    url: () => nothing,
  }

  const content = () => html`
    <h2>${title}</h2>
    <div class="line">
      ${chosen ? html`<img class="chosen" src=${U(chosen)} alt="">` : nothing}
      <small class="address">${chosen || 'Default server icon'}</small>
    </div>
    <div class="tabs" role="tablist">
      ${Object.entries(TABS).map(([own, words]) => html`<button type="button" role="tab" aria-selected=${own === tab} @click=${turnTo(own as Tab)}>${label(words)}</button>`)}
    </div>
    <div id="picture-pane" role="tabpanel">
      ${panes[tab]()}
      <input id="picture-url" name="picture" maxlength="500" aria-label="Address" placeholder="https://…png/gif/webp" autocomplete="off"
        ?hidden=${tab !== 'url'} .defaultValue=${current} @input=${(event: Event) => choose(typedIn(event))}>
      <p class="hint" role="status">${note}</p>
    </div>
    ${buttons('picture-modal', '#picture-url')}`
  const data = await dialog('picture-modal', content)
  // A dismissed dialog gives no data, which is passed on as it is. An emptied field is a choice
  // too, so callers must tell an empty text from null.
  return data && entered(data, 'picture')
}
