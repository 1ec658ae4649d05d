/** The open guild: its banner, its events and its channels. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { Target } from 'lucide'
import { categoryOf, catOrderOf } from '../../common/categories.ts'
import type { GuildChannel, GuildEvent, GuildView } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { tfmt } from '../page/format.ts'
import { type Drawing, icon, iconButton } from '../page/icons.ts'
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { attempt } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { guildOnline } from '../people/here.ts'
import { isAddress } from '../people/worn.ts'
import { channelGlyph } from '../places/glyphs.ts'
import { refreshGuilds } from '../places/lists.ts'
import { openChannel } from '../places/open.ts'
import { canViewChannel, guildCan, isPrivate, isVoice } from '../places/rights.ts'
import { isMentioned, shownCount, unreadOf } from '../places/unread.ts'
import { callInView } from '../voice/seen.ts'
import { seats, sitting } from '../voice/sidebar.ts'
import { categoryLoudness } from './attention-menu.ts'
import { dragCategory, dragChannel, dropOn, dropZone, moveCat, unmark } from './channel-drag.ts'
import { isCollapsed, toggleCollapsed } from './collapsed.ts'
import { channelMenu, openGuildMenu } from './menus.ts'

/**
 * The ending may stand anywhere, so 'intro.webm?v=2' counts as a film as well. Any other address,
 * or none, gives a falsy result and the banner leaves the video out.
 */
const film = (url = '') => (/\.(mp4|webm)/i.test(url) ? url : '')

const banner = (guild: GuildView) => {
  const { name, icon: own, members, bannerVideo } = guild
  const video = film(bannerVideo)
  // One handler for both ways in: a plain press and a right-click. preventDefault keeps the
  // browser's own menu from opening over this one.
  const menu = (event: MouseEvent) => {
    event.preventDefault()
    // currentTarget is the whole button, whereas target could be the picture or the name inside
    // it. It is only set while the event is being handled, so it has to be read here and not
    // later.
    const { left, bottom } = (event.currentTarget as Element).getBoundingClientRect()
    // A click may come from the keyboard, where the pointer's position says nothing, so the menu
    // then hangs from the button: with its bottom edge at 48 it opens at 54. A right-click opens
    // it at the pointer.
    const byKey = event.type === 'click'
    openGuildMenu(byKey ? left : event.clientX, byKey ? bottom + 6 : event.clientY, guild)
  }
  return html`
    <button type="button" id="guild-banner" aria-haspopup="menu" @click=${menu} @contextmenu=${menu}>
      ${video ? html`<video id="guildbanner-video" src=${U(video)} muted loop playsinline autoplay></video>` : nothing}
      <span class="glyph" aria-hidden="true">${isAddress(own) ? html`<img src=${U(own)} alt="">` : own || '💬'}</span>
      <span><b id="guild-name" dir="auto">${name}</b>
      <small id="guild-counts"><i class="level online"></i><bdi>${guildOnline(guild)} online · ${members.length.toLocaleString()} ${members.length === 1 ? 'member' : 'members'}</bdi></small></span>
      ${icon('down')}
    </button>`
}

const KEY = 'bm_banner_compact'
/**
 * Whatever is stored other than '1', nothing included, means that the buttons are shown, so they
 * are there on a first visit.
 */
const isCompact = () => lsGet(KEY) === '1'

function toggleBanner() {
  // The choice lives in storage alone and is read anew at every drawing, so the repaint is what
  // makes it visible.
  lsSet(KEY, isCompact() ? '0' : '1')
  repaint()
}

/**
 * The words serve twice, as the name for screen readers and as the tip, since the button shows
 * only a drawing.
 */
const tool = (id: string, drawing: Drawing, words: string, run: () => unknown) => html`
  <button type="button" id=${id} class="icon-button" aria-label=${words} data-tip=${words} @click=${run}>${icon(drawing)}</button>`

/** On the banner, and folded into its corner by whoever wants to see it whole. */
const bannerButtons = (guild: GuildView) => html`
  <div class="over">
    ${
      isCompact()
        ? nothing
        : html`<div id="guild-buttons">
            ${tool('btn-modmail', 'mail', 'Message the mods', () => openScreen('modmail'))}
            ${tool('btn-board', Target, 'Bounties, raffles, predictions', () => openScreen('board', guild.id))}
            ${tool('btn-directory', 'discover', 'Channel directory', () => openScreen('directory'))}
            ${guildCan(guild, 'MANAGE_GUILD') ? tool('btn-guild-settings', 'settings', 'Server Settings', () => openScreen('server-settings')) : nothing}
          </div>`
    }
    <button type="button" id="btn-banner-toggle" class="icon-button" aria-expanded=${!isCompact()} aria-label=${isCompact() ? 'Show server buttons' : 'Hide server buttons'} data-tip=${isCompact() ? 'Show server buttons' : 'Hide server buttons'} @click=${toggleBanner}>${icon('next')}</button>
  </div>`

