/** The settings: tabs beside the open one's content. Each tab's code comes when it is first opened. */
import '../server-settings/sections.css'
import './settings.css'
import { html, nothing } from 'lit-html'
import { Accessibility, Braces, type IconNode, Keyboard, Puzzle, Satellite } from 'lucide'
import { dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { paintNow, repaint } from '../page/views.ts'
import { label, packs, splitEmoji, t } from '../page/words.ts'
import { isStaff } from '../places/rights.ts'

interface Pane {
  pane: () => unknown
  /** Asks for what it shows. */
  open?: () => unknown
}

interface Tab {
  name: string
  title: string
  /** Stands in for the emoji of its title. */
  drawing?: IconNode
  /** Whom it concerns; what is for the staff opens for nobody else. */
  scope?: 'YOU' | 'HOST' | 'STAFF'
  load: () => Promise<Pane>
}

const voice = async () => {
  const { voicePane: pane, openVoicePane: open } = await import('../voice/pane.ts')
  return { pane, open }
}

const GROUPS: readonly (readonly [title: string, tabs: readonly Tab[]])[] = [
  [
    'YOU',
    [
      { name: 'profile', title: '👤 Profile', scope: 'YOU', load: () => import('./profile-tab.ts') },
      { name: 'appearance', title: '🎨 Appearance', scope: 'YOU', load: () => import('./appearance.ts') },
      { name: 'voice', title: '🎙️ Voice & Video', scope: 'YOU', load: voice },
      { name: 'security', title: '🔐 Security', scope: 'YOU', load: () => import('./security-tab.ts') },
      { name: 'keys', title: '⌨️ Keybinds', drawing: Keyboard, scope: 'YOU', load: () => import('./keys.ts') },
      {
        name: 'access',
        title: '♿ Accessibility',
        drawing: Accessibility,
        scope: 'YOU',
        load: () => import('./accessibility.ts'),
      },
      { name: 'perf', title: '⚡ Performance', scope: 'YOU', load: () => import('./performance.ts') },
      { name: 'css', title: '🧬 Custom CSS', drawing: Braces, scope: 'YOU', load: () => import('./custom-css.ts') },
      {
        name: 'plugins',
        title: '🔌 Plug-ins',
        drawing: Puzzle,
        scope: 'YOU',
        load: () => import('./admin/plugins-tab.ts'),
      },
      { name: 'fleet', title: '🛰️ Fleet', drawing: Satellite, scope: 'YOU', load: () => import('./fleet.ts') },
    ],
  ],
  [
    'HOST & STAFF',
    [
      { name: 'instances', title: '🖥️ Instances', scope: 'HOST', load: () => import('./instances.ts') },
      { name: 'team', title: '👑 Team', scope: 'STAFF', load: () => import('./admin/team.ts') },
      { name: 'admin', title: '🛡️ Admin', scope: 'STAFF', load: () => import('./admin/admin.ts') },
      { name: 'about', title: '⚡ About', load: () => import('./about.ts') },
    ],
  ],
]
const TABS = GROUPS.flatMap(([, tabs]) => tabs)

let current: { name: string; shown: Pane } | undefined
let wanted = ''

const mayOpen = ({ scope }: Tab) => scope !== 'STAFF' || isStaff()

/** The last tab stays until the next one is here. */
async function turnTo(tab: Tab) {
  if (!mayOpen(tab)) return toast('Staff only')
  wanted = tab.name
  const shown = await attempt(tab.load)
  if (!shown || wanted !== tab.name) return undefined
  current = { name: tab.name, shown }
  shown.open?.()
  repaint()
  paintNow()
  document.querySelector('#settings .pane')?.scrollTo(0, 0)
  document.querySelector('#settings [aria-selected=true]')?.scrollIntoView({ block: 'nearest', inline: 'center' })
  return undefined
}

/** Its name in the page's language, where there is one. */
const titleOf = ({ name, title }: Tab) => (packs.en?.[name] ? `${splitEmoji(title)[0]} ${t(name)}` : title)

const tabButton = (tab: Tab) => {
  const { name, drawing, scope } = tab
  const isOpen = name === current?.name
  // The heading above says it already to those who see it.
  const look = scope === 'YOU' ? 'spoken' : 'scope'
  return html`
    <button type="button" class="row" role="tab" data-tab=${name} aria-selected=${isOpen} ?autofocus=${isOpen} @click=${() => turnTo(tab)}>
      ${label(titleOf(tab), drawing)}${scope ? html`<small class=${look}>${scope}</small>` : nothing}
    </button>`
}

const group = ([title, tabs]: (typeof GROUPS)[number]) => html`<h3>${title}</h3>${tabs.filter(mayOpen).map(tabButton)}`

/** What is typed is taken by its own button: the Enter key must not close everything. */
function stay(event: KeyboardEvent) {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault()
}

const content = () => html`
  <header>
    <h2>${label('⚙️ Brimlake Settings')}</h2>
    <button type="button" class="icon-button" data-close="settings" aria-label="Close">${icon('close')}</button>
  </header>
  <nav role="tablist" aria-orientation="vertical">${GROUPS.map(group)}</nav>
  <div class="pane" role="tabpanel" data-pane=${current?.name} @keydown=${stay}>${current?.shown.pane()}</div>`

/** Opens on a tab, and there at one of its parts or in one of its fields. */
export async function openSettings(name = 'profile', part = '') {
  await turnTo(TABS.find((tab) => tab.name === name) ?? (TABS[0] as Tab))
  if (!current) return
  const closed = dialog('settings', content)
  const at = document.querySelector(`#settings :is([data-asec="${part}"], [id="${part}"])`)
  at?.scrollIntoView(at instanceof HTMLInputElement && { block: 'center' })
  if (at instanceof HTMLInputElement) at.focus()
  await closed
}
