/** The bot directory: what the world's own bots do and cost, those that people made, and ways to have them in a server. */
import './bot-directory.css'
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { attempt, toast } from '../page/notices.ts'
import { ent, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan } from '../places/rights.ts'
import { knowBalance } from '../shop/wallet.ts'

interface Bot {
  kind: string
  name: string
  glyph: string
  desc: string
  /** Orders begin with a slash; others say what it does by itself. */
  commands: string[]
  /** Diamonds; null for one that is never sold. */
  price: number | null
}

interface Shared {
  code: string
  name: string
  triggers: number
  byName: string
  installs: number
}

const directory = fetched(() => api<{ bots: Bot[]; levels: Record<string, number> }>('GET', '/api/bots'))
/** The world's own bots are there without them. */
const shared = fetched(async () => {
  // Stands in when the request fails, so that a failure looks like an empty directory and the
  // community section is simply left out.
  const none: { bots: Shared[] } = { bots: [] }
  return (await api<typeof none>('GET', '/api/custombots/directory').catch(() => none)).bots
})

/** The one that is in every server. */
const BUILT_IN = 'brim'

/**
 * Ranks without an entry here, such as 3, get no tag at all.
 */
const CLEARANCE: Readonly<Record<number, string>> = { 1: '🔒 Owner', 2: '🔒 Co-Owner+' }

/** The lowest rank that one of its orders listens to. */
function clearance({ commands }: Bot, levels: Readonly<Record<string, number>>) {
  // Entries without a slash describe what a bot does by itself and have no rank, so they are left
  // out of the reckoning.
  const orders = commands.filter((command) => command.startsWith('/'))
  // The smallest number wins, and an order that is not listed counts as 3. Orders at 2 and at an
  // unlisted level give 2, hence “Co-Owner+”. Without any order the minimum would be Infinity, so
  // that case is answered first.
  const words = orders.length ? CLEARANCE[Math.min(...orders.map((order) => levels[order] ?? 3))] : '⚙️ automatic'
  return words ? html`<span class="tag" title="Lowest clearance that can use this bot">${words}</span>` : nothing
}

/**
 * When the purchase fails, nothing of one's own is changed. Otherwise entitlements and balance are
 * both taken from the answer and not worked out here. Buying does not yet put the bot in a server.
 */
async function buy({ kind, name }: Bot, button: EventTarget | null) {
  const bought = await attempt(
    () => api<{ entitlements: string[]; balance: number }>('POST', '/api/bots/buy', { kind }),
    button,
  )
  if (!bought) return
  knowSelf({ entitlements: bought.entitlements })
  knowBalance(bought.balance)
  toast(html`🤖 <b>${name}</b> unlocked — add it to a server below!`)
}

/** Asks the world for a bot in the server that was chosen beside the button. */
async function bring({ currentTarget: button }: Event, way: string, body: object, done: unknown) {
  // Looks only inside the button's own parent, so each card reads the select that stands beside
  // its button. The first option has an empty value, and leaving it chosen ends in the toast.
  const chosen = button instanceof Element && button.parentElement?.querySelector('select')?.value
  if (!chosen) return toast('Pick a server first')
  // The way is added outside the path tag; it may hold a slash, as “custombots/install” does.
  if (!(await attempt(() => api('POST', path`/api/guilds/${chosen}/` + way, body), button))) return
  // The bot has been added by now, so a failed refresh is passed over and the success is still
  // told.
  await refreshGuilds().catch(() => {})
  toast(html`🤖 ${done}`)
}

/**
 * The servers offered are those where one may manage channels. They are read at each drawing and
 * not kept.
 */
const managed = () => S.guilds.filter((guild) => guildCan(guild, 'MANAGE_CHANNELS'))

const servers = (words: string, name: string) => html`
  <select aria-label="${words} ${name}">
    <option value="">${words}</option>
    ${managed().map((guild) => html`<option value=${guild.id}>${guild.name}</option>`)}
  </select>`

/**
 * A price of null or 0 counts as owned, and founders own everything. Otherwise the entitlement
 * decides: a bot of kind “dj” needs “bot_dj”.
 */
const isOwned = ({ kind, price }: Bot) => !price || !!S.user?.founder || ent().includes(`bot_${kind}`)

/**
 * The built-in bot gets a disabled button in place of the choice of servers, since there is
 * nothing to add.
 */
const adding = (bot: Bot) => {
  const { kind, name } = bot
  if (kind === BUILT_IN) return html`<button type="button" class="small" disabled>Always on ✅</button>`
  const done = html`<b>${name}</b> added! Check Members + Server Settings → Bots`
  return html`
    ${servers('Add to server…', name)}
    <button type="button" class="small" @click=${(event: Event) => bring(event, 'bots', { kind }, done)}>Add</button>`
}

/**
 * Takes the levels first and gives back the function for a single bot, so that it can be handed to
 * map. The Buy button is drawn only for a bot with a price above nothing, as isOwned answers yes
 * for the rest.
 */
const card = (levels: Readonly<Record<string, number>>) => (bot: Bot) =>
  html`
  <li class="card">
    <i>${bot.glyph}</i>
    <div>
      <p><b>${bot.name}</b> <span class="tag">✓ APP</span> ${clearance(bot, levels)}</p>
      <small>${bot.desc}</small>
      <code>${bot.commands.join(' ')}</code>
      <div class="line">
        ${
          isOwned(bot)
            ? nothing
            : html`<button type="button" class="small" @click=${({ currentTarget }: Event) => buy(bot, currentTarget)}>Buy 💎${bot.price?.toLocaleString()}</button>`
        }
        ${adding(bot)}
      </div>
    </div>
  </li>`

/**
 * The code both stands on the card to be read and is what the Install button sends.
 */
const sharedCard = ({ code, name, triggers, byName, installs }: Shared) => {
  const done = html`<b>${name}</b> installed!`
  return html`
    <li class="card">
      <i>🤖</i>
      <div>
        <p><b>${name}</b> <span class="tag">USER-MADE</span></p>
        <small>by ${byName} · ${triggers} triggers · ${installs} installs</small>
        <code>${code}</code>
        <div class="line">
          ${servers('Install to…', name)}
          <button type="button" class="small" @click=${(event: Event) => bring(event, 'custombots/install', { code }, done)}>Install</button>
        </div>
      </div>
    </li>`
}

/**
 * The world's own bots go through show, while the shared ones are read straight from their value.
 * Until those have come, or when there are none, the heading is left out too.
 */
const content = () => html`
  <h2>${label('🤖 Bot Directory')}</h2>
  <p class="hint">Add working bots to your servers — moderation, welcomes, reminders, soundboard. Free forever.</p>
  <div id="bots-list">
    ${directory.show(({ bots, levels }) => html`<ul>${bots.map(card(levels))}</ul>`)}
    ${
      shared.value?.length
        ? html`<h3>${label('🌐 COMMUNITY BOTS — built by users, free to install')}</h3><ul>${shared.value.map(sharedCard)}</ul>`
        : nothing
    }
  </div>
  <footer>${closeButton('bots-modal', 'Close')}</footer>`

/**
 * Both lists are asked for on every opening, and the dialog does not wait for either.
 */
export function openBots() {
  directory.load()
  shared.load()
  return dialog('bots-modal', content)
}
