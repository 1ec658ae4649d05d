/** What can be done with a person, wherever their name or picture is pressed. */
import { html } from 'lit-html'
import type { Friendship } from '../../common/records/message.ts'
import { canChallenge, challenge } from '../messages/games/challenge.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { guildMember, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { refreshFriends } from '../places/lists.ts'
import { directDm, openDmWith } from '../places/open.ts'
import { guildCan } from '../places/rights.ts'
import { personLoudness } from './attention-menu.ts'
import { dmPrefs } from './dm-prefs.ts'
import { moderation } from './moderate-menu.ts'

export const otherOf = ({ userId, friendId }: Friendship) => (userId === S.user?.id ? friendId : userId)

const friendship = (userId: string) => S.friends.find((own) => otherOf(own) === userId)

export async function addFriend(userId: string) {
  if (!(await attempt(() => api('POST', path`/api/friends/${userId}`)))) return false
  toast('Friend request sent')
  await refreshFriends().catch(() => {})
  return true
}

export async function removeFriend(userId: string) {
  const words = html`Remove <b>${nameOf(userId)}</b>?`
  if (!(await confirmModal('Remove friend?', words, 'Remove'))) return
  if (!(await attempt(() => api('DELETE', path`/api/friends/${userId}`)))) return
  await refreshFriends().catch(() => {})
  toast('Friend removed')
}

async function toggleMute(userId: string) {
  const muted = S.mutes.includes(userId)
  if (!(await attempt(() => api(muted ? 'DELETE' : 'POST', path`/api/mutes/${userId}`)))) return
  S.mutes = muted ? S.mutes.filter((id) => id !== userId) : [...S.mutes, userId]
  toast(muted ? 'Unmuted' : '🔕 Muted')
}

async function toggleBlock(userId: string) {
  const blocked = S.blocks.includes(userId)
  const words = html`<b>${nameOf(userId)}</b> can no longer message you, and you no longer see what they write.`
  if (!blocked && !(await confirmModal('Block?', words, 'Block'))) return
  if (!(await attempt(() => api(blocked ? 'DELETE' : 'POST', path`/api/blocks/${userId}`)))) return
  S.blocks = blocked ? S.blocks.filter((id) => id !== userId) : [...S.blocks, userId]
  repaint()
  toast(blocked ? 'Unblocked' : '🚫 Blocked')
}

function befriend(userId: string): CtxMenuItem {
  const known = friendship(userId)
  if (known?.status === 'accepted')
    return { icon: '👥', label: 'Remove Friend', danger: true, fn: () => removeFriend(userId) }
  if (known) return { icon: '⏳', label: 'Friend request pending', disabled: true }
  return { icon: '➕', label: 'Add Friend', fn: () => addFriend(userId) }
}

/** How the conversation with a friend looks and behaves. */
function together(userId: string): CtxMenuItem[] {
  const dm = friendship(userId)?.status === 'accepted' ? directDm(userId) : undefined
  return dm ? [{ sep: true }, ...dmPrefs(dm)] : []
}

const inGuild = (userId: string) => !!guildMember(S.guildId, userId) && guildCan(S.activeGuild, 'MANAGE_ROLES')

export function personCtx(x: number, y: number, userId: string) {
  const copy: CtxMenuItem = { icon: '🆔', label: 'Copy User ID', fn: () => copyText(userId, 'User ID copied') }
  const head: CtxMenuItem = { header: nameOf(userId, S.guildId) }
  const profile: CtxMenuItem = { icon: '👤', label: 'Profile', fn: () => openScreen('profile', userId) }
  if (userId === S.user?.id) return ctxMenu(x, y, [head, profile, ...moderation(userId), copy])
  const muted = S.mutes.includes(userId)
  const blocked = S.blocks.includes(userId)
  ctxMenu(x, y, [
    head,
    profile,
    { icon: '💬', label: 'Message', fn: () => openDmWith(userId) },
    ...(canChallenge(userId) ? [{ icon: '🎮', label: 'Challenge…', fn: () => challenge(userId) }] : []),
    ...(S.users[userId]?.bot ? [] : [befriend(userId)]),
    ...(inGuild(userId) ? [{ icon: '🛡️', label: 'Roles…', fn: () => openScreen('member-roles', userId) }] : []),
    copy,
    ...together(userId),
    { sep: true },
    ...personLoudness(userId),
    { icon: '🔕', label: muted ? 'Unmute' : 'Mute (no notifications)', fn: () => toggleMute(userId) },
    { icon: '🔨', label: blocked ? 'Unblock' : 'Block', danger: !blocked, fn: () => toggleBlock(userId) },
    ...moderation(userId),
  ])
}
