/** Someone's profile: who they are, what they do here, and ways to reach them. */
import './profile-window.css'
import { html, nothing } from 'lit-html'
import { PROFILE_SIZE_PX, PROFILE_SIZE_VH } from '../../common/looks.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { closeDialog, dialog } from '../page/dialogs.ts'
import { iconButton } from '../page/icons.ts'
import { ent, type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { remember, unknownLabel } from '../people/users.ts'
import { isAddress } from '../people/worn.ts'
import { gamerCard, shelfCard } from './gamer-card.ts'
import { closeRoles } from './own-roles.ts'
import { closeShowcase } from './own-showcase.ts'
import { ownStyle } from './own-style.ts'
import { actions, firstActions } from './profile-actions.ts'
import { profileBanner, startSlides } from './profile-banner.ts'
import { about, askViews } from './profile-cards.ts'
import { plateBar, profileHead } from './profile-head.ts'
import { dropSongPlayer, songCard } from './song-player.ts'
import { askPrices, showcase, wants } from './wants.ts'
import { layoutAttrs, profileEffect } from './worn-profile.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** What can be done with someone, at the pointer. */
    personMenuWanted: { userId: string }
  }
}

declare module '../page/state.ts' {
  interface KnownUser {
    /** A style sheet for this window. */
    profileCss?: string
    /** The background is a film that plays. */
    videoBg?: boolean
  }
}

const TABS = { about: 'About', gamer: 'Gamer', shelf: 'Shelf', media: 'Media' } as const
type Tab = keyof typeof TABS

/**
 * Empty until the first openProfile. content and refresh read it when they run, so setting a new
 * id is enough to point the open window at someone else.
 */
let shownId = ''
let tab: Tab = 'about'

/**
 * Asks the document each time instead of keeping a flag, so no closing path has to report back.
 * openProfile hands the function itself to startSlides, and the timer below calls it too.
 */
const isOpen = () => !!document.querySelector('#profile-modal[open]')

/**
 * remember has to come before repaint, because content reads the user from S.users while painting.
 * Failures are passed on, and both callers swallow them, which leaves the last known data on show.
 */
async function load(id: string, query = '') {
  const { user } = await api<{ user: KnownUser }>('GET', path`/api/users/${id}` + query)
  remember([user])
  repaint()
}

/** Nobody has visited anew when something was changed here. */
const refresh = () => load(shownId).catch(() => {})

/** No style of theirs reaches these. */
const tools = ({ id }: KnownUser) => html`
  <div class="tools">
    ${id === S.user?.id ? nothing : iconButton('more', 'More', () => announce('personMenuWanted', { userId: id }))}
    ${iconButton('close', 'Close', () => closeDialog('profile-modal'))}
  </div>`

/**
 * Builds a click handler for one tab. The lookup in TABS is what allows the cast, since
 * Object.entries gives the names as plain strings.
 */
const switchProfTab = (name: string) => () => {
  if (name in TABS) tab = name as Tab
  repaint()
}

/** Lies behind everything but the banner. */
const background = ({ profileBg = '', videoBg }: KnownUser) => {
  // A missing background becomes an empty string through the default. What isAddress turns down
  // yields no element at all, rather than an image or film with a broken source.
  if (!isAddress(profileBg)) return nothing
  return videoBg
    ? html`<video class="prof-bg" src=${U(profileBg)} muted loop autoplay playsinline></video>`
    : html`<img class="prof-bg" src=${U(profileBg)} alt="">`
}

const CARDS: Readonly<Record<Tab, (user: KnownUser) => unknown>> = {
  about,
  gamer: (user) => {
    // Both cards are built first and compared with lit's nothing by identity. The hint appears
    // only when neither has content; with one of them filled, the array is rendered and the empty
    // one leaves no trace.
    const cards = [gamerCard(user), wants(user, refresh)]
    return cards.some((own) => own !== nothing) ? cards : html`<p class="hint">No gamer card yet.</p>`
  },
  shelf: shelfCard,
  media: showcase,
}

const content = () => {
  // Someone not loaded yet gets a minimal record with an id and a substitute name, so the window
  // can be painted before the answer arrives.
  const user = S.users[shownId] ?? { id: shownId, username: unknownLabel(shownId) }
  const layout = layoutAttrs(user.layout)
  const isHolo = shownId === S.user?.id && ent().includes('card_holo')
  // The style sheet is bound as the textContent property, because lit does not reliably support
  // expressions inside a style element. As plain text it is also never parsed as markup.
  return html`
    <style id="prof-custom-css" .textContent=${ownStyle(user.profileCss)}></style>
    ${tools(user)}
    <div id="prof-page" class=${isHolo ? 'holo' : ''}><div>
      ${profileBanner(user, plateBar(user, 'top'))}
      <div id="prof-body" class=${layout.cls} style=${layout.style}>
        ${background(user)}${profileEffect(user.effect)}${profileHead(user, firstActions(user))}
        <div id="prof-tabs" class="tabs" role="tablist">
          ${Object.entries(TABS).map(([name, title]) => html`<button type="button" role="tab" aria-selected=${name === tab} @click=${switchProfTab(name)}>${title}</button>`)}
        </div>
        <div class="prof-cards">${songCard(user, tab === 'media')}${CARDS[tab](user)}</div>
        ${actions(user, refresh)}${plateBar(user, 'bottom')}
      </div>
    </div></div>`
}

/**
 * Without a user or a chosen size, M applies. The width is the size's pixel value plus 100, the
 * height is in dvh, and both go to the style sheet as custom properties. Nothing happens while the
 * modal is not in the document.
 */
function resize({ profileSize = 'M' }: Partial<KnownUser> = {}) {
  const own = document.querySelector<HTMLElement>('#profile-modal')
  own?.style.setProperty('--wide', `${PROFILE_SIZE_PX[profileSize] + 100}px`)
  own?.style.setProperty('--high', `${PROFILE_SIZE_VH[profileSize]}dvh`)
}

/**
 * tab and shownId must be set before dialog is called, as content reads them. The showcase, the
 * roles and the song player of the profile shown before are put away first. The promise settles
 * when the window closes, or earlier if another profile has taken its place.
 */
export async function openProfile(id: string) {
  tab = 'about'
  shownId = id
  closeShowcase()
  closeRoles()
  dropSongPlayer()
  // The window opens with what is known: the rest follows.
  const loading = load(id, '?view=1').catch(() => {})
  // Kept without awaiting, as the promise settles on closing and the steps below are needed while
  // the window is open.
  const closed = dialog('profile-modal', content)
  startSlides(isOpen)
  resize(S.users[id])
  askViews(id)
  await loading
  // Another openProfile may have run during the wait. Going on would give that window this
  // person's size and count a view for someone no longer shown.
  if (shownId !== id) return
  // Sized a second time, since profileSize may only be known, or may have changed, after loading.
  resize(S.users[id])
  askPrices(S.users[id])
  // Neither one's own visits nor visits to bots are reported. A failed report is ignored, because
  // nothing on the page depends on it.
  if (id !== S.user?.id && !S.users[id]?.bot) api('POST', path`/api/profile/${id}/view`, {}).catch(() => {})
  await closed
}

/**
 * Milliseconds, so five minutes.
 */
const REFRESH = 300_000

/** Changes elsewhere are told at once. What was missed shows after a while, as long as someone looks. */
setInterval(() => {
  if (S.user && !document.hidden && isOpen()) refresh()
}, REFRESH)
