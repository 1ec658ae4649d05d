/** The moderators' desk of a server: what waits for them, its automatic rules, reasons ready-made, and the shift log. */
import './moderation.css'
import { html, nothing } from 'lit-html'
import type { AuditEntry, AutomodRule, GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, confirmModal, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { dated } from '../page/format.ts'
import { type IconName, iconButton } from '../page/icons.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { guildCan } from '../places/rights.ts'
import { filtersPane } from './filters.ts'
import { type ReasonTemplate, templates } from './moderate.ts'
import { opennessLine } from './openness.ts'
import { ask, drop, empty, field, guildNow, serverId, speakOf, typed } from './section.ts'

/**
 * Quarantined people are not in this answer: the queue pane takes them from the guild record. A
 * report without a count stands for one.
 */
interface Queue {
  reports: { id: string; targetName: string; reason: string; reports?: number }[]
  automod: AuditEntry[]
}

interface ShiftNote {
  byName: string
  text: string
  at: string
}

/**
 * Loaded when the queue tab is opened, not on each repaint.
 */
const queue = fetched((id: string) => api<Queue>('GET', path`/api/guilds/${id}/modqueue`))
const shiftLog = fetched(async (id: string) => {
  const { log } = await api<{ log: ShiftNote[] }>('GET', path`/api/guilds/${id}/shiftlog`)
  return log
})

/**
 * The place in this list is the level itself, sent to the server and used as the option's value,
 * so the order must stay.
 */
const LEVELS = ['Off', '1 · alert only', '2 · lock posting', '3 · block joins too']

/** A shield that went up by itself has no level: it does what the second does. */
const levelOf = ({ raidLevel, raidLock }: GuildView) => raidLevel || (raidLock ? 2 : 0)

async function setShield(event: Event) {
  // Taken before the first await, as the browser clears currentTarget afterwards and the select is
  // still needed below.
  const select = event.currentTarget
  const guild = guildNow()
  if (!(select instanceof HTMLSelectElement) || !guild) return
  // If the change doesn't go through, the select is put back to the level the guild has: choosing
  // 3 on a server at 1 returns it to 1.
  if (await ask(event, 'POST', 'raidlock', { level: Number(select.value) }))
    toast(`🛡️ Raid shield: ${LEVELS[Number(select.value)]}`)
  else select.value = String(levelOf(guild))
}

/**
 * The button is taken out of the event at once, because the event no longer holds it after the
 * question has been answered. It is then handed to ask in an object shaped like an event.
 */
async function release({ currentTarget }: Event, userId: string) {
  const words = 'Their messages become visible to everyone again.'
  if (!(await confirmModal('Release from quarantine?', words, 'Release'))) return
  await ask({ currentTarget }, 'POST', path`quarantine/${userId}`, {})
}

/**
 * The count in the heading is the number of rows, and an empty section says it is clear instead of
 * vanishing.
 */
const waiting = (title: string, rows: readonly unknown[], drawing?: IconName) => html`
  <section><h3>${label(title, drawing)}<span class="count">${rows.length}</span></h3>
  ${rows.length ? html`<ul>${rows}</ul>` : html`<p class="hint">Clear ✅</p>`}</section>`

/**
 * The level is rounded down to find its option, so 2.5 would mark 2. The selected state is set as
 * a property, since the attribute no longer moves a select that the person has used. Quarantine
 * needs no loading and shows at once, while the AutoMod hits wait for the queue's answer.
 */
const queuePane = (guild: GuildView) => html`
  <label class="field"><span>Raid shield</span><select id="ss-raidlevel" @change=${setShield}>
    ${LEVELS.map((words, level) => html`<option value=${level} .selected=${level === Math.floor(levelOf(guild))}>${words}</option>`)}
  </select></label>
  <div id="ss-queue">
    ${queue.show(({ reports }) =>
      waiting(
        '🚩 Reports',
        reports.map(
          ({ targetName, reason, reports: count = 1 }) =>
            html`<li><span><b>${targetName}</b>: ${reason} <small class="at">(${count}x)</small></span></li>`,
        ),
      ),
    )}
    ${waiting(
      '🚧 Quarantine',
      (guild.quarantine ?? []).map(
        (userId) =>
          html`<li><span><b>${nameOf(userId, guild.id)}</b></span><button type="button" class="small" @click=${(event: Event) => release(event, userId)}>Release</button></li>`,
      ),
      'hidden',
    )}
    ${
      queue.value
        ? waiting(
            '🤖 AutoMod hits',
            queue.value.automod.map(
              ({ action, detail, target }) => html`<li><span>${action} — ${detail || target}</span></li>`,
            ),
          )
        : nothing
    }
  </div>
  ${opennessLine(guild)}`

/**
 * Empty pieces fall away: "spam, , scam " gives "spam" and "scam". Used for adding a rule and for
 * trying it, so both work on the same words.
 */
const keywords = () =>
  typed('ss-am-keys')
    .split(',')
    .map((word) => word.trim())
    .filter(Boolean)

/**
 * All the typed keywords go into one rule under the fixed name 'Custom rule', with the match mode
 * chosen beside them.
 */
async function addRule(event: Event) {
  const rule = { name: 'Custom rule', keywords: keywords(), match: typed('ss-am-mode') }
  if (await ask(event, 'POST', 'automod', rule)) toast('🛡️ AutoMod rule added')
}

/**
 * Asks before deleting. The rule's id goes through path so that it is escaped in the address.
 */
const deleteRule = (event: Event, { id }: AutomodRule) =>
  drop(event, path`automod/${id}`, 'Delete rule?', 'Remove this AutoMod rule?')

/** What the last trial of the typed keywords came to. */
let tried = ''

/**
 * Tries the typed keywords without saving them. Each goes to the server as a request of its own,
 * in order, and the first hit ends the search: if the second of three matches, the third isn't
 * sent.
 */
async function tryRule() {
  const text = field('ss-am-test')?.value ?? ''
  const mode = typed('ss-am-mode')
  const where = path`/api/guilds/${serverId()}/automod/test`
  // Assumed until a keyword hits, which also covers the case of no keywords at all.
  tried = '❌ no match'
  try {
    for (const pattern of keywords()) {
      const { hit } = await api<{ hit: boolean }>('POST', where, { pattern, mode, text })
      if (!hit) continue
      tried = '✅ MATCH — this text would be blocked'
      break
    }
  } catch (error) {
    // The failure is told in the result line itself, in place of a verdict.
    tried = `⚠️ ${wordsOf(error)}`
  }
  // The result is a plain variable, so it needs a repaint to show after success and failure alike.
  repaint()
}

const ruleRow = (rule: AutomodRule) => html`
  <li>
    <span><b>${rule.name}</b> <span class="tag">${rule.match ?? 'keyword'}</span><small>${rule.keywords.join(', ')}</small></span>
    ${iconButton('remove', `Delete ${rule.name}`, (event) => deleteRule(event, rule))}
  </li>`

/**
 * The rules come with the guild record, so this pane has nothing to load. The add button and the
 * test button read the same keyword and mode fields.
 */
const automodPane = ({ automod }: GuildView) => html`
  <ul id="ss-automod">${automod.length ? automod.map(ruleRow) : html`<li class="hint">No rules</li>`}</ul>
  <div class="line">
    <label class="field grow"><span>Blocked keywords, comma separated</span><input id="ss-am-keys" autocomplete="off"></label>
    <label class="field"><span>Match mode</span><select id="ss-am-mode">
      <option value="keyword">keyword</option><option value="wildcard">wildcard *</option><option value="regex">regex</option>
    </select></label>
    <button type="button" id="ss-am-add" class="main" @click=${addRule}>Add rule</button>
  </div>
  <div class="line">
    <label class="field grow"><span>Test text…</span><input id="ss-am-test" autocomplete="off"></label>
    <button type="button" id="ss-am-testgo" @click=${(event: Event) => attempt(tryRule, event.currentTarget)}>Test match</button>
  </div>
  <p id="ss-am-testout" class="hint" role="status">${tried}</p>`

async function addTemplate(event: Event) {
  // Minutes left empty or unreadable become 0, which the rows and the moderation dialog take as no
  // duration to show.
  const template = { name: typed('ss-tpl-name'), text: typed('ss-tpl-text'), minutes: Number(typed('ss-tpl-min')) || 0 }
  if (!(await ask(event, 'POST', 'templates', template))) return
  // Emptied only after a successful save, so a refused template can be corrected without typing it
  // again. The minutes stay as they are.
  empty('ss-tpl-name', 'ss-tpl-text')
  templates.load(serverId())
  toast('Reason template saved')
}

/**
 * The list is loaded again only if the deletion was confirmed and went through.
 */
async function deleteTemplate(event: Event, { id, name }: ReasonTemplate) {
  if (await drop(event, path`templates/${id}`, 'Delete template?', html`<b>${name}</b>?`)) templates.load(serverId())
}

const templateRow = (template: ReasonTemplate) => html`
  <li>
    <span><b>${template.name}</b><small>${template.text}${template.minutes > 0 ? ` (${template.minutes}m)` : ''}</small></span>
    ${iconButton('remove', `Delete ${template.name}`, (event) => deleteTemplate(event, template))}
  </li>`

/**
 * The minutes field sets its default value and not its value, so a repaint doesn't overwrite a
 * number being typed.
 */
const reasonsPane = () => html`
  <div id="ss-tpls">${templates.show((all) => html`<ul>${all.map(templateRow)}</ul>`, 'No templates.')}</div>
  <div class="line">
    <label class="field grow"><span>Name</span><input id="ss-tpl-name" maxlength="40" autocomplete="off"></label>
    <label class="field"><span>Minutes (timeout)</span><input type="number" id="ss-tpl-min" min="0" max="43200" .defaultValue=${'0'}></label>
  </div>
  <label class="field"><span>Reason text…</span><textarea id="ss-tpl-text" rows="2" maxlength="300"></textarea></label>
  <div class="line"><button type="button" id="ss-tpl-add" class="main" @click=${addTemplate}>${label('➕ Template')}</button></div>`

/**
 * The field is emptied and the log loaded again only after the note has been accepted; on failure
 * the text stays.
 */
async function addNote(event: Event) {
  if (!(await ask(event, 'POST', 'shiftlog', { text: typed('ss-shift-text') }))) return
  empty('ss-shift-text')
  shiftLog.load(serverId())
  toast('📝 Handover logged')
}

const shiftPane = () => html`
  <label class="field"><span>Handover note for next mods…</span><textarea id="ss-shift-text" rows="2" maxlength="300"></textarea></label>
  <div class="line"><button type="button" id="ss-shift-add" class="main" @click=${addNote}>Log</button></div>
  <div id="ss-shiftlog">
    ${shiftLog.show((notes) => html`<ul>${notes.map((note) => html`<li><span><b>${note.byName}</b> <small class="at">${dated(note.at)}</small><br>${note.text}</span></li>`)}</ul>`, 'No handover notes.')}
  </div>`

/**
 * Each entry joins a tab's title, its drawing and what to load when it is turned to. A new tab
 * needs only an entry here, as the type and the row of tabs are derived from it. AutoMod and the
 * filters load nothing on opening.
 */
const panes = {
  queue: { title: 'Mod queue', pane: queuePane, open: (id: string) => queue.load(id) },
  automod: { title: 'AutoMod', pane: automodPane, open: () => {} },
  filters: { title: 'Link & image filters', pane: filtersPane, open: () => {} },
  reasons: { title: 'Reason templates', pane: reasonsPane, open: (id: string) => templates.load(id) },
  shift: { title: 'Shift handover', pane: shiftPane, open: (id: string) => shiftLog.load(id) },
}
type Pane = keyof typeof panes
/**
 * Object.keys is typed as plain strings, hence the cast. The tabs stand in the order in which the
 * entries are written above.
 */
const PANES = Object.keys(panes) as Pane[]

/**
 * Kept outside the dialog, so the desk among the settings comes back to the tab last used.
 */
let current: Pane = 'queue'

/**
 * Drops the result of the last keyword trial, loads what the pane needs and draws it. It loads for
 * serverId(), so the server must have been settled before.
 */
function turnTo(next: Pane) {
  current = next
  tried = ''
  panes[next].open(serverId())
  repaint()
}

const tab = (name: Pane) => html`
  <button type="button" role="tab" aria-selected=${name === current} @click=${() => turnTo(name)}>${panes[name].title}</button>`

/** The desk, in a dialog of its own or among the server's settings. */
export const pane = (guild: GuildView) => html`
  <div class="desk">
    ${
      guildCan(guild, 'MANAGE_MESSAGES')
        ? html`
          <div class="tabs" role="tablist">${PANES.map(tab)}</div>
          <div class="pane" role="tabpanel">${panes[current].pane(guild)}</div>`
        : html`<p class="hint">You are no moderator of this server.</p>`
    }
  </div>`

/**
 * Turns to the current tab again, which loads its data anew.
 */
export const open = () => turnTo(current)

/**
 * Looks the guild up at each paint, so a server that goes away while the dialog is open is told as
 * gone.
 */
const content = () => {
  const guild = guildNow()
  return html`
    <h2>Moderation</h2>
    ${guild ? pane(guild) : html`<p class="hint">This server is gone.</p>`}
    <footer>${closeButton('moderation-modal', 'Done')}</footer>`
}

export function openModeration() {
  if (!S.activeGuild) return
  // Must come before turnTo, which asks serverId() at once whose queue to load.
  speakOf(S.activeGuild)
  // In a dialog of its own the desk starts at the queue, whichever tab was used last.
  turnTo('queue')
  return dialog('moderation-modal', content)
}
