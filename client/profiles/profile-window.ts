/** Someone's profile: who they are, what they do here, and ways to reach them. */
import './profile-window.css'
import { html, nothing } from 'lit-html'
import { AVATAR_SIZE_PX, PROFILE_SIZE_PX, PROFILE_SIZE_VH } from '../../common/looks.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { closeDialog, dialog } from '../page/dialogs.ts'
import { actDur } from '../page/format.ts'
import { icon, iconButton } from '../page/icons.ts'
import { copyText } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ageTierOf } from '../people/age-titles.ts'
import { avatar, STATUS_WORDS, statusOf } from '../people/avatar.ts'
import { bannerLotUrl, lottieSlot } from '../people/lottie.ts'
import { colorOf, nameOf, remember, unknownLabel } from '../people/users.ts'
import { badge, plate } from '../people/wearing.ts'
import { isAddress } from '../people/worn.ts'
import { openDmWith } from '../places/open.ts'
import { ownStyle } from './own-style.ts'
import { TABS } from './profile-cards.ts'
import { bannerAttrs, layoutAttrs, profileEffect } from './worn-profile.ts'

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

type Tab = keyof typeof TABS

let shownId = ''
let tab: Tab = 'about'

const isOpen = () => !!document.querySelector('#profile-modal[open]')

async function load(id: string, query = '') {
  const { user } = await api<{ user: KnownUser }>('GET', path`/api/users/${id}` + query)
  remember([user])
  repaint()
}

const banner = (user: KnownUser) => {
  const { id, banner: own = '' } = user
  const { cls, style } = bannerAttrs(own)
  return html`
  <div id="prof-banner" class=${cls} style="--own: ${colorOf(id)}; ${style}">
    ${isAddress(own) ? html`<img src=${U(own)} alt="">` : nothing}
    ${lottieSlot(bannerLotUrl(user), 'behind')}
    ${plateBar(user, 'top')}
  </div>`
}

const tagged = ({ username = '', discriminator = '0000' }: KnownUser) => `${username}#${discriminator}`

/** No style of theirs reaches these. */
const tools = (user: KnownUser) => html`
  <div class="tools">
    ${iconButton('copy', 'Copy username + tag', () => copyText(tagged(user), 'Tag copied 📋'))}
    ${user.id === S.user?.id ? nothing : iconButton('more', 'More', () => announce('personMenuWanted', { userId: user.id }))}
    ${iconButton('close', 'Close', () => closeDialog('profile-modal'))}
  </div>`

const isHidden = ({ id, privateProfile }: KnownUser) => !!privateProfile && id !== S.user?.id

const statusLine = (user: KnownUser) => {
  const { id, customStatus, statusEmoji } = user
  if (isHidden(user)) return html`<i>🔒 Private profile</i>`
  const live = S.presence[id]
  if (live?.status === 'invisible') return 'No status'
  const doing = typeof live?.activity === 'string' ? live.activity : live?.activity?.name
  const words = doing ? `Playing ${doing}${live ? actDur(live) : ''}` : live?.customStatus || customStatus
  return words ? `${live?.statusEmoji || statusEmoji || ''} ${words}` : nothing
}

const PRIVACY: readonly [keyof NonNullable<KnownUser['privacy']>, string, string][] = [
  ['dms', 'nobody', 'DMs turned off'],
  ['dms', 'friends', 'DMs: friends only'],
  ['dms', 'servers', 'DMs: same servers only'],
  ['dms', 'verified', 'DMs: verified email only'],
  ['friends', 'nobody', 'Not taking friend requests'],
  ['friends', 'servers', 'Friend requests: same servers only'],
  ['invites', 'nobody', 'Their invite links are closed'],
  ['invites', 'servers', 'Invite links: same servers only'],
]

/** Where their nameplate lies: on the name, or on a bar of its own. */
const platePlace = ({ plate: own, showPlate, profilePlatePos = 'name' }: KnownUser) =>
  showPlate === false ? undefined : own ? profilePlatePos : 'name'

const plateBar = (user: KnownUser, place: 'top' | 'bottom') =>
  platePlace(user) === place ? html`<div class="plate-bar ${place}">${plate(user.id, nameOf(user.id))}</div>` : nothing

const marks = (user: KnownUser) => {
  const age = ageTierOf(user)
  const limits = PRIVACY.filter(([way, level]) => user.privacy?.[way] === level)
  return html`
    <div class="chips" id="prof-badges">
      ${user.badges?.map((id) => badge(user, id, true))}
      ${user.bot ? html`<span>🤖 Bot</span>` : nothing}
      ${user.founder ? html`<span>${icon('crown')}Founder</span>` : user.coowner ? html`<span>${icon('crown')}Co-owner</span>` : nothing}
      ${age ? html`<span title="Member for ${age.month} ${age.month === 1 ? 'month' : 'months'}">${age.glyph} ${age.name}</span>` : nothing}
      ${limits.map(([, , words]) => html`<span>${icon('shield')}${words}</span>`)}
      ${user.frMinAgeH ? html`<span>${icon('shield')}Friend requests: ${user.frMinAgeH}h+ old accounts only</span>` : nothing}
      ${user.minor ? html`<span title="Minor — protected">🧒 Minor</span>` : nothing}
    </div>`
}

