/** Navigation: the rail, the sidebar of the open guild or of the conversations, and who belongs there. */
import { html, nothing } from 'lit-html'
import { NARROW } from '../messages/field.ts'
import { toggleSearch } from '../messages/find.ts'
import { when } from '../page/announce.ts'
import { lastXY } from '../page/menu.ts'
import { onPress } from '../page/press.ts'
import { openScreen, screen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { openDmWith } from '../places/open.ts'
import { pressControl } from '../voice/switches.ts'
import { startRomDrops } from './game-center.ts'
import { guildView } from './guild-view.ts'
import { chatHead, tabs, updateDocTitle } from './header.ts'
import { followHolding } from './holding.ts'
import { dmPeople, home } from './home.ts'
import { inboxRow } from './inbox.ts'
import { forgetFilter, memberList } from './members.ts'
import { openPersonMenu } from './menus.ts'
import { rail } from './rail.ts'
import { changeRail, forgetGuilds } from './rail-prefs.ts'
import { roster } from './roster.ts'
import { jumpField, toggleSwitcher } from './switcher.ts'

async function newDm() {
  // The picker is loaded only when it is first wanted. Leaving it with nobody picked opens no
  // conversation.
  const { userPicker } = await import('../people/user-picker.ts')
  const people = await userPicker('New DM — pick people')
  if (people.length) await openDmWith(...people)
}

/** A right-click on someone in a list. In a message it speaks of the message. */
function offerPerson(event: MouseEvent) {
  const row = event.target instanceof Element && event.target.closest<HTMLElement>('[data-prof]')
  // This listener sits on the document, so handlers further in have run before it. One that called
  // preventDefault has already shown its own menu, and a second must not open over it.
  if (!row || event.defaultPrevented) return
  event.preventDefault()
  openPersonMenu(event.clientX, event.clientY, row.dataset.prof ?? '')
}

/**
 * The inbox row joins the sidebar only on narrow screens. Without an open guild the conversations
 * are shown.
 */
const side = () =>
  html`${jumpField()}${NARROW.matches ? inboxRow() : nothing}${S.activeGuild ? guildView(S.activeGuild) : home()}`

type Keys = Readonly<Record<string, () => unknown>>
const KEYS: Keys = { k: toggleSwitcher, f: toggleSearch }
const CALL_KEYS: Keys = { m: pressControl('mute'), d: pressControl('deafen') }

/** Everywhere in the app, also while typing. */
function shortcuts(event: KeyboardEvent) {
  // Needs a signed-in user and Ctrl or Cmd. Alt is ruled out, which also spares AltGr, reported as
  // Ctrl with Alt on some keyboards.
  if (!S.user || !(event.ctrlKey || event.metaKey) || event.altKey) return
  // With Shift held the key arrives as a capital, "M" for m, so it is lowered before the lookup.
  const key = event.key.toLowerCase()
  // The call keys want Ctrl and Shift together; Cmd does not count for them.
  if (event.ctrlKey && event.shiftKey) CALL_KEYS[key]?.()
  const run = KEYS[key]
  if (!run) return
  event.preventDefault()
  run()
}

/** A picture of one's own for a guild, beside whatever colour it has. */
const picture = ({ guildId, url }: { guildId: string; url: string }) =>
  changeRail(({ custom }) => {
    // The spread keeps a colour set earlier and also works when the guild has no entry yet. An
    // empty address makes the rail fall back to the guild's own icon. The 500 characters match the
    // limit of the address field in the picture dialog.
    custom[guildId] = { ...custom[guildId], img: url.slice(0, 500) }
  })

export function startNavigation() {
  when('guildPictured', picture)
  view('#guild-rail', rail)
  view('#side-content', side)
  view('#chan-tabs', tabs)
  view('#chat-head', chatHead)
  // The choice is made at each paint, so the same place changes between guild members and
  // conversation people as guilds open and close.
  view('#member-list', () => (S.activeGuild ? memberList(S.activeGuild) : dmPeople()))
  view('#presence-list', roster)
  // The loader imports its module only when the screen is asked for, which keeps it out of the
  // first load.
  screen('discovery', async () => (await import('./discovery.ts')).openDiscovery)
  screen('directory', async () => (await import('./directory.ts')).openDirectory)
  startRomDrops()
  followHolding()
  screen('new-dm', async () => newDm)
  when('entered', forgetFilter)
  when('guildsLost', ({ ids }) => forgetGuilds(ids))
  // One handler serves every element with data-prof, such as the rows of the roster, so lists need
  // no click handlers of their own.
  onPress('[data-prof]', ({ dataset }) => openScreen('profile', dataset.prof ?? ''))
  when('personMenuWanted', ({ userId }) => openPersonMenu(lastXY.x, lastXY.y, userId))
  document.addEventListener('contextmenu', offerPerson)
  addEventListener('keydown', shortcuts)
  when('newsCounted', updateDocTitle)
  when('settingsChanged', updateDocTitle)
  when('entered', updateDocTitle)
}
