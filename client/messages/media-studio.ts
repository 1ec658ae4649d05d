/** The media studio: GIFs to send, and pictures that the world paints for diamonds. */
import './media-studio.css'
import { html, nothing } from 'lit-html'
import { giphyLimitOf } from '../../common/capacities.ts'
import { GIF_CATS, type Gif, type GifCategory, packedGifs, searchMedia } from '../media/gif-search.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { emptyPlace, outlines } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { onEnter } from '../page/press.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { saveSelf } from '../people/own.ts'
import { sendGif } from './gifs.ts'
import { sendMessage } from './send.ts'

/**
 * Merges the event into the interface that `announce` is typed by, so `putOnRail` is checked for
 * both the name and the data. It adds nothing at run time.
 */
declare module '../page/announce.ts' {
  interface PageEvents {
    /** The person chose a picture of their own for a guild on the rail. */
    guildPictured: { guildId: string; url: string }
  }
}

/**
 * Also the element id by which `typedIn` finds the fields, so dialog and selectors change
 * together.
 */
const ID = 'media-studio'
const SHOWN = 24
const OWN_KEY = 'bm_tenor_key'
const TIER = 'bm_aitier'
const TENOR = 'https://tenor.googleapis.com/v2/search'
/**
 * Used for the words shown while painting. The options in `artPane` and the tab's title have the
 * same numbers written out, so a new price must be changed there too.
 */
const COSTS = { std: 5, hd: 10 }

interface Art {
  url: string
  src: string
}

/**
 * Lives as long as the page, not the dialog: painted pictures, the chosen tab and the category are
 * still there when the studio is opened again. `openGifShop` resets only the query and what was
 * found.
 */
const studio = {
  tab: 'gifs' as 'gifs' | 'art',
  gifCat: 'all' as GifCategory,
  query: '',
  /** What services answered to the query, by the world's keys and by the person's own. */
  found: undefined as { live: readonly Gif[]; others: readonly Gif[] } | undefined,
  status: '',
  painting: false,
  arts: [] as readonly Art[],
}

/**
 * Whatever is stored other than `hd`, or nothing at all, means the standard tier.
 */
const tier = () => (lsGet(TIER) === 'hd' ? 'hd' : 'std')

interface TenorAnswer {
  results?: { media_formats?: Record<string, { url?: string }>; content_description?: string }[]
}

/** With the person's own key, which goes to that service only. */
async function searchOwn(q: string): Promise<Gif[]> {
  const key = lsGet(OWN_KEY)
  // Without a key or a query no request leaves the browser.
  if (!key || !q) return []
  const query = new URLSearchParams({ q, key, limit: '12', media_filter: 'gif' })
  const answer = await fetch(`${TENOR}?${query}`)
  const { results = [] } = jparse<TenorAnswer>(await answer.text(), {})
  return results.flatMap(({ media_formats: forms }) => {
    // The full GIF is preferred and the tiny one stands in for it, also when the first address is
    // an empty string. A result with neither is dropped by `flatMap`.
    const url = forms?.gif?.url || forms?.tinygif?.url
    return url ? { url, preview: forms?.tinygif?.url ?? '', note: 'tenor' } : []
  })
}

let newest = 0

/** Only the newest search may show anything. */
async function renderGifShop(typed: string) {
  const own = ++newest
  const q = typed.trim().toLowerCase()
  // Clearing `found` is what makes `grid` show that it is searching. The query is kept as typed,
  // while the services get it trimmed and in lower case.
  Object.assign(studio, { query: typed, found: undefined })
  repaint()
  const media = await searchMedia(q, 'gif')
  const live = media.map(({ source, title, ...gif }) => ({ ...gif, note: title ? `${source} · ${title}` : source }))
  // The person's own key is used only when the first search found nothing. If that request fails
  // it counts as no results, and the grid can still offer the pack.
  const others = live.length ? [] : await searchOwn(q).catch(() => [])
  // Answers may arrive out of order. If "cat" is searched while "party" is still waiting, `newest`
  // has moved on and the late answer for "party" is thrown away.
  if (own !== newest) return
  studio.found = { live, others }
  repaint()
}

/** It sorts the world's own GIFs: what services find depends on the text alone. */
function choose(category: GifCategory) {
  studio.gifCat = category
  repaint()
}

