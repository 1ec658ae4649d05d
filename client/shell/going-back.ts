/** The browser's Back: it closes what lies over the conversation, and else returns to the place before. */
import { when } from '../page/announce.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { placeIds } from '../places/find.ts'
import { closeDrawers, openPlace } from '../places/open.ts'
import { callInView, spreadCall } from '../voice/seen.ts'

const OVER =
  'dialog[open], #bm-lightbox, #panel > *, .msheet:not([hidden]), :is(#ctx-menu, #you-menu):not([hidden]), .mnav-open, .mright-open'

function keep(id: string) {
  if (history.state?.place === id) return
  // Below the first place lies an entry that Back can use up while something is open over it.
  if (!history.state) history.replaceState({ below: true }, '')
  history.pushState({ place: id }, '')
}

function closeOver() {
  if (document.querySelector(OVER)) {
    // Whatever lies there listens for this key.
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    closeDrawers()
  } else if (S.threadView) {
    S.threadView = null
    repaint()
  } else if (callInView()) spreadCall(false)
  else return false
  return true
}

function back({ state }: PopStateEvent) {
  if (!S.user || !state) return
  if (closeOver()) history.pushState({ place: S.channelId || S.dmId }, '')
  else if (placeIds().has(state.place)) openPlace(state.place)
  else history.back()
}

export function followBack() {
  when('placeOpened', ({ id }) => keep(id))
  addEventListener('popstate', back)
}
