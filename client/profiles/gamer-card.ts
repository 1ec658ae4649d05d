/** What someone plays, with whom and on what, and what stands on their shelf. */
import { html } from 'lit-html'
import type { ProfileText } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { copyText } from '../page/notices.ts'
import type { KnownUser } from '../page/state.ts'
import { label } from '../page/words.ts'
import { card, facts, inLine, line } from './profile-card.ts'
import { timeLeft } from './times.ts'
import { zodiacOf } from './zodiac.ts'

/**
 * Adds these fields to the shared record of a known user. All are optional, since a person may be
 * known without them, so the cards below put empty objects in their place.
 */
declare module '../page/state.ts' {
  interface KnownUser {
    gamer?: Partial<Record<ProfileText, string>>
    comp?: Partial<Record<ProfileText, string>>
    shelves?: Partial<Record<'playing' | 'backlog' | 'wishlist' | 'reviews', string>>
  }
}

/**
 * The keys are those under which the gamer form saves the addresses, and the order is the one in
 * which the links appear.
 */
const PLACES = [
  ['tw', 'Twitch'],
  ['yt', 'YouTube'],
  ['twitter', 'Twitter'],
  ['tiktok', 'TikTok'],
  ['steam', 'Steam'],
] as const

const link = (address: string | undefined, words: string) =>
  html`<a href=${U(address)} target="_blank" rel="noopener noreferrer">${words}</a>`

/**
 * The id is encoded so that slashes or question marks in it can't change the path.
 */
export const steamPage = (id: string) => `https://steamcommunity.com/profiles/${encodeURIComponent(id)}`

/**
 * Without a code this gives back the falsy value itself in place of a row, as the conditional rows
 * in gamerCard do.
 */
const crosshair = (code: string | undefined) =>
  code &&
  html`🎯 Crosshair: <code>${code}</code> <button type="button" class="small" @click=${() => copyText(code, 'Crosshair copied')}>Copy</button>`

/**
 * Either the team or the role is enough for a row. The dash comes only with a role.
 */
const team = ({ compTeam, compRole }: NonNullable<KnownUser['comp']>) =>
  (compTeam || compRole) && html`🏆 <b>${compTeam}</b>${compRole ? ` — ${compRole}` : ''}`

const calling = ({ lfgCard }: KnownUser) => {
  // Checked against the clock at each drawing: a call that is still marked open disappears from
  // the card once its time, in milliseconds, has been reached.
  if (!lfgCard?.open || lfgCard.until <= Date.now()) return ''
  const { game, rank, role, mic, note } = lfgCard
  return html`🟢 <b>LFG NOW:</b> ${inLine([game, rank, role])}${mic ? ' 🎙️' : ''}${note ? ` — ${note}` : ''}`
}

/**
 * Shared by both cards. Missing lists count as empty, and an empty list joins to an empty text.
 */
const others = ({ langs = [], lfg = [] }: KnownUser) => [line('🗣️', langs.join(', ')), line('🔎', lfg.join(' · '))]

export const gamerCard = (user: KnownUser) => {
  const { gamer = {}, comp = {}, shelves = {}, platforms = {}, countdowns = [], birthday, mood, steamVerified } = user
  // Filtering before drawing keeps the separators right: the first link that is present gets none,
  // whichever place it belongs to. With no links the length is 0, which is falsy, and the row
  // falls away.
  const links = PLACES.filter(([key]) => platforms[key])
  return facts(label('🎮 Gamer'), [
    line('🎮', inLine([gamer.mainGame, gamer.gameRank])),
    line('🗺️', gamer.favMap),
    line('👥', gamer.team),
    line('🎯', inLine([gamer.sens && `Sens ${gamer.sens}`, gamer.dpi && `${gamer.dpi} DPI`])),
    line('⌨️', gamer.keybinds),
    crosshair(gamer.crosshair),
    line('🖥️', inLine([gamer.cpu, gamer.gpu, gamer.ram, gamer.monitor])),
    line('🎧', gamer.peripherals),
    team(comp),
    line('🥇', comp.compAch),
    line('⏱️', comp.compPBs),
    line('📅', comp.compAvail),
    line('▶️', shelves.playing),
    line('📚', shelves.backlog),
    line('💭', shelves.wishlist),
    line('⭐', shelves.reviews),
    ...others(user),
    line('📍', user.location),
    birthday && `🎂 ${birthday} ${zodiacOf(birthday)}`,
    mood && `Mood: ${mood}`,
    line('🌱', user.learning),
    links.length && html`🔗 ${links.map(([key, name], i) => html`${i ? ' · ' : ''}${link(platforms[key], name)}`)}`,
    steamVerified && html`✅ ${link(steamPage(steamVerified), 'Verified Steam')}`,
    ...countdowns.map(({ label: words, at }) => html`⏳ <b>${words}</b> — ${timeLeft(at)}`),
    calling(user),
  ])
}

/**
 * Reads the same shelves as the gamer card but with written-out headings, and adds the languages
 * and what the person is looking for.
 */
export const shelfCard = (user: KnownUser) => {
  const { playing, backlog, wishlist, reviews } = user.shelves ?? {}
  const rows = [
    playing && html`▶️ Playing: <b>${playing}</b>`,
    line('📚 Backlog:', backlog),
    line('💭 Wishlist:', wishlist),
    line('⭐ Reviews:', reviews),
    ...others(user),
  ]
  // Rows without content are falsy, so a single filled one is enough for the full card. Languages
  // alone count too, even with all shelves empty. Both outcomes carry the same id.
  return rows.some(Boolean)
    ? facts('Shelf', rows, 'prof-shelf')
    : card('Shelf', html`<small>Empty shelf.</small>`, { id: 'prof-shelf' })
}
