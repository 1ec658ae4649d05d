/** Every account of the world, and what staff can do about each. */
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal, inputModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { icon } from '../../page/icons.ts'
import { toast } from '../../page/notices.ts'
import { onEnter } from '../../page/press.ts'
import { S } from '../../page/state.ts'
import { jparse, lsGet, lsSet } from '../../page/storage.ts'
import { repaint } from '../../page/views.ts'
import { press, rowPress, typed } from './controls.ts'

/**
 * Searches accounts by name and draws each match with the deeds staff can do to it. A search fills
 * one loader that the list is drawn from. Most deeds ask for input or a confirmation, send a
 * request, toast the outcome and repeat the search, so new counts and flags on a row come from the
 * server and are not patched here. Whether the list is hidden and which rows are folded is kept in
 * storage and read again at each paint.
 */
export interface Account {
  id: string
  username: string
  discriminator: string
  bot: boolean
  status: string
  diamonds: number
  /** How many. */
  perks: number
  coowner: boolean
  strikes: number
  banned: boolean
  /** How many notes staff keep on them. */
  notes: number
  latestNote: string
  email?: string
  devices: number
  lastIp?: string
  /** Linked accounts, this one included. */
  household: number
  /** By name. */
  guilds: string[]
  msgCount: number
  createdAt: string
}

/**
 * Calling this directly returns the matches and leaves the list on screen as it is; going through
 * the loader below replaces that list.
 */
export const accountsCalled = async (name: string) =>
  (await api<{ users: Account[] }>('GET', path`/api/admin/users?q=${name}`)).users

const found = fetched(accountsCalled)
export const adminUserSearch = found.load
/** The same search once more, after something changed. */
export const searchAgain = () => adminUserSearch(typed('admin-q'))

const HIDDEN = 'bm_admin_list_hidden'
const FOLDED = 'bm_admin_collapsed'
/**
 * Bounds the stored list of folded rows. An id that drops out of it simply shows its actions
 * again.
 */
const MOST_FOLDED = 200

/**
 * Anything but '1' means shown, and so does a key that was never written.
 */
const isHidden = () => lsGet(HIDDEN) === '1'
const folded = () => jparse<string[]>(lsGet(FOLDED), [])

function toggleList() {
  lsSet(HIDDEN, isHidden() ? '0' : '1')
  repaint()
}

/**
 * Taking the id out and comparing lengths tells whether it was folded. With a and b stored,
 * toggling a leaves one id, which is shorter, so that is saved and the row opens. Toggling c
 * removes nothing, so c is added and its row folds.
 */
function toggleActions(id: string) {
  const others = folded().filter((own) => own !== id)
  const next = others.length < folded().length ? others : [...others, id]
  // New ids go on the end, so with 201 of them the slice drops the one that was folded longest
  // ago.
  lsSet(FOLDED, JSON.stringify(next.slice(-MOST_FOLDED)))
  repaint()
}

async function resetPassword({ id: userId, username }: Account) {
  const password = await inputModal('Reset password', `New password for ${username}`)
  // An empty password ends here just as cancelling does. There is no new search at the end either,
  // since nothing on the row depends on the password.
  if (!password) return
  const words = html`Set a new password for <b>${username}</b>? They will be logged out everywhere.`
  if (!(await confirmModal('Reset password?', words, 'Reset'))) return
  await api('POST', '/api/admin/reset-password', { userId, password })
  toast(html`✅ Password reset for <b>${username}</b> — share it with them securely`)
}

async function ban({ id: userId, username }: Account) {
  const reason = await inputModal('Global ban', 'Reason')
  // Only null stops the ban. An empty reason goes on, and the confirmation then leaves out its
  // reason line.
  if (reason === null) return
  const words = html`Ban <b>${username}</b> instance-wide?${reason ? html`<br><small>Reason: ${reason}</small>` : nothing}`
  if (!(await confirmModal('Global ban?', words, 'Ban'))) return
  await api('POST', '/api/admin/global-ban', { userId, reason })
  toast(html`🔨 <b>${username}</b> banned instance-wide`)
  await searchAgain()
}

async function unban({ id }: Account) {
  await api('DELETE', path`/api/admin/global-ban/${id}`)
  toast('Unbanned')
  await searchAgain()
}

async function warn({ id, strikes }: Account) {
  // The number comes from the row as last loaded: a row with 2 strikes asks about strike 3. The
  // toast afterwards uses the server's own count, which can be higher if someone else warned them
  // in between.
  const about = `Reason (strike ${strikes + 1}; 3 = kicked everywhere, 5 = 30-day ban):`
  const reason = await inputModal('Warn user', about)
  if (!reason) return
  const done = await api<{ action: string; strikes: number }>('POST', path`/api/admin/users/${id}/warn`, { reason })
  toast(`⚠️ Warned → ${done.action} (strike ${done.strikes})`)
  await searchAgain()
}

async function pardon({ id, username, strikes }: Account) {
  if (!(await confirmModal('Pardon?', html`Clear all ${strikes} strikes on <b>${username}</b>?`, 'Pardon'))) return
  const { cleared } = await api<{ cleared: number }>('POST', path`/api/admin/users/${id}/unwarn`, {})
  toast(`✅ Pardoned (cleared ${cleared})`)
  await searchAgain()
}

async function note({ id, username }: Account) {
  const text = await inputModal('Mod note', `Private staff note on ${username}:`)
  if (!text) return
  await api('POST', path`/api/admin/users/${id}/note`, { text })
  toast('📝 Note saved')
  await searchAgain()
}

