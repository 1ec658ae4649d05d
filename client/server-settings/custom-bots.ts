/** Bots that a server makes for itself: whatever holds one of their words gets the answer that belongs to it. */
import { html } from 'lit-html'
import { api, path } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { adding, ask, drop, empty, guildNow, line, removing, serverId, typed } from './section.ts'

interface CustomBot {
  id: string
  name: string
  enabled: boolean
  /** Only the founder and co-owners can have it answer. */
  staffOnly: boolean
  /** Where it answers; everywhere when empty. */
  channels: string[]
  /** How many words it knows. */
  triggers: number
}

interface Trigger {
  match: string
  reply: string
}

const bots = fetched((id: string) => api<{ bots: CustomBot[] }>('GET', path`/api/guilds/${id}/custombots`))
/**
 * The guild id is read at each call, so a reload after a change asks for the server that is being
 * spoken of then.
 */
const reload = () => bots.load(serverId())

export const openCustom = bots.load

/** `hi→Hello! | bye→See you!` */
function triggersIn(typedPairs: string) {
  // Pairs are parted at every `|`, so neither a match nor a reply can contain one. `flatMap` lets
  // a piece give one trigger or none.
  return typedPairs.split('|').flatMap((pair): Trigger[] => {
    // The arrow wins where a piece has both signs: `a>b→c` has the match `a>b` and the reply `c`.
    // A plain `>` serves those who can't type the arrow.
    const sign = pair.includes('→') ? '→' : '>'
    // Only the first sign parts match from reply; later ones are put back. `x>1>2` gives the match
    // `x` and the reply `1>2`.
    const [match = '', ...reply] = pair.split(sign)
    // A piece without a sign has no reply part and is dropped, as is the empty piece after a
    // trailing `|`.
    return reply.length ? [{ match: match.trim(), reply: reply.join(sign).trim() }] : []
  })
}

async function add(event: Event) {
  const bot = { name: typed('ss-cb-name'), triggers: triggersIn(typed('ss-cb-pairs')) }
  // On a refusal the name and pairs stay in their fields, since they are emptied only past this
  // line.
  if (!(await ask(event, 'POST', 'custombots', bot))) return
  empty('ss-cb-name', 'ss-cb-pairs')
  reload()
  toast('🤖 Bot built — try a trigger in chat')
}

/** Describes a bot and has it proposed: it is made once every answer was seen. */
async function build({ currentTarget }: Event) {
  const hint = 'Describe your bot in plain words (e.g. "greets newcomers and explains rules"):'
  // The button is taken out of the event in the parameters, before this wait: an event's
  // `currentTarget` is null once its dispatch has ended, and `ask` needs it twice further down.
  const description = await inputModal('AI bot builder', hint)
  if (!description) return
  const answer = await ask<{ proposal: { name: string; triggers: Trigger[] } }>(
    { currentTarget },
    'POST',
    'custombots/generate',
    { description },
  )
  // Without a proposal there is nothing to show, so no dialog opens.
  if (!answer) return
  const { name, triggers } = answer.proposal
  const words = html`
    ${triggers.map(({ match, reply }) => html`• <b>${match}</b> → ${reply}<br>`)}<br>
    Create this bot in <b>${guildNow()?.name}</b>?`
  // Up to here the flow has only asked for a proposal. Declining ends it, and the request that
  // creates the bot is not sent.
  if (!(await confirmModal(`Build “${name}”?`, words, 'Build it'))) return
  // What is created is exactly the name and triggers that were shown, sent to the same address as
  // a bot typed by hand.
  if (!(await ask({ currentTarget }, 'POST', 'custombots', { name, triggers }))) return
  reload()
  toast(html`🤖 <b>${name}</b> built — try a trigger in chat`)
}

/**
 * The body holds just the fields that change, such as `{ enabled: false }`. The result says
 * whether it was accepted, so that `scope` can hold back its message after a refusal.
 */
async function change(event: Event, { id }: CustomBot, body: object) {
  const done = await ask(event, 'PATCH', path`custombots/${id}`, body)
  if (done) reload()
  return !!done
}

async function scope(event: Event, bot: CustomBot) {
  // One button switches both ways. A bot scoped to two channels goes to an empty list, which means
  // everywhere; a bot with none gets the channel that is open now. With no channel open the list
  // stays empty.
  const channels = bot.channels.length || !S.channelId ? [] : [S.channelId]
  if (await change(event, bot, { channels }))
    toast(channels.length ? '📍 Bot scoped to this channel' : '📍 Bot runs everywhere here')
}

