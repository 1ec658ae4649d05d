/** One's own profile: how one looks here, and what one says of oneself. */
import './profile-form.css'
import { html } from 'lit-html'
import { avaTierOf, bioMaxOf, statusMaxOf } from '../../common/capacities.ts'
import { AVAFX_TIER, AVATAR_FX } from '../../common/looks.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { fieldsOf, lines, type Options, written } from '../page/fields.ts'
import { foldingPart } from '../page/folding.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { avatar } from '../people/avatar.ts'
import { saveSelf } from '../people/own.ts'
import { artForm } from './art-form.ts'
import { avatarShapes } from './avatar-shapes.ts'
import { gamerForm } from './gamer-form.ts'
import { checkLottie, lottieIn } from './lottie-form.ts'
import { pictureButton } from './upload-button.ts'

const { line, area, number, select, flag } = fieldsOf('set')

const named = (value: string) => [value, (value[0]?.toUpperCase() ?? '') + value.slice(1)] as const

/** Motions that everyone has, and those of their tiers. */
const motionsOf = (user: SelfUser): Options => [
  ['', 'None'],
  ...AVATAR_FX.map(named),
  ...Object.entries(AVAFX_TIER).flatMap(([motion, tier]) => (tier <= avaTierOf(user) ? [named(motion)] : [])),
]

const DMS: Options = [
  ['public', 'Anyone'],
  ['servers', 'Same servers only'],
  ['friends', 'Friends only'],
  ['verified', 'Verified email only'],
  ['nobody', 'Nobody'],
]
const REQUESTS = DMS.filter(([level]) => level !== 'friends' && level !== 'verified')
const AGES: Options = [
  [0, 'Any age'],
  [24, '24h+ old'],
  [168, '7d+ old'],
]
const TAG_STYLES: Options = [
  ['plain', 'Plain #1234'],
  ['bracket', 'Bracket [1234]'],
  ['glow', 'Glow #1234'],
  ['gold', 'Gold #1234'],
]

const HOUR = 3_600_000
const TOMORROW = 'tomorrow'
const CLEAR_AFTER: Options = [
  [0, 'Never'],
  [HOUR / 2, '30 minutes'],
  [HOUR, '1 hour'],
  [4 * HOUR, '4 hours'],
  [TOMORROW, 'Tomorrow'],
]

/** The choice that comes nearest to what is left. */
function clearAfter(until: number) {
  const left = until - Date.now()
  return left <= 0 ? 0 : (CLEAR_AFTER.find(([after]) => Number(after) >= left)?.[0] ?? TOMORROW)
}

const clearAt = (chosen: string) => {
  if (chosen === TOMORROW) return new Date().setHours(24, 0, 0, 0)
  return Number(chosen) ? Date.now() + Number(chosen) : 0
}

const walletsIn = (typed: readonly string[]) =>
  typed.map((entry) => {
    const [chain = '', ...address] = entry.split(':')
    return address.length
      ? { chain: chain.trim(), address: address.join(':').trim() }
      : { chain: 'other', address: entry }
  })

const countdownsIn = (typed: readonly string[]) =>
  typed.flatMap((entry) => {
    const [, words, at] = /^(.*\S)\s*@\s*(\d{4}-\d\d-\d\d)$/.exec(entry) ?? []
    return words && at ? [{ label: words, at }] : []
  })

const dayOf = (at: number) =>
  at ? new Date(at - new Date(at).getTimezoneOffset() * 60_000).toISOString().slice(0, 10) : ''