const switchProfTab = (name: string) => () => {
  if (name in TABS) tab = name as Tab
  repaint()
}

function message(id: string) {
  closeDialog('profile-modal')
  openDmWith(id)
}

function visitRoom(id: string) {
  closeDialog('profile-modal')
  openScreen('room', id)
}

function editOwn() {
  closeDialog('profile-modal')
  openScreen('settings', 'profile')
}

/** Lies behind everything but the banner. */
const background = ({ profileBg = '', videoBg }: KnownUser) => {
  if (!isAddress(profileBg)) return nothing
  return videoBg
    ? html`<video class="prof-bg" src=${U(profileBg)} muted loop autoplay playsinline></video>`
    : html`<img class="prof-bg" src=${U(profileBg)} alt="">`
}

const head = (user: KnownUser) => {
  const { id, discTheme = 'plain' } = user
  const name = platePlace(user) === 'name' ? plate(id, nameOf(id)) : nameOf(id)
  return html`
    <div id="prof-head">
      <span style="--disc: ${AVATAR_SIZE_PX[user.avatarSize ?? 'M'] * 1.2}px">${avatar(id, S.guildId, true)}</span>
      <span class="line">
        ${user.bot ? nothing : html`<button type="button" class="quiet" @click=${() => visitRoom(id)}>${icon('home')}Room</button>`}
        ${
          id === S.user?.id
            ? html`<button type="button" autofocus @click=${editOwn}>${icon('edit')}Edit profile</button>`
            : html`<button type="button" class="main" autofocus @click=${() => message(id)}>${icon('chat')}Message</button>`
        }
      </span>
    </div>
    <h2 id="prof-name" class=${user.showName === false ? 'spoken' : ''}>${name}</h2>
    <div id="prof-sub">
      <span>@${user.username}<span class="disc ${discTheme}">${discTheme === 'bracket' ? `[${user.discriminator}]` : `#${user.discriminator}`}</span></span>
      ${user.pronouns ? html`<i>${user.pronouns}</i>` : nothing}
      ${user.title ? html`<b>${icon('crown')}${user.title}</b>` : nothing}
      <span>${STATUS_WORDS[statusOf(id)]}</span>
    </div>
    <p id="prof-status">${statusLine(user)}</p>
    ${marks(user)}`
}

const content = () => {
  const user = S.users[shownId] ?? { id: shownId, username: unknownLabel(shownId) }
  const layout = layoutAttrs(user.layout)
  return html`
    <style id="prof-custom-css" .textContent=${ownStyle(user.profileCss)}></style>
    ${tools(user)}
    <div id="prof-page"><div>
      ${banner(user)}
      <div id="prof-body" class=${layout.cls} style=${layout.style}>
        ${background(user)}${profileEffect(user.effect)}${head(user)}
        <div id="prof-tabs" class="tabs" role="tablist">
          ${Object.entries(TABS).map(([name, { title }]) => html`<button type="button" role="tab" aria-selected=${name === tab} @click=${switchProfTab(name)}>${title}</button>`)}
        </div>
        <div class="prof-cards">${TABS[tab].cards(user)}</div>
        ${plateBar(user, 'bottom')}
      </div>
    </div></div>`
}

function resize({ profileSize = 'M' }: Partial<KnownUser> = {}) {
  const own = document.querySelector<HTMLElement>('#profile-modal')
  own?.style.setProperty('--wide', `${PROFILE_SIZE_PX[profileSize] + 100}px`)
  own?.style.setProperty('--high', `${PROFILE_SIZE_VH[profileSize]}dvh`)
}

export async function openProfile(id: string) {
  tab = 'about'
  shownId = id
  // The window opens with what is known: the rest follows.
  const loading = load(id, '?view=1').catch(() => {})
  const closed = dialog('profile-modal', content)
  resize(S.users[id])
  await loading
  if (shownId !== id) return
  resize(S.users[id])
  if (id !== S.user?.id && !S.users[id]?.bot) api('POST', path`/api/profile/${id}/view`, {}).catch(() => {})
  await closed
}

const REFRESH = 300_000

/** Changes elsewhere are told at once. What was missed shows after a while, as long as someone looks. */
setInterval(() => {
  if (S.user && !document.hidden && isOpen()) load(shownId).catch(() => {})
}, REFRESH)
