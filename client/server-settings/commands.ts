/** The server's own commands: whoever writes one of them gets its answer. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { toast } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { adding, ask, drop, empty, entry, isTicked, line, removing, serverId, typed } from './section.ts'

interface Command {
  id: string
  trigger: string
  response: string
  channels: string[]
  staffOnly: boolean
  enabled: boolean
}

/**
 * The list is asked for per guild id and drawn through `commands.show`. Nothing here edits the
 * loaded list: after each change it is loaded again.
 */
const commands = fetched((id: string) => api<{ commands: Command[] }>('GET', path`/api/guilds/${id}/commands`))

export const openCommands = commands.load

async function add(event: Event) {
  const [trigger, response] = [typed('ss-cc-trig'), typed('ss-cc-resp')]
  // Both texts are needed, and the braces in the hint are plain text within a quoted string, not
  // template holes.
  if (!trigger || !response) return toast('Trigger + response required (try {username}, {server})')
  if (!(await ask(event, 'POST', 'commands', { trigger, response, staffOnly: isTicked('ss-cc-staff') }))) return
  // The fields are emptied only after the command was accepted, so a refused one can be corrected
  // without typing it again.
  empty('ss-cc-trig', 'ss-cc-resp')
  commands.load(serverId())
  // One leading `!` is taken off because the template adds its own: typed as `!rank` or as `rank`,
  // it reads `!rank` both times.
  toast(html`⚡ <b>!${trigger.replace(/^!/, '')}</b> is live — type it in chat`)
}

async function remove(event: Event, { id, trigger }: Command) {
  if (await drop(event, path`commands/${id}`, 'Delete command?', html`<b>!${trigger}?</b>`)) commands.load(serverId())
}

const row = (command: Command) => {
  const { trigger, response, channels, staffOnly, enabled } = command
  // The row shows at most the first 80 characters of the response, while a new one may have up to
  // 500. Marks for staff, channels and being off appear only where they apply, so a plain command
  // has none.
  return entry(
    html`
      <b>!${trigger}</b> → <small class="beside">${response.slice(0, 80)}</small>
      ${staffOnly ? html`<i title="Staff only">🔒</i>` : nothing}
      ${channels.length ? html`<i title="Channel-scoped">📍${channels.length}</i>` : nothing}
      ${enabled ? nothing : '· off'}`,
    removing(`!${trigger}`, (event) => remove(event, command)),
  )
}

/**
 * The two text fields and the checkbox are the ones `add` reads, under the same names with `ss-`
 * in front. `commands.show` gets a function for the loaded answer, and an empty list is drawn as a
 * hint instead of an empty `ul`.
 */
export const commandPart = () => html`
  <div id="ss-ccmds">
    ${commands.show(({ commands: all }) => (all.length ? html`<ul>${all.map(row)}</ul>` : html`<p class="hint">No custom commands — try !rank below.</p>`))}
  </div>
  ${adding(
    'cc-add',
    '➕ Command',
    add,
    line('cc-trig', 'Command', '', { most: 22, hint: '!rank' }),
    line('cc-resp', 'Response', '', { most: 500, hint: '{username} rules {server}!' }),
    html`<label class="choice" title="Only founder/co-owners can trigger"><input type="checkbox" id="ss-cc-staff" aria-label="Staff only">${label('🔒')}</label>`,
  )}`
