/** What a profile says about someone: their words, their time here, and what others did for them. */
import { html, nothing } from 'lit-html'
import { translateText } from '../messages/translate.ts'
import { inScreenLanguage } from '../messages/translate-screen.ts'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { typedAt } from '../page/fields.ts'
import { tfmt } from '../page/format.ts'
import { toast } from '../page/notices.ts'
import { ent, guildMember, type KnownUser, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { aliasOf, keepNotes, memoOf } from './notes.ts'
import { ownRoles } from './own-roles.ts'
import { card, facts } from './profile-card.ts'
import { roleChip, sharedGuild } from './role-chip.ts'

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
    /** They confirmed their address and log in with two factors. */
    verifiedHuman?: boolean
    linked?: Partial<Record<string, { handle: string }>>
    steamId?: string
  }
}

/**
 * A missing or empty date shows as '?', anything else in the reader's own locale.
 */
const day = (at: string | undefined) =>
  at ? new Date(at).toLocaleDateString([], { day: 'numeric', month: 'short', year: 'numeric' }) : '?'

/**
 * Stands in when the bot isn't found in the open server or names no commands there.
 */
const COMMANDS = ['/help', '/poll', '/roll', '/flip', '/8ball', '/server', '/whoami', '/giphy']

const botCommands = (id: string) => {
  // The default fills in only for undefined, so a bot with an empty list shows no commands at all.
  const { commands = COMMANDS } = S.activeGuild?.bots?.find(({ userId }) => userId === id) ?? {}
  return html`
    <div class="well">
      🤖 <b>Bot commands</b> — type in any channel
      <p>${commands.map((command) => html`<code>${command}</code> `)}</p>
    </div>`
}

const aboutMe = (user: KnownUser) => {
  // In an open server the bio written for it wins. An empty one falls back to the general bio, and
  // the house note below then stays away.
  const own = S.guildId ? guildMember(S.guildId, user.id)?.sbio : ''
  const bio = own || user.bio
  return card(
    'About me',
    html`
      <div class="text">${bio ? inScreenLanguage(bio) : html`<small>No bio yet</small>`}</div>
      ${bio ? html`<button type="button" class="quiet small" @click=${() => translateText(bio)}>${label('🌐 Translate bio')}</button>` : nothing}
      ${own ? html`<small>🏠 server bio</small>` : nothing}
      ${user.bot ? botCommands(user.id) : nothing}`,
    { id: 'prof-bio' },
  )
}

const roles = ({ id, hideRanks }: KnownUser) => {
  const guild = sharedGuild(id)
  const member = guild && guildMember(guild.id, id)
  if (!guild || !member) return nothing
  // Keeps the order of the member's own list and drops ids that the server has no role for.
  const own = member.roles.flatMap((roleId) => guild.roles.filter((role) => role.id === roleId))
  // Someone who hides their ranks loses just the roles whose id begins with qr_; the others still
  // show.
  const shown = own.filter((role) => !(hideRanks && role.id.startsWith('qr_')))
  return card(
    `Roles in ${guild.name}`,
    html`
      ${shown.length ? html`<div class="chips">${shown.map(roleChip)}</div>` : html`<small>No roles yet</small>`}
      ${id === S.user?.id ? ownRoles(guild) : nothing}`,
    { kind: 'half', id: 'prof-roles-card' },
  )
}

const since = ({ id, createdAt }: KnownUser) => {
  const guild = sharedGuild(id)
  const joined = guild && guildMember(guild.id, id)?.joinedAt
  return card(
    'Member since',
    html`<b>${day(createdAt)}</b>${joined ? html`<br><small>${guild.name} since ${day(joined)}</small>` : nothing}`,
    { kind: 'half', id: 'prof-since' },
  )
}

interface Views {
  count: number
  views?: readonly { by: string }[]
}

/** Who looked at one's own profile, for those who may know. */
const ownViews = fetched((id: string) => api<Views>('GET', path`/api/users/${id}/views`))

/**
 * Loads only for one's own profile and with either of the two perks. Otherwise nothing is asked
 * for here, and stats falls back on the count that came with the user.
 */
export function askViews(id: string) {
  if (id === S.user?.id && (ent().includes('views_t1') || ent().includes('views_t2'))) ownViews.load(id)
}

const isNamed = (name: string) => !name.startsWith('user-')

const viewers = () => {
  // Nameless viewers are dropped before the cut to ten, so they take no place in the tip.
  const names = (ownViews.value?.views ?? []).map(({ by }) => nameOf(by)).filter(isNamed)
  return names.length ? `Seen by: ${names.slice(0, 10).join(', ')}` : 'People who viewed your profile'
}

/**
 * A falsy value draws nothing, so a plain 0 disappears. Callers that want something shown anyway
 * pass a string: stats gives '0' for no shared servers and '—' for an unknown message count.
 */
const figure = (value: number | string | undefined, words: string, tip = '') =>
  value ? html`<span title=${tip || nothing}><b>${value.toLocaleString()}</b><small>${words}</small></span>` : nothing

/**
 * An unknown count takes the plural, as zero does.
 */
const plural = (count: number | undefined, word: string) => (count === 1 ? word : `${word}s`)

