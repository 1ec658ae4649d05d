/** The quick switcher: anywhere in a few letters. */
import { html } from 'lit-html'
import { closeDialog, dialog } from '../page/dialogs.ts'
import { type IconName, icon } from '../page/icons.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { t } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { dmLabel } from '../places/find.ts'
import { channelGlyph } from '../places/glyphs.ts'
import { directDm, openChannel, openDm, openDmWith } from '../places/open.ts'

/**
 * The cap counts the fixed entries too: 11 matches leave room for Discovery alone, and 12 or more
 * push out both.
 */
const MOST = 12

interface Goal {
  glyph: IconName
  name: string
  of: string
  go: () => unknown
}

/**
 * Channels stand before conversations, so a list that is too long loses its conversations first.
 */
const goals = (): Goal[] => [
  ...S.guilds.flatMap(({ name: of, channels }) =>
    channels.map((channel) => ({
      glyph: channelGlyph(channel),
      name: channel.name,
      of,
      go: () => openChannel(channel.id),
    })),
  ),
  ...S.dms.map((dm) => ({ glyph: 'chat' as const, name: dm.name || dmLabel(dm), of: '', go: () => openDm(dm.id) })),
]
/** People without a conversation yet: only once someone types, since there may be thousands. */
const people = (): Goal[] =>
  Object.values(S.users)
    .filter(({ id, username }) => username && id !== S.user?.id && !directDm(id))
    .map(({ id }) => ({ glyph: 'user', name: nameOf(id), of: '', go: () => openDmWith(id) }))

/**
 * These skip the filter, so a text that matches nothing still leaves Discovery as the first entry,
 * and Enter opens it.
 */
const ALWAYS: readonly Goal[] = [
  { glyph: 'discover', name: 'Discovery', of: '', go: () => openScreen('discovery') },
  { glyph: 'settings', name: 'Settings', of: '', go: () => openScreen('settings') },
]

/**
 * The search text lives outside the dialog so that it outlasts closing and toggleSwitcher can
 * bring it back.
 */
let typed = ''

const fitting = () => {
  const wanted = typed.toLowerCase()
  const all = wanted ? [...goals(), ...people()] : goals()
  return [...all.filter(({ name }) => name.toLowerCase().includes(wanted)), ...ALWAYS].slice(0, MOST)
}

function go(goal: Goal | undefined) {
  // Closing hands the focus back to what had it before, so it comes first; done afterwards, it
  // could take the focus from what the goal has just opened.
  closeDialog('qs-modal')
  goal?.go()
}

const row = (goal: Goal) => html`
  <button type="button" class="row" @click=${() => go(goal)}>${icon(goal.glyph)}<span>${goal.name}</span><small>${goal.of}</small></button>`

/** The arrows walk through the list, and Enter takes its first entry. */
function keys(event: KeyboardEvent) {
  const rows = [...document.querySelectorAll<HTMLElement>('#qs-list > button')]
  // While the input has the focus this is -1, so ArrowDown leads to row 0. ArrowUp from row 0 asks
  // for rows[-1], which is undefined and falls back to the input, as does ArrowDown from the last
  // row.
  const at = rows.indexOf(document.activeElement as HTMLElement)
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (step) {
    event.preventDefault()
    const next = rows[at + step] ?? document.querySelector<HTMLElement>('#qs-input')
    next?.focus()
  }
  // On a focused row the browser turns Enter into a click, which already runs go; handling it here
  // as well would run it twice.
  if (event.key !== 'Enter' || at >= 0) return
  event.preventDefault()
  go(fitting()[0])
}

/** By its key it comes back as it was left, and goes by the same key. */
export function toggleSwitcher() {
  if (document.querySelector('#qs-modal[open]')) return closeDialog('qs-modal')
  return openSwitcher(typed)
}

export function openSwitcher(text = '') {
  // This must precede dialog(), which draws the content at once and filters it by this text.
  typed = text
  const search = ({ target }: Event) => {
    typed = target instanceof HTMLInputElement ? target.value.trim() : ''
    repaint()
  }
  const content = () => html`
    <h2 class="spoken">Jump to</h2>
    <div @keydown=${keys}>
      <label class="with-icon">${icon('search')}<span class="spoken">Type a channel, DM, user, or command…</span>
        <input id="qs-input" placeholder=${t('search')} autocomplete="off" .defaultValue=${text} @input=${search}></label>
      <div id="qs-list">${fitting().map(row)}</div>
    </div>`
  return dialog('qs-modal', content)
}

/**
 * Unlike toggleSwitcher this starts with an empty search. The arrow function keeps the click event
 * from arriving as the text.
 */
export const jumpField = () => html`
  <button type="button" id="quick-open-mini" aria-label="Quick switcher — press Ctrl+K" @click=${() => openSwitcher()}>
    ${icon('search')}<span>Jump to</span><kbd>Ctrl K</kbd>
  </button>`
