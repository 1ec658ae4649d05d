/** What stands on someone's profile, card by card. */
import { html, nothing } from 'lit-html'
import type { ProfileText } from '../../common/records/user.ts'
import { md } from '../messages/markdown.ts'
import { U } from '../page/address.ts'
import { fmtDurCli, tfmt } from '../page/format.ts'
import { iconButton } from '../page/icons.ts'
import { copyText } from '../page/notices.ts'
import { guildMember, type KnownUser, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { aliasOf, memoOf, setAlias, setMemo } from './notes.ts'
import { zodiacOf } from './zodiac.ts'

declare module '../page/state.ts' {
  /** What the world works out for a profile, or takes together there. */
  interface KnownUser {
    views?: number
    visitors?: readonly { by: string }[]
    msgCount?: number
    streak?: number
    joinPos?: number
    commendCount?: number
    minor?: boolean
    gamer?: Partial<Record<ProfileText, string>>
    comp?: Partial<Record<ProfileText, string>>
    shelves?: Partial<Record<'playing' | 'backlog' | 'wishlist' | 'reviews', string>>
    linked?: Partial<Record<string, { handle: string }>>
    steamId?: string
  }
}

const day = (at: string | undefined) =>
  at ? new Date(at).toLocaleDateString([], { day: 'numeric', month: 'short', year: 'numeric' }) : '?'

/** The open guild when they are in it, else the first that both are in. */
const sharedGuild = (id: string) => [S.activeGuild, ...S.guilds].find((guild) => guild && guildMember(guild.id, id))

const card = (title: string, content: unknown, kind = '') =>
  html`<section class="card ${kind}"><h3>${title}</h3>${content}</section>`

/** A line for each thing that is known; no card when nothing is. */
const facts = (title: string, rows: readonly unknown[]) => {
  const known = rows.filter(Boolean)
  return known.length ? card(title, html`<ul class="facts">${known.map((row) => html`<li>${row}</li>`)}</ul>`) : nothing
}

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

const since = ({ id, createdAt }: KnownUser) => {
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

const stats = ({ id, msgCount, streak, commendCount, views, joinPos }: KnownUser) => {
  const together = S.guilds.filter((guild) => guildMember(guild.id, id)).length
  return card(
    'Stats',
    html`<div class="figures">
      ${figure(msgCount, 'messages')}${figure((streak ?? 0) > 1 ? streak : 0, 'day streak')}${figure(commendCount, 'commends')}
      ${figure(views, 'profile views')}${figure(together, 'servers shared')}${figure(joinPos, 'member number')}
    </div>`,
  )
}

const MINUTE = 60_000

/** What their clock shows now, and by which zone. */
const localTime = ({ timezone }: KnownUser) => {
  const { name = '', offsetMin = 0 } = timezone ?? {}
  if (!name && !offsetMin) return nothing
  const here = new Date().getTimezoneOffset() * MINUTE
  const zone = name || `UTC${offsetMin < 0 ? '' : '+'}${offsetMin / 60}`
  return html`🕓 Local time: <b>${tfmt(Date.now() + here + offsetMin * MINUTE)}</b> (${zone})`
}

const short = (address: string) => `${address.slice(0, 6)}…${address.slice(-4)}`

const details = (user: KnownUser) => {
  const { birthday, location, mood, learning, wallets = [], linked, steamVerified, steamId, visitors = [] } = user
  const proven = Object.entries(linked ?? {}).flatMap(([where, own]) => (own ? [[where, own.handle] as const] : []))
  if (steamVerified) proven.push(['Steam', steamId || steamVerified])
  const time = localTime(user)
  return facts('Details', [
    time !== nothing && time,
    location && `📍 ${location}`,
    birthday && `🎂 ${birthday} ${zodiacOf(birthday)}`,
    mood && `Mood: ${mood}`,
    learning && `🌱 ${learning}`,
    wallets.length > 0 &&
      wallets.map(({ chain, address }) => html`<code title=${address}>${chain}:${short(address)}</code> `),
    proven.length > 0 &&
      html`✅ ${proven.map(([where, handle], i) => html`${i ? ' · ' : ''}${where}: <b>${handle}</b>`)}`,
    visitors.length > 0 &&
      `Recently here: ${visitors
        .slice(0, 5)
        .map(({ by }) => nameOf(by))
        .join(', ')}`,
  ])
}

const typedIn = ({ target }: Event) => (target instanceof HTMLInputElement ? target.value : '')

const notes = (id: string) =>
  id === S.user?.id
    ? nothing
    : card(
        'Private notes, only you see these',
        html`
          <label class="field"><span>Your name for them</span><input id="prof-alias" maxlength="24" .defaultValue=${aliasOf(id)} @change=${(event: Event) => setAlias(id, typedIn(event))}></label>
          <label class="field"><span>Memo</span><input id="prof-memo" maxlength="200" .defaultValue=${memoOf(id)} @change=${(event: Event) => setMemo(id, typedIn(event))}></label>`,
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

const texts = (given: object | undefined) =>
  Object.entries(given ?? {})
    .filter(([, words]) => words)
    .map(([name, words]) =>
      card(
        WORDS[name] ?? name,
        name === 'crosshair'
          ? html`<code>${words}</code> ${iconButton('copy', 'Copy', () => copyText(words, 'Crosshair copied'))}`
          : words,
        'half',
      ),
    )

const PLACES = [
  ['tw', 'Twitch'],
  ['yt', 'YouTube'],
  ['twitter', 'Twitter'],
  ['tiktok', 'TikTok'],
  ['steam', 'Steam'],
] as const

const timeLeft = (at: string) => {
  const left = Date.parse(at) - Date.now()
  return left > 0 ? `${fmtDurCli(left)} left` : 'LIVE NOW 🔴'
}

/** Whom they look for, and where else they are found. */
const company = ({ langs = [], lfg = [], platforms = {}, countdowns = [], lfgCard }: KnownUser) => {
  const links = PLACES.filter(([key]) => platforms[key])
  const calling = lfgCard?.open && lfgCard.until > Date.now() ? lfgCard : undefined
  const wanted = calling && [calling.game, calling.rank, calling.role].filter(Boolean).join(' · ')
  return facts('Together', [
    calling && html`🟢 <b>LFG NOW:</b> ${wanted}${calling.mic ? ' 🎙️' : ''}${calling.note ? ` — ${calling.note}` : ''}`,
    lfg.length > 0 && `🔎 ${lfg.join(' · ')}`,
    langs.length > 0 && `🗣️ ${langs.join(', ')}`,
    links.length > 0 &&
      links.map(
        ([key, name], i) =>
          html`${i ? ' · ' : ''}<a href=${U(platforms[key])} target="_blank" rel="noopener">${name}</a>`,
      ),
    ...countdowns.map(({ label, at }) => html`⏳ <b>${label}</b> — ${timeLeft(at)}`),
  ])
}

const orNone = (cards: readonly unknown[], none: string) =>
  cards.some((own) => own !== nothing) ? cards : html`<p class="hint">${none}</p>`

const about = (user: KnownUser) => html`
  ${user.bio ? card('About me', html`<div class="text">${md(user.bio)}</div>`) : nothing}
  ${details(user)}${roles(user.id)}${since(user)}${stats(user)}${notes(user.id)}`

export const TABS = {
  about: { title: 'About', cards: about },
  gamer: {
    title: 'Gamer',
    cards: (user: KnownUser) =>
      orNone([company(user), ...texts({ ...user.gamer, ...user.comp })], 'No gamer card yet.'),
  },
  shelf: { title: 'Shelf', cards: (user: KnownUser) => orNone(texts(user.shelves), 'Empty shelf.') },
} as const