function send(url: string) {
  closeDialog(ID)
  return sendGif(url)
}

const gifButton = ({ url, preview, note }: Gif) => html`
  <button type="button" class="gif" title=${note} aria-label=${note} @click=${() => send(url)}><img src=${U(preview || url)} alt="" loading="lazy"></button>`

const grid = () => {
  const { found, query, gifCat } = studio
  if (!found) return html`<p class="hint">${label('🔍 Searching the web…')}</p>${outlines(3)}`
  const isLive = found.live.length > 0
  // Live results stand alone. Only without them do the own key's results come, followed by the
  // pack, which is the one part that the category affects.
  const gifs = isLive ? found.live : [...found.others, ...packedGifs(query, gifCat)]
  if (!gifs.length) return emptyPlace(icon('search'), 'Nothing found', '— try another word.')
  return html`
    <p class="hint">${label(isLive ? '⚡ Live results — type anything!' : '📦 Offline pack (web unreachable)')}</p>
    <div class="gifs">${gifs.slice(0, Math.max(SHOWN, giphyLimitOf(S.user))).map(gifButton)}</div>`
}

/**
 * A field that isn't in the page reads as an empty text, so callers need to check for that alone.
 */
const typedIn = (selector: string) => document.querySelector<HTMLInputElement>(`#${ID} ${selector}`)?.value.trim() ?? ''

function saveKey() {
  lsSet(OWN_KEY, typedIn('#tenor-key'))
  toast('🔑 Tenor key saved — live GIF search on')
}

const search = () => renderGifShop(typedIn('#gif-q'))

const capital = (word: string) => word[0]?.toUpperCase() + word.slice(1)

/**
 * The key is set as `defaultValue`, not `value`, so a repaint doesn't overwrite what is being
 * typed in the field.
 */
const gifPane = () => html`
  <div class="line">
    <input id="gif-q" type="search" maxlength="120" autocomplete="off" autofocus aria-label="Search GIFs" placeholder="Type anything — party, cat, gg, wow…" @keydown=${onEnter(search)}>
    <button type="button" class="main" @click=${search}>Search</button>
  </div>
  <div class="chips" role="group" aria-label="Categories of the offline pack">
    ${GIF_CATS.map(
      (category) => html`
        <button type="button" class="small" aria-pressed=${category === studio.gifCat} @click=${() => choose(category)}>${capital(category)}</button>`,
    )}
  </div>
  <div id="gif-grid">${grid()}</div>
  <details>
    <summary>${label('🔑 Extra: personal Tenor key (optional top-up)')}</summary>
    <small>One more source, for when this server finds nothing. The key is stored only in this browser.</small>
    <div class="line">
      <input id="tenor-key" autocomplete="off" aria-label="Tenor key" .defaultValue=${lsGet(OWN_KEY) ?? ''}>
      <button type="button" @click=${saveKey}>Save</button>
    </div>
  </details>`

async function paint() {
  const prompt = typedIn('#art-prompt')
  // The button is only marked busy and Enter works too, so this check is what keeps a second
  // painting from starting during the first.
  if (!prompt || studio.painting) return
  // Read once, so that the price shown and the tier requested agree even if the choice changes
  // meanwhile.
  const own = tier()
  const words = `${own === 'hd' ? 'ULTRA-HD ' : ''}artwork… (up to a minute, ${COSTS[own]}💎 on success)`
  Object.assign(studio, { painting: true, status: `🎨 Painting ${words}` })
  repaint()
  try {
    const art = await api<Art>('POST', '/api/media/generate', { prompt, tier: own })
    studio.arts = [art, ...studio.arts]
    studio.status = `✅ Done (${art.src || 'AI'}) — send it or wear it below`
  } catch (error) {
    studio.status = `⚠️ ${wordsOf(error)}`
  }
  // Reached after success and failure alike, since the catch above keeps the error. Without it no
  // further painting could start.
  studio.painting = false
  repaint()
}

async function wear(part: 'avatar' | 'banner', url: string) {
  const user = await saveSelf({ [part]: url })
  if (!user) return
  // A save can succeed without taking the picture, so the returned user is compared with the
  // wanted address before success is told.
  if (user[part] === url) toast(`✅ ${capital(part)} updated with your AI art`)
  else toast('⚠️ Banners need any shop banner or Big Uploads — see 💎 Shop')
}

