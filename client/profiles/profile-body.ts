/** Everything that the profile's form says, as the world takes it. */
import type { SelfUser } from '../../common/records/user.ts'
import { lines, written } from '../page/fields.ts'
import { shownStatus } from '../people/accounts.ts'
import { isAddress } from '../people/worn.ts'
import { statusExpCli } from './times.ts'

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

/** Fields that the form shows as they are, and those of another name there. */
const TEXTS = {
  ...{ avatarColor: 'color', avatarFx: 'avafx', avatarFx2: 'avafx2', avatarFx3: 'avafx3', title: 'title' },
  ...{ customStatus: 'status', statusEmoji: 'statusemoji', pronouns: 'pronouns', discTheme: 'disctheme' },
  ...{ frameUrl: 'frameurl', decoGif: 'decogif-url', lottie: 'lottie-url', bannerLottie: 'bannerlot-url' },
  ...{ dmHello: 'dmhello', birthYear: 'birthyear', steamId: 'steamid', profileCss: 'profilecss', bio: 'bio' },
} as const

/** Those that may go without the form's saying so: what a perk must unlock can't be changed without it. */
const textsIn = (data: FormData) =>
  Object.fromEntries(
    Object.entries(TEXTS).flatMap(([field, name]) => (data.has(name) ? [[field, written(data, name)]] : [])),
  )

/** An uploaded clip or picture is not shown as an address: an empty field leaves it as it is. */
const addressIn = (data: FormData, name: string, now: string) =>
  written(data, name) || (now.startsWith('/uploads/') ? now : '')

export function profileIn(data: FormData, user: SelfUser) {
  const own = (name: string) => written(data, name)
  const until = own('lfg-until')
  const tag = own('disc')
  const plate = own('plate-art')
  return {
    ...textsIn(data),
    // Who is incognito on this device stays so.
    ...(own('presence') !== shownStatus() && { status: own('presence') }),
    statusExp: statusExpCli(own('statusexp')),
    ...(tag && tag !== user.discriminator && { discriminator: tag }),
    timezone: { name: own('timezone'), offsetMin: Number(own('tzoffset')) },
    ...{ countdowns: countdownsIn(lines(data, 'countdowns')), wallets: walletsIn(lines(data, 'wallets')) },
    statusList: lines(data, 'statuslist'),
    ...(data.has('bannerslides') && { bannerSlides: lines(data, 'bannerslides') }),
    pronun: addressIn(data, 'pronun-url', user.pronun),
    ...(data.has('profilebg-url') && { profileBg: addressIn(data, 'profilebg-url', user.profileBg) }),
    ...(data.has('plate-art') && (plate || isAddress(user.plate)) && { plate }),
    ...(own('steamkey') && { steamKey: own('steamkey') }),
    lfgCard: {
      ...{ game: own('lfg-game'), rank: own('lfg-rank'), role: own('lfg-role'), note: own('lfg-note') },
      ...{ mic: data.has('lfg-mic'), open: data.has('lfg-open'), until: until ? Date.parse(`${until}T23:59:59`) : 0 },
    },
    privacy: { dms: own('priv-dms'), friends: own('priv-friends'), invites: own('priv-invites') },
    frMinAgeH: Number(own('frage')),
    ...{ hideTyping: data.has('hidetyping'), privateProfile: data.has('private') },
    ...{ showBirthday: data.has('showbirthday'), showVisitors: data.has('showvisitors') },
    ...(user.founder && { showDiamonds: data.has('show-diamonds') }),
  }
}

const ART = {
  ...{ frameUrl: 'Animated frame', decoGif: 'Graffiti', lottie: 'Lottie deco', bannerLottie: 'Animated background' },
  ...{ profileBg: 'Profile background', plate: 'Nameplate art', pronun: 'Pronunciation', title: 'Custom title' },
} as const

/** What the world left as it was: an address that is no picture, or one that needs a perk. */
export const refusedOf = (asked: object, saved: SelfUser) =>
  Object.entries(ART).flatMap(([field, words]) => {
    const wanted = Reflect.get(asked, field)
    return wanted && wanted !== Reflect.get(saved, field) ? [words] : []
  })
