/** Home: the conversations, and the friends to have them with. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import type { DmChannel } from '../../common/records/message.ts'
import { icon, iconButton } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { avatar, face } from '../people/avatar.ts'
import { colorOf, nameOf } from '../people/users.ts'
import { dmLabel } from '../places/find.ts'
import { openDm } from '../places/open.ts'
import { shownCount, unreadOf } from '../places/unread.ts'
import { given } from './foldable.ts'
import { friendsPanel } from './friends.ts'
import { dmMenu } from './menus.ts'

/**
 * Everything here is drawn from the shared state S, and nothing is kept between paints. The home
 * template lists S.dms as rows, or a hint with two ways forward when there are none, and puts the
 * friends panel below. A row opens its conversation on click and its menu on right-click. dmFace
 * shows the first member who is not the signed-in user; a group, or a conversation with nobody
 * else in it, gets a face made from its label instead.
 */
export const dmFace = (dm: DmChannel, withLevel = false) => {
  const other = dm.memberIds.find((id) => id !== S.user?.id)
  return other && !dm.isGroup
    ? avatar(other, undefined, withLevel)
    : face(dmLabel(dm), colorOf(other ?? S.user?.id ?? ''))
}

/**
 * closeReq is keyed by user id. Only a key other than one's own brings up the timer, so one's own
 * request to close does not mark the row.
 */
const dmRow = (dm: DmChannel) => {
  const { id, memberIds, closeReq = {}, isGroup } = dm
  const asked = Object.keys(closeReq).some((by) => by !== S.user?.id)
  const other = memberIds.find((own) => own !== S.user?.id) ?? ''
  const unread = unreadOf(id)
  return html`
    <button type="button" class="row member ${unread ? 'unread' : ''}" aria-label="Open DM: ${dmLabel(dm)}" aria-current=${id === S.dmId} @click=${() => openDm(id)} @contextmenu=${dmMenu(dm)}>
      ${dmFace(dm, true)}
      <span><b dir="auto">${dmLabel(dm)}</b><small><bdi>${isGroup ? `${memberIds.length} people` : S.presence[other]?.customStatus}</bdi></small></span>
      ${asked ? html`<i data-tip="They asked to close — delete to confirm you read everything">${icon('timer')}</i>` : nothing}
      ${unread ? html`<span class="count for-you">${shownCount(unread)}</span>` : nothing}
    </button>`
}

/**
 * The toast appears even if the field is not on the page; the optional call then merely leaves the
 * focus where it was.
 */
function findFriends() {
  document.querySelector<HTMLElement>('#friend-add-input')?.focus()
  toast('🤝 Type a username below to add a friend')
}

const noDms = () => html`
  <p class="hint">No DMs yet — every conversation starts with a friend.</p>
  <button type="button" class="small" @click=${findFriends}>${icon('accounts')}Find friends</button>
  <button type="button" class="small" @click=${() => openScreen('discovery')}>${icon('discover')}Explore servers</button>`

/**
 * Rows are keyed by conversation id, so when the order of S.dms changes, lit moves the existing
 * buttons instead of rewriting each one in place.
 */
export const home = () => html`
  <div id="dm-section">
    <header><h3>${given('DIRECT MESSAGES')}</h3>${iconButton('add', 'New DM', () => openScreen('new-dm'))}</header>
    <div id="dm-list">${S.dms.length ? repeat(S.dms, ({ id }) => id, dmRow) : noDms()}</div>
    ${friendsPanel()}
  </div>`

/** Everyone in a conversation, for the side of its sheet. */
export const dmPeople = () => {
  // Nothing is drawn while no conversation is open. The signed-in user is listed too, so the
  // number in the heading equals the number of rows.
  const dm = S.activeDM
  if (!dm) return nothing
  return html`
    <h2>${dm.isGroup ? 'People' : 'Conversation'} <span>${dm.memberIds.length}</span></h2>
    ${dm.memberIds.map((id) => html`<button type="button" class="row member" data-prof=${id}>${avatar(id, undefined, true)}<span><b dir="auto">${nameOf(id)}</b><small>${S.presence[id]?.customStatus}</small></span></button>`)}`
}
