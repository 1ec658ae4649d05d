/** Roles that people collect by reacting to a message. */
import { html } from 'lit-html'
import { EVERYONE } from '../../common/permissions.ts'
import type { Role } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { lines } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { guildOf } from '../places/find.ts'
import { changeMessage, heldMessage } from './held.ts'

/**
 * Lets a person edit a message's role menu as text, one emoji and role name per line. The current
 * entries are written out as lines, entryOf turns the typed lines back into emoji and role id, and
 * the server's answer is then put on the held message. Without a server, or with no role besides
 * EVERYONE, a toast is all that happens.
 */
const ID = 'role-menu-modal'
const MOST = 10

type Entry = NonNullable<ClientMessage['roleMenu']>[number]

/** "👍 Member": an emoji, and a role that can be given. */
function entryOf(roles: readonly Role[], line: string): Entry | undefined {
  // "🎨 Pixel Artist" splits at the first gap, so a role's name may hold spaces. A line without a
  // gap leaves both undefined and finds no role.
  const [, emoji, name] = /^(\S+)\s+(.+)$/.exec(line) ?? []
  const role = roles.find((own) => own.name.toLowerCase() === name?.toLowerCase())
  return emoji && role ? { emoji, roleId: role.id } : undefined
}

export async function openRoleMenu({ id, channelId, roleMenu = [] }: ClientMessage) {
  const guild = guildOf(channelId)
  if (!guild) return toast('Server channels only')
  const roles = guild.roles.filter((role) => role.id !== EVERYONE)
  if (!roles.length) return toast('No grantable roles here')
  const nameOf = (roleId: string) => guild.roles.find((role) => role.id === roleId)?.name
  // A role that is gone shows its id here, but an empty name in the text field, so saving drops
  // that entry unless a name is typed.
  const current = roleMenu.map(({ emoji, roleId }) => `${emoji} ${nameOf(roleId) ?? roleId}`)
  const content = () => html`
    <h2>Role menu</h2>
    <label class="field">
      <span>Emoji + role per line (up to ${MOST}, blank clears):</span>
      <textarea name="entries" rows="5" dir="auto" placeholder=${'👍 Member\n🎨 Artist'}
        .defaultValue=${roleMenu.map(({ emoji, roleId }) => `${emoji} ${nameOf(roleId) ?? ''}`).join('\n')}></textarea>
      <small>Current: ${current.join(', ') || 'none'}</small>
      <small>Roles here: ${roles.map(({ name }) => name).join(', ')}</small>
    </label>
    <footer>${closeButton(ID)}<button class="main">OK</button></footer>`
  await dialog(ID, content, async (data) => {
    const typed = lines(data, 'entries').slice(0, MOST)
    // Lines that name no known role vanish here without a word, as long as another line is good.
    const wanted = typed.flatMap((line) => entryOf(roles, line) ?? [])
    // Nothing typed at all is allowed: it sends an empty list, which clears the menu.
    if (typed.length && !wanted.length) throw new Error('No line names an emoji and a role of this server')
    const answer = await api<{ entries: Entry[] }>('POST', path`/api/channels/${channelId}/role-menu`, {
      messageId: id,
      entries: wanted,
    })
    // The message may no longer be held once the answer is there.
    const message = heldMessage(id)
    if (message) changeMessage({ ...message, roleMenu: answer.entries })
    const { length } = answer.entries
    toast(length ? `🎭 Role menu live — react to collect (${length})` : '🎭 Role menu cleared')
  })
}
