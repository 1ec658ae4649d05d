/** The server's roles, and those that members earn: by the days they stayed and by what they write. */
import { html } from 'lit-html'
import { Medal } from 'lucide'
import { EVERYONE } from '../../common/permissions.ts'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import type { Options } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { rolesPart } from './roles.ts'
import {
  adding,
  ask,
  changed,
  drop,
  entry,
  guildNow,
  number,
  numberIn,
  part,
  removing,
  select,
  serverId,
  typed,
} from './section.ts'

/**
 * Makes the settings pane for roles: the roles themselves, those earned by days stayed and those
 * earned by level. Tenure rules are part of the guild record, so changing one refreshes the
 * guilds. Level rules come with the XP board, which is fetched on its own when the section opens
 * and loaded again after each change to them. Additions read their fields by id, and removals ask
 * for agreement first.
 */
interface Board {
  leaders: { userId: string; name: string; level: number; xp: number }[]
  autorole: { level: number; roleId: string }[]
}

const board = fetched((id: string) => api<Board>('GET', path`/api/guilds/${id}/xp-leaders`))

/**
 * The section's opening hook: it is called with the guild's id and fills the board that levels
 * draws from.
 */
export const open = board.load

/**
 * Choices for a role field, with the one for no role in front. The role that everyone has is left
 * out, as there would be nothing to earn.
 */
const toChoose = ({ roles }: GuildView, none: string): Options => [
  ['', none],
  ...roles.filter(({ id }) => id !== EVERYONE).map(({ id, name }) => [id, name] as const),
]
/**
 * Falls back to the bare id, so a rule whose role is no longer in the guild can still be shown and
 * removed.
 */
const named = ({ roles }: GuildView, roleId: string) => roles.find(({ id }) => id === roleId)?.name ?? roleId

async function addTenure(event: Event) {
  // A blank field or a zero counts as 30 days.
  const [roleId, days] = [typed('ss-tenure-role'), numberIn('ss-tenure-days', 30)]
  if (!roleId) return toast('Pick a role')
  if (await ask(event, 'POST', 'tenure', { days, roleId })) await changed('🏅 Tenure role saved')
}

async function dropTenure({ currentTarget }: Event, days: number, name: string) {
  const words = html`<b>${days} days → ${name}</b> goes away guild-wide.`
  // The button was taken from the event before this wait, since currentTarget is empty by the time
  // the person has answered.
  if (!(await confirmModal('Delete tenure rule?', words, 'Delete'))) return
  // Goes to the same place as addTenure, by POST and not by DELETE, with the days telling which
  // rule is meant.
  if (await ask({ currentTarget }, 'POST', 'tenure', { days, roleId: '' })) await changed('Removed')
}

const tenure = (guild: GuildView) => {
  const rule = ({ days, roleId }: { days: number; roleId: string }) => {
    const name = named(guild, roleId)
    return entry(
      html`${days}d → <b>${name}</b>`,
      removing(name, (event) => dropTenure(event, days, name)),
    )
  }
  // A guild may come without this list, which then counts as having no rules.
  const { tenureRoles = [] } = guild
  return html`
    <ul id="ss-tenures">${tenureRoles.length ? tenureRoles.map(rule) : html`<li class="hint">No tenure roles — members earn roles by days stayed.</li>`}</ul>
    ${adding('tenure-add', '➕ Tenure', addTenure, select('tenure-role', 'Tenure role', toChoose(guild, 'Tenure role: none')), number('tenure-days', 'Days in server', 30, [1, 3_650]))}`
}

async function addLevel(event: Event) {
  const [roleId, level] = [typed('ss-autorole-role'), numberIn('ss-autorole-lv', 5)]
  if (!roleId) return toast('Pick a role')
  if (!(await ask(event, 'POST', 'autorole', { level, roleId }))) return
  toast('🏅 Auto-role saved')
  // The rules shown are the board's and not the guild's, so the board is what must be loaded
  // again; refreshing the guilds would leave the old list standing.
  board.load(serverId())
}

async function dropLevel(event: Event, level: number, roleId: string, name: string) {
  // The request names the rule by its role alone; the level serves only the question.
  if (await drop(event, path`autorole/${roleId}`, 'Delete autorole?', html`Lv${level} → <b>${name}</b>?`))
    board.load(serverId())
}

/**
 * For the first three places. Further down the lookup finds nothing and the number is used: index
 * 3 gives "4."
 */
const MEDALS = ['🥇', '🥈', '🥉']

async function showLeaders(event: Event) {
  // Read before the request, so that the title names the server that was asked about, even if
  // another is opened meanwhile.
  const name = guildNow()?.name
  const answer = await ask<Board>(event, 'GET', 'xp-leaders')
  if (!answer) return
  const rows = answer.leaders.map(
    (own, i) =>
      html`<li>${MEDALS[i] ?? `${i + 1}.`} <b>${own.name}</b> — Lv${own.level} (${own.xp.toLocaleString()} XP)</li>`,
  )
  await confirmModal(`🏅 XP — ${name}`, html`<ol>${rows.length ? rows : 'No XP yet — chat to earn it.'}</ol>`, 'Nice')
}

const levels = (guild: GuildView) => html`
  <div id="ss-autoroles">
    ${board.show(({ autorole }) =>
      autorole.length
        ? html`<ul>${autorole.map(({ level, roleId }) => {
            const name = named(guild, roleId)
            return entry(
              html`Lv${level} → <b>${name}</b>`,
              removing(name, (event) => dropLevel(event, level, roleId, name)),
            )
          })}</ul>`
        : html`<p class="hint">No level roles — XP still tracks.</p>`,
    )}
  </div>
  ${adding('autorole-add', 'Add', addLevel, select('autorole-role', label('🏅 Auto-role', Medal), toChoose(guild, 'Off')), number('autorole-lv', 'at Level', 5, [1, 100]))}
  <div class="line"><button type="button" class="quiet" id="ss-xp-leaders" @click=${showLeaders}>XP board</button></div>`

export const pane = (guild: GuildView) => [
  part('Roles & permissions', rolesPart(guild)),
  part('Tenure roles', tenure(guild)),
  part('Level roles', levels(guild)),
]