/**
 * The code is both copied and put in the message, so it can be read there too.
 */
async function share(event: Event, { id }: CustomBot) {
  const answer = await ask<{ code: string }>(event, 'POST', path`custombots/${id}/publish`, {})
  if (answer) await copyText(answer.code, `Share code copied: ${answer.code}`)
}

/**
 * Only exactly one goes without the s: `1 trigger`, `0 triggers`, `3 triggers`.
 */
const counted = (triggers: number) => `${triggers} trigger${triggers === 1 ? '' : 's'}`

async function remove(event: Event, { id, name, triggers }: CustomBot) {
  const words = html`<b>${name}</b> and its ${counted(triggers)} go away.`
  if (await drop(event, path`custombots/${id}`, 'Delete custom bot?', words)) reload()
}

const row = (bot: CustomBot) => {
  const { name, enabled, staffOnly, channels, triggers } = bot
  // Only what departs from the usual is added to the count: a bot with 3 triggers that is off and
  // scoped to 2 channels reads `3 triggers · off · 📍2ch`.
  const facts = [counted(triggers), ...(enabled ? [] : ['off']), ...(channels.length ? [`📍${channels.length}ch`] : [])]
  // Each button hands its handler the event and this row's bot. That is why `scope` and `share`
  // can be passed as they are, while the two switches wrap `change` to add what they send.
  const way = (words: string, run: (event: Event, bot: CustomBot) => unknown, hint = '') => html`
    <button type="button" class="small" title=${hint} @click=${(event: Event) => run(event, bot)}>${words}</button>`
  return html`
    <li class="entry tall">
      <span>🤖 <b>${name}</b> <small>${facts.join(' · ')}</small></span>
      <div class="line">
        ${way(enabled ? 'Disable' : 'Enable', (event) => change(event, bot, { enabled: !enabled }))}
        ${way(staffOnly ? '🔒 Staff-only' : 'Staff-only: off', (event) => change(event, bot, { staffOnly: !staffOnly }), 'Higher tier: only founder/co-owners can trigger this bot')}
        ${way(channels.length ? '📍 Everywhere' : '📍 This channel', scope, 'Scope: everywhere or just this channel')}
        ${way('Share 📤', share, 'Get an install code for any server')}
        ${removing(name, (event) => remove(event, bot))}
      </div>
    </li>`
}

/**
 * `add` reads the fields by the ids `ss-cb-name` and `ss-cb-pairs`, and the hint shows the very
 * form that `triggersIn` takes apart.
 */
export const customPart = () => html`
  <div id="ss-cbots">
    ${bots.show(({ bots: all }) => (all.length ? html`<ul>${all.map(row)}</ul>` : html`<p class="hint">No custom bots — build one above.</p>`))}
  </div>
  ${adding('cb-add', '➕ Bot', add, line('cb-name', 'Bot name', '', { most: 40 }), line('cb-pairs', 'What it answers', '', { most: 600, hint: 'hi→Hello! | bye→See you!' }))}
  <small>Custom bot: match→reply pairs separated by | (matches when a message contains the text).</small>
  <div class="line"><button type="button" id="ss-cb-gen" title="Describe it in plain words — instant template build" @click=${build}>${label('✨ AI build')}</button></div>`

async function install({ currentTarget }: Event) {
  // Codes are compared and sent in capitals, so one typed in small letters works as well. It is
  // read before the dialog opens, so the code confirmed is the code sent.
  const code = typed('ss-code-in').toUpperCase()
  if (!code) return toast('Paste a share code (BMB-XXXXXX)')
  const words = html`Install shared bot code <b>${code}</b>? (Runs its triggers + responses in this server — only install codes from people you trust)`
  if (!(await confirmModal('Install bot?', words, 'Install'))) return
  const answer = await ask<{ bot: { name: string } }>({ currentTarget }, 'POST', 'custombots/install', { code })
  // A code that was refused stays in its field; only after an installation is the field emptied
  // and the list loaded again.
  if (!answer) return
  empty('ss-code-in')
  reload()
  toast(html`🤖 Installed <b>${answer.bot.name}</b>!`)
}

export const sharePart = () => html`
  ${adding('code-go', 'Install bot', install, line('code-in', 'Share code', '', { most: 12, hint: 'Paste BMB-XXXXXX to install' }))}
  <div class="line"><button type="button" id="ss-dir-open" @click=${() => openScreen('bots')}>${label('🌐 Bot directory')}</button></div>`
