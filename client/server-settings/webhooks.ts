/** Webhooks: addresses under which other programs write into a channel. Whoever has one can write, so none is shown. */
import { html, nothing } from 'lit-html'
import type { GuildBot, GuildView, Webhook } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { copyText, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { serverOrigin } from '../places/links.ts'
import { ask, channelName, drop, empty, entry, part, removing, serverId, speakOf, typed } from './section.ts'

type Shown = GuildView['webhooks'][number]

const USUAL_NAME = 'Brimlake Hook'
const MASK = '••••••••'
const NONE = html`<p class="hint">0 webhooks — create one below.</p>`

/**
 * One holder serves both the settings pane and the dialog for a single channel. It keeps the
 * webhooks of the whole server; the dialog filters them by channel when it draws.
 */
const hooks = fetched((id: string) =>
  api<{ webhooks: Shown[]; bots: GuildBot[] }>('GET', path`/api/guilds/${id}/webhooks`),
)

export const open = hooks.load

/**
 * Ends in a slash so that either the token or the mask can follow directly. What is drawn or put
 * in a notice uses the mask; only copy appends the token.
 */
const where = ({ id }: Pick<Webhook, 'id'>) => path`/api/webhooks/${id}/`
/**
 * Without a token the address would stop after the slash and be of no use, which is why a row
 * draws its copy button only for a hook that has one.
 */
const copy = (hook: Shown, words: string) => copyText(serverOrigin() + where(hook) + path`${hook.token ?? ''}`, words)

/**
 * Used by the pane and by the dialog. An empty name becomes the usual one. The result is undefined
 * when the request fails, and both callers test for that before they go on.
 */
async function create(event: Event, channelId: string, name: string) {
  const made = await ask<{ webhook: Webhook }>(event, 'POST', 'webhooks', { channelId, name: name || USUAL_NAME })
  // Started without waiting. The caller gets the new webhook from the answer to its own request,
  // so it can copy the address before the list has been renewed.
  if (made) hooks.load(serverId())
  return made?.webhook
}

async function remove(event: Event, { id, name }: Shown) {
  const words = html`<b>${name}</b> stops working immediately.`
  // The event goes to drop before anything is awaited here, so its currentTarget is still set when
  // drop receives it.
  if (await drop(event, path`webhooks/${id}`, 'Delete webhook?', words)) hooks.load(serverId())
}

/** Its address is known only to those who manage channels. */
const row = (hook: Shown, of = '') =>
  entry(
    html`🔗 <b>${hook.name}</b>${of}<small><code class="secret">${where(hook)}${MASK}</code></small>`,
    hook.token
      ? html`<button type="button" class="small" @click=${() => copy(hook, 'Webhook URL copied — POST {"content":"hi"} to use it')}>Copy URL</button>`
      : nothing,
    removing(hook.name, (event) => remove(event, hook)),
  )

async function addHere(event: Event, { channels }: GuildView) {
  // The channel on screen may lie outside this server, so its id is used only when it is found
  // among the server's channels. Otherwise an empty id is sent.
  const channelId = channels.some(({ id }) => id === S.channelId) ? S.channelId : ''
  const made = await create(event, channelId, USUAL_NAME)
  if (made) toast(`🔗 Webhook created: ${where(made)}${MASK}`)
}

export const pane = (guild: GuildView) => {
  // Gives an empty text for a channel that is not in the server's list, so the row is still drawn,
  // with a bare # after the arrow.
  const named = (id: string) => guild.channels.find((channel) => channel.id === id)?.name ?? ''
  return part(
    'Webhooks & bots',
    html`
      <div id="ss-hooks">
        ${hooks.show(
          ({ webhooks, bots }) => html`
            ${webhooks.length ? nothing : NONE}
            <ul>
              ${webhooks.map((hook) => row(hook, ` → #${named(hook.channelId)}`))}
              ${bots.map(({ commands = [] }) => html`<li class="entry"><span>🤖 ${commands.join(' ')}</span></li>`)}
            </ul>`,
        )}
      </div>
      <div class="line"><button type="button" id="ss-hook-add" @click=${(event: Event) => addHere(event, guild)}>+ Webhook for current channel</button></div>`,
  )
}

/** The webhooks of one channel. */
export function openWebhooks(channelId: string) {
  // The dialog works on the active server. Without one nothing is loaded and no dialog is opened.
  const guild = S.activeGuild
  if (!guild) return undefined
  // Has to precede the buttons' work: ask, drop and serverId are used here without being told a
  // server, so it is named to the section beforehand.
  speakOf(guild)
  const add = async (event: Event) => {
    const made = await create(event, channelId, typed('webhook-name'))
    // On failure the typed name stays in the field for another try.
    if (!made) return
    empty('webhook-name')
    // Uses the webhook just returned, token included, and not a row of the list, which may still
    // be loading.
    await copy(made, 'Webhook created + URL copied!')
  }
  // Rows are drawn without a channel name here, as the dialog's heading already gives it.
  const list = (all: readonly Shown[]) => (all.length ? html`<ul>${all.map((hook) => row(hook))}</ul>` : NONE)
  hooks.load(guild.id)
  // The content is passed as a function, so each drawing reads the holder anew and shows the list
  // once it has arrived.
  return dialog(
    'webhook-modal',
    () => html`
      <h2 id="webhook-title">${label(`🔗 Integrations — #${channelName(guild, channelId)}`)}</h2>
      <p class="hint">Webhooks post into this channel from other apps and sites. Anyone with the URL can post — keep it secret, regenerate by deleting + recreating.</p>
      <div id="webhook-list">${hooks.show(({ webhooks }) => list(webhooks.filter((hook) => hook.channelId === channelId)))}</div>
      <div class="line adding">
        <label class="field grow"><span>Name</span><input id="webhook-name" maxlength="40" placeholder="Build news" autocomplete="off"></label>
        <button type="button" id="webhook-create" @click=${add}>Create Webhook</button>
      </div>
      <footer>${closeButton('webhook-modal', 'Done')}</footer>`,
  )
}
