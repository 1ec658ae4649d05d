/** A server's roles: what they allow, and who has them. */
import { html, nothing } from 'lit-html'
import { EVERYONE, PERMISSIONS, type Permission } from '../../common/permissions.ts'
import type { GuildMember, GuildView, Role } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog, inputModal } from '../page/dialogs.ts'
import { written } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { guildMember, S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { ownRoles } from '../places/rights.ts'
import { ask, changed, drop, guildNow, refill, removing, speakOf } from './section.ts'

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
/**
 * Ticked from the start in the form for a new role.
 */
const USUAL: readonly Permission[] = ['VIEW', 'SEND', 'VOICE_CONNECT']

/**
 * Changes only the fields given, and draws the guild anew only if the request brought an answer.
 */
const patch = async (event: Event, { id }: Role, change: object) =>
  (await ask(event, 'PATCH', path`roles/${id}`, change)) && refill()

async function setIcon(event: Event, role: Role) {
  const icon = await inputModal('Role icon', 'Emoji for this role (blank to clear):')
  // Null means the prompt was cancelled and changes nothing. A blank answer is sent on, as that is
  // how an icon is cleared. setGroup keeps to the same rule.
  if (icon !== null) await patch(event, role, { icon: icon.trim() })
}

async function setGroup(event: Event, role: Role) {
  const group = await inputModal('Role group', 'Group name (blank clears):')
  if (group !== null) await patch(event, role, { group: group.trim() })
}

async function sell(event: Event, { id }: Role) {
  const price = await inputModal('Role shop', 'Price in diamonds (0 = free, blank removes from shop):')
  // Cancelling must be told from a blank answer here, because the blank one takes the role out of
  // the shop.
  if (price === null) return
  // The test is on the text and not on the number, so "0" is still an offer, at price 0, while
  // only a blank answer removes it. "250" is offered at 250.
  const offer = price.trim() ? { roleId: id, price: Number(price) || 0 } : { remove: id }
  if (await ask(event, 'POST', 'roleshop', offer)) await changed('🎖️ Role shop updated')
}

async function remove(event: Event, { id, name }: Role) {
  const words = html`Delete <b>${name}</b> from everyone?`
  // False from drop covers both a declined question and a request without an answer; the toast
  // comes in neither case.
  if (await drop(event, path`roles/${id}`, 'Delete role?', words)) await changed('Role deleted')
}

/**
 * Takes the guild first, so that the result can be given to map for the roles.
 */
const row =
  ({ members, roleShop = [] }: GuildView) =>
  (role: Role) => {
    const { id, name, icon: own, color, perms, group } = role
    const isEveryones = id === EVERYONE
    // Everyone's role is counted by the number of members, without looking for it in their lists
    // of roles. For other roles, only members whose list names the id count.
    const holders = isEveryones ? members.length : members.filter(({ roles }) => roles.includes(id)).length
    // Undefined means not for sale. It is compared as such further down, because a free role has
    // the price 0 and must still show as being in the shop.
    const price = roleShop.find(({ roleId }) => roleId === id)?.price
    // One of the small links under a role. It hands the event and this role to the given function,
    // which lets setIcon, setGroup and sell share one shape.
    const way = (words: unknown, hint: string, run: (event: Event, role: Role) => unknown) =>
      html`<button type="button" class="link" title=${hint} @click=${(event: Event) => run(event, role)}>${words}</button>`
    return html`
    <li class="entry">
      <i class="gem" style="--own: ${color}"></i>
      <span><b>${own} ${name}</b>
        <small>${holders} ${holders === 1 ? 'member' : 'members'} · ${perms.map((perm) => WORDS[perm]).join(', ')}</small>
        <small class="ways">
          ${way('icon', 'Set icon', setIcon)}
          ${way(group ? `📁 ${group}` : 'group', 'Set group (blank clears)', setGroup)}
          ${isEveryones ? nothing : way(price === undefined ? 'shop' : `shop · 💎${price.toLocaleString()}`, 'Sell in role shop', sell)}
        </small></span>
      ${isEveryones ? nothing : removing(name, (event) => remove(event, role))}
    </li>`
  }

async function add(event: Event) {
  // The button the handler sits on, not the target, which may be the icon inside it. Its form is
  // needed below; without one there is nothing to read.
  const { currentTarget: button } = event
  if (!(button instanceof HTMLButtonElement) || !button.form) return
  // Reads the whole form around the button, though only the role fields are picked from it. Boxes
  // that aren't ticked are absent from form data, so getAll gives just the permissions wanted.
  const data = new FormData(button.form)
  const wanted = {
    name: written(data, 'role-name') || 'New role',
    icon: written(data, 'role-icon'),
    color: data.get('role-color'),
    perms: data.getAll('perm'),
  }
  if (await ask(event, 'POST', 'roles', wanted)) await refill()
}

/** The server's roles, by their groups, and a way to further ones. */
export const rolesPart = (guild: GuildView) => {
  // Each group's name once, in the order in which the roles first mention it; roles without a
  // group are drawn ahead of them all. Groups Staff, none, Fun, Staff give the one ungrouped role,
  // then two under Staff, then one under Fun.
  const groups = new Set(guild.roles.map(({ group }) => group).filter((group) => group))
  // A missing group counts as the blank one, so that roles lacking the field and roles whose group
  // was cleared end up together.
  const within = (name: string) => guild.roles.filter(({ group = '' }) => group === name).map(row(guild))
  return html`
    <ul id="ss-roles">
      ${within('')}
      ${[...groups].map((group = '') => html`<li class="hint">📁 ${group}</li>${within(group)}`)}
    </ul>
    <div class="line">
      <label class="field grow"><span>New role name</span><input id="ss-role-name" name="role-name" maxlength="40" autocomplete="off"></label>
      <label class="field"><span>Icon</span><input id="ss-role-icon" name="role-icon" maxlength="8" placeholder="icon 😀" autocomplete="off"></label>
      <label class="field"><span>Colour</span><input type="color" name="role-color" .defaultValue=${'#7c8aff'}></label>
    </div>
    <fieldset class="perms">
      ${PERMISSIONS.map((perm) => html`<label class="choice"><input type="checkbox" name="perm" value=${perm} ?checked=${USUAL.includes(perm)}>${WORDS[perm]}</label>`)}
    </fieldset>
    <div class="line"><button type="button" id="ss-role-add" @click=${add}>${icon('add')}Add role</button></div>`
}

const content = () => {
  // Looked up at each drawing and not kept from the opening, so that a refreshed guild shows its
  // new roles. It may be gone from the list, and then only the heading and the button remain.
  const guild = guildNow()
  return html`
    <h2>Roles</h2>
    ${guild ? rolesPart(guild) : nothing}
    <footer>${closeButton('roles-modal', 'Done')}</footer>`
}

export function openRoles() {
  if (!S.activeGuild) return
  // Must come before the dialog: guildNow and every request of these rows go by the id that is set
  // here.
  speakOf(S.activeGuild)
  return dialog('roles-modal', content)
}

/** Gives a member roles, and takes them away. */
export function openMemberRoles(userId: string) {
  // Kept from the opening, so that saving goes to this guild even if another one is opened
  // meanwhile.
  const { guildId } = S
  const member: GuildMember | null = guildMember(guildId, userId)
  // Someone who isn't found among the guild's members gets no dialog.
  if (!member) return
  const choice = ({ id, name, color }: Role) => html`
    <label class="choice"><input type="checkbox" name="role" value=${id} ?checked=${member.roles.includes(id)}><i class="gem" style="--own: ${color}"></i>${name}</label>`
  const form = () => html`
    <h2>Roles of ${nameOf(userId, guildId)}</h2>
    ${ownRoles().length ? ownRoles().map(choice) : html`<p class="hint">This server has no roles yet.</p>`}
    <footer>${closeButton('member-roles-modal')}${ownRoles().length ? html`<button class="main">Save</button>` : nothing}</footer>`
  // Sends all the ticked roles as one list, not just what changed; with none ticked the list is
  // empty.
  return dialog('member-roles-modal', form, (data) =>
    api('POST', path`/api/guilds/${guildId}/members/${userId}/roles`, { roles: data.getAll('role') }),
  )
}
