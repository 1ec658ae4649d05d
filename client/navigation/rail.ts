/** The rail: home, the person's guilds, and the way to a new one. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { Target } from 'lucide'
import type { GuildView } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { ctxMenu } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { presenceOnline } from '../people/here.ts'
import { isAddress } from '../people/worn.ts'
import { participants } from '../places/calls.ts'
import { openGuild, openHome } from '../places/open.ts'
import { guildMentions, guildUnread, shownCount, unreadOf } from '../places/unread.ts'
import { homeSign } from '../settings/app-icon.ts'
import { otherOf } from './friendship.ts'
import { visitRetro } from './game-center.ts'
import { folderMenu, guildMenu } from './menus.ts'
import { dragFrom, endsDrag, markDrop, moveByKey, overRail, railDrop, stopScroll, unmarkDrop } from './rail-drag.ts'
import { changeRail, type Rail, type RailPrefs, railGuilds, railPrefs, resetRail } from './rail-prefs.ts'

/**
 * Mentions win over unread: with 7 unread and 2 mentions it shows 2 in the style for mentions.
 * With both at 0 nothing is drawn.
 */
const badge = (unread: number, mentions: number) =>
  unread || mentions
    ? html`<span class="count ${mentions ? 'for-you' : ''}" aria-label=${mentions ? `${mentions} mentions` : `${unread} unread`}>${shownCount(mentions || unread)}</span>`
    : nothing

/** Guilds without an icon get a colour of their own from their id. */
const hueOf = (id: string) => [...id].reduce((sum, sign) => (sum * 31 + sign.charCodeAt(0)) % 360, 7)

export const drawn = ({ icon: own, name }: GuildView, picture?: string) => {
  // A picture the person set for themselves comes before the guild's own icon. An icon that is not
  // an address is returned below as plain text, and without one the first letter of the name
  // stands in. Spreading the name splits it by code points, so a leading emoji is not cut in half.
  if (picture || isAddress(own)) return html`<img src=${U(picture || own)} alt="" loading="lazy">`
  return own || [...name][0]?.toUpperCase()
}

const guildBtn = ({ custom, fav, hidden }: RailPrefs, guild: GuildView) => {
  const { id, name, members, channels } = guild
  // Undefined for a guild without a look of its own, hence the optional reads below.
  const look = custom[id]
  // endsDrag() is true for 400 ms after the last drag began, and then the click stops at it
  // without opening the guild.
  const open = () => endsDrag() || openGuild(id)
  return html`
    <button
      type="button"
      class="guild ${hidden.includes(id) ? 'dimmed' : ''}"
      draggable="true"
      data-guild-id=${id}
      style="--hue: ${hueOf(id)}; ${look?.color ? `--own: ${look.color}` : ''}"
      aria-label="Server: ${name}"
      aria-current=${id === S.guildId}
      data-tip="${name} · ${members.length} ${members.length === 1 ? 'member' : 'members'}"
      @click=${open}
      @contextmenu=${guildMenu(guild)}
      @keydown=${moveByKey(id)}
      @dragstart=${dragFrom({ guild: id })}
      @dragover=${markDrop}
      @dragleave=${unmarkDrop}
      @drop=${(event: DragEvent) => railDrop(event, { guild: id })}
    >
      <span class="squircle">${drawn(guild, look?.img)}</span>
      ${fav.includes(id) ? html`<i class="star">${icon('star')}</i>` : nothing}
      ${channels.some((channel) => participants(channel.id).length) ? html`<i class="talks">${icon('sound')}</i>` : nothing}
      ${badge(guildUnread(guild), guildMentions(guild))}
    </button>`
}

/**
 * Keyed by guild id, so a guild that changes place keeps its own button element. moveByKey relies
 * on this: it focuses the same element again after the repaint.
 */
const guildButtons = (prefs: RailPrefs, guilds: readonly GuildView[]) =>
  repeat(
    guilds,
    ({ id }) => id,
    (guild) => guildBtn(prefs, guild),
  )

const folder = (prefs: RailPrefs, { id, name, color, open, guilds, shown }: Rail['folders'][number]) => {
  // The folder is looked up by id because changeRail hands over freshly parsed preferences, not
  // the object that was painted. It is set to the opposite of the state on screen. As with guild
  // buttons, a click just after a drag began does nothing.
  const toggle = () =>
    endsDrag() ||
    changeRail(({ folders }) => {
      for (const own of folders) if (own.id === id) own.open = !open
    })
  // The count and the badge appear only while the folder is closed, since open guild buttons carry
  // their own badges. Both use guilds, hidden ones included: three guilds with 2, 0 and 5 unread
  // give a count of 3 and a badge of 7. Mentions are passed as 0, so a folder's badge never takes
  // the mention style.
  return html`
    <div class="folder" style=${color ? `--own: ${color}` : ''}>
      <button
        type="button"
        draggable="true"
        aria-expanded=${open}
        data-tip=${name || 'Folder'}
        @click=${toggle}
        @contextmenu=${folderMenu(id)}
        @dragstart=${dragFrom({ folder: id })}
        @dragover=${markDrop}
        @dragleave=${unmarkDrop}
        @drop=${(event: DragEvent) => railDrop(event, { folder: id })}
      >
        ${icon('folder')}${open ? nothing : html`<small>${guilds.length}</small>`}<span>${(name || 'Folder').slice(0, 5)}</span>
        ${
          open
            ? nothing
            : badge(
                guilds.reduce((sum, guild) => sum + guildUnread(guild), 0),
                0,
              )
        }
      </button>
      ${open ? guildButtons(prefs, shown) : nothing}
    </div>`
}

