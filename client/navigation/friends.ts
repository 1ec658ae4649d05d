/** Friends: those who are, those who asked, and adding one. */
import { html, nothing } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import type { Friendship } from '../../common/records/message.ts'
import { api, path } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { type KnownUser, membersOf, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { avatar } from '../people/avatar.ts'
import { presenceOnline } from '../people/here.ts'
import { nameOf } from '../people/users.ts'
import { refreshDms, refreshFriends } from '../places/lists.ts'
import { enterGuild, openDmWith } from '../places/open.ts'
import { given } from './foldable.ts'
import { otherOf } from './friendship.ts'
import { personMenu } from './menus.ts'
import { headquarters } from './rail-prefs.ts'

/**
 * Draws the friends panel with its tabs, its requests and a form for adding someone. Each drawing
 * splits the shared list of friendships by status and by who asked whom, then shows the rows of
 * the chosen tab. Accepting, denying and cancelling go through one function that refreshes the
 * lists afterwards, while adding first turns the typed text into an id. The chosen tab is kept in
 * the module, so it outlasts each repaint.
 */
type Tab = 'all' | 'online' | 'pending'
let tab: Tab = 'all'

const TABS: readonly [Tab, string][] = [
  ['all', 'All'],
  ['online', 'Online'],
  ['pending', 'Pending'],
]

/**
 * Returns the handler for one tab instead of switching at once, so it can be called while drawing.
 */
const choose = (own: Tab) => () => {
  tab = own
  repaint()
}

/**
 * The lists are refreshed whether or not the request succeeded, and a failure to refresh is
 * ignored. Only the toast depends on success.
 */
async function settle(method: string, where: string, words: string) {
  if (await attempt(() => api(method, where))) toast(words)
  // What can't be settled was settled by the other side.
  await Promise.all([refreshFriends(), refreshDms()]).catch(() => {})
}

/**
 * In a friendship `userId` is the one who asked and `friendId` the one who was asked, so the
 * person to show here is `userId`.
 */
const incoming = ({ id, userId, note }: Friendship) => {
  // Counts the person's own guilds that have the asker among their known members. At 0 the line is
  // left out.
  const shared = S.guilds.filter((guild) => membersOf(guild).has(userId)).length
  const accept = () => settle('POST', path`/api/friends/${id}/accept`, '🤝 Friend added')
  const deny = () => settle('POST', path`/api/friends/${id}/deny`, 'Request declined')
  return html`
    <li class="asks">
      ${avatar(userId)}
      <span>
        <b dir="auto">${nameOf(userId)}</b>
        ${note ? html`<small>“${note}”</small>` : nothing}
        ${shared ? html`<small>${shared} shared ${shared === 1 ? 'server' : 'servers'}</small>` : nothing}
        <span class="line">
          <button type="button" class="main small" @click=${accept}>Accept</button>
          <button type="button" class="quiet small" @click=${deny}>Deny</button>
        </span>
      </span>
    </li>`
}

/**
 * The request is cancelled by the other person's id, whereas accepting and denying use the id of
 * the friendship itself.
 */
const outgoing = ({ friendId }: Friendship) => html`
  <li class="asks">
    ${avatar(friendId)}
    <span><b dir="auto">${nameOf(friendId)}</b><small>waiting for them…</small></span>
    <button type="button" class="quiet small" @click=${() => settle('DELETE', path`/api/friends/${friendId}`, 'Request cancelled')}>Cancel</button>
  </li>`

/**
 * Either side may have asked first, so `otherOf` picks the one to show.
 */
const friend = (own: Friendship) => {
  const id = otherOf(own)
  return html`
    <li>
      <button type="button" class="row member" @click=${() => openDmWith(id)} @contextmenu=${personMenu(id)}>
        ${avatar(id, undefined, true)}<span><b dir="auto">${nameOf(id)}</b><small>${S.presence[id]?.customStatus}</small></span>
      </button>
    </li>`
}

/** An id, or a name with or without its number. */
async function find(typed: string) {
  // Taken as an id without a search. No name is known then, and the empty one makes `add` show its
  // general words.
  if (/^u_/i.test(typed)) return { id: typed, username: '' }
  // Drops a closing number of one to four digits with any spaces before it: `Otter #0042` is
  // searched as `Otter`.
  const name = typed.replace(/\s*#\d{1,4}$/, '')
  const { users } = await api<{ users: KnownUser[] }>('GET', path`/api/users/search?q=${name}`)
  // The search may bring similar names as well, so only one that equals the typed name, apart from
  // case, is accepted.
  const found = users.find(({ username }) => username?.toLowerCase() === name.toLowerCase())
  if (!found) throw new Error('User not found — check the spelling (username, username#tag, or id)')
  return { id: found.id, username: found.username ?? '' }
}

async function add(event: SubmitEvent) {
  event.preventDefault()
  // Read before the first wait, since currentTarget is null once the event has been dispatched.
  const form = event.currentTarget
  if (!(form instanceof HTMLFormElement)) return
  const typed = String(new FormData(form).get('name') ?? '').trim()
  if (!typed) return
  // Finding and asking share one attempt, so the error thrown by `find` for an unknown name is
  // handled the same way as a failed request.
  const asked = await attempt(async () => {
    const { id, username } = await find(typed)
    await api('POST', path`/api/friends/${id}`)
    return username
  }, event.submitter)
  // Must compare with undefined: an empty string is a success too, namely for someone added by id.
  if (asked === undefined) return
  // Reached only after success, so a mistyped name stays in the field to be corrected.
  form.reset()
  toast(asked ? `Friend request sent to ${asked}` : 'Friend request sent')
  await refreshFriends().catch(() => {})
}

async function joinHq({ target }: Event) {
  const answer = await attempt(() => api<{ guild: GuildView }>('POST', '/api/guilds/join/voduro'), target)
  if (!answer) return
  await enterGuild(answer.guild)
  toast('⚡ Welcome to Brimlake HQ')
}

/**
 * Offers leaving or joining, depending on whether the headquarters is among the person's guilds.
 * The code for leaving is loaded only on a click.
 */
const hqButton = () => {
  const home = headquarters()
  return home
    ? html`<li><button type="button" class="quiet small" @click=${async () => (await import('./guild-menu.ts')).leaveGuild(home)}>Leave Brimlake HQ</button></li>`
    : html`<li><button type="button" class="small" @click=${joinHq}>${icon('bolt')}Join Brimlake HQ</button></li>`
}

const NOTHING: Readonly<Record<Tab, string>> = {
  all: 'No friends yet — add one below, or jump into Brimlake HQ.',
  online: 'Nobody online right now — explore 🧭 Discovery and meet people.',
  pending: 'No pending requests — share your username anywhere.',
}

export const friendsPanel = () => {
  const me = S.user?.id
  const accepted = S.friends.filter(({ status }) => status === 'accepted')
  // Pending friendships are split by direction: these wait for the person's answer and are counted
  // on the tab, while those in `asking` wait for someone else's.
  const asked = S.friends.filter(({ status, friendId }) => status === 'pending' && friendId === me)
  const asking = S.friends.filter(({ status, userId }) => status === 'pending' && userId === me)
  // The rows of all three tabs are built and one set is picked by key. Requests stand before
  // friends, with those to be answered at the top.
  const rows = {
    all: [...asked.map(incoming), ...asking.map(outgoing), ...accepted.map(friend)],
    online: accepted.filter((own) => presenceOnline(otherOf(own))).map(friend),
    pending: [...asked.map(incoming), ...asking.map(outgoing)],
  }[tab]
  // Whom one has asked is no friend yet.
  const isEmpty = tab === 'all' ? !accepted.length && !asked.length : !rows.length
  // The rows are drawn even beside the hint: someone who has only sent requests sees under `all`
  // both the hint with the headquarters button and those requests.
  return html`
    <h3>${given('FRIENDS')}</h3>
    <div class="tabs" role="tablist">
      ${TABS.map(([own, words]) => html`<button type="button" role="tab" aria-selected=${own === tab} @click=${choose(own)}>${words}${own === 'pending' && asked.length ? html`<span class="count for-you">${asked.length}</span>` : nothing}</button>`)}
    </div>
    <ul id="friend-list">${isEmpty ? html`<li class="hint">${NOTHING[tab]}</li>${tab === 'all' ? hqButton() : nothing}` : nothing}${rows}</ul>
    <form id="add-friend" @submit=${add}>
      <label><span class="spoken">Add friend by username</span><input id="friend-add-input" name="name" placeholder="Add friend by username" autocomplete="off"></label>
      <button id="friend-add-btn" class="icon-button" aria-label="Add" data-tip="Add">${icon('invite')}</button>
    </form>
    <button type="button" class="quiet small" @click=${() => openScreen('quests')}>${label('🎁 Referrals — 200💎 each')}</button>`
}
