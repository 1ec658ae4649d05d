/** What can be done with a person, wherever their name or picture is pressed. */
import { html } from 'lit-html'
import { addToComposer, field } from '../messages/field.ts'
import { canChallenge, challenge } from '../messages/games/challenge.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { guildMember, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { refreshAll, refreshFriends } from '../places/lists.ts'
import { directDm, openDmWith } from '../places/open.ts'
import { guildCan, isStaff } from '../places/rights.ts'
import { setBlocked } from '../profiles/contact.ts'
import { personLoudness } from './attention-menu.ts'
import { offer } from './context-menu.ts'
import { dmPrefs } from './dm-prefs.ts'
import { friendship } from './friendship.ts'
import { moderation } from './moderate-menu.ts'

/**
 * One menu serves every person, and the actions behind its entries stand beside it. personCtx
 * reads S as the menu opens and hands offer a single list, in which an entry that doesn't apply is
 * simply false. The actions confirm where something is taken away or granted, send their request
 * through attempt, and stop if it gives nothing back. After that they bring the page up to date,
 * by refreshing lists or changing S directly.
 */
async function addFriend(userId: string) {
  if (!(await attempt(() => api('POST', path`/api/friends/${userId}`)))) return
  toast('📨 Friend request sent')
  await refreshFriends().catch(() => {})
}

async function removeFriend(userId: string) {
  const words = html`Remove <b>${nameOf(userId)}</b>?`
  if (!(await confirmModal('Remove friend?', words, 'Remove'))) return
  if (!(await attempt(() => api('DELETE', path`/api/friends/${userId}`)))) return
  // The friend is already removed at this point, so a failed refresh is swallowed and the success
  // is still announced.
  await refreshFriends().catch(() => {})
  toast('Friend removed')
}

/** By the name that calls them: others don't know what this person calls them in private. */
function mention(userId: string) {
  const text = field()?.value ?? ''
  addToComposer(`${!text || /\s$/.test(text) ? '' : ' '}@${S.users[userId]?.username ?? nameOf(userId)} `)
}

async function gift(userId: string) {
  // Imported when the entry is chosen, so opening the menu does not load it.
  const { gift: give } = await import('../profiles/profile-actions.ts')
  await give({ id: userId, username: nameOf(userId) })
}

async function toggleMute(userId: string) {
  // Read before the request, because it decides the method, the new list and the words of the
  // notice alike.
  const muted = S.mutes.includes(userId)
  if (!(await attempt(() => api(muted ? 'DELETE' : 'POST', path`/api/mutes/${userId}`)))) return
  // A new array is assigned once the request has succeeded, so no list has to be fetched again.
  S.mutes = muted ? S.mutes.filter((id) => id !== userId) : [...S.mutes, userId]
  toast(muted ? 'Unmuted' : '🔕 Muted — their messages still show')
}

async function toggleBlock(userId: string) {
  const blocked = S.blocks.includes(userId)
  const words = html`Hide <b>${nameOf(userId)}</b>'s messages from you.`
  // Only blocking asks first; unblocking goes straight through.
  if (!blocked && !(await confirmModal('Block user?', words, 'Block'))) return
  // This notice is for unblocking alone. After a block nothing is announced from here.
  if ((await setBlocked(userId, !blocked)) && blocked) toast('Unblocked')
}

/** Seats change what people see of one another all over the page. */
async function grantSeat(userId: string) {
  const words = html`Make <b>${nameOf(userId)}</b> a CO-Owner? (Matches their diamonds + title, max 10 team)`
  if (!(await confirmModal('Grant CO-Owner?', words, 'Grant'))) return
  const answer = await attempt(() => api<{ pending?: boolean; balance?: number }>('POST', '/api/coowners', { userId }))
  if (!answer) return
  // A granted seat is announced with the balance, which falls back to 0 so that formatting it
  // can't fail. A pending one gets different words, as nothing has been granted yet.
  const { pending, balance = 0 } = answer
  if (pending) toast(html`👑 <b>Sent to the founder for approval</b> — nothing minted yet`)
  else toast(html`👑 <b>CO-Owner granted</b> — 💎${balance.toLocaleString()}`)
  await refreshAll()
}

async function revokeSeat(userId: string) {
  const words = html`Remove <b>${nameOf(userId)}</b> from the testing team? (Minted diamonds stay with them)`
  if (!(await confirmModal('Revoke CO-Owner?', words, 'Revoke'))) return
  if (!(await attempt(() => api('DELETE', path`/api/coowners/${userId}`)))) return
  toast('👑 Co-owner revoked')
  await refreshAll()
}

/**
 * There are three cases: an accepted friendship can be removed, a record with any other status
 * shows a disabled entry, and no record at all offers to add the person.
 */