/**
 * In milliseconds: 7 days × 24 hours × 3,600,000.
 */
const WEEK = 604_800_000

/** Within a week the day's name says enough. */
function when(at: string) {
  // An event that has already begun gives a negative difference and counts as soon too, so it is
  // shown by its weekday alone.
  const isSoon = Date.parse(at) - Date.now() < WEEK
  // Seven days ahead or more, the weekday could mean several dates, so the day and month are
  // added. The empty list of locales leaves the language to the browser.
  const day = new Date(at).toLocaleDateString([], {
    weekday: 'short',
    ...(!isSoon && { day: 'numeric', month: 'short' }),
  })
  // Minutes of zero are left out on a 12-hour clock: 8:00 needs only its hour, while 8:30 keeps
  // both. With the '24' setting the time goes to tfmt without special options.
  const isWhole = !new Date(at).getMinutes() && S.settings.timefmt !== '24'
  return `${day}${isSoon ? '' : ','} ${tfmt(at, isWhole ? { hour: 'numeric', minute: undefined } : {})}`
}

/** Says that the person comes, or takes it back. */
async function rsvp({ guildId, id }: GuildEvent, button: EventTarget | null) {
  // The same request is sent for coming and for taking it back; no direction goes with it.
  const done = await attempt(() => api('POST', path`/api/guilds/${guildId}/events/${id}/rsvp`), button)
  // The button's words follow from the guild's rsvps, so they change only once the guilds have
  // been fetched again. If that fails, the old words stay although the answer was recorded.
  if (done) await refreshGuilds().catch(() => {})
}

const eventLine = (event: GuildEvent) => {
  const { name, description, startsAt, rsvps } = event
  const isGoing = rsvps.includes(S.user?.id ?? '')
  return html`
    <p title=${description}>
      ${icon('calendar')}<span><b dir="auto">${name}</b><time>${when(startsAt)}</time></span>
      <button type="button" class="small" aria-pressed=${isGoing} @click=${({ currentTarget }: Event) => rsvp(event, currentTarget)}>${isGoing ? 'Going' : 'RSVP'}</button>
    </p>`
}

/**
 * Nothing is drawn at zero. Mentions change both the look and the spoken label, so the difference
 * does not rest on color alone.
 */
const pill = (id: string) => {
  const unread = unreadOf(id)
  if (!unread) return nothing
  return html`<span class="count ${isMentioned(id) ? 'for-you' : ''}" aria-label="${unread} unread${isMentioned(id) ? ', with mentions' : ''}">${shownCount(unread)}</span>`
}

/**
 * Takes the guild first and gives back a function of one channel, which category hands to repeat
 * as its template. The guild is needed for drops, which are told both the guild and the channel
 * they land on.
 */
const channelRow = (guild: GuildView) => (channel: GuildChannel) => {
  const { id, name, pinned, voiceStatus } = channel
  return html`
    <button
      type="button"
      class="row channel ${unreadOf(id) ? 'unread' : ''}"
      draggable="true"
      data-channel-id=${id}
      aria-current=${id === (callInView() || S.channelId)}
      title=${isPrivate(channel) ? `${name} · Private channel` : name}
      @click=${() => openChannel(id)}
      @contextmenu=${channelMenu(channel)}
      @dragstart=${dragChannel(id)}
      @dragover=${dropZone.over}
      @dragleave=${dropZone.leave}
      @dragend=${unmark}
      @drop=${(event: DragEvent) => dropOn(guild, channel, event)}
    >
      ${icon(channelGlyph(channel))}
      <span dir="auto">${name}${voiceStatus ? html`<small> · ${voiceStatus}</small>` : nothing}</span>
      ${pinned ? icon('pin') : nothing}${isVoice(channel) ? seats(channel) : pill(id)}
    </button>
    ${isVoice(channel) ? sitting(channel) : nothing}`
}