function railMenu(event: MouseEvent) {
  // Buttons in the list have menus of their own, and their event bubbles up to here. Only a press
  // on the space between them opens the menu of the rail.
  if (event.target instanceof Element && event.target.closest('button')) return
  event.preventDefault()
  const { hidden: all, showHidden } = railPrefs()
  // The arrangement also holds guilds of other worlds.
  const hidden = S.guilds.filter(({ id }) => all.includes(id))
  // Uses the value read when the menu opened, so the action matches the words on its label.
  const toggle = () => changeRail((prefs) => (prefs.showHidden = !showHidden))
  const words = showHidden ? 'Hide hidden servers' : `Show hidden servers (${hidden.length})`
  ctxMenu(event.clientX, event.clientY, [
    hidden.length ? { icon: '👁️', label: words, fn: toggle } : { icon: '👁️', label: 'No hidden servers', disabled: true },
    {
      icon: '🔄',
      label: 'Reset rail layout',
      fn: () => {
        // Repaints by itself. Removing the stored entry clears order, favourites, hidden guilds,
        // folders and own looks together.
        resetRail()
        toast('Rail layout reset')
      },
    },
  ])
}

export const rail = () => {
  // Read once and shared by the grouping and by all the buttons, so one paint can't mix two states
  // of the arrangement.
  const prefs = railPrefs()
  const { favourites, pinned, folders, others, hidden } = railGuilds(prefs)
  const dms = S.dms.reduce((sum, { id }) => sum + unreadOf(id), 0)
  // Only requests sent to this person count. Those they sent themselves are pending as well, but
  // name someone else as friendId.
  const asks = S.friends.filter(({ status, friendId }) => status === 'pending' && friendId === S.user?.id).length
  const friends = S.friends.filter(({ status }) => status === 'accepted')
  const online = friends.filter((own) => presenceOnline(otherOf(own)))
  const title = `Direct Messages · ${friends.length} friends (${online.length} online)`
  // Unread conversations and friend requests are added up and passed as mentions: 3 unread
  // messages and 2 requests show 5 in the mention style. The list takes drops that land outside a
  // button, because railDrop stops the event at a guild or folder; the empty target then means a
  // new place in the order. Rules are drawn only where something stands on both sides, except that
  // the hidden section brings its own.
  return html`
    <button type="button" id="btn-home" aria-label="Direct Messages" aria-current=${!S.guildId} data-tip=${title} @click=${openHome}>
      ${homeSign()}${badge(0, dms + asks)}
    </button>
    <div id="guild-list" @contextmenu=${railMenu} @dragover=${overRail} @dragleave=${stopScroll} @dragend=${stopScroll} @drop=${(event: DragEvent) => railDrop(event, {})}>
      ${guildButtons(prefs, favourites)}
      ${favourites.length && (pinned || folders.length || others.length) ? html`<hr>` : nothing}
      ${pinned ? html`${guildBtn(prefs, pinned)}${folders.length || others.length ? html`<hr>` : nothing}` : nothing}
      ${repeat(
        folders,
        ({ id }) => id,
        (own) => folder(prefs, own),
      )}
      ${guildButtons(prefs, others)}
      ${hidden.length ? html`<hr>${guildButtons(prefs, hidden)}` : nothing}
    </div>
    <button type="button" id="btn-add-guild" class="tool" aria-label="Add / Join server" data-tip="Add / Join server" @click=${() => openScreen('new-guild')}>${icon('add')}</button>
    <button type="button" id="btn-quests" class="tool" aria-label="Quests — free diamonds" data-tip="Quests — free diamonds" @click=${() => openScreen('quests')}>${icon(Target)}</button>
    <button type="button" id="btn-discovery" class="tool" aria-label="Discover" data-tip="Discover" @click=${() => openScreen('discovery')}>${icon('discover')}</button>
    <button type="button" id="btn-retro" class="tool" aria-label="Game Center" data-tip="Game Center" @click=${visitRetro}>${icon('game')}</button>
    <button type="button" id="btn-bots" class="tool" aria-label="Bot Directory" data-tip="Bot Directory" @click=${() => openScreen('bots')}>${icon('bot')}</button>`
}
