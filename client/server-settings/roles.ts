/** A server's roles: what they allow, and who has them. */
import { html, nothing } from 'lit-html'
import { PERMISSIONS, type Permission } from '../../common/permissions.ts'
import type { GuildMember, Role } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, confirmModal, dialog } from '../page/dialogs.ts'
import { icon, iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { refreshGuilds } from '../places/lists.ts'
import { ownRoles } from '../places/rights.ts'

/** What each permission lets someone do, in words. */
const WORDS: Readonly<Record<Permission, string>> = {
  VIEW: 'See channels',
  SEND: 'Write messages',
  VOICE_CONNECT: 'Join voice',
  MANAGE_MESSAGES: 'Moderate messages',
  MANAGE_CHANNELS: 'Manage channels',
  MANAGE_GUILD: 'Manage the server',
  MANAGE_ROLES: 'Manage roles',
  MANAGE_EVENTS: 'Manage events',
  MANAGE_NICKNAMES: 'Manage nicknames',
  MANAGE_BOOSTS: 'Manage boosts',
  KICK: 'Kick members',
  BAN: 'Ban members',
  MUTE: 'Mute members',
  ADMIN: 'Administrator',
}
const USUAL: readonly Permission[] = ['VIEW', 'SEND', 'VOICE_CONNECT']

async function remove({ id, name }: Role) {
  if (!(await confirmModal('Delete role?', html`Delete <b>${name}</b> from everyone?`, 'Delete'))) return
  if (!(await attempt(() => api('DELETE', path`/api/guilds/${S.guildId}/roles/${id}`)))) return
  await refreshGuilds().catch(() => {})
  toast('Role deleted')
}

const row = (role: Role) => {
  const holders = S.activeGuild?.members.filter(({ roles }) => roles.includes(role.id)).length ?? 0
  return html`
    <li>
      <i class="gem" style="--own: ${role.color}"></i>
      <span><b>${role.icon} ${role.name}</b><small>${holders} ${holders === 1 ? 'member' : 'members'} · ${role.perms.map((perm) => WORDS[perm]).join(', ')}</small></span>
      ${iconButton('remove', `Delete ${role.name}`, () => remove(role))}
    </li>`
}

async function add({ target }: Event) {
  if (!(target instanceof HTMLButtonElement) || !target.form) return
  const data = new FormData(target.form)
  const wanted = { name: data.get('name'), color: data.get('color'), perms: data.getAll('perm') }
  const made = await attempt(() => api('POST', path`/api/guilds/${S.guildId}/roles`, wanted), target)
  if (!made) return
  target.form.reset()
  await refreshGuilds().catch(() => {})
}

const content = () => html`
  <h2>Roles</h2>
  <ul class="roles" id="ss-roles">${ownRoles().length ? ownRoles().map(row) : html`<li class="hint">No roles yet. A role gives its members a colour, a group of their own in the list, and what it allows.</li>`}</ul>
  <div class="line">
    <label class="field grow"><span>New role name</span><input id="ss-role-name" name="name" maxlength="40" autocomplete="off"></label>
    <label class="field"><span>Colour</span><input type="color" name="color" .defaultValue=${'#7c8aff'}></label>
  </div>
  <fieldset class="perms">
    ${PERMISSIONS.map((perm) => html`<label class="choice"><input type="checkbox" name="perm" value=${perm} ?checked=${USUAL.includes(perm)}>${WORDS[perm]}</label>`)}
  </fieldset>
  <footer>${closeButton('roles-modal', 'Done')}<button type="button" id="ss-role-add" class="main" @click=${add}>${icon('add')}Add role</button></footer>`

export const openRoles = () => S.activeGuild && dialog('roles-modal', content)

/** Gives a member roles, and takes them away. */
export function openMemberRoles(userId: string) {
  const { guildId } = S
  const member: GuildMember | null = guildMember(guildId, userId)
  if (!member) return
  const choice = ({ id, name, color }: Role) => html`
    <label class="choice"><input type="checkbox" name="role" value=${id} ?checked=${member.roles.includes(id)}><i class="gem" style="--own: ${color}"></i>${name}</label>`
  const form = () => html`
    <h2>Roles of ${nameOf(userId, guildId)}</h2>
    ${ownRoles().length ? ownRoles().map(choice) : html`<p class="hint">This server has no roles yet.</p>`}
    <footer>${closeButton('member-roles-modal')}${ownRoles().length ? html`<button class="main">Save</button>` : nothing}</footer>`
  return dialog('member-roles-modal', form, (data) =>
    api('POST', path`/api/guilds/${guildId}/members/${userId}/roles`, { roles: data.getAll('role') }),
  )
}
