/** A small card about whoever the pointer rests on in a conversation, with the way to write to them. */
import { html, nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { guildMember, S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { label } from '../page/words.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { openDmWith } from '../places/open.ts'

/**
 * The pointer's rest in milliseconds. The three below are in pixels: the gap to the window's edge,
 * the width allowed for the card, and its distance from the name.
 */
const RESTS = 600
const EDGE = 8
const WIDEST = 230
const BELOW = 6

/**
 * One element serves everyone. It is made once, hidden, and joins the page in startHoverCard.
 */
const card = Object.assign(document.createElement('div'), { id: 'hover-card', className: 'floating', hidden: true })
/**
 * Whose card is open, or empty when none is. While the delay runs it is still empty.
 */
let shownId = ''
let timer = 0

export function hideHoverCard() {
  // The timer goes first, before the check for a hidden card, so that a card still waiting to open
  // is called off too.
  clearTimeout(timer)
  if (card.hidden) return
  card.hidden = true
  shownId = ''
  paint()
}

/** It opens their conversation, not their profile. */
function write(event: Event) {
  event.stopPropagation()
  // Kept aside because hiding empties `shownId`, and the conversation is opened only afterwards.
  const id = shownId
  hideHoverCard()
  openDmWith(id)
}

const content = () => {
  if (!shownId) return nothing
  const together = S.guilds.filter((guild) => guildMember(guild.id, shownId)).length
  return html`
    ${avatar(shownId, S.guildId, true)}
    <span><b dir="auto">${nameOf(shownId)}</b><small>${label(`🏠 ${together} shared server${together === 1 ? '' : 's'}`)}</small></span>
    <button type="button" @click=${write}>${label('💬 Message')}</button>`
}

const paint = view('#hover-card', content)

const isCovered = () => !!document.querySelector('dialog[open], #ctx-menu:not([hidden])')

function show(id: string, by: Element) {
  // Asked again here because the delay has passed since the pointer arrived: a dialog may have
  // opened, or a redraw may have taken the name off the page.
  if (isCovered() || !by.isConnected) return
  const { left, bottom } = by.getBoundingClientRect()
  shownId = id
  card.hidden = false
  // Keeps the card within the window's sides. In a window 1,000 wide, left is at most 1000 - 230 -
  // 8 = 762.
  card.style.left = `${Math.max(EDGE, Math.min(left, innerWidth - WIDEST - EDGE))}px`
  card.style.top = `${Math.max(EDGE, bottom + BELOW)}px`
  // The content must be drawn before the height is measured, since the height depends on it.
  paint()
  // At the lower edge it stands above them.
  const { height } = card.getBoundingClientRect()
  // With the window 800 high, a name from 760 to 780 and a card of 60, 780 + 6 + 60 = 846 does not
  // fit, so the card goes to 760 - 6 - 60 = 694.
  if (bottom + BELOW + height > innerHeight)
    card.style.top = `${Math.max(EDGE, by.getBoundingClientRect().top - BELOW - height)}px`
}

function follow({ target, pointerType }: PointerEvent) {
  // A pointer within the card changes nothing, so the way to its button does not close it.
  if (pointerType === 'touch' || !(target instanceof Element) || card.contains(target)) return
  const by = target.closest<HTMLElement>('#messages [data-prof]')
  if (!by || isCovered()) return hideHoverCard()
  const id = by.dataset.prof ?? ''
  if (!id || id === S.user?.id || id === shownId) return
  hideHoverCard()
  // Hiding just before has cleared any earlier timer, so only the latest name is waited for.
  timer = window.setTimeout(show, RESTS, id, by)
}

export function startHoverCard() {
  document.body.append(card)
  addEventListener('pointerover', follow)
  // Listens while the event is on its way down, because a scroll within an element does not bubble
  // up to the window. What happens inside the card is left out, or pressing its button would hide
  // it first.
  for (const event of ['pointerdown', 'keydown', 'scroll'])
    addEventListener(event, ({ target }) => (target instanceof Node && card.contains(target)) || hideHoverCard(), true)
  document.addEventListener('pointerleave', hideHoverCard)
  when('placeOpened', hideHoverCard)
}
