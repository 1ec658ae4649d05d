/** What a moderator can do about one member, with a reason for the record. */
import './moderation.css'
import { html, nothing } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, closeButton, closeDialog, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import type { IconName } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan, isStaff } from '../places/rights.ts'

/** A reason ready-made. */
export interface ReasonTemplate {
  id: string
  name: string
  text: string
  /**
   * Shown behind the name when above 0, as in "Spam (10m)". Picking the template fills in the
   * reason alone.
   */
  minutes: number
}

/**
 * A score of 0 shows nothing above the buttons, and one of 40 or more raises an alarm.
 */
interface Alt {
  score: number
  factors: string[]
}

/**
 * mutedUntil is in milliseconds since 1970 and may lie in the past, which means not muted.
 * joinedAt can be missing and then shows as a question mark.
 */
interface CaseFile {
  user: { username: string; discriminator: string }
  member: { joinedAt?: string; mutedUntil: number }
  reportsAgainst: number
  strikes: number
  notes: { text: string }[]
  timedRoles: { roleId: string }[]
  quarantined: boolean
  alt: Alt
  msgCount: number
}

/** Whom it is about. */
interface Target {
  guild: GuildView
  userId: string
}

/** True when it was done, and the dialog may go. */
type Act = (target: Target) => Promise<boolean>

/**
 * Shared with the moderation desk: when a template is added or deleted there, the reload fills
 * this same holder.
 */
export const templates = fetched(async (guildId: string) => {
  const answer = await api<{ templates: ReasonTemplate[] }>('GET', path`/api/guilds/${guildId}/templates`)
  return answer.templates
})
const alt = fetched((guildId: string, userId: string) =>
  api<Alt>('GET', path`/api/guilds/${guildId}/altcheck/${userId}`),
)

const ID = 'moderate-modal'
/**
 * Looked up at each use, since the field exists only while the dialog is drawn.
 */
const reasonField = () => document.querySelector<HTMLTextAreaElement>('#mod-reason')
/**
 * A missing, empty or blank field still gives the record a reason, 'via client'.
 */
const reason = () => reasonField()?.value.trim() || 'via client'
/**
 * The extra fields are spread last, so they win: warn passes its own reason over the one from the
 * dialog, while timeout only adds its minutes.
 */
const moderate = ({ guild, userId }: Target, action: string, more: object = {}) =>
  api('POST', path`/api/guilds/${guild.id}/moderate`, { action, userId, reason: reason(), ...more })

/** Staff's warnings count in the whole world; a host's stay in the guild's record. */
const warn: Act = async (target) => {
  const { userId } = target
  const given = await inputModal('Warn user', 'Reason (goes on their record):')
  // Cancelled or left blank, nothing is sent, and false keeps the dialog open.
  if (!given?.trim()) return false
  if (!isStaff()) {
    await moderate(target, 'warn', { reason: given })
    toast('⚠️ Warned')
    return true
  }
  const where = path`/api/admin/users/${userId}/warn`
  const { action, strikes } = await api<{ action: string; strikes: number }>('POST', where, { reason: given })
  toast(`⚠️ Warned → ${action} (strike ${strikes})`)
  return true
}

/**
 * Marks the choice to type a number. It can't be mistaken for a real duration, as typed minutes
 * are never below 1.
 */
const CUSTOM = 0
const DURATIONS = [
  { label: '1 minute', value: 1 },
  { label: '10 minutes', value: 10 },
  { label: '1 hour', value: 60 },
  { label: '1 day', value: 1_440 },
  { label: 'Custom…', value: CUSTOM },
]

/**
 * Gives minutes, or null when the person backed out. Typed numbers are held between 1 and 43,200
 * (30 days): "0" becomes 1, "50000" becomes 43200, and words that are no number become 60.
 */
