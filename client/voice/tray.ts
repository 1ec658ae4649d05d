/** The call where it belongs: below the conversation, or over it once there is something to see. */
import './tray.css'
import { html, nothing } from 'lit-html'
import { Expand, PanelBottom, Signal } from 'lucide'
import { iconButton } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { channelOf } from '../places/find.ts'
import { isStaff } from '../places/rights.ts'
import { call, voiceAtHome } from './call.ts'
import { captions } from './captions.ts'
import { controlBar } from './controls.ts'
import { devicePanel } from './devices.ts'
import { isDockOpen, toggleDock, voiceDock } from './dock.ts'
import { lasted } from './figures.ts'
import { funRow } from './fun.ts'
import { lastPath } from './peers.ts'
import { handQueue } from './queue.ts'
import { isSeen, isWide, listed, spreadCall } from './seen.ts'
import { roomSignal, voiceStats } from './signal-bars.ts'
import { grid } from './tiles.ts'

/**
 * Keyed by the kind of path that the last connection took; pathLine shows a question mark for a
 * kind that isn't here.
 */
const GLYPHS: Readonly<Record<string, string>> = { direct: '⚡', lan: '🏠', stun: '🌐', relay: '🛰️' }

/**
 * Shown only if three things hold: the person is staff, has switched the setting on, and a
 * connection has already noted its path.
 */
const pathLine = () =>
  isStaff() && S.settings.showVoicePath && lastPath.kind
    ? html`<span>· ${GLYPHS[lastPath.kind] ?? '❓'} path: ${lastPath.kind} (${lastPath.ms}ms setup)</span>`
    : nothing

const head = (wide: boolean) => {
  // A direct call is named as such before any channel is looked up. A channel that can't be found
  // is called just "channel".
  const place = call.dmid ? 'DM call' : (channelOf(call.channel)?.name ?? 'channel')
  // The time is worked out from call.began at each painting and doesn't tick by itself. It moves
  // on because startVoice repaints the tray every second while there is a call.
  return html`
    <header>
      <h2 id="voice-title">
        ${label(`🔊 Voice — ${place}`)}
        <small> · ${listed().length} here · ${call.region} ${call.e2ee ? html`<span class="e2ee">· ${label('🔐 E2EE')}</span>` : nothing}${roomSignal()} ${pathLine()}</small>
        <span id="voice-title-timer" role="timer">${label(`⏱ ${lasted(Date.now() - call.began)}`, 'timer')}</span>
      </h2>
      ${isStaff() ? html`<span id="voice-stats">${iconButton(Signal, 'Call connection stats (why is it silent?)', voiceStats)}</span>` : nothing}
      ${
        wide
          ? html`${iconButton('chat', 'Chat in this voice channel', toggleDock, isDockOpen())}${iconButton(PanelBottom, 'Back to the conversation', () => spreadCall(false))}`
          : iconButton(Expand, 'Show the call large', () => spreadCall(true))
      }
    </header>`
}

/**
 * Draws nothing outside a call, or while voiceAtHome says no.
 */
export const voiceTray = () => {
  if (!call.channel || !voiceAtHome()) return nothing
  // Read once for the whole tray, so the header's buttons, the stage and the dock can't disagree
  // within one painting.
  const wide = isWide()
  // The grid is compact only when the tray is docked and isSeen finds nothing to look at. The dock
  // exists only in the wide tray, so data-dock asks for both, even if the dock was left open
  // before.
  return html`
    <section class=${wide ? 'wide' : 'docked'} aria-label="Call">
      ${head(wide)}
      <div class="stage" ?data-dock=${wide && isDockOpen()}><div class="seen">${grid(!wide && !isSeen())}${captions()}</div>${wide ? voiceDock() : nothing}</div>
      ${handQueue()}${funRow()}${devicePanel()}${controlBar()}
    </section>`
}
