/** Makes the objects by which a page reaches the application. A runtime's adapter places them before the page runs. */
import type { Answers, Bridge, Pushes } from '../common/bridge.ts'

/** How a runtime carries words between a page and the shell. */
export interface Carrier {
  invoke(channel: string, ...values: unknown[]): Promise<unknown>
  listen(channel: string, run: (...values: unknown[]) => void): void
}

const OWN_VERSION = '1.1.0'

export function bridgeObjects(carrier: Carrier, version = OWN_VERSION): Bridge {
  /** The shell answers each channel with what the contract names. */
  const ask = <Name extends keyof Answers>(channel: Name, ...values: unknown[]) =>
    carrier.invoke(channel, ...values) as Promise<Answers[Name]>

  /** Adds one more listener for as long as the page lives. Its faults are its own. */
  const hear =
    <Name extends keyof Pushes>(channel: Name) =>
    (run: (...values: Pushes[Name]) => unknown) =>
      carrier.listen(channel, (...values) => {
        try {
          run(...(values as Pushes[Name]))
        } catch {}
      })

  /** What is told only when it changes waits for the page's first listener, which may still be loading. */
  const hearLatest = <Name extends 'world-servers' | 'game-detected'>(channel: Name) => {
    let latest: Pushes[Name] | undefined
    hear(channel)((...values) => {
      latest = values
    })
    return (run: (...values: Pushes[Name]) => unknown) => {
      hear(channel)(run)
      if (!latest) return
      try {
        run(...latest)
      } catch {}
    }
  }

  const widget = (action: string, ...about: unknown[]) => ask('brimlake-widget', action, ...about)
  const alerts = (action: string, ...about: unknown[]) => ask('brimlake-alerts', action, ...about)
  const retro = (action: string, ...about: unknown[]) => ask('brimlake-retro', action, ...about)

  return {
    brimlakeDesktop: { version, platform: 'desktop' },
    brimlakeWorld: { onUpdate: hearLatest('world-servers') },
    brimlakeServer: { control: (action) => ask('brimlake-server', action) },
    brimlakeGames: { onGame: hearLatest('game-detected') },
    brimlakeNative: { launch: (base, pack, rom) => ask('brimlake-launch-native', base, pack, rom) },
    brimlakeWidget: {
      open: (context) => widget('open', context ?? null),
      close: () => widget('close'),
      isOpen: () => widget('isOpen'),
      dock: (spot) => widget('dock', spot),
      lock: (on) => widget('lock', !!on),
      top: (on) => widget('top', on !== false),
      onCtx: hear('widget-ctx'),
      voiceCmd: (op, arg) => ask('brimlake-voice-cmd', op || '', arg ?? null),
      voiceState: (state) => ask('brimlake-voice-state', state ?? null),
      onVoice: hear('voice-state'),
      onVoiceCmd: hear('voice-cmd'),
    },
    brimlakeCapture: { sources: () => ask('brimlake-capture-sources') },
    brimlakeAlerts: {
      notify: (notice) => alerts('notify', notice ?? {}),
      unread: (count) => alerts('unread', count || 0),
      read: () => alerts('read'),
      incall: (isIn) => alerts('incall', !!isIn),
      vboost: (on) => alerts('vboost', !!on),
      mic: (state) => alerts('mic', state ?? {}),
      playExternal: (url) => ask('brimlake-media-external', url || ''),
      onBoost: hear('video-boost'),
      onMedia: hear('media-key'),
      onUi: hear('brimlake-ui'),
      onThumb: hear('thumb-voice'),
    },
    brimlakeClientUpdate: {
      apply: (sources, only) => ask('brimlake-client-update', sources, only),
      check: (sources) => ask('brimlake-client-check', sources),
      progress: () => ask('brimlake-client-progress'),
      fullupdate: (sources) => ask('brimlake-client-fullupdate', sources),
    },
    brimlakeRetro: {
      open: (api) => retro('open', api),
      close: () => retro('close'),
      isOpen: () => retro('isOpen'),
      sendRom: (rom) => retro('sendRom', rom),
      takeRom: async () => {
        const rom = await retro('takeRom')
        return typeof rom === 'object' ? rom : null
      },
    },
    brimlakeOpenWindow: { open: (url) => ask('brimlake-open-window', url || '') },
  }
}
