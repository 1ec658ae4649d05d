/** The server settings: sections beside the open one's content. Each section's code comes when it is first opened. */
import './sections.css'
import './dialog.css'
import { html, noChange, nothing } from 'lit-html'
import { Blocks, Coins, ScrollText, Webhook } from 'lucide'
import type { GuildView } from '../../common/records/guild.ts'
import { dialog } from '../page/dialogs.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { guildCan } from '../places/rights.ts'
import { guildNow, type Section, serverId, speakOf } from './section.ts'

/**
 * `load` is a function and not a promise, so a section's module is imported when it is called and
 * not when this list is built.
 */
interface Listed {
  title: string
  drawing: Drawing
  load: () => Promise<Section>
}

/**
 * The order here is the order of the tabs, and the first entry is the one the dialog starts with.
 * The entries themselves are the keys of `opened` and are compared by identity, so they must not
 * be copied.
 */
const SECTIONS: readonly Listed[] = [
  { title: 'General', drawing: 'settings', load: () => import('./general.ts') },
  { title: 'Roles', drawing: 'shield', load: () => import('./role-sections.ts') },
  { title: 'Welcome', drawing: 'smile', load: () => import('./welcome.ts') },
  { title: 'Channels', drawing: 'channel', load: () => import('./channels.ts') },
  { title: 'Members', drawing: 'accounts', load: () => import('./members.ts') },
  { title: 'Moderation', drawing: 'flag', load: () => import('./moderation.ts') },
  { title: 'Bots', drawing: 'bot', load: () => import('./bots.ts') },
  { title: 'Webhooks', drawing: Webhook, load: () => import('./webhooks.ts') },
  { title: 'Audit log', drawing: ScrollText, load: () => import('./audit-log.ts') },
  { title: 'Events', drawing: 'calendar', load: () => import('./events.ts') },
  { title: 'Automations', drawing: Blocks, load: () => import('./automations.ts') },
  { title: 'Sounds', drawing: 'sound', load: () => import('./sounds.ts') },
  { title: 'Treasury', drawing: Coins, load: () => import('./treasury.ts') },
]

let current = SECTIONS[0]
/** Sections that were opened keep what is typed there while others are looked at. */
let opened = new Map<Listed, Section>()

/** The last section stays until the next one is here. */
async function turnTo(next: Listed) {
  // The server is remembered before the wait, because the dialog may be opened for another one
  // while the module loads.
  const about = serverId()
  // Set before the wait, so that a later click can be told from this one.
  current = next
  const section = opened.get(next) ?? (await attempt(next.load))
  // Click Roles and then Sounds while Roles still loads: when Roles arrives, `current` is Sounds,
  // so it is dropped without being drawn. The same holds for a failed load and for a change of
  // server.
  if (!section || current !== next || serverId() !== about) return
  opened.set(next, section)
  // This runs at every turn to the section, also when its module was already kept, so its data is
  // asked for again each time.
  section.open?.(about)
  // The drawing has to be finished before the query below, which finds the new tab by the
  // `aria-selected` that drawing sets.
  repaint()
  paintNow()
  document
    .querySelector('#server-settings [aria-selected=true]')
    ?.scrollIntoView({ block: 'nearest', inline: 'center' })
}

const tab = (own: Listed) => html`
  <button type="button" class="row" role="tab" aria-selected=${own === current} ?autofocus=${own === current} @click=${() => turnTo(own)}>
    ${icon(own.drawing)}<span>${own.title}</span>
  </button>`

/** What is out of sight stays as it is. */
const pane = (guild: GuildView) => (own: Listed) => {
  // A section that was not opened takes up its place with nothing. Since the list is mapped in a
  // fixed order, each pane keeps its own place between drawings.
  const section = opened.get(own)
  if (!section) return nothing
  const isOpen = own === current
  // `noChange` tells lit-html to leave what it rendered there before. Hidden panes thus keep their
  // elements and typed text, and are drawn with new data once they are open again.
  return html`
    <div class="pane" role="tabpanel" aria-label=${own.title} ?hidden=${!isOpen} @keydown=${takeByKey}>
      ${isOpen ? section.pane(guild) : noChange}
    </div>`
}

/** The Enter key takes what is typed as its own button does; it must not close everything. */
function takeByKey(event: KeyboardEvent) {
  // Enter that confirms a word in an input method is left alone, and so is Enter in a textarea or
  // on a button.
  if (event.key !== 'Enter' || event.isComposing || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  // The first button with an id inside the nearest `.adding` is clicked. A field outside such a
  // group has none, so Enter does nothing there.
  event.target.closest('.adding')?.querySelector<HTMLElement>('button[id]')?.click()
}

const content = () => {
  // The guild and the right to manage it are looked up at each drawing, so someone who loses the
  // right while the dialog is open sees the hint in place of the sections.
  const guild = guildNow()
  const isOpen = guild && guildCan(guild, 'MANAGE_GUILD')
  return html`
    <header>
      <h2 id="ss-title">${icon('settings')}<span>${guild?.name ?? 'Server Settings'}<small> — roles, AutoMod, webhooks, audit, events</small></span></h2>
      <button type="button" class="icon-button" data-close="server-settings" aria-label="Close">${icon('close')}</button>
    </header>
    ${
      isOpen
        ? html`<nav role="tablist" aria-orientation="vertical">${SECTIONS.map(tab)}</nav>${SECTIONS.map(pane(guild))}`
        : html`<p class="hint">You don't manage this server any more.</p>`
    }`
}

export async function openServerSettings() {
  const guild = S.activeGuild
  if (!guild) return undefined
  if (!guildCan(guild, 'MANAGE_GUILD')) return toast('Server settings need Manage Server permission')
  // This must come before `turnTo`, which reads `serverId()` at its start.
  speakOf(guild)
  // A new map drops the panes of the last visit, so nothing typed for one server turns up in
  // another.
  opened = new Map()
  // The first section is awaited, so the dialog opens with its content and not with an empty pane.
  await turnTo(SECTIONS[0] as Listed)
  return dialog('server-settings', content)
}