/**
 * Changes no guild itself: it announces the guild and the address, and leaves the rest to whoever
 * listens.
 */
function putOnRail(url: string) {
  const { activeGuild: guild } = S
  if (!guild) return toast('⚠️ Open a server first — rail icons live per server')
  announce('guildPictured', { guildId: guild.id, url })
  return toast(html`✅ Rail picture set for <b>${guild.name}</b>`)
}

function showBehind(url: string) {
  changeSettings({ bgCustom: url, theme: 'custom' })
  toast('✅ App background set — your art, everywhere')
}

/**
 * The picture already has an address, so nothing is uploaded. Name, type and a size of 0 are fixed
 * values, not measured from the picture.
 */
function sendArt(url: string) {
  closeDialog(ID)
  return sendMessage(undefined, { attachments: [{ url, name: 'ai-art', mime: 'image/png', size: 0 }] })
}

const USES = {
  send: sendArt,
  banner: (url: string) => wear('banner', url),
  avatar: (url: string) => wear('avatar', url),
  bg: showBehind,
  rail: putOnRail,
}

/**
 * Of these uses only `send` closes the studio. After the others it stays open, so one picture can
 * serve several purposes in turn.
 */
export const applyArt = (url: string, kind: keyof typeof USES) => USES[kind](url)

const artCard = ({ url }: Art) => {
  const use = (kind: keyof typeof USES, words: string) => html`
    <button type="button" class="small" @click=${() => applyArt(url, kind)}>${words}</button>`
  return html`
    <figure class="card">
      <button type="button" class="gif" aria-label="Send this picture" @click=${() => applyArt(url, 'send')}><img src=${U(url)} alt="AI art"></button>
      <div class="line">
        ${use('send', 'Send')} ${use('banner', 'Banner')} ${use('avatar', 'Avatar')} ${use('bg', 'Background')} ${use('rail', 'Rail icon')}
      </div>
    </figure>`
}

/**
 * Stores the choice without a repaint: the select already shows it, and `tier` reads it back when
 * painting starts.
 */
const keepTier = ({ target }: Event) => target instanceof HTMLSelectElement && lsSet(TIER, target.value)

const artPane = () => html`
  <div class="line">
    <input id="art-prompt" maxlength="300" autocomplete="off" aria-label="What to paint" placeholder="a crystal dragon sleeping on diamonds…" @keydown=${onEnter(paint)}>
    <select id="art-tier" aria-label="Quality" @change=${keepTier}>
      <option value="std" ?selected=${tier() === 'std'}>Standard 5💎</option>
      <option value="hd" ?selected=${tier() === 'hd'}>HD 10💎</option>
    </select>
    <button type="button" id="art-go" class="main" aria-busy=${studio.painting} @click=${paint}>Generate</button>
  </div>
  <p id="art-status" role="status">${label(studio.status)}</p>
  <div class="arts">${studio.arts.map(artCard)}</div>`

/**
 * Each entry is the tab's key, its words and the function that draws its pane. `as const` keeps
 * the keys literal, which `turnTo` needs for its type.
 */
const TABS = [
  ['gifs', '🎞️ GIFs', gifPane],
  ['art', '✨ AI Art · 5💎', artPane],
] as const

function turnTo(tab: typeof studio.tab) {
  studio.tab = tab
  repaint()
}

/**
 * Both panes are drawn at every repaint and one is hidden, so a typed prompt or query survives
 * turning to the other tab.
 */
const content = () => html`
  <header><h2>${label('🎨 Media Studio')}</h2>${closeButton(ID, 'Close')}</header>
  <div class="tabs" role="tablist">
    ${TABS.map(
      ([tab, words]) => html`
        <button type="button" role="tab" aria-selected=${tab === studio.tab} @click=${() => turnTo(tab)}>${label(words, tab === 'gifs' ? 'clip' : undefined)}</button>`,
    )}
  </div>
  ${TABS.map(([tab, , pane]) => html`<section role="tabpanel" ?hidden=${tab !== studio.tab}>${pane() ?? nothing}</section>`)}`

/**
 * The empty search fills the grid at once and, by raising `newest`, discards any search still
 * running from an earlier opening.
 */
export function openGifShop() {
  dialog(ID, content)
  return renderGifShop('')
}