/** Everything that the form says, as the world takes it. What a perk must unlock is sent only where it can be changed. */
function profileIn(data: FormData, user: SelfUser) {
  const own = (name: string) => written(data, name)
  const until = own('lfg-until')
  return {
    ...{ avatarColor: own('color'), avatarFx: own('avafx') },
    ...(data.has('avafx2') && { avatarFx2: own('avafx2') }),
    ...(data.has('avafx3') && { avatarFx3: own('avafx3') }),
    ...{ customStatus: own('status'), statusEmoji: own('statusemoji'), statusExp: clearAt(own('statusexp')) },
    ...(data.has('title') && { title: own('title') }),
    ...(data.has('disc') && own('disc') !== user.discriminator && { discriminator: own('disc') }),
    ...{ pronouns: own('pronouns'), discTheme: own('disctheme'), bio: String(data.get('bio') ?? '') },
    timezone: { name: own('timezone'), offsetMin: Number(own('tzoffset')) },
    ...{ countdowns: countdownsIn(lines(data, 'countdowns')), wallets: walletsIn(lines(data, 'wallets')) },
    lfgCard: {
      ...{ game: own('lfg-game'), rank: own('lfg-rank'), role: own('lfg-role'), note: own('lfg-note') },
      ...{ mic: data.has('lfg-mic'), open: data.has('lfg-open'), until: until ? Date.parse(`${until}T23:59:59`) : 0 },
    },
    privacy: { dms: own('priv-dms'), friends: own('priv-friends'), invites: own('priv-invites') },
    ...{ frMinAgeH: Number(own('frage')), dmHello: own('dmhello'), birthYear: own('birthyear') },
    ...{ dmAuto: data.has('dmauto'), hideTyping: data.has('hidetyping'), privateProfile: data.has('private') },
    ...{ showBirthday: data.has('showbirthday'), showVisitors: data.has('showvisitors') },
    ...(user.founder && { showDiamonds: data.has('show-diamonds') }),
  }
}

async function submit({ currentTarget }: Event) {
  if (!(currentTarget instanceof HTMLButtonElement) || !currentTarget.form || !S.user) return
  const data = new FormData(currentTarget.form)
  const saved = await saveSelf({ ...profileIn(data, S.user), ...lottieIn(data) }, currentTarget)
  if (!saved) return
  toast('Profile saved ✅')
  checkLottie(saved, lottieIn(data))
}

/** Moving pictures are worn as they are: a frame of them would stand still. */
async function takePicture(file: File) {
  if (file.type !== 'image/gif') return (await import('./crop.ts')).openCrop(file)
  const sent = await attempt(() => uploadFetch(file))
  if (sent) await wearPicture(sent.url)
}

async function wearPicture(avatar: string) {
  if (await saveSelf({ avatar })) toast(avatar ? '🖼️ Avatar updated' : 'Avatar image removed')
}

const look = (user: SelfUser) => {
  const tier = avaTierOf(user)
  const motions = motionsOf(user)
  return html`
    <div class="two">
      <label class="field"><span>Display color</span><input type="color" id="set-color" name="color" .defaultValue=${user.avatarColor}></label>
      ${select('avafx', 'Avatar motion FX', motions, user.avatarFx)}
      ${tier >= 4 ? select('avafx2', 'Motion slot 2', motions, user.avatarFx2) : ''}
      ${tier >= 5 ? select('avafx3', 'Motion slot 3', motions, user.avatarFx3) : ''}
    </div>
    ${avatarShapes(user)}`
}

const says = (user: SelfUser) => {
  const owns = (perk: string) => user.entitlements.includes(perk)
  const mayTitle = owns('title_flair') || owns('title_flair2')
  return html`
    <div class="two">
      ${line('status', 'Custom status', user.customStatus, { most: statusMaxOf(user) })}
      ${line('statusemoji', 'Status emoji', user.statusEmoji, { most: 12 })}
      ${select('statusexp', 'Clear status after', CLEAR_AFTER, clearAfter(user.statusExp))}
      ${line('pronouns', 'Pronouns', user.pronouns, { most: 40 })}
      ${mayTitle ? line('title', 'Custom title 👑', user.title, { most: owns('title_flair2') ? 120 : 60 }) : ''}
      ${owns('disc_custom') ? line('disc', 'Custom # tag 👑', user.discriminator, { most: 4 }) : ''}
      ${select('disctheme', '# tag style', TAG_STYLES, user.discTheme ?? 'plain')}
    </div>
    ${area('bio', 'Bio (Markdown)', user.bio, { most: bioMaxOf(user) })}`
}

