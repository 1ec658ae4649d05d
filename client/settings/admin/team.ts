/** The staff of the world: who has a seat beside the founder, who was proposed for one, and what they may do. */
import './admin.css'
import { html, nothing } from 'lit-html'
import { api, path } from '../../page/api.ts'
import { confirmModal, inputModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import { toast } from '../../page/notices.ts'
import { hear } from '../../page/socket.ts'
import { label } from '../../page/words.ts'
import { avatar } from '../../people/avatar.ts'
import { userPicker } from '../../people/user-picker.ts'
import { refreshAll } from '../../places/lists.ts'
import { press, rowPress } from './controls.ts'

/**
 * Draws the staff tab from three loaders: seats with proposals, Owner commands, and legend perks.
 * The first has to be loaded before the others, because its answer says whether the viewer is the
 * founder or may grant, and that decides what else is fetched and drawn. Deeds send a request and
 * then reload what they touched: a granted, approved or revoked seat refreshes lists elsewhere on
 * the page too, while commands and perks reload only their own data.
 */
interface Seat {
  userId: string
  username: string
  grantedBy: string
  at: string
}

interface Proposal {
  id: string
  userId: string
  username: string
  requestedBy: string
  at: string
}

interface Staff {
  coowners: Seat[]
  requests: Proposal[]
  max: number
  /**
   * About the viewer, like `isFounder` below. It opens the grant button and the legend section,
   * but a viewer who is not the founder only makes a proposal with that button.
   */
  canGrant: boolean
  founder: string
  isFounder: boolean
  l1commands: string[]
}

interface Legend {
  userId: string
  username: string
  discriminator: string
  extra: string[]
}

const staff = fetched(() => api<Staff>('GET', '/api/coowners'))
/**
 * The grants are keyed by user id, each holding the commands given to that person.
 */
const commands = fetched(() => api<{ grants: Record<string, string[]> }>('GET', '/api/coowners/l1'))
const legends = fetched(() => api<{ legends: Legend[]; grantable: string[] }>('GET', '/api/legends'))

async function renderTeam() {
  await staff.load()
  // The fallback covers a first load that left no value: both flags are then undefined and no
  // further request goes out.
  const { isFounder, canGrant } = staff.value ?? {}
  // A flag that is not set leaves a plain false or undefined in the array, which Promise.all
  // accepts as already done. The founder's commands and the legends load side by side.
  await Promise.all([isFounder && commands.load(), canGrant && legends.load()])
}
export const open = renderTeam

// Registered once, when this module loads. Looking for the list on the page first means that a
// proposal arriving while the tab is closed causes no request.
hear('coowner_request', () => document.querySelector('#team-list') && renderTeam())

/**
 * An empty date gives an empty string instead of “Invalid Date”, and `said` then leaves it out
 * together with its separator.
 */
const day = (at: string) => (at ? new Date(at).toLocaleDateString() : '')
const said = (...facts: string[]) => facts.filter(Boolean).join(' · ')

/** Seats change what people see of one another all over the page. */
async function seatsChanged() {
  await Promise.all([renderTeam(), refreshAll()])
}

async function grantSeat() {
  // Only the first person picked counts. An empty pick leaves `userId` undefined, and nothing is
  // sent.
  const [userId] = await userPicker('Grant CO-Owner (diamond match + title)')
  if (!userId) return
  // The server decides which way this goes. With `pending` the seat waits for the founder;
  // otherwise it was granted and `balance` is the amount told, or 0 if the answer has none.
  const { pending, balance = 0 } = await api<{ pending?: boolean; balance?: number }>('POST', '/api/coowners', {
    userId,
  })
  if (pending) toast(html`👑 <b>Sent to the founder for approval</b> — nothing minted yet`)
  else toast(html`👑 <b>CO-Owner granted</b> — balance matched to 💎${balance.toLocaleString()}`)
  await seatsChanged()
}

async function revokeSeat({ userId, username }: Seat) {
  const words = html`Remove <b>${username}</b> from the testing team? (Diamonds stay.)`
  if (!(await confirmModal('Revoke co-owner?', words, 'Revoke'))) return
  await api('DELETE', path`/api/coowners/${userId}`)
  await seatsChanged()
}

const seat = (own: Seat, canGrant: boolean) => html`
  <li>
    ${avatar(own.userId)}
    <div><b>${own.username}</b> <span class="tag gold">👑 CO-OWNER</span><small>${said(`granted by ${own.grantedBy}`, day(own.at))}</small></div>
    ${canGrant ? rowPress('Revoke', () => revokeSeat(own), 'risky') : nothing}
  </li>`

async function approve({ id }: Proposal) {
  await api('POST', path`/api/coowners/requests/${id}/approve`, {})
  toast('👑 Co-owner approved')
  await seatsChanged()
}

/**
 * No seat changes hands here, so only the team is loaded again; approving also refreshes the lists
 * elsewhere.
 */
async function reject({ id }: Proposal) {
  await api('POST', path`/api/coowners/requests/${id}/reject`, {})
  toast('Rejected')
  await renderTeam()
}

const proposal = (own: Proposal) => html`
  <li>
    ${avatar(own.userId)}
    <div><b>${own.username}</b><small>${said(`requested by ${own.requestedBy}`, day(own.at))}</small></div>
    ${rowPress('Approve', () => approve(own), 'main')}${rowPress('Reject', () => reject(own))}
  </li>`

async function grantCommand({ userId, username }: Seat, available: readonly string[]) {
  const given = await inputModal('Grant Owner command', `To ${username}. Available: ${available.join(' ') || 'none'}`)
  // Cancelling gives undefined here and blanks alone give an empty string, so the next line stops
  // both. The available commands are only named in the prompt; the trimmed text is sent as typed.
  const cmd = given?.trim()
  if (!cmd) return
  await api('POST', '/api/coowners/l1', { userId, cmd })
  toast('Granted ✅')
  // Seats are unaffected, so loading the grants is enough to redraw the row.
  await commands.load()
}

async function revokeCommand({ userId, username }: Seat, cmd: string) {
  const words = html`<b>${username}</b> loses <b>${cmd}</b>?`
  if (!(await confirmModal('Revoke owner-command?', words, 'Revoke'))) return
  await api('DELETE', '/api/coowners/l1/grant', { userId, cmd })
  await commands.load()
}

/**
 * The commands on offer join the server's list with those anyone already holds, each named once: a
 * list of a and b, with b and c granted to someone, offers a, b and c. A co-owner without an entry
 * in the grants counts as having none, and each command they do have gets its own button to revoke
 * it.
 */
const ownerCommands = ({ coowners, l1commands }: Staff) => html`
  <section>
    <h3>${label('🔑 Owner-level bot commands')}</h3>
    <small>Only you (founder) can grant these. Co-owners run Co-Owner commands by default.</small>
    ${commands.show(({ grants }) => {
      const available = [...new Set([...l1commands, ...Object.values(grants).flat()])]
      const row = (own: Seat) => {
        const granted = grants[own.userId] ?? []
        return html`
          <li>
            <div><b>${own.username}</b><small>${granted.join(' ') || 'no Owner commands'}</small></div>
            <span class="deeds">${granted.map((cmd) => rowPress(`✕ ${cmd}`, () => revokeCommand(own, cmd)))}
            ${rowPress('+ Grant', () => grantCommand(own, available))}</span>
          </li>`
      }
      return coowners.length ? html`<ul>${coowners.map(row)}</ul>` : html`<p class="hint">No co-owners to grant to.</p>`
    })}
  </section>`

/**
 * Works like granting a command: the perk is typed in, trimmed and sent, and an empty answer ends
 * it.
 */
async function grantPerk({ userId }: Legend, grantable: readonly string[]) {
  const perk = (await inputModal('Grant legend perk', `Available: ${grantable.join(' ')}`))?.trim()
  if (!perk) return
  await api('POST', '/api/legends/grants', { userId, perk })
  toast('Granted ✅')
  await legends.load()
}

async function stripPerk({ userId, username }: Legend, perk: string) {
  const words = html`<b>${username}</b> loses <b>${perk}</b>?`
  if (!(await confirmModal('Strip legend perk?', words, 'Strip'))) return
  await api('DELETE', '/api/legends/grants', { userId, perk })
  await legends.load()
}

/**
 * The perks in `extra` are both the text under the name and the buttons that strip them, so each
 * perk named there can be taken away on the same row.
 */
const legendPerks = () => html`
  <section>
    <h3>${label('👑 Legend perks (good behavior earns more)')}</h3>
    <small>Grant visual/host goodies to Legends. Legends stay below staff no matter what.</small>
    ${legends.show(({ legends: all, grantable }) =>
      all.length
        ? html`<ul>${all.map(
            (own) => html`
              <li>
                <div><b>${own.username}#${own.discriminator}</b><small>${own.extra.join(' ') || 'no extra perks'}</small></div>
                <span class="deeds">${own.extra.map((perk) => rowPress(`✕ ${perk}`, () => stripPerk(own, perk)))}
                ${rowPress('+ Grant', () => grantPerk(own, grantable))}</span>
              </li>`,
          )}</ul>`
        : html`<p class="hint">No legends yet — 1M class in the 💎 Shop.</p>`,
    )}
  </section>`

/**
 * With 3 seats taken and a limit of 10 this reads “3/10 co-owners”.
 */
const aboutSeats = ({ founder, coowners, max }: Staff) =>
  `Founder: ${founder} (untouchable 👑) · ${coowners.length}/${max} co-owners. Grants match diamonds (never above founder) + CO-Owner title.`

/**
 * Much of this lies outside `staff.show` and reads the value directly, so it has to cope with
 * undefined: until the first load there is a fixed sentence and no grant button, proposals,
 * commands or perks. The last two sections use the same flags as `renderTeam`, so a section
 * appears only where its data was asked for too; keep the two in step.
 */
export const pane = () => {
  const { value } = staff
  return html`
    <section class="staff">
      <h3>${label('👑 Testing Team')}</h3>
      <small id="team-sub">${value ? aboutSeats(value) : 'The founder grants co-owners equal diamonds + CO-Owner title (max 10).'}</small>
      <div id="team-list">${staff.show(({ coowners, canGrant }) =>
        coowners.length
          ? html`<ul>${coowners.map((own) => seat(own, canGrant))}</ul>`
          : html`<p class="hint">No co-owners yet.</p>`,
      )}</div>
      ${
        value?.canGrant
          ? html`
            <div class="line">${press('➕ Grant CO-Owner', grantSeat, { id: 'team-grant', look: 'main' })}</div>
            <small>${
              value.isFounder
                ? 'Takes effect at once: a co-owner can ban, erase accounts, mint diamonds and read every message.'
                : 'Your proposal waits until the founder approves it.'
            }</small>`
          : nothing
      }
    </section>
    ${
      value?.isFounder && value.requests.length
        ? html`<section class="staff"><h3>${label('👑 Awaiting YOUR approval')}</h3><ul>${value.requests.map(proposal)}</ul></section>`
        : nothing
    }
    ${value?.isFounder ? ownerCommands(value) : nothing}
    ${value?.canGrant ? legendPerks() : nothing}`
}