async function askMinutes() {
  const chosen = await choiceModal('Timeout duration', DURATIONS)
  if (chosen !== CUSTOM) return chosen
  const typed = await inputModal('Custom minutes', 'Minutes (1–43200):', '60')
  if (!typed?.trim()) return null
  const minutes = Number(typed)
  return Number.isNaN(minutes) ? 60 : Math.min(43_200, Math.max(1, minutes))
}

const timeout: Act = async (target) => {
  const minutes = await askMinutes()
  if (minutes === null) return false
  await moderate(target, 'timeout', { minutes })
  // From an hour upwards it is told in hours: 1440 reads 24h, 90 reads 1.5h, and 10 stays 10m.
  toast(`⏳ Timed out ${minutes >= 60 ? `${minutes / 60}h` : `${minutes}m`}`)
  return true
}

/**
 * Makes the act for either word, as kick and ban differ only in the action sent.
 */
const remove =
  (action: 'kick' | 'ban'): Act =>
  async (target) => {
    // Read before the call, while the person is still a member and the name they have in this
    // server can be found.
    const name = nameOf(target.userId, target.guild.id)
    await moderate(target, action)
    toast(`🛡️ ${action} applied to ${name}`)
    return true
  }

const tempRole: Act = async ({ guild, userId }) => {
  const name = await inputModal('Temp role', `Role name to grant ${nameOf(userId, guild.id)} temporarily:`)
  if (!name?.trim()) return false
  // The typed name must match in full, though case and outer spaces don't matter. If two roles
  // share a name, the first in the guild's list is taken.
  const role = guild.roles.find((own) => own.name.toLowerCase() === name.trim().toLowerCase())
  if (!role) {
    toast('⚠️ No such role')
    return false
  }
  const typed = await inputModal('Duration', 'Minutes until it expires (max 43200):', '60')
  if (!typed?.trim()) return false
  // The end shown in the toast comes from the answer, not from the local clock. Minutes that are
  // zero or unreadable are sent as 60.
  const { until } = await api<{ until: number }>('POST', path`/api/guilds/${guild.id}/members/${userId}/temp-role`, {
    roleId: role.id,
    minutes: Number(typed) || 60,
  })
  toast(html`⏳ <b>${role.name}</b> until ${new Date(until).toLocaleString()}`)
  return true
}

/**
 * One button serves both ways. What the guild lists now only picks the question; the request is
 * the same for both, and the toast goes by the state in the answer.
 */
const quarantine: Act = async ({ guild, userId }) => {
  const listed = guild.quarantine?.includes(userId)
  const sure = listed
    ? confirmModal('Release from quarantine?', 'Their messages become visible again.', 'Release')
    : confirmModal('Quarantine user?', 'Their messages hide from non-staff (they still see their own).', 'Quarantine')
  if (!(await sure)) return false
  const { quarantined } = await api<{ quarantined: boolean }>(
    'POST',
    path`/api/guilds/${guild.id}/quarantine/${userId}`,
    {},
  )
  toast(quarantined ? '🚧 Quarantined' : '✅ Released')
  return true
}

/**
 * Only reads, yet returns true, so the moderation dialog closes behind it however the file was
 * dismissed.
 */
const caseFile: Act = async ({ guild, userId }) => {
  const file = await api<CaseFile>('GET', path`/api/guilds/${guild.id}/cases/${userId}`)
  const { user, member, notes, timedRoles, alt } = file
  const joined = member.joinedAt ? new Date(member.joinedAt).toLocaleDateString() : '?'
  const muted = member.mutedUntil > Date.now() ? `until ${new Date(member.mutedUntil).toLocaleString()}` : 'no'
  // Plain strings and a template may stand side by side, since each is put into a paragraph as a
  // value and lit escapes the text in it.
  const lines = [
    html`<b>${user.username}#${user.discriminator}</b> · joined ${joined}`,
    `🚩 Reports: ${file.reportsAgainst} · ⚠️ Strikes: ${file.strikes} · 💬 Messages here: ${file.msgCount}`,
    `🔇 Muted: ${muted}`,
    `${file.quarantined ? '🚧 QUARANTINED · ' : ''}Alt score: ${alt.score} (${alt.factors.join('; ') || 'clean'})`,
    `Timed roles: ${timedRoles.map(({ roleId }) => roleId).join(', ') || 'none'}`,
    `Notes: ${notes.map(({ text }) => text).join(' │ ') || 'none'}`,
  ]
  await confirmModal('📁 Case file', html`${lines.map((line) => html`<p>${line}</p>`)}`, 'Close')
  return true
}

