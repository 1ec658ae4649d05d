/** What was done in the server, newest first: searched as one types, and shown a page at a time. */
import { html } from 'lit-html'
import type { AuditEntry, GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { dated } from '../page/format.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { line, part, typed } from './section.ts'

const FIRST = 20
const MORE = 50

const log = fetched(async (id: string) => {
  const answer = await api<{ log: AuditEntry[] }>('GET', path`/api/guilds/${id}/audit`)
  return answer.log
})
/**
 * Kept in small letters, since the entries are made small before they are compared. It outlives a
 * repaint, as does the number shown.
 */
let sought = ''
let shown = FIRST

/**
 * Goes back to the first page but takes over whatever the search field holds now, so that the list
 * agrees with the field.
 */
export function open(id: string) {
  shown = FIRST
  sought = typed('ss-audit-q').toLowerCase()
  return log.load(id)
}

function search({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  sought = target.value.toLowerCase()
  repaint()
}

function showMore() {
  shown += MORE
  repaint()
}

const row =
  ({ id }: GuildView) =>
  ({ at, action, actorId, detail, target }: AuditEntry) =>
    html`
    <li class="entry"><span><time datetime=${at} title=${at}>${dated(at)}</time> — <b>${action}</b> by ${nameOf(actorId, id)}: ${detail || target}</span></li>`

const entries = (guild: GuildView) => (all: readonly AuditEntry[]) => {
  // The fields are joined into one text, so a search may match any of them. An empty search is
  // part of every text and lets all entries through.
  const found = all.filter(({ action, detail, target, actorId }) =>
    [action, detail, target, nameOf(actorId, guild.id)].join(' ').toLowerCase().includes(sought),
  )
  // With 35 found and 20 shown, 15 are left. One press raises the number shown to 70, this becomes
  // -35, and the button is disabled and says that all are shown.
  const left = found.length - shown
  return html`
    <ul id="ss-audit">${found.length ? found.slice(0, shown).map(row(guild)) : html`<li class="hint">No matches.</li>`}</ul>
    <button type="button" class="quiet" id="ss-audit-more" ?disabled=${left <= 0} @click=${showMore}>More (${left > 0 ? `${left} left` : 'all shown'})</button>`
}

export const pane = (guild: GuildView) =>
  part(
    'Audit log',
    html`<div @input=${search}>${line('audit-q', 'Search actor, action, detail…')}</div>${log.show(entries(guild))}`,
  )
