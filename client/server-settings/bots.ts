/** The bots of a server: those installed from the directory, those made here, and its own commands. */
import { html } from 'lit-html'
import type { GuildBot, GuildView } from '../../common/records/guild.ts'
import { path } from '../page/api.ts'
import { closeDialog, inputModal } from '../page/dialogs.ts'
import { openScreen } from '../page/screens.ts'
import { nameOf } from '../people/users.ts'
import { commandPart, openCommands } from './commands.ts'
import { customPart, openCustom, sharePart } from './custom-bots.ts'
import { ask, changed, drop, part, refill } from './section.ts'

declare module '../../common/records/guild.ts' {
  interface GuildBot {
    name?: string
    /** Where it answers; everywhere when empty. */
    channels?: string[]
  }
}

/**
 * Neither is waited for here; custom bots and commands load side by side.
 */
export function open(id: string) {
  openCustom(id)
  openCommands(id)
}

/**
 * Asks for no more than currentTarget, because the browser clears that on an event once its
 * handling is over. A caller that has waited for something first can pass the button it kept. The
 * answer is true only when the change went through.
 */
const change = async (event: Pick<Event, 'currentTarget'>, { id }: GuildBot, body: object) =>
  !!(await ask(event, 'PATCH', path`bots/${id}`, body))

async function scope({ currentTarget }: Event, bot: GuildBot, { channels }: GuildView) {
  // Turns the saved ids back into names for the field. An id that belongs to no channel of the
  // server drops out.
  const before = channels.filter(({ id }) => bot.channels?.includes(id)).map(({ name }) => name)
  const hint = 'Channel names, comma-separated (blank = all channels):'
  const answer = await inputModal('Bot scopes', hint, before.join(', '))
  // Null means that the question was dismissed and nothing changes. An empty answer is a real one:
  // every channel.
  if (answer === null) return
  // “#General, Chat ” becomes “general” and “chat”, so neither the sign, the spaces nor capitals
  // matter.
  const wanted = answer.split(',').map((name) => name.trim().toLowerCase().replace(/^#/, ''))
  // A name that fits no channel gives an empty list, which flatMap leaves out. Where two channels
  // share a name, the first is taken.
  const ids = wanted.flatMap((name) => channels.find((own) => own.name.toLowerCase() === name)?.id ?? [])
  if (!(await change({ currentTarget }, bot, { channels: ids }))) return
  await changed(ids.length ? `🤖 Scoped to ${ids.length} channel${ids.length === 1 ? '' : 's'}` : '🤖 Everywhere')
}

async function toggle(event: Event, bot: GuildBot) {
  // A bot without the field counts as enabled, so only an exact false is turned to true. The
  // button's words in the row follow the same rule.
  if (await change(event, bot, { enabled: bot.enabled === false })) await refill()
}

const named = ({ name, userId }: GuildBot) => name || nameOf(userId)

/**
 * Asks first, and fills the pane again only after the bot is really gone.
 */
async function remove(event: Event, bot: GuildBot) {
  const words = html`Remove <b>${named(bot)}</b> from this server?`
  if (await drop(event, path`bots/${bot.id}`, 'Remove bot?', words, 'Remove')) await refill()
}

/**
 * The settings are closed before the directory opens, so that the two do not lie over each other.
 */
function browse() {
  closeDialog('server-settings')
  openScreen('bots')
}

const NONE = html`<li class="hint">No bots yet — <button type="button" class="link" @click=${browse}>browse the directory</button></li>`

/**
 * Missing commands and channels count as empty lists. No channels reads “Scopes: all”, and two of
 * them read “Scopes (2)”.
 */
const row = (guild: GuildView) => (bot: GuildBot) => {
  const { commands = [], enabled, channels = [] } = bot
  return html`
    <li class="entry tall">
      <span>🤖 <b>${named(bot)}</b><small>${commands.join(' ')}</small></span>
      <div class="line">
        <button type="button" class="small" title="Channel allowlist (blank = everywhere)" @click=${(event: Event) => scope(event, bot, guild)}>${channels.length ? `Scopes (${channels.length})` : 'Scopes: all'}</button>
        <button type="button" class="small" @click=${(event: Event) => toggle(event, bot)}>${enabled === false ? 'Enable' : 'Disable'}</button>
        <button type="button" class="quiet small" @click=${(event: Event) => remove(event, bot)}>Remove</button>
      </div>
    </li>`
}

export const pane = (guild: GuildView) => [
  part('Bots', html`<ul id="ss-bots">${guild.bots.length ? guild.bots.map(row(guild)) : NONE}</ul>`),
  part('Custom bots', customPart()),
  part('⚡ Custom commands', commandPart(), '!trigger + {user} {username} {server} {members} {date}'),
  part('📤 Share bots', sharePart(), 'publish → code → any server installs it'),
]