async function entitle({ id, username }: Account) {
  const about = `What stands beside ${username}'s name, for everyone to see. Blank takes it away:`
  const title = await inputModal('Title', about, S.users[id]?.title)
  // Blank must get past this check because it is how a title is taken away, so the test is for
  // null and not for any falsy answer.
  if (title === null) return
  await api('POST', path`/api/admin/users/${id}/title`, { title })
  // No new search follows, as an account row shows no title.
  toast(title.trim() ? 'Title given' : 'Title taken away')
}

async function grant({ id: target, username }: Account) {
  const given = await inputModal('Grant diamonds', `Amount for ${username} (1–999,999,999):`, '1000')
  if (!given) return
  // Commas are dropped because the prompt itself writes amounts with them: “1,000” becomes 1000,
  // while Number would turn the untouched text into NaN.
  const amount = Number(given.replaceAll(',', ''))
  // Written as a negated comparison so that NaN fails too; `amount < 1` is false for NaN and would
  // let it through. The throw comes before the confirmation, so nothing has been sent yet.
  if (!(amount >= 1)) throw new Error(`“${given}” is not an amount`)
  const words = html`Grant <b>💎${amount.toLocaleString()}</b> to <b>${username}</b>? (Test funds — still logged)`
  if (!(await confirmModal('Mint diamonds?', words, 'Grant'))) return
  const answer = await api<{ credited: number; balance: number }>('POST', '/api/admin/grant', { target, amount })
  // Both figures are the server's answer, not the amount typed above.
  toast(`💎 Granted ${answer.credited.toLocaleString()} — balance now ${answer.balance.toLocaleString()}`)
  await searchAgain()
}

/**
 * Which buttons appear depends on the row: a banned account gets Unban where Ban would be, your
 * own row has neither Ban nor Warn, Pardon needs at least one strike, and bots get no Title. The
 * newest staff note serves as the tooltip of the Note button.
 */
const actions = (own: Account) => {
  const { banned, strikes, notes, latestNote } = own
  const isSelf = own.id === S.user?.id
  const newPassword = 'Set a new password for this user (for support requests)'
  const mint = 'Mint test diamonds (founder/co-owners only)'
  return html`
    <div class="deeds">
      ${rowPress('Reset PW', () => resetPassword(own), '', newPassword)}
      ${banned ? rowPress('Unban', () => unban(own)) : isSelf ? nothing : rowPress('Ban', () => ban(own), 'risky')}
      ${isSelf ? nothing : rowPress(`Warn (${strikes})`, () => warn(own), 'risky')}
      ${strikes ? rowPress('Pardon', () => pardon(own), '', 'Clear all strikes (founder/co-owners)') : nothing}
      ${rowPress(notes ? `Note (${notes})` : 'Note', () => note(own), '', latestNote || 'Mod notes (private to staff)')}
      ${rowPress('Grant 💎', () => grant(own), '', mint)}
      ${own.bot ? nothing : rowPress('Title', () => entitle(own))}
    </div>`
}

/**
 * Facts that are missing, empty or zero drop out before joining, so no stray separators remain.
 * Without an email, 2 devices and an address give “🖥️2 devices · ” and the address. With no facts
 * at all the result is an empty string, and the caller leaves out the whole line.
 */
const reach = ({ email, devices, lastIp }: Account) =>
  [email && `✉️ ${email}`, devices && `🖥️${devices} device${devices === 1 ? '' : 's'}`, lastIp]
    .filter(Boolean)
    .join(' · ')

/**
 * Folding removes only the buttons; the facts about the account stay visible.
 */
const account = (own: Account, isFolded: boolean) => {
  const { id, username, discriminator, status, diamonds, perks, msgCount, guilds, strikes, banned } = own
  const title = 'Collapse/extend actions'
  return html`
    <li class="account">
      <button type="button" class="icon-button" title=${title} aria-label=${title} aria-expanded=${!isFolded}
        @click=${() => toggleActions(id)}>${icon(isFolded ? 'next' : 'down')}</button>
      <div>
        <b>${username}#${discriminator}${own.bot ? ' 🤖' : ''}${own.coowner ? ' 👑' : ''}${own.household > 1 ? ` 🔗x${own.household}` : ''}</b>
        <small>${status} · 💎${diamonds.toLocaleString()} · ${perks} perks · ${msgCount} msgs</small>
        <small>${guilds.join(', ')}${guilds.length ? ' · ' : ''}strikes ${strikes}${banned ? html` · <b class="banned">BANNED</b>` : nothing}</small>
        ${reach(own) ? html`<small>${reach(own)}</small>` : nothing}
        ${isFolded ? nothing : actions(own)}
      </div>
    </li>`
}

/**
 * Hiding only sets an attribute, so the loaded matches are still there when the list is shown
 * again. The folded ids are read once per paint into a set instead of once per row. Sorting makes
 * a copy and leaves the loader's array alone; the sort is stable, so people come first, then bots,
 * each group in the order the server gave.
 */
export const people = () => {
  const hidden = isHidden()
  return html`
    <div class="line">
      <input id="admin-q" type="search" autocomplete="off" aria-label="Search users" placeholder="Search users…" @keydown=${onEnter(searchAgain)}>
      ${press('Search', searchAgain, { id: 'admin-go' })}
      <button type="button" id="admin-list-toggle" title="Hide/show all names" aria-expanded=${!hidden} @click=${toggleList}>${icon(hidden ? 'next' : 'down')}Names</button>
    </div>
    <div id="admin-users" ?hidden=${hidden}>${found.show((users) => {
      const closed = new Set(folded())
      // Bots are many, and seldom looked for.
      const sorted = users.toSorted((a, b) => Number(a.bot) - Number(b.bot))
      return html`<ul class="long">${sorted.map((own) => account(own, closed.has(own.id)))}</ul>`
    }, 'No users match.')}</div>`
}
