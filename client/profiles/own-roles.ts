/** The roles that a guild lets its members take for themselves, on one's own profile. */
import { html, nothing, type TemplateResult } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { attempt, toast } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { saveSelf } from '../people/own.ts'
import { refreshGuilds } from '../places/lists.ts'
import { roleChip } from './role-chip.ts'

/**
 * Lets someone take and give up the roles that a guild offers, in a panel that folds open on their
 * profile. Opening it loads the guild's offers, and each row joins an offer with the guild's role
 * and the user's own membership. Buying and removing both run through act, which reloads the
 * guilds as well as the offers, so that the rows show the new state. Whether the panel is open is
 * kept once for the module and not per guild, so it stays open until toggled or closed through
 * closeRoles.
 */
interface Offer {
  roleId: string
  price: number
}

const shop = fetched(async (id: string) => (await api<{ shop: Offer[] }>('GET', path`/api/guilds/${id}/roleshop`)).shop)

let isOpen = false
export const closeRoles = () => {
  isOpen = false
}

function toggle(guild: GuildView) {
  isOpen = !isOpen
  // Loads at each opening, so the offers are fetched anew; folding it up fetches nothing.
  if (isOpen) shop.load(guild.id)
  repaint()
}

/**
 * The browser has already turned the switch when this runs. If saving fails it must be turned back
 * by hand, since the record did not change and a repaint would see nothing to set.
 */
async function hideRanks({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  const { checked } = target
  if (await saveSelf({ hideRanks: checked })) toast(checked ? '🙈 Rank chips hidden' : '👁️ Rank chips shown')
  else target.checked = !checked
}

/** Whatever came of it, the list is fetched anew: someone else may have changed it. */
async function act(guild: GuildView, work: () => Promise<unknown>, told: TemplateResult, button: EventTarget | null) {
  if (await attempt(work, button)) toast(told)
  // Waits for both and never rejects, so one failed reload neither stops the other nor turns up as
  // an error of the click.
  await Promise.allSettled([refreshGuilds(), shop.load(guild.id)])
}

const buy =
  (guild: GuildView, { roleId, price }: Offer, name: string) =>
  async (event: Event) => {
    // Taken before the question is asked: once the handler has waited, the event no longer has its
    // currentTarget.
    const button = event.currentTarget
    const words = html`Buy <b>${name}</b> for <b>💎${price.toLocaleString()}</b>?`
    // A price of 0 skips the question, so a free role is taken with one click.
    if (price && !(await confirmModal('Buy role?', words, 'Buy'))) return
    const work = () => api('POST', path`/api/guilds/${guild.id}/roleshop/${roleId}/buy`, {})
    await act(guild, work, html`➕ <b>${name}</b> yours!`, button)
  }

const drop =
  (guild: GuildView, { roleId }: Offer, name: string) =>
  async (event: Event) => {
    const button = event.currentTarget
    if (!(await confirmModal('Remove role?', html`<b>${name}</b> removed — no refund.`, 'Remove'))) return
    const work = () => api('DELETE', path`/api/guilds/${guild.id}/roleshop/${roleId}/leave`, {})
    await act(guild, work, html`➖ <b>${name}</b> removed (no refund)`, button)
  }

/**
 * Takes the guild first so that the result can be handed to map over the offers.
 */
const row = (guild: GuildView) => (offer: Offer) => {
  const role = guild.roles.find(({ id }) => id === offer.roleId)
  // An offer may name a role that the guild's record does not have; such a row is left out.
  if (!role) return nothing
  // Someone who is not found as a member has no roles here, so they see the button for adding and
  // not the one for removing.
  const isOwn = guildMember(guild.id, S.user?.id ?? '')?.roles.includes(role.id)
  const button = isOwn
    ? html`<button type="button" class="small" @click=${drop(guild, offer, role.name)}>Remove</button>`
    : html`<button type="button" class="small main" @click=${buy(guild, offer, role.name)}>${offer.price ? `Add 💎${offer.price}` : 'Add free'}</button>`
  return html`<li class="chips">${roleChip(role)}<small>· 💎${offer.price}${isOwn ? ' · yours' : ''}</small>${button}</li>`
}

const NONE = 'No self-service roles here — mods add them in Server Settings → Roles.'

export const ownRoles = (guild: GuildView) => html`
  <button type="button" class="small" id="prof-roles-edit" aria-expanded=${isOpen} @click=${() => toggle(guild)}>${isOpen ? 'Done' : 'Edit roles'}</button>
  ${
    isOpen
      ? html`<div id="prof-roles-shop" class="editor">
          <label class="choice"><input type="checkbox" class="switch" id="prof-hideranks" .checked=${!!S.user?.hideRanks} @change=${hideRanks}>
            <span>Hide my quest-rank roles (Newcomer/Chatterbox/Caller…)<small>chips only — ranks + perks stay</small></span></label>
          ${shop.show((offers) => html`<ul>${offers.map(row(guild))}</ul>`, NONE)}
        </div>`
      : nothing
  }`
