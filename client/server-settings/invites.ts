/** Inviting people to the open server: its link, further links, and who brought whom. */
import { html, nothing } from 'lit-html'
import type { Invite } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { closeButton, confirmModal, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { fieldsOf, type Options, typedAt, written } from '../page/fields.ts'
import { dated } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { userPicker } from '../people/user-picker.ts'
import { inviteLink, inviteShort } from '../places/links.ts'
import { makeDm } from '../places/open.ts'
import { guildCan, ownRoles } from '../places/rights.ts'

/**
 * The 'inv' prefix goes into the ids, which is why saveReward reads 'inv-reward-n' back from a
 * field drawn as 'reward-n'. The form data in generate goes by the bare names, such as 'expire'.
 */
const { flag, line, number, select } = fieldsOf('inv')

type Listed = Omit<Invite, 'guildId'>
interface Board {
  leaders: { userId: string; name: string; uses: number }[]
  reward: { count: number; roleId: string } | null
}

/**
 * The last invite in the answer becomes the first row. The turning makes a new array and leaves
 * the answer's own as it was.
 */
const list = fetched(async (id: string) => {
  const { invites } = await api<{ invites: Listed[] }>('GET', path`/api/guilds/${id}/invites`)
  return invites.toReversed()
})
const board = fetched((id: string) => api<Board>('GET', path`/api/guilds/${id}/invite-leaderboard`))

/** The link that is shown, and what is said of it. */
let shown = { code: '', note: '' }
/**
 * Whether the form for a new link is unfolded. A plain variable, so a change shows only at the
 * next repaint.
 */
let editing = false
/**
 * The QR picture as a data URL, empty for none. It belongs to the shown code, so whoever changes
 * that code must empty this too, or the picture would lead to the former link.
 */
let qr = ''

/**
 * The list and the leaderboard are drawn only for those who manage channels, so for others nothing
 * is asked. Run on opening and again after each change that went through.
 */
const refresh = () => {
  if (!guildCan(S.activeGuild, 'MANAGE_CHANNELS')) return
  list.load(S.guildId)
  board.load(S.guildId)
}

/**
 * Takes partial invites, so each missing field has a meaning: no expiresAt is forever, no maxUses
 * is unlimited. With only maxUses 10 given, the note reads "Your invite link never expires · 0/10
 * uses."
 */
export function inviteNote({ expiresAt, uses, maxUses, temporary }: Partial<Listed>) {
  const parts = [
    expiresAt ? `expires ${dated(expiresAt)}` : 'never expires',
    maxUses ? `${uses ?? 0}/${maxUses} uses` : 'unlimited uses',
    ...(temporary ? ['temporary membership'] : []),
  ]
  return `Your invite link ${parts.join(' · ')}.`
}

/**
 * An invite ends by time or by use. A maxUses of 0 sets no limit, so the check for more than 0
 * keeps an unlimited invite from counting as used up at 0 of 0; 10 uses of 10 is dead.
 */
const isDead = ({ expiresAt, uses, maxUses }: Listed) =>
  (!!expiresAt && expiresAt < Date.now()) || (maxUses > 0 && uses >= maxUses)

/**
 * A declined question or a failed call stops here, so the list is loaded again only once the
 * invite is really gone.
 */
async function revoke(code: string) {
  const words = html`Kill invite <b>${code}</b>? (Uses so far keep their seats)`
  if (!(await confirmModal('Revoke invite?', words, 'Revoke'))) return
  if (!(await attempt(() => api('DELETE', path`/api/guilds/${S.guildId}/invites/${code}`)))) return
  refresh()
  toast('Invite revoked')
}

const row = (invite: Listed) => {
  const { code, uses, maxUses, expiresAt, temporary, splash } = invite
  // A limit of 0 shows as ∞, for instance "3/∞ uses". The empty strings stand for facts that don't
  // apply and are filtered out before joining.
  const facts = [`${uses}/${maxUses || '∞'} uses`, expiresAt ? `exp ${dated(expiresAt)}` : '', temporary ? 'temp' : '']
  return html`
    <li>
      ${splash ? html`<img src=${U(splash)} alt="Splash art" width="34" height="34">` : nothing}
      <span><code title=${inviteLink(code)}>${inviteShort(code)}</code>
      <small>${facts.filter(Boolean).join(' · ')}${isDead(invite) ? html` · <b>dead</b>` : nothing}</small></span>
      <button type="button" class="small" @click=${() => copyText(inviteLink(code), 'Link copied')}>Copy</button>
      <button type="button" class="quiet small" @click=${() => revoke(code)}>Revoke</button>
    </li>`
}

/**
 * Looked up by rank from 0; the fourth place finds nothing here and falls back to "4.".
 */
const MEDALS = ['🥇', '🥈', '🥉']

async function saveReward({ target }: Event) {
  // An empty, zero or unreadable count becomes 5, the same number the field starts with. An empty
  // roleId is the choice of no reward role.
  const reward = { count: Number(typedAt('inv-reward-n')) || 5, roleId: typedAt('inv-reward-role') }
  if (!(await attempt(() => api('POST', path`/api/guilds/${S.guildId}/invite-reward`, reward), target))) return
  toast('🏆 Invite reward saved')
  refresh()
}

/**
 * The ranks follow the order of the answer, as nothing is sorted here. Without a saved reward the
 * fields start at 5 invites and no role.
 */
const leaders = ({ leaders: people, reward }: Board) => html`
  <h3>Invite leaderboard</h3>
  ${
    people.length
      ? html`<ol class="leaders">${people.map(({ name, uses }, i) => html`<li>${MEDALS[i] ?? `${i + 1}.`} <b>${name}</b> — ${uses} ${uses === 1 ? 'join' : 'joins'}</li>`)}</ol>`
      : html`<p class="hint">No tracked invites used yet (custom links only — primary link is untracked).</p>`
  }
  <div class="line">
    ${number('reward-n', 'Invites needed', reward?.count ?? 5, [1, 500])}
    ${select('reward-role', 'Reward role', [['', 'Reward role: none'], ...ownRoles().map(({ id, name }) => [id, name] as const)], reward?.roleId)}
    <button type="button" id="inv-reward-save" @click=${saveReward}>Save</button>
  </div>`

/**
 * Lifetimes in seconds, sent as maxAgeSecs: 7 days is 7 × 86,400 = 604,800. Zero means the link
 * never expires.
 */
const EXPIRES = [
  [0, 'Never'],
  [1_800, '30 minutes'],
  [3_600, '1 hour'],
  [21_600, '6 hours'],
  [43_200, '12 hours'],
  [86_400, '1 day'],
  [604_800, '7 days'],
  [2_592_000, '30 days'],
] as const
/**
 * Zero is falsy, so it gets the words 'No limit', while 5 becomes the pair 5 and '5'.
 */
const USES: Options = [0, 1, 5, 10, 25, 50, 100].map((uses) => [uses, String(uses || 'No limit')])

/** What comes with the invite, for those who may give roles away. */
const rolesOnJoin = () => html`
  <div id="inv-roles" class="perms"><small>Roles — auto-assign on join</small>
    ${
      ownRoles().length
        ? ownRoles().map(
            ({ id, name, color }) =>
              html`<label class="choice"><input type="checkbox" name="role" value=${id}><i class="gem" style="--own: ${color}"></i>${name}</label>`,
          )
        : html`<p class="hint">No extra roles yet</p>`
    }</div>`

/**
 * These fields must sit inside a form, because generate finds them through the form of its button.
 * It starts with 30 days and no limit on uses, and the roles are offered only to those who may
 * manage roles.
 */
const custom = () => html`
  <fieldset id="invite-settings">
    ${select('expire', 'Expire After', EXPIRES, 2_592_000)}${select('uses', 'Max Number of Uses', USES, 0)}
    ${guildCan(S.activeGuild, 'MANAGE_ROLES') ? rolesOnJoin() : nothing}
    ${flag('temp', 'Grant temporary membership')}
    <small>kicked when they disconnect unless staff give them a role</small>
    ${line('splash', 'Splash art URL', '', { most: 500 })}
    ${line('custom', 'Custom code', '', { most: 20, hint: 'my-cool-server (Server Level 5+)' })}
    <small>3–20 letters/numbers/dash — shows as brimlake/invite/<i>your-code</i></small>
    <button type="button" id="invite-generate" class="main" @click=${generate}>Generate a New Link</button>
  </fieldset>`

async function generate({ target }: Event) {
  // Without a form around the button there is nothing to read, so the press does nothing.
  if (!(target instanceof HTMLButtonElement) || !target.form) return
  const data = new FormData(target.form)
  const customCode = written(data, 'custom')
  // The selects give strings, hence Number. The role boxes share one name, so getAll collects the
  // ids of the ticked ones, or an empty list if none were drawn. An unticked box is missing from
  // form data, so has() tells whether it was ticked. An empty custom code spreads to nothing and
  // leaves the key out altogether.
  const wanted = {
    maxAgeSecs: Number(data.get('expire')),
    maxUses: Number(data.get('uses')),
    roles: data.getAll('role'),
    temporary: data.has('temp'),
    splash: written(data, 'splash'),
    ...(customCode && { customCode }),
  }
  const answer = await attempt(
    () => api<{ invite: Listed }>('POST', path`/api/guilds/${S.guildId}/invites`, wanted),
    target,
  )
  if (!answer) return
  const { invite } = answer
  // From here on, copying and the QR poster use the new link instead of the primary one. The note
  // is built from the invite as the server answered it, not from what was asked for.
  shown = { code: invite.code, note: inviteNote(invite) }
  editing = false
  qr = ''
  refresh()
  toast('🔗 New invite link generated')
}

/** Drawn here: a world that was given no public address can't tell under which one it is reached. */
async function showQr() {
  // The QR library is loaded at the first press, so those who never want a poster don't fetch it.
  const { default: code } = await import('qrcode')
  // Drawn 360 pixels wide and shown at 180, which keeps it sharp on dense screens.
  qr = await code.toDataURL(inviteLink(shown.code), { width: 360, margin: 1 })
  repaint()
}

/**
 * Of twelve friends picked, the first ten are written to.
 */
const MOST_FRIENDS = 10

/**
 * The message carries the server's primary invite, even while a newly made link is shown in the
 * dialog. The guild is held from the start, so moving to another server while picking doesn't
 * change what is sent.
 */
async function dmFriends() {
  const guild = S.activeGuild
  if (!guild) return
  const chosen = await userPicker(`📨 Invite friends to ${guild.name}?`)
  const content = `🎉 **${S.user?.username}** invited you to **${guild.name}** — join here: [${inviteShort(guild.invite)}](${inviteLink(guild.invite)})`
  // Sending takes two steps, getting the conversation and posting into it; a failure in either
  // counts the friend as missed.
  const invite = async (id: string) => {
    const dm = await makeDm([id])
    await api('POST', path`/api/channels/${dm.id}/messages`, { content })
  }
  let reached = 0
  let missed = 0
  // One friend at a time, with each failure caught on its own so the rest still get theirs. If one
  // of three fails, reached is 2 and missed is 1, and the toast names both.
  for (const id of chosen.slice(0, MOST_FRIENDS))
    await invite(id)
      .then(() => reached++)
      .catch(() => missed++)
  repaint()
  // This must come before the next check, or closing the picker without a choice would be reported
  // as nobody being reachable.
  if (!chosen.length) return
  if (!reached) return toast('⚠️ Nobody reachable (blocked or DMs off?)')
  const failed = missed ? ` (${missed} unreachable — blocked or DMs off)` : ''
  toast(html`📨 Invite DM'd to <b>${reached}</b> ${reached === 1 ? 'friend' : 'friends'}${failed}`)
}

const toggleEditing = () => {
  editing = !editing
  repaint()
}

/**
 * The ending may stand anywhere in the address, so "bg.PNG?v=2" counts as a picture. A server
 * without a background passes undefined, which becomes the empty string and fails the test.
 */
const isPicture = (address = '') => /\.(png|jpe?g|gif|webp|avif)/i.test(address)

/**
 * Run again for each repaint, so it reads the active guild, the rights and the shown link afresh.
 * The leaderboard appears only once its answer is there.
 */
const content = () => {
  const guild = S.activeGuild
  if (!guild) return nothing
  const manages = guildCan(guild, 'MANAGE_CHANNELS')
  const link = inviteLink(shown.code)
  return html`
    ${isPicture(guild.inviteBg) ? html`<img class="behind" src=${U(guild.inviteBg)} alt="">` : nothing}
    <h2>Invite people to ${guild.name}</h2>
    <label class="field"><span>Invite link</span>
      <input id="invite-link" readonly value=${link} @click=${({ target }: Event) => target instanceof HTMLInputElement && target.select()}></label>
    <div class="line">
      <button type="button" id="invite-copy" class="main" @click=${() => copyText(link, 'Invite link copied — send it anywhere!')}>${icon('copy')}Copy</button>
      <button type="button" id="invite-dm-friends" title="Pick friends — the invite lands in their DMs" @click=${dmFriends}>${icon('mail')}DM friends…</button>
      <button type="button" id="invite-qr-btn" @click=${showQr}>${icon('qr')}QR poster</button>
    </div>
    <p class="hint"><span id="invite-note">${shown.note}</span> <span id="invite-short">Shows as ${inviteShort(shown.code)} — full address copies.</span></p>
    ${qr ? html`<figure id="invite-qr-box"><img id="invite-qr-img" src=${U(qr)} alt="QR code of the invite link" width="180" height="180"><figcaption class="hint">Print it, stream-overlay it, stick it on a poster.</figcaption></figure>` : nothing}
    ${manages ? html`<button type="button" id="invite-edit-toggle" class="link" aria-expanded=${editing} @click=${toggleEditing}>Edit invite link</button>` : nothing}
    ${editing ? custom() : nothing}
    ${manages ? html`<ul id="invite-list">${list.show((invites) => invites.map(row), 'No custom links — generate one below. Primary link always works.')}</ul>${board.value ? leaders(board.value) : nothing}` : nothing}
    <footer>${closeButton('invite-modal', 'Done')}</footer>`
}

/**
 * The state outlives the dialog, so it is set back before drawing; otherwise the link or QR
 * picture of the server opened before would still be shown.
 */
export function openInvite() {
  const guild = S.activeGuild
  if (!guild) return
  shown = { code: guild.invite, note: 'Primary link · never expires · unlimited uses.' }
  editing = false
  qr = ''
  refresh()
  return dialog('invite-modal', content)
}
