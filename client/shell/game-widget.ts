/** The desktop's window over a running game, as this page opens it: when asked, or offered once when a game starts. */
import type { WidgetContext } from '../page/desktop.ts'
import { confirmModal } from '../page/dialogs.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { chanNameOf, dmLabel } from '../places/find.ts'

/** The open conversation as the other window takes it over. */
export function widgetCtx(): WidgetContext | null {
  const { activeChannel, activeDM } = S
  if (activeDM) return { cid: activeDM.id, name: `💬 ${dmLabel(activeDM)}` }
  return activeChannel ? { cid: activeChannel.id, name: chanNameOf(activeChannel.id) } : null
}

export async function toggleGameWidget() {
  const widget = globalThis.brimlakeWidget
  if (!widget) return toast('⚠️ Game overlay needs the Windows desktop app')
  try {
    if (await widget.isOpen()) return void (await widget.close())
    await widget.open(widgetCtx())
    return toast('🎮 Game chat popped out — 🔒 locks clicks to the game, Ctrl+Shift+F anytime')
  } catch (error) {
    return toast(`⚠️ ${wordsOf(error)}`)
  }
}

const LOOK_EVERY = 3_000
const ASK = 'bm_widget_ask'
const CONTEXT = 'bm_widget_ctx'

/** The other window asks through the storage that both share, and is answered there. */
function followAsking() {
  let answered = Number(lsGet(ASK)) || 0
  setInterval(() => {
    const asked = Number(lsGet(ASK)) || 0
    if (!S.user || asked <= answered) return
    answered = asked
    const context = widgetCtx()
    if (context) lsSet(CONTEXT, JSON.stringify({ ...context, at: Date.now() }))
  }, LOOK_EVERY)
}

/** What this page set by itself. Whatever the person set stays. */
let lastAuto: string | null = null

function showGame(game: string | null) {
  const wanted = game && `🎮 ${game}`
  const current = S.presence[S.user?.id ?? '']?.activity ?? null
  if (wanted !== lastAuto && (current === null || current === lastAuto)) {
    lastAuto = wanted
    tell('presence', { activity: wanted })
  } else if (wanted) lastAuto = wanted
}

const offered = new Set<string>()
let isOffering = false

async function offerWidget(game: string) {
  const widget = globalThis.brimlakeWidget
  if (!widget || offered.has(game) || isOffering) return
  offered.add(game)
  isOffering = true
  try {
    if (await widget.isOpen()) return
    const words = 'Pop out the mini game chat? It floats over the game — read + send without tabbing out.'
    if (await confirmModal(`🎮 ${game} detected`, words, 'Pop out')) await toggleGameWidget()
  } catch {
  } finally {
    isOffering = false
  }
}

function followGames() {
  let before: string | null = null
  globalThis.brimlakeGames?.onGame?.((game) => {
    if (lsGet('bm_gamedetect') === '0' || !S.user) return
    showGame(game)
    if (game && !before) offerWidget(game)
    before = game
  })
}

export function followGameWidget() {
  followGames()
  if (globalThis.brimlakeWidget) followAsking()
}
