/** The bots of a server: those installed from the directory, those made here, and its own commands. */
import { html } from 'lit-html'
import type { GuildBot, GuildView } from '../../common/records/guild.ts'
import { path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { nameOf } from '../people/users.ts'
import { commandPart, openCommands } from './commands.ts'
import { customPart, openCustom, sharePart } from './custom-bots.ts'
import { ask, changed, drop, entry, part, refill } from './section.ts'

declare module '../../common/records/guild.ts' {
  interface GuildBot {
    /** Where it answers; everywhere when empty. */
    channels?: string[]
  }
}

export function open(id: string) {
  openCustom(id)
  openCommands(id)
}

const change = async (event: Pick<Event, 'currentTarget'>, { id }: GuildBot, body: object) =>
  !!(await ask(event, 'PATCH', path`bots/${id}`, body))

async function scope({ currentTarget }: Event, bot: GuildBot, { channels }: GuildView) {
  const before = channels.filter(({ id }) => bot.channels?.includes(id)).map(({ name }) => name)
  const hint = 'Channel names, comma-separated (blank = all channels):'
  const answer = await inputModal('Bot scopes', hint, before.join(', '))
  if (answer === null) return
  const wanted = answer.split(',').map((name) => name.trim().toLowerCase().replace(/^#/, ''))
  const ids = wanted.flatMap((name) => channels.find((own) => own.name.toLowerCase() === name)?.id ?? [])
  if (!(await change({ currentTarget }, bot, { channels: ids }))) return
  await changed(ids.length ? `🤖 Scoped to ${ids.length} channel${ids.length === 1 ? '' : 's'}` : '🤖 Everywhere')
}

async function toggle(event: Event, bot: GuildBot) {
  if (await change(event, bot, { enabled: bot.enabled === false })) await refill()
}

async function remove(event: Event, { id, userId }: GuildBot) {
  const words = html`Remove <b>${nameOf(userId)}</b> from this server?`
  if (await drop(event, path`bots/${id}`, 'Remove bot?', words, 'Remove')) await refill()
}

const row = (guild: GuildView) => (bot: GuildBot) => {
  const { userId, commands = [], enabled, channels = [] } = bot
  return entry(
    html`🤖 <b>${nameOf(userId)}</b><small>${commands.join(' ')}</small>`,
    html`
      <button type="button" class="small" title="Channel allowlist (blank = everywhere)" @click=${(event: Event) => scope(event, bot, guild)}>${channels.length ? `Scopes (${channels.length})` : 'Scopes: all'}</button>
      <button type="button" class="small" @click=${(event: Event) => toggle(event, bot)}>${enabled === false ? 'Enable' : 'Disable'}</button>
      <button type="button" class="quiet small" @click=${(event: Event) => remove(event, bot)}>Remove</button>`,
  )
}

export const pane = (guild: GuildView) => [
  part(
    'Bots',
    html`<ul id="ss-bots">${guild.bots.length ? guild.bots.map(row(guild)) : html`<li class="hint">No bots yet</li>`}</ul>`,
  ),
  part('Custom bots', customPart()),
  part('⚡ Custom commands', commandPart(), '!trigger + {user} {username} {server} {members} {date}'),
  part('📤 Share bots', sharePart(), 'publish → code → any server installs it'),
]
