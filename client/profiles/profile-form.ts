/** One's own profile: how one looks here, and what one says of oneself. */
import './profile-form.css'
import { html } from 'lit-html'
import { avaTierOf, bioMaxOf, statusMaxOf } from '../../common/capacities.ts'
import { AVAFX_TIER, AVATAR_FX } from '../../common/looks.ts'
import type { SelfUser, Status } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { ambCheck, ambTierName } from '../media/video-length.ts'
import { fieldsOf, type Options } from '../page/fields.ts'
import { foldingPart } from '../page/folding.ts'
import { attempt, toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { chooseStatus, shownStatus } from '../people/accounts.ts'
import { avatar } from '../people/avatar.ts'
import { saveSelf } from '../people/own.ts'
import { bannerForm, framesForm, studioForm } from './art-form.ts'
import { avatarShapes } from './avatar-shapes.ts'
import { clipsForm } from './clips-form.ts'
import { gamerForm } from './gamer-form.ts'
import { linksForm, steamForm } from './linked-form.ts'
import { profileIn, refusedOf } from './profile-body.ts'
import { reachForm } from './reach-form.ts'
import { serverProfileForm } from './server-profile-form.ts'
import { followDraft, forgetDraft, settingsPreview } from './settings-preview.ts'
import { songForm } from './song-form.ts'
import { CLEAR_AFTER, clearAfter } from './times.ts'
import { fileButton } from './upload-button.ts'

/**
 * The first argument of these helpers is the field's name, which profileIn reads back from the
 * form. A name changed here must be changed there too, or the value is no longer saved.
 */
const { line, area, number, select, flag } = fieldsOf('set')

/**
 * Makes an option from a bare value: 'spin' gives ['spin', 'Spin']. An empty string stays empty
 * instead of failing on its first letter.
 */
const named = (value: string) => [value, (value[0]?.toUpperCase() ?? '') + value.slice(1)] as const

/** Motions that everyone has, and those of their tiers. */
const motionsOf = (user: SelfUser): Options => [
  ['', 'None'],
  ...AVATAR_FX.map(named),
  ...Object.entries(AVAFX_TIER).flatMap(([motion, tier]) => (tier <= avaTierOf(user) ? [named(motion)] : [])),
]

/**
 * The first of each pair is saved as discTheme, which the profile's head uses as a CSS class;
 * 'bracket' also changes how the tag is written.
 */
const TAG_STYLES: Options = [
  ['plain', 'Plain #1234'],
  ['bracket', 'Bracket [1234]'],
  ['glow', 'Glow #1234'],
  ['gold', 'Gold #1234'],
]
const PRESENCE: readonly (readonly [Status, string])[] = [
  ['online', 'Online'],
  ['idle', 'Idle'],
  ['dnd', 'Busy'],
  ['invisible', 'Invisible'],
]

/** A background that plays may be as long as their tier allows. */
async function isTooLong(address: unknown) {
  // Only a new address that names an mp4 or webm is measured. The one already worn passes, so
  // saving other fields never waits for it. The pattern isn't tied to the end, so an address with
  // a query after the extension is checked too.
  if (typeof address !== 'string' || address === S.user?.profileBg || !/\.(mp4|webm)/i.test(address)) return false
  toast('🌌 Checking profile video length…')
  const { ok, needMin, haveMin } = await ambCheck(address)
  if (!ok)
    toast(
      html`⚠️ That video needs <b>${ambTierName(needMin)}</b> — you have ${ambTierName(haveMin)} (💎 Shop → Upgrades)`,
    )
  return !ok
}

async function save(form: HTMLFormElement, user: SelfUser, button: HTMLElement) {
  // The form is read once, before anything is awaited, so what is typed during the save is not
  // part of it.
  const data = new FormData(form)
  const asked = profileIn(data, user)
  // Stops before anything is sent: one video that is too long holds back the whole form, and
  // isTooLong has already told the user why.
  if (await isTooLong(asked.profileBg)) return
  const saved = await saveSelf(asked, button)
  // A failed save leaves the draft alone, so the preview keeps what was typed. The draft is
  // forgotten only after this point.
  if (!saved) return
  forgetDraft()
  // Activity is not in the profile that profileIn builds. It is kept in the settings instead,
  // trimmed, cut to 60 characters, and stored as null when empty.
  const activity = String(data.get('activity') ?? '')
    .trim()
    .slice(0, 60)
  changeSettings({ activity: activity || null })
  // asked.status is there only if the chosen presence differs from the one shown before, so an
  // untouched field doesn't set the status again.
  if (asked.status) chooseStatus(saved.status)
  const { customStatus, statusEmoji = '' } = saved
  tell('presence', { activity, customStatus, statusEmoji })
  toast('Profile saved ✅')
  // Compares what was asked with what came back. The save itself has succeeded by now; this names
  // the art fields whose value was not taken over.
  const refused = refusedOf(asked, saved)
  if (refused.length) toast(`⚠️ Not taken: ${refused.join(', ')} — check the address, or see 💎 Shop`)
}

function submit({ currentTarget: button }: Event) {
  // The button finds its form through button.form, so the pane has to be placed inside a form
  // element. Without one, or with nobody signed in, the click does nothing.
  if (button instanceof HTMLButtonElement && button.form && S.user) return save(button.form, S.user, button)
  return undefined
}

/** Moving pictures are worn as they are: a frame of them would stand still. */
async function takePicture(file: File) {
  // The cropper is loaded only when a picture needs it. GIFs skip it and go on to the upload.
  if (file.type !== 'image/gif') return (await import('./crop.ts')).openCrop(file)
  const sent = await attempt(() => uploadFetch(file))
  // Saved at once, without waiting for the Save profile button, and only if the upload gave an
  // answer.
  if (sent && (await saveSelf({ avatar: sent.url })))
    toast('✅ Animated avatar set (GIFs skip the cropper so they stay animated)')
}

async function dropPicture({ currentTarget }: Event) {
  // An empty avatar takes the picture away, also at once and apart from the rest of the form.
  if (await saveSelf({ avatar: '' }, currentTarget)) toast('Avatar image removed')
}

const look = (user: SelfUser) => {
  const tier = avaTierOf(user)
  const motions = motionsOf(user)
  // Slot 2 opens at tier 4 and slot 3 at tier 5. Below that, a disabled select without a name
  // stands in its place, so the form sends nothing for it and profileIn leaves the saved motion
  // out of the change.
  const slot = (name: string, words: string, chosen: string, from: number) =>
    tier >= from
      ? select(name, words, motions, chosen)
      : html`<label class="field" title="Needs Avatar FX Tier ${from}"><span>${words} (T${from} mix)</span><select id="set-${name}" disabled><option>Needs Avatar FX Tier ${from}</option></select></label>`
  return html`
    <div class="two">
      <label class="field"><span>Display color</span><input type="color" id="set-color" name="color" .defaultValue=${user.avatarColor}></label>
      ${select('avafx', 'Avatar motion FX', motions, user.avatarFx)}
      ${slot('avafx2', 'Motion slot 2', user.avatarFx2, 4)}${slot('avafx3', 'Motion slot 3', user.avatarFx3, 5)}
    </div>
    ${avatarShapes(user)}`
}

const says = (user: SelfUser) => {
  const owns = (perk: string) => user.entitlements.includes(perk)
  // Either perk opens the title, and title_flair2 raises its limit from 60 to 120. A disabled
  // field is not part of FormData, so without a perk the title is left out of the save instead of
  // being emptied.
  const mayTitle = owns('title_flair') || owns('title_flair2')
  return html`
    <div class="two">
      ${line('status', 'Custom status', user.customStatus, { most: statusMaxOf(user) })}
      ${line('statusemoji', 'Status emoji', user.statusEmoji, { most: 12 })}
      ${select('statusexp', 'Clear status after', CLEAR_AFTER, clearAfter(user.statusExp))}
      ${line('title', 'Custom title 👑', user.title, { most: owns('title_flair2') ? 120 : 60, disabled: !mayTitle, hint: mayTitle ? '' : 'Needs the Custom Title perk' })}
      ${line('pronouns', 'Pronouns', user.pronouns, { most: 40 })}
      ${line('timezone', 'Timezone', user.timezone?.name, { most: 40, hint: Intl.DateTimeFormat().resolvedOptions().timeZone })}
      ${number('tzoffset', 'UTC offset (min)', user.timezone?.offsetMin ?? 0, [-720, 840, 15])}
    </div>`
}

/**
 * Countdowns are written in the shape that countdownsIn reads back, with the date cut to its first
 * ten characters. Lines that don't fit that shape are dropped on saving.
 */
const lists = ({ countdowns, statusList }: SelfUser) => html`
  ${area('statuslist', 'Status playlist (one per line — rotates hourly)', statusList.join('\n'), { most: 4_200 })}
  ${area('countdowns', 'Countdowns (Label @ YYYY-MM-DD, one per line, max 3)', countdowns.map(({ label: words, at }) => `${words} @ ${at.slice(0, 10)}`).join('\n'), { most: 300, hint: 'Label @ YYYY-MM-DD' })}`

/**
 * Shifts the moment by the local offset so that the ISO text gives the local day. At UTC-5, the
 * end of 5 January is 04:59:59 UTC on the 6th; taking off 300 minutes brings it back to the 5th.
 * An until of 0 means no date and leaves the field empty.
 */
const dayOf = (at: number) =>
  at ? new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString().slice(0, 10) : ''

/**
 * profileIn sends this card whole on each save, so a field emptied here is emptied there, and the
 * chosen day counts until 23:59:59 local time.
 */
const calling = ({ lfgCard: { game, rank, role, mic, note, open, until } }: SelfUser) => html`
  <div class="two">
    ${line('lfg-game', 'Game', game, { most: 40 })}${line('lfg-rank', 'Rank', rank, { most: 40 })}
    ${line('lfg-role', 'Role', role, { most: 40 })}${line('lfg-note', 'Note', note, { most: 120 })}
    <label class="field"><span>Until (up to a week ahead)</span><input type="date" id="set-lfg-until" name="lfg-until" .defaultValue=${dayOf(until)}></label>
  </div>
  ${flag('lfg-mic', 'Mic', mic)}${flag('lfg-open', 'LFG open', open)}`

const social = (user: SelfUser) => {
  // Without the perk the tag field is disabled and reads as empty, and profileIn then sends no
  // discriminator.
  const mayTag = user.entitlements.includes('disc_custom')
  return html`
    ${area('bio', 'Bio (Markdown preview)', user.bio, { most: bioMaxOf(user) })}
    <b>Live preview 👀</b>
    ${settingsPreview()}
    <div class="two">
      ${select('presence', 'Presence', PRESENCE, shownStatus())}
      ${line('activity', 'Activity', S.settings.activity ?? '', { most: 60 })}
      ${line('disc', 'Custom # tag 👑', user.discriminator, { most: 4, disabled: !mayTag })}
      ${select('disctheme', '# tag style', TAG_STYLES, user.discTheme || 'plain')}
    </div>
    ${bannerForm(user)}
    ${steamForm(user)}`
}

/**
 * Finished parts handed in by the caller; profilePane places them in its folds without looking
 * inside.
 */
interface Others {
  wearing: unknown
  wishlist: unknown
  privacy: unknown
}

/** Parts that belong to higher floors stand between those of this one. */
export const profilePane = ({ wearing, wishlist, privacy }: Others) => {
  const { user } = S
  if (!user) return ''
  // The avatar buttons stand outside the parts because they save by themselves. Inside, one input
  // listener hears every field as its events bubble up, and feeds the draft for the live preview.
  return html`
    <div class="own-face">
      ${avatar(user.id)}
      <div class="line">
        ${fileButton('set-avatar-file', 'Upload a picture', takePicture, { look: 'main' })}
        <button type="button" id="set-avatar-remove" ?disabled=${!user.avatar} @click=${dropPicture}>Remove image</button>
      </div>
    </div>
    <div class="parts" @input=${followDraft}>
      ${foldingPart('pf-look', '👤 Avatar & look', look(user))}
      ${foldingPart('pf-name', '🏷️ Name, status & title', says(user))}
      ${foldingPart('pf-frames', '🖼️ Frames & avatar art', framesForm(user))}
      ${foldingPart('pf-links', '🔗 Links, audio & lists', html`${linksForm()}${clipsForm(user)}${lists(user)}`)}
      ${foldingPart('pf-lfg', '🔎 Looking-for-group card', calling(user))}
      ${foldingPart('pf-social', '🌐 Social, tag & bio', social(user))}
      ${foldingPart('pf-wish', '💝 Wishlist', wishlist)}
      ${foldingPart('pf-server', '🏠 Server profile', serverProfileForm())}
      ${foldingPart('pf-gamer', '🎮 Gamer card', gamerForm(user))}
      ${foldingPart('pf-style', '✨ Style, badges & showcase', wearing)}
      ${foldingPart('pf-studio', '🎨 Art Studio', html`${songForm(user)}${studioForm(user)}`)}
      ${foldingPart('pf-privacy', '🔒 Privacy, blocks & mutes', html`${reachForm(user)}${privacy}`)}
      <button type="button" class="main" id="save-profile" @click=${submit}>Save profile</button>
    </div>`
}