/**
 * Three cases: 0 draws nothing, 12 gives a plain line, and 40 or more gives the alarm with the
 * score in bold.
 */
const altLine = ({ score, factors }: Alt) => {
  const why = factors.join('; ')
  if (!score) return nothing
  return html`<p id="mod-alt" class="hint">${score >= 40 ? html`🚨 Alt score <b>${score}</b> — ${why}` : `Alt score ${score} — ${why}`}</p>`
}

/**
 * The option's value is the reason text itself, so it goes straight into the field and replaces
 * what was typed. The empty first option changes nothing.
 */
function useTemplate({ target }: Event) {
  const field = reasonField()
  if (target instanceof HTMLSelectElement && target.value && field) field.value = target.value
}

const templateList = (all: readonly ReasonTemplate[]) => html`
  <label class="field"><span>Reason template</span><select id="mod-template" @change=${useTemplate}>
    <option value="">Reason template…</option>
    ${all.map(({ name, text, minutes }) => html`<option value=${text}>${name}${minutes > 0 ? ` (${minutes}m)` : ''}</option>`)}
  </select></label>`

export function openModModal(guildId: string, userId: string) {
  // Looked up by id at each press and each paint, so the dialog works with the current record and
  // not the one from when it was opened.
  const guildNow = () => S.guilds.find(({ id }) => id === guildId)
  const name = nameOf(userId, guildId)
  templates.load(guildId)
  alt.load(guildId, userId)

  // Wraps an act for a button. If the guild is gone, the act returns false or the call fails, the
  // dialog stays and the typed reason with it. currentTarget is read before anything is awaited,
  // because the browser clears it once the event has been handled.
  const run = (act: Act) => async (event: Event) => {
    const guild = guildNow()
    if (!guild || !(await attempt(() => act({ guild, userId }), event.currentTarget))) return
    closeDialog(ID)
    // The act is already done here, so a failed refresh is passed over and not reported as a
    // failure of the act.
    await refreshGuilds().catch(() => {})
  }
  const button = (words: string, act: Act, drawing?: IconName, kind = '') => html`
    <button type="button" class=${kind} @click=${run(act)}>${label(words, drawing)}</button>`

  return dialog(ID, () => {
    const guild = guildNow()
    // Warn and Ban are offered to staff and the server's owner alone; the other moderators get the
    // rest.
    const hosts = isStaff() || guild?.ownerId === S.user?.id
    const reasons = templates.value ?? []
    return html`
      <h2>Moderate ${name}</h2>
      ${alt.value ? altLine(alt.value) : nothing}
      ${reasons.length ? templateList(reasons) : nothing}
      <label class="field"><span>Reason (shown in audit log)</span><textarea id="mod-reason" rows="2" maxlength="500"></textarea></label>
      <div class="acts">
        ${hosts ? button('⚠️ Warn', warn) : nothing}
        ${button('⏳ Timeout', timeout)}
        ${button('👢 Kick', remove('kick'), 'logOut')}
        ${hosts ? button('🔨 Ban', remove('ban'), undefined, 'danger') : nothing}
        ${guildCan(guild, 'MANAGE_ROLES') ? button('⏳ Temp role…', tempRole, 'tag') : nothing}
        ${button('🚧 Quarantine', quarantine, 'hidden')}
        ${button('📁 Case file', caseFile)}
      </div>
      <footer>${closeButton(ID)}</footer>`
  })
}
