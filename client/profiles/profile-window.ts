/** Someone's profile: who they are, what they do here, and ways to reach them. */
import './profile-window.css'
import { html, nothing } from 'lit-html'
import type { Activity } from '../../common/gateway.ts'
import { AVATAR_SIZE_PX, PROFILE_SIZE_PX, PROFILE_SIZE_VH } from '../../common/looks.ts'
import type { ProfileText } from '../../common/records/user.ts'
import { md } from '../messages/markdown.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { closeDialog, dialog } from '../page/dialogs.ts'
import { actDur } from '../page/format.ts'
import { icon, iconButton } from '../page/icons.ts'
import { copyText } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { guildMember, type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ageTierOf } from '../people/age-titles.ts'
import { avatar, STATUS_WORDS, statusOf } from '../people/avatar.ts'
import { colorOf, nameOf, remember, unknownLabel } from '../people/users.ts'
import { badge, plate } from '../people/wearing.ts'
import { openDmWith } from '../places/open.ts'
import { aliasOf, memoOf, setAlias, setMemo } from './notes.ts'
import { bannerAttrs, layoutAttrs, profileEffect } from './worn-profile.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** What can be done with someone, at the pointer. */
    personMenuWanted: { userId: string }
  }
}

/** Someone as everyone may see them. */
interface PublicProfile extends KnownUser {
  activity?: Activity
  views?: number
  msgCount?: number
  streak?: number
  joinPos?: number
  commendCount?: number
  verifiedHuman?: boolean
  minor?: boolean
  gamer?: Partial<Record<ProfileText, string>>
  comp?: Partial<Record<ProfileText, string>>
  shelves?: Partial<Record<'playing' | 'backlog' | 'wishlist' | 'reviews', string>>
}

type Tab = 'about' | 'gamer' | 'shelf'
const TABS: readonly [Tab, string][] = [
  ['about', 'About'],
  ['gamer', 'Gamer'],
  ['shelf', 'Shelf'],
]

let shown: PublicProfile | undefined
let tab: Tab = 'about'

async function load(id: string, query = '') {
  const { user } = await api<{ user: PublicProfile }>('GET', path`/api/users/${id}` + query)
  remember([user])
  // Someone else's profile may be open by now.
  if (shown?.id !== id) return
  shown = { ...user, ...S.users[id] }
  repaint()
}

const day = (at: string | undefined) =>
  at ? new Date(at).toLocaleDateString([], { day: 'numeric', month: 'short', year: 'numeric' }) : '?'

/** The open guild when they are in it, else the first that both are in. */
const sharedGuild = (id: string) => [S.activeGuild, ...S.guilds].find((guild) => guild && guildMember(guild.id, id))

const banner = (user: PublicProfile) => {
  const { id, banner: own = '' } = user
  const { cls, style } = bannerAttrs(own)
  return html`
  <div id="prof-banner" class=${cls} style="--own: ${colorOf(id)}; ${style}">
    ${/^(https?:\/\/|\/uploads\/)/.test(own) ? html`<img src=${U(own)} alt="">` : nothing}
    ${plateBar(user, 'top')}
    <div class="tools">
      ${iconButton('copy', 'Copy username + tag', () => copyText(tagged(), 'Copied'))}
      ${id === S.user?.id ? nothing : iconButton('more', 'More', () => announce('personMenuWanted', { userId: id }))}
      ${iconButton('close', 'Close', () => closeDialog('profile-modal'))}
    </div>
  </div>`
}

const tagged = () => `${shown?.username}#${shown?.discriminator ?? '0000'}`

const statusLine = ({ id, customStatus, privateProfile }: PublicProfile) => {
  if (privateProfile) return html`<i>🔒 Private profile</i>`
  const live = S.presence[id]
  if (live?.status === 'invisible') return 'No status'
  const doing = typeof live?.activity === 'string' ? live.activity : live?.activity?.name
  const words = doing ? `Playing ${doing}${live ? actDur(live) : ''}` : live?.customStatus || customStatus
  return words ? `${live?.statusEmoji ?? ''} ${words}` : nothing
}

const PRIVACY: readonly [keyof NonNullable<PublicProfile['privacy']>, string, string][] = [
  ['dms', 'nobody', 'DMs turned off'],
  ['dms', 'friends', 'DMs: friends only'],
  ['dms', 'servers', 'DMs: same servers only'],
  ['dms', 'verified', 'DMs: verified email only'],
  ['friends', 'nobody', 'Not taking friend requests'],
  ['friends', 'servers', 'Friend requests: same servers only'],
]

