/** Who the profile is about: their face, their name as they wear it, and what they are up to. */
import { html, nothing } from 'lit-html'
import { AVATAR_SIZE_PX } from '../../common/looks.ts'
import { U } from '../page/address.ts'
import { actDur } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { guildMember, type KnownUser, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { ageTierOf } from '../people/age-titles.ts'
import { avatar, STATUS_WORDS, statusOf } from '../people/avatar.ts'
import { perkOf } from '../people/perks.ts'
import { badge, plate } from '../people/wearing.ts'
import { showcaseButton, showcaseEditor } from './own-showcase.ts'
import { bannerOf } from './profile-banner.ts'

/** Where their nameplate lies: on the name, or on a bar of its own. */
const platePlace = ({ plate: own, showPlate, profilePlatePos = 'name' }: KnownUser) =>
  showPlate === false ? undefined : own ? profilePlatePos : 'name'

/**
 * Can be asked for both places, as platePlace gives one answer and at most one bar is drawn. A
 * plate that belongs on the name is drawn by profileHead instead, and a hidden one matches no
 * place.
 */
export const plateBar = (user: KnownUser, place: 'top' | 'bottom') =>
  platePlace(user) === place
    ? html`<div class="plate-bar ${place}" id="prof-plate-${place}">${plate(user.id, user.username)}</div>`
    : nothing

/** The number after the name, as its owner likes it. */
const discTag = ({ discriminator, discTheme = 'plain' }: KnownUser) =>
  discriminator
    ? html`<span class="disc ${discTheme}">${discTheme === 'bracket' ? `[${discriminator}]` : `#${discriminator}`}</span>`
    : nothing

const tagOf = ({ username, id, discriminator }: KnownUser) =>
  `@${username ?? id}${discriminator ? `#${discriminator}` : ''}`

async function copyTag(user: KnownUser) {
  // Both outcomes become a boolean, so a refused clipboard ends in a toast and not in an unhandled
  // rejection.
  const copied = await navigator.clipboard.writeText(tagOf(user)).then(
    () => true,
    () => false,
  )
  toast(copied ? 'Tag copied 📋' : '⚠️ copy failed')
}

const copyButton = (user: KnownUser) => {
  // The first five entries of the name history go into the tip; with none, the tip explains the
  // button instead.
  const before = (user.nameHistory ?? [])
    .slice(0, 5)
    .map(({ username, discriminator }) => `${username}#${discriminator}`)
  const tip = before.length ? `Previously: ${before.join(', ')}` : 'Copy username + tag'
  return html`<button type="button" class="link" id="prof-copy" data-tip=${tip} @click=${() => copyTag(user)}><span id="prof-copy-text">@${user.username ?? user.id}${discTag(user)}</span></button>`
}

/**
 * Gives back a click handler, so the sound is made only on the click. A rejected play, for
 * instance one the browser blocks, ends in the toast.
 */
const say = (clip: string) => () => new Audio(U(clip)).play().catch(() => toast('⚠️ Audio blocked'))

const sub = (user: KnownUser) => html`
  <div id="prof-sub">
    ${copyButton(user)}
    ${user.coowner && !user.founder ? html`<b>${label('👑 CO-OWNER')}</b>` : nothing}
    ${user.pronouns ? html`<i>${user.pronouns}</i>` : nothing}
    ${user.title ? html`<b>${icon('crown')}<span>${user.title}</span></b>` : nothing}
    <span>${STATUS_WORDS[statusOf(user.id)]}</span>
    ${user.bot ? html`<span>✓ APP</span>` : nothing}
    ${user.pronun ? html`<button type="button" class="small" data-tip="Hear name pronunciation" @click=${say(user.pronun)}>${label('🔊 Name')}</button>` : nothing}
  </div>`

const doing = ({ id, privateProfile, customStatus, statusEmoji }: KnownUser) => {
  // Comes first so that a private profile gives others neither activity nor status. Its owner
  // still sees the usual line.
  if (privateProfile && id !== S.user?.id) return html`<i>🔒 Private profile</i>`
  const live = S.presence[id]
  // Must stand before the fallbacks below, or the saved custom status would still show for someone
  // invisible.
  if (live?.status === 'invisible') return 'No status'
  // Activity comes either as plain text or as an object with a name; both end up as text here.
  const activity = typeof live?.activity === 'string' ? live.activity : live?.activity?.name
  // A running activity wins over words of one's own. Next comes the live custom status, and if
  // that is empty, the saved one. With no activity, the emoji 🎧 and the words 'on a break' become
  // '🎧 on a break'.
  const words = activity ? `🎮 Playing ${activity}${live ? actDur(live) : ''}` : live?.customStatus || customStatus
  const emoji = live?.statusEmoji || statusEmoji
  return words || emoji ? [emoji, words].filter(Boolean).join(' ') : 'No status'
}

const statusLines = (user: KnownUser) => {
  // The empty object lets both names be read as undefined when no server is open or the user is
  // not a member there.
  const { status, snick } = (S.guildId && guildMember(S.guildId, user.id)) || {}
  return html`
    <div id="prof-status">
      <p>${doing(user)}</p>
      ${status ? html`<p>🏠 in ${S.activeGuild?.name}: ${status}</p>` : nothing}
      ${snick ? html`<p>🏷️ here as <b>${snick}</b></p>` : nothing}
    </div>`
}

type Limit = readonly [way: 'dms' | 'friends' | 'invites', level: string, words: string, tip: string]

/**
 * Chips appear in this order. A user has one level for each way, so at most one chip per way
 * matches, and a level that isn't listed shows none.
 */
const LIMITS: readonly Limit[] = [
  ['dms', 'nobody', '🔇 NO DMs', 'This user has DMs turned off'],
  ['dms', 'friends', '👥 FRIEND DMs', 'DMs: friends only'],
  ['dms', 'servers', '🏠 SERVER DMs', 'DMs: same servers only'],
  ['friends', 'nobody', '📨 NO REQUESTS', 'Not taking friend requests'],
  ['friends', 'servers', '🏠 SERVER REQUESTS', 'Friend requests: same servers only'],
  ['invites', 'nobody', '✉️ NO INVITES', 'Their invite links are closed'],
  ['invites', 'servers', '🏠 SERVER INVITES', 'Invite links: same servers only'],
  ['dms', 'verified', '✔️ VERIFIED DMs', 'DMs: verified email only'],
]

const chip = (words: string, tip: string) => html`<span title=${tip}>${label(words)}</span>`

const facts = (user: KnownUser) => {
  const age = ageTierOf(user)
  // Without an age title this text is built from undefined, but it is used only where age exists.
  // One month reads '1 month', three read '3 months'.
  const months = `${age?.month} month${age?.month === 1 ? '' : 's'}`
  // Zero or unset means no minimum age, and no chip.
  const hours = user.frMinAgeH
  return html`
    <div class="chips">
      ${user.bot ? chip('🤖 BOT', 'Bot') : nothing}
      ${age ? html`<span title="Member for ${months} — account-age title, automatic">${age.glyph} ${age.name}</span>` : nothing}
      ${LIMITS.filter(([way, level]) => user.privacy?.[way] === level).map(([, , words, tip]) => chip(words, tip))}
      ${hours ? chip(`🔞 ${hours}h+ REQUESTS`, `Friend requests: ${hours}h+ old accounts only`) : nothing}
      ${user.minor ? chip('🧒 MINOR', 'Minor — protected') : nothing}
    </div>`
}

const face = (user: KnownUser) => {
  const { id, avatarSize = 'M', effect } = user
  // The picture worn in the open server goes before the general one; an empty one falls back to
  // it.
  const own = S.guildId ? guildMember(S.guildId, id)?.savatar : ''
  // The ring follows the banner actually shown, so one set for this server counts here, or else an
  // effect of the user's own.
  const isRinged = effect || perkOf(bannerOf(user))?.anim
  // The disc is a fifth wider than the picture, which leaves room around it: 100 px would give
  // 120px.
  return html`<span class="face ${isRinged ? 'ringed' : ''}" style="--disc: ${AVATAR_SIZE_PX[avatarSize] * 1.2}px">${avatar(id, undefined, true, own || user.avatar)}</span>`
}

export const profileHead = (user: KnownUser, first: unknown) => {
  const { id, username, showName, title = '' } = user
  const isOwn = id === S.user?.id
  // The plate is drawn here only if its place is the name. Otherwise the heading holds the bare
  // username, and plateBar draws the plate if it is shown at all.
  const name = platePlace(user) === 'name' ? plate(id, username) : username
  // With showName off, the name stays in the heading and only gets the class 'spoken'. A title of
  // more than 60 characters, which the form allows with the larger title perk, marks the heading
  // as 'long-title'.
  return html`
    <div id="prof-head">
      ${face(user)}
      <div id="prof-badges">${user.badges?.map((own) => badge(user, own))}${isOwn ? showcaseButton() : nothing}</div>
    </div>
    ${isOwn ? showcaseEditor() : nothing}
    <div id="prof-who">
      <div>
        <h2 id="prof-name" class="${showName === false ? 'spoken' : ''} ${title.length > 60 ? 'long-title' : ''}">${name}</h2>
        ${sub(user)}${statusLines(user)}
      </div>
      <div class="line">${first}</div>
    </div>
    ${facts(user)}`
}