/** The founder's are without end; a co-owner's show when the founder lets them. */
const diamonds = ({ founder, coowner, diamonds: own, showDiamonds }: KnownUser) => {
  // Only an explicit false hides the founder's figure; an unset showDiamonds leaves it visible.
  if (founder) return showDiamonds === false ? nothing : figure('∞', 'diamonds', 'Founder mint — unlimited diamonds')
  if (!coowner || own === undefined) return nothing
  return showDiamonds === false
    ? figure(own, 'diamonds (hidden)', 'Hidden by founder')
    : figure(own, 'diamonds', 'Co-owner balance')
}

const stats = (user: KnownUser) => {
  const { id, msgCount, streak = 0, commendCount, views, joinPos, verifiedHuman } = user
  // Counts the reader's own servers in which this user is known as a member.
  const together = S.guilds.filter((guild) => guildMember(guild.id, id)).length
  // Stays undefined for other people and until ownViews has loaded. A loaded 0 is not undefined,
  // so it is still preferred to the user's own count, though figure then draws nothing.
  const seen = id === S.user?.id ? ownViews.value?.count : undefined
  return card(
    'Stats',
    html`<div class="figures">
      ${figure(msgCount ?? '—', plural(msgCount, 'message'))}${figure(streak > 1 ? streak : 0, 'day streak', 'Daily login streak')}
      ${figure(commendCount, plural(commendCount, 'commend'), 'Peer commends')}
      ${seen === undefined ? figure(views, plural(views, 'profile view')) : figure(seen, plural(seen, 'profile view'), viewers())}
      ${figure(together || '0', `${plural(together, 'server')} shared`)}${figure(joinPos && `#${joinPos}`, 'member number')}
      ${diamonds(user)}${verifiedHuman ? figure('✅', 'verified human', 'Email + 2FA verified human (never paid)') : nothing}
    </div>`,
    { id: 'prof-stats' },
  )
}

const MINUTE = 60_000

/** What their clock shows now, and by which zone. */
const localTime = ({ timezone }: KnownUser) => {
  const { name = '', offsetMin = 0 } = timezone ?? {}
  // No name together with an offset of 0 counts as not set, so the line is left out.
  if (!name && !offsetMin) return nothing
  // getTimezoneOffset is UTC minus local time, so adding it cancels the reader's zone when the
  // time is printed in that zone. For a reader at UTC+2 (-120) and an owner at 330, 10:00 UTC
  // moves by -2 h and +5.5 h and reads 15:30, which is the owner's clock.
  const here = new Date().getTimezoneOffset() * MINUTE
  // The name is only a label; the time above comes from offsetMin alone. Without a name, 330 reads
  // UTC+5.5 and -180 reads UTC-3, where the minus comes from the number itself.
  const zone = name || `UTC${offsetMin < 0 ? '' : '+'}${offsetMin / 60}`
  return html`<span title="Their local time">🕓 Local time: <b>${tfmt(Date.now() + here + offsetMin * MINUTE)}</b> (${zone})</span>`
}

/**
 * Keeps six characters from the front and four from the end, so 0x1234567890abcd becomes
 * 0x1234…abcd. The full address stays in the title of its code element.
 */
const short = (address: string) => `${address.slice(0, 6)}…${address.slice(-4)}`

const details = (user: KnownUser) => {
  const { birthday, wallets = [], linked, steamVerified, steamId, views, visitors = [] } = user
  // A linked place may be present without a value; those are dropped so that own.handle can be
  // read.
  const proven = Object.entries(linked ?? {}).flatMap(([where, own]) => (own ? [[where, own.handle] as const] : []))
  // Each row may come out as undefined, '', 0 or nothing when its fact is missing. The facts
  // helper filters all of these, and with no row left there is no card.
  return facts(
    'Details',
    [
      localTime(user),
      birthday && `🎂 ${birthday}`,
      wallets.length &&
        html`👛 ${wallets.map(({ chain, address }) => html`<code title=${address}>${chain}:${short(address)}</code> `)}`,
      proven.length && html`✅ ${proven.map(([where, handle], i) => html`${i ? ' · ' : ''}${where}:<b>${handle}</b>`)}`,
      steamVerified && html`✅ Steam:<b>${steamId || steamVerified}</b>`,
      views && `👁️ ${views} profile ${plural(views, 'view')}`,
      visitors.length &&
        `🕵️ Recent: ${visitors
          .slice(0, 5)
          .map(({ by }) => nameOf(by))
          .join(', ')}`,
    ],
    'prof-details-card',
  )
}

function saveNotes(id: string) {
  // Reads both inputs by their ids at the moment of the click, so these ids must match those in
  // the notes card and be on the page only once.
  keepNotes(id, typedAt('prof-alias'), typedAt('prof-memo'))
  toast('📝 Notes saved')
}

/**
 * Nobody gets a notes card on their own profile.
 */
const notes = ({ id }: KnownUser) =>
  id === S.user?.id
    ? nothing
    : card(
        html`Private notes <span>only you see these</span>`,
        html`
          <div class="notes">
            <input id="prof-alias" maxlength="24" aria-label="Alias" placeholder="Alias (your name for them)" autocomplete="off" .defaultValue=${aliasOf(id)}>
            <input id="prof-memo" maxlength="200" aria-label="Memo" placeholder="Memo…" autocomplete="off" .defaultValue=${memoOf(id)}>
            <button type="button" class="small" id="prof-notes-save" @click=${() => saveNotes(id)}>Save</button>
          </div>`,
      )

export const about = (user: KnownUser) =>
  html`${aboutMe(user)}${details(user)}${roles(user)}${since(user)}${stats(user)}${notes(user)}`