/** Where their nameplate lies: on the name, or on a bar of its own. */
const platePlace = ({ plate: own, showPlate, profilePlatePos = 'name' }: PublicProfile) =>
  showPlate === false ? undefined : own ? profilePlatePos : 'name'

const plateBar = (user: PublicProfile, place: 'top' | 'bottom') =>
  platePlace(user) === place ? html`<div class="plate-bar ${place}">${plate(user.id, nameOf(user.id))}</div>` : nothing

const marks = (user: PublicProfile) => {
  const age = ageTierOf(user)
  const limits = PRIVACY.filter(([way, level]) => user.privacy?.[way] === level)
  return html`
    <div class="chips" id="prof-badges">
      ${user.badges?.map((id) => badge(user, id, true))}
      ${user.bot ? html`<span>🤖 Bot</span>` : nothing}
      ${user.founder ? html`<span>${icon('crown')}Founder</span>` : user.coowner ? html`<span>${icon('crown')}Co-owner</span>` : nothing}
      ${age ? html`<span title="Member for ${age.month} ${age.month === 1 ? 'month' : 'months'}">${age.glyph} ${age.name}</span>` : nothing}
      ${limits.map(([, , words]) => html`<span>${icon('shield')}${words}</span>`)}
      ${user.minor ? html`<span title="Minor — protected">🧒 Minor</span>` : nothing}
    </div>`
}

const card = (title: string, content: unknown, kind = '') =>
  html`<section class="card ${kind}"><h3>${title}</h3>${content}</section>`

const roles = (id: string) => {
  const guild = sharedGuild(id)
  const member = guild && guildMember(guild.id, id)
  if (!guild || !member) return nothing
  const own = guild.roles.filter(
    (role) => member.roles.includes(role.id) && !(S.users[id]?.hideRanks && role.id.startsWith('qr_')),
  )
  const chips = own.map(
    ({ name, color, icon: glyph }) => html`<span><i class="gem" style="--own: ${color}"></i>${glyph} ${name}</span>`,
  )
  return card(
    `Roles in ${guild.name}`,
    own.length ? html`<div class="chips">${chips}</div>` : html`<small>No roles yet</small>`,
    'half',
  )
}

const since = ({ id, createdAt }: PublicProfile) => {
  const guild = sharedGuild(id)
  const joined = guild && guildMember(guild.id, id)?.joinedAt
  return card(
    'Member since',
    html`<b>${day(createdAt)}</b>${joined ? html`<br><small>${guild.name} since ${day(joined)}</small>` : nothing}`,
    'half',
  )
}

const figure = (value: number | undefined, words: string) =>
  value ? html`<span><b>${value.toLocaleString()}</b><small>${words}</small></span>` : nothing

const stats = ({ id, msgCount, streak, commendCount, views, joinPos }: PublicProfile) => {
  const together = S.guilds.filter((guild) => guildMember(guild.id, id)).length
  return card(
    'Stats',
    html`<div class="figures">
      ${figure(msgCount, 'messages')}${figure((streak ?? 0) > 1 ? streak : 0, 'day streak')}${figure(commendCount, 'commends')}
      ${figure(views, 'profile views')}${figure(together, 'servers shared')}${figure(joinPos, 'member number')}
    </div>`,
  )
}

const typedIn = ({ target }: Event) => (target instanceof HTMLInputElement ? target.value : '')

const notes = (id: string) =>
  id === S.user?.id
    ? nothing
    : card(
        'Private notes, only you see these',
        html`
          <label class="field"><span>Your name for them</span><input maxlength="24" .defaultValue=${aliasOf(id)} @change=${(event: Event) => setAlias(id, typedIn(event))}></label>
          <label class="field"><span>Memo</span><input maxlength="200" .defaultValue=${memoOf(id)} @change=${(event: Event) => setMemo(id, typedIn(event))}></label>`,
      )

