/** The call where it belongs: below the conversation, or over it once there is something to see. */
import { html, nothing } from 'lit-html'
import { Expand, PanelBottom, Signal } from 'lucide'
import { iconButton } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { channelOf } from '../places/find.ts'
import { isStaff } from '../places/rights.ts'
import { call, voiceAtHome } from './call.ts'
import { controlBar } from './controls.ts'
import { devicePanel } from './devices.ts'
import { isDockOpen, toggleDock, voiceDock } from './dock.ts'
import { lasted } from './figures.ts'
import { lastPath } from './peers.ts'
import { handQueue } from './queue.ts'
import { roomSignal, voiceStats } from './signal-bars.ts'
import { grid, isSeen, listed } from './tiles.ts'

/** What the person chose; until then, pictures make the call large. */
let chosen: boolean | null = null

export function spreadCall(isWide: boolean | null) {
  chosen = isWide
  repaint()
}

const isWide = () => chosen ?? isSeen()

/** The call that is seen in place of the conversation. */
export const callInView = () => (call.channel && voiceAtHome() && isWide() ? call.channel : '')

const GLYPHS: Readonly<Record<string, string>> = { direct: '⚡', lan: '🏠', stun: '🌐', relay: '🛰️' }

const pathLine = () =>
  isStaff() && S.settings.showVoicePath && lastPath.kind
    ? html`<span>· ${GLYPHS[lastPath.kind] ?? '❓'} path: ${lastPath.kind} (${lastPath.ms}ms setup)</span>`
    : nothing

const head = (wide: boolean) => {
  const place = call.dmid ? 'DM call' : (channelOf(call.channel)?.name ?? 'channel')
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

export const voiceTray = () => {
  if (!call.channel || !voiceAtHome()) return nothing
  const wide = isWide()
  return html`
    <section class=${wide ? 'wide' : 'docked'} aria-label="Call">
      ${head(wide)}
      <div class="stage">${grid(!wide && !isSeen())}${wide ? voiceDock() : nothing}</div>
      ${handQueue()}${devicePanel()}${controlBar()}
    </section>`
}