function categoryMenu(event: MouseEvent, guild: GuildView, name: string, key: string) {
  event.preventDefault()
  // Read when the menu opens, for its label only; the entry itself flips whatever the state is at
  // the click.
  const folded = isCollapsed(key)
  // Built for everybody, but spread into the menu below only for those who may manage channels.
  // The two moves change the order for the whole guild, unlike folding.
  const staff: CtxMenuItem[] = [
    { icon: '➕', label: `Add channel to ${name}`, fn: () => openScreen('channel-create', name) },
    { sep: true },
    { icon: '⬆️', label: `Move ${name} up (everyone)`, fn: () => moveCat(guild, name, -1) },
    { icon: '⬇️', label: `Move ${name} down (everyone)`, fn: () => moveCat(guild, name, 1) },
  ]
  ctxMenu(event.clientX, event.clientY, [
    { icon: '📁', label: `${folded ? 'Expand' : 'Collapse'} ${name}`, fn: () => toggleCollapsed(key) },
    categoryLoudness(guild.id, name),
    ...(guildCan(guild, 'MANAGE_CHANNELS') ? staff : []),
  ])
}

/**
 * Binds the guild and makes its row function once; the inner function then draws one group from
 * categories.
 */
const category = (guild: GuildView) => {
  const row = channelRow(guild)
  return ({ name, channels: all }: { name: string; channels: readonly GuildChannel[] }) => {
    // The guild's id keeps equal names apart: guild 7 and guild 9 can each have a CHAT, and
    // '7:chan:CHAT' folds without touching '9:chan:CHAT'.
    const key = `${guild.id}:chan:${name}`
    const folded = isCollapsed(key)
    // filter gives a new array, so the sort does not disturb the group it came from. Pinned
    // channels come first and position decides among equals: one pinned at position 9 stands above
    // an unpinned one at position 1.
    const channels = all
      .filter((channel) => canViewChannel(guild, channel))
      .sort((a, b) => Number(!!b.pinned) - Number(!!a.pinned) || a.position - b.position)
    // Each group holds at least one channel, so an empty list means that this person may see none
    // of them. Then not even the name is shown, except to those who can manage channels.
    if (!channels.length && !guildCan(guild, 'MANAGE_CHANNELS')) return nothing
    // Only visible channels are summed. The total appears on the heading just while it is folded,
    // because otherwise the rows carry their own counts.
    const waits = channels.reduce((sum, { id }) => sum + unreadOf(id), 0)
    return html`
      <section>
        <header
          draggable="true"
          @contextmenu=${(event: MouseEvent) => categoryMenu(event, guild, name, key)}
          @dragstart=${dragCategory(name)}
          @dragover=${dropZone.over}
          @dragleave=${dropZone.leave}
          @dragend=${unmark}
          @drop=${(event: DragEvent) => dropOn(guild, name, event)}
        >
          <button type="button" class="fold" aria-expanded=${!folded} data-tip="${folded ? 'Expand' : 'Collapse'} ${name}" @click=${() => toggleCollapsed(key)}>
            ${icon('down')}<span class="given">${name}</span>${folded && channels.length ? html` (${channels.length})` : nothing}
          </button>
          ${folded && waits ? html`<span class="count">${shownCount(waits)}</span>` : nothing}
          ${guildCan(guild, 'MANAGE_CHANNELS') ? iconButton('add', `Add channel to ${name}`, () => openScreen('channel-create', name)) : nothing}
        </header>
        ${folded ? nothing : repeat(channels, ({ id }) => id, row)}
      </section>`
  }
}

/** Channels by their category, in the guild's order. Its name may be written in small letters and in capitals. */
function categories(guild: GuildView) {
  // Keyed by what categoryOf gives, so different spellings share a group, while the name shown is
  // the one on the first channel met.
  const groups = new Map<string, { name: string; channels: GuildChannel[] }>()
  for (const channel of guild.channels) {
    const group = groups.get(categoryOf(channel))
    if (group) group.channels.push(channel)
    else groups.set(categoryOf(channel), { name: channel.category || 'CHAT', channels: [channel] })
  }
  // Holds the same kind of keys as the map, which is why the sort compares keys and not the shown
  // names. A key that is not in it would get -1 and come before the rest.
  const order = catOrderOf(guild)
  return [...groups].sort(([a], [b]) => order.indexOf(a) - order.indexOf(b)).map(([, group]) => group)
}

/**
 * category(guild) is called once and its result drawn for every group. Without events the strip is
 * left out altogether, so no empty box remains.
 */
export const guildView = (guild: GuildView) => html`
  <div id="guild-section">
    <div class="head">${banner(guild)}${bannerButtons(guild)}</div>
    ${guild.events.length ? html`<div id="event-strip">${guild.events.map(eventLine)}</div>` : nothing}
    <div id="channel-list">${categories(guild).map(category(guild))}</div>
    <button type="button" class="row invite" id="btn-invite" @click=${() => openScreen('invite')}>${icon('invite')}<span>Invite people</span></button>
  </div>`
