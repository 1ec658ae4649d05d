/** The channels over which pages ask the application, each answered by its subject. */
import type { Answers, CaptureSource, WidgetVoiceState } from '../common/bridge.ts'
import { workAlerts } from './alerts.ts'
import { workRetro } from './game-center.ts'
import { mayBridge } from './guard.ts'
import { reloadMain, restartServer, serverStatus, startServer, stopServer } from './local-server.ts'
import { playExternal } from './native/media.ts'
import { launchNative } from './native/packs.ts'
import { push, type Shell } from './shell.ts'
import { refreshTray } from './tray.ts'
import { applyClient } from './updates/apply.ts'
import { checkClient } from './updates/check.ts'
import { doFullupdate } from './updates/installer.ts'
import { workWidget } from './widget.ts'
import { openAppWindow } from './windows.ts'

async function workServer(shell: Shell, action: unknown) {
  if (action === 'start') await startServer(shell)
  else if (action === 'restart') await restartServer(shell)
  else if (action === 'stop') stopServer(shell)
  else if (action !== 'status') throw new Error('unknown server action')
  if (action !== 'status') await refreshTray(shell)
  if (action === 'start' || action === 'restart') reloadMain(shell)
  return serverStatus(shell)
}

const THUMB = { width: 320, height: 200 }

async function captureSources({ runtime }: Shell): Promise<CaptureSource[]> {
  const sources = await runtime.captureSources(THUMB)
  return sources.map(({ id, name, thumb }) => ({ id, name: (name || 'screen').slice(0, 60), thumb }))
}

const isState = (state: unknown): state is WidgetVoiceState => typeof state === 'object' && state !== null

/** The call lives in the main window: the window over a game shows it and works it from there. */
function relayCommand({ windows }: Shell, op: unknown, arg: unknown): true {
  push(windows.main, 'voice-cmd', String(op ?? ''), arg == null ? null : String(arg))
  return true
}

function relayState({ windows }: Shell, state: unknown): true {
  push(windows.widget, 'voice-state', isState(state) ? state : null)
  return true
}

type Work = { [Name in keyof Answers]: (shell: Shell, ...values: unknown[]) => Answers[Name] | Promise<Answers[Name]> }

const CHANNELS: Work = {
  'brimlake-retro': workRetro,
  'brimlake-open-window': (shell, url) => openAppWindow(shell, String(url ?? '')),
  'brimlake-widget': workWidget,
  'brimlake-voice-cmd': relayCommand,
  'brimlake-voice-state': relayState,
  'brimlake-alerts': workAlerts,
  'brimlake-server': workServer,
  'brimlake-capture-sources': captureSources,
  'brimlake-client-progress': ({ updateProgress }) => updateProgress,
  'brimlake-client-update': applyClient,
  'brimlake-client-check': checkClient,
  'brimlake-media-external': playExternal,
  'brimlake-launch-native': launchNative,
  'brimlake-client-fullupdate': doFullupdate,
}

/** Only pages of this computer's world are answered, in windows that have a bridge. */
export function answerPages(shell: Shell) {
  const { runtime } = shell
  runtime.bridgeOnly((address) => mayBridge(shell, address))
  for (const [channel, work] of Object.entries(CHANNELS))
    runtime.answer(channel, ({ window, address }, ...values) => {
      if (!window.options.bridged || !mayBridge(shell, address)) throw new Error('not for this page')
      return work(shell, ...values)
    })
}