const more = ({ timezone, countdowns, wallets = [] }: SelfUser) => html`
  <div class="two">
    ${line('timezone', 'Timezone', timezone?.name, { most: 40, hint: Intl.DateTimeFormat().resolvedOptions().timeZone })}
    ${number('tzoffset', 'UTC offset (min)', timezone?.offsetMin ?? 0, [-720, 840, 15])}
  </div>
  ${area('countdowns', 'Countdowns (one per line, max 3)', countdowns.map(({ label: words, at }) => `${words} @ ${at.slice(0, 10)}`).join('\n'), { hint: 'Label @ YYYY-MM-DD' })}
  ${area('wallets', 'Link wallets (one per line)', wallets.map(({ chain, address }) => `${chain}:${address}`).join('\n'), { hint: 'btc:address' })}`

const calling = ({ lfgCard: { game, rank, role, mic, note, open, until } }: SelfUser) => html`
  <div class="two">
    ${line('lfg-game', 'Game', game, { most: 40 })}${line('lfg-rank', 'Rank', rank, { most: 40 })}
    ${line('lfg-role', 'Role', role, { most: 40 })}${line('lfg-note', 'Note', note, { most: 120 })}
    <label class="field"><span>Until (up to a week ahead)</span><input type="date" id="set-lfg-until" name="lfg-until" .defaultValue=${dayOf(until)}></label>
  </div>
  ${flag('lfg-mic', 'Mic', mic)}${flag('lfg-open', 'LFG open', open)}`

const reach = ({ privacy, frMinAgeH, dmHello, birthYear, ...user }: SelfUser) => html`
  <div class="two">
    ${select('priv-dms', 'Direct messages', DMS, privacy.dms ?? 'public')}
    ${select('priv-friends', 'Friend requests', REQUESTS, privacy.friends ?? 'public')}
    ${select('priv-invites', 'Their invite links', REQUESTS, privacy.invites ?? 'public')}
    ${select('frage', 'Friend requests: min account age', AGES, frMinAgeH)}
    ${line('dmhello', 'First-DM greeting', dmHello, { most: 140 })}
    ${line('birthyear', 'Birth year', String(birthYear), { most: 4 })}
  </div>
  ${flag('dmauto', 'Status auto-replies in DMs', user.dmAuto)}
  ${flag('private', 'Private profile (friends only)', user.privateProfile)}
  ${flag('hidetyping', 'Hide my typing', user.hideTyping)}
  ${flag('showbirthday', 'Show birthday', user.showBirthday !== false)}
  ${flag('showvisitors', 'Show recent visitors', user.showVisitors)}
  ${user.founder ? flag('show-diamonds', 'Show my diamonds', user.showDiamonds) : ''}`

export const profilePane = () => {
  const { user } = S
  if (!user) return ''
  return html`
    <div class="own-face">
      ${avatar(user.id)}
      <div class="line">
        ${pictureButton('set-avatar-file', 'Upload a picture', takePicture, 'main')}
        <button type="button" id="set-avatar-remove" ?disabled=${!user.avatar} @click=${() => wearPicture('')}>Remove image</button>
      </div>
    </div>
    <div class="parts">
      ${foldingPart('pf-name', '🏷️ Name, status & bio', says(user))}
      ${foldingPart('pf-look', '👤 Avatar & look', look(user))}
      ${foldingPart('pf-links', '🔗 Time, countdowns & wallets', more(user))}
      ${foldingPart('pf-lfg', '🔎 Looking-for-group card', calling(user))}
      ${foldingPart('pf-privacy', '🛡️ Who can reach me', reach(user))}
      <button type="button" class="main" id="save-profile" @click=${submit}>Save profile</button>
    </div>
    <div class="parts">
      ${foldingPart('pf-gamer', '🎮 Gamer card', gamerForm(user))}
      ${foldingPart('pf-studio', '🎨 Art & style', artForm(user))}
    </div>`
}