const WORDS: Readonly<Partial<Record<string, string>>> = {
  mainGame: 'Main game',
  gameRank: 'Rank',
  favMap: 'Favourite map',
  sens: 'Sensitivity',
  dpi: 'DPI',
  keybinds: 'Keybinds',
  crosshair: 'Crosshair',
  cpu: 'Processor',
  gpu: 'Graphics',
  ram: 'Memory',
  monitor: 'Monitor',
  peripherals: 'Peripherals',
  team: 'Team',
  compTeam: 'Competes for',
  compRole: 'Role',
  compAch: 'Achievements',
  compPBs: 'Personal bests',
  compAvail: 'Available',
  playing: 'Playing',
  backlog: 'Backlog',
  wishlist: 'Wishlist',
  reviews: 'Reviews',
}

const texts = (given: object | undefined, none: string) => {
  const filled = Object.entries(given ?? {}).filter(([, words]) => words)
  return filled.length
    ? filled.map(([name, words]) => card(WORDS[name] ?? name, words, 'half'))
    : html`<p class="hint">${none}</p>`
}

const cards = (user: PublicProfile) => {
  if (tab === 'gamer') return texts({ ...user.gamer, ...user.comp }, 'No gamer card yet.')
  if (tab === 'shelf') return texts(user.shelves, 'Empty shelf.')
  return html`
    ${user.bio ? card('About me', html`<div class="text">${md(user.bio)}</div>`) : nothing}
    ${roles(user.id)}${since(user)}${stats(user)}${notes(user.id)}`
}

const switchProfTab = (name: Tab) => () => {
  tab = name
  repaint()
}

function message(id: string) {
  closeDialog('profile-modal')
  openDmWith(id)
}

function editOwn() {
  closeDialog('profile-modal')
  openScreen('settings', 'profile')
}

const content = () => {
  const user = shown
  if (!user) return nothing
  const { id } = user
  const isMe = id === S.user?.id
  const layout = layoutAttrs(user.layout)
  return html`
    ${banner(user)}
    <div id="prof-body" class=${layout.cls} style=${layout.style}>
      ${profileEffect(user.effect)}
      <div id="prof-head">
        <span style="--disc: ${AVATAR_SIZE_PX[user.avatarSize ?? 'M'] * 1.2}px">${avatar(id, S.guildId, true)}</span>
        <span class="line">
          ${
            isMe
              ? html`<button type="button" autofocus @click=${editOwn}>${icon('edit')}Edit profile</button>`
              : html`<button type="button" class="main" autofocus @click=${() => message(id)}>${icon('chat')}Message</button>`
          }
        </span>
      </div>
      <h2 id="prof-name">${platePlace(user) === 'name' ? plate(id, nameOf(id)) : nameOf(id)}</h2>
      <div id="prof-sub">
        <span>@${user.username}#${user.discriminator}</span>
        ${user.pronouns ? html`<i>${user.pronouns}</i>` : nothing}
        ${user.title ? html`<b>${icon('crown')}${user.title}</b>` : nothing}
        <span>${STATUS_WORDS[statusOf(id)]}</span>
      </div>
      <p id="prof-status">${statusLine(user)}</p>
      ${marks(user)}
      <div id="prof-tabs" class="tabs" role="tablist">
        ${TABS.map(([name, words]) => html`<button type="button" role="tab" aria-selected=${name === tab} @click=${switchProfTab(name)}>${words}</button>`)}
      </div>
      <div class="prof-cards">${cards(user)}</div>
      ${plateBar(user, 'bottom')}
    </div>`
}

function resize({ profileSize = 'M' }: PublicProfile) {
  const own = document.querySelector<HTMLElement>('#profile-modal')
  own?.style.setProperty('--wide', `${PROFILE_SIZE_PX[profileSize] + 100}px`)
  own?.style.setProperty('--high', `${PROFILE_SIZE_VH[profileSize]}dvh`)
}

export async function openProfile(id: string) {
  tab = 'about'
  shown = S.users[id] ?? { id, username: unknownLabel(id) }
  // The window opens with what is known: the rest follows.
  const loading = load(id, '?view=1').catch(() => {})
  const closed = dialog('profile-modal', content)
  await loading
  if (shown?.id !== id) return
  resize(shown)
  if (id !== S.user?.id && !shown.bot) api('POST', path`/api/profile/${id}/view`, {}).catch(() => {})
  await closed
}

hear('profile_update', ({ userId }) => {
  if (shown?.id === userId && document.querySelector('#profile-modal[open]')) load(userId).catch(() => {})
})