function befriend(userId: string): CtxMenuItem {
  const known = friendship(userId)
  if (known?.status === 'accepted')
    return { icon: '👥', label: 'Remove Friend', danger: true, fn: () => removeFriend(userId) }
  if (known) return { icon: '⏳', label: 'Friend request pending', disabled: true }
  return { icon: '➕', label: 'Add Friend', fn: () => addFriend(userId) }
}

/** How the conversation with a friend looks and behaves. */
function together(userId: string): CtxMenuItem[] {
  // Needs both an accepted friendship and an existing conversation. Otherwise the list is empty,
  // so no separator is left standing alone.
  const dm = friendship(userId)?.status === 'accepted' ? directDm(userId) : undefined
  return dm ? [{ sep: true }, ...dmPrefs(dm)] : []
}

/**
 * Both flags are read as the menu is built, while the toggles read S.mutes and S.blocks again when
 * pressed. Only blocking is marked as dangerous, not undoing it.
 */
const attention = (userId: string): CtxMenuItem[] => {
  const muted = S.mutes.includes(userId)
  const blocked = S.blocks.includes(userId)
  return [
    {
      icon: blocked ? '🔓' : icon('ban'),
      label: blocked ? 'Unblock' : 'Block',
      danger: !blocked,
      fn: () => toggleBlock(userId),
    },
    {
      icon: muted ? '🔔' : '🔕',
      label: muted ? 'Unmute' : 'Mute (no notifications)',
      fn: () => toggleMute(userId),
    },
    ...personLoudness(userId),
  ]
}

const seat = (userId: string): CtxMenuItem =>
  S.users[userId]?.coowner
    ? { icon: '👑', label: 'Revoke CO-Owner', danger: true, fn: () => revokeSeat(userId) }
    : { icon: '👑', label: 'Grant CO-Owner', fn: () => grantSeat(userId) }

const MOST_ROLES = 6

/** What someone is in the open guild. */
function rolesOf(userId: string): CtxMenuItem[] {
  // Outside a guild, or for someone who isn't a member, this falls back to an empty list and the
  // whole section, heading included, is left out.
  const own = guildMember(S.guildId, userId)?.roles ?? []
  const roles = S.activeGuild?.roles.filter(({ id }) => own.includes(id)) ?? []
  if (!roles.length) return []
  // The heading counts all roles but at most six are listed: someone with nine sees "ROLES — 9"
  // above six names. The lines are disabled because they only inform.
  const named = roles.slice(0, MOST_ROLES).map(({ icon: sign, name }) => (sign ? `${sign} ${name}` : name))
  return [
    { sep: true },
    { header: `ROLES — ${roles.length}` },
    ...named.map((label): CtxMenuItem => ({ icon: '●', label, disabled: true })),
  ]
}

/**
 * Both must hold: the person belongs to the open guild, and MANAGE_ROLES is granted there.
 */
const managesRoles = (userId: string) => !!guildMember(S.guildId, userId) && guildCan(S.activeGuild, 'MANAGE_ROLES')

export function personCtx(x: number, y: number, userId: string) {
  const isMe = userId === S.user?.id
  const isBot = !!S.users[userId]?.bot
  // Friendship, gifts, muting, blocking and seats make sense only with another human, so oneself
  // and bots are excluded together.
  const isSomeone = !isMe && !isBot
  const openProfile = () => openScreen('profile', userId)
  // The order of this list is the order on screen. Helpers that return several items are spread,
  // so an empty array adds nothing, whereas single entries are guarded by a condition in place.
  // Mention needs a message field on the page, and a founder is never offered a seat change.
  offer(x, y, [
    { header: nameOf(userId, S.guildId) },
    { icon: '👤', label: 'Profile', fn: openProfile },
    !!field() && { icon: icon('at'), label: 'Mention', fn: () => mention(userId) },
    !isMe && { icon: '💬', label: 'Message', fn: () => openDmWith(userId) },
    canChallenge(userId) && { icon: '🎮', label: 'Challenge…', fn: () => challenge(userId) },
    isSomeone && befriend(userId),
    isSomeone && { icon: '🎁', label: 'Gift Diamonds…', fn: () => gift(userId) },
    isBot && { icon: '🤖', label: 'Bot Commands', fn: openProfile },
    ...(isSomeone ? attention(userId) : []),
    isSomeone && isStaff() && !S.users[userId]?.founder && seat(userId),
    ...(isMe ? [] : together(userId)),
    ...rolesOf(userId),
    { sep: true },
    managesRoles(userId) && { icon: '🏷️', label: 'Roles…', fn: () => openScreen('member-roles', userId) },
    ...moderation(userId),
    { icon: '🆔', label: 'Copy User ID', fn: () => copyText(userId, 'User ID copied') },
  ])
}
