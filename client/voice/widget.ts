/** The desktop's window over a running game: it shows this page's call, and its buttons work here. */
import { announce, when } from '../page/announce.ts'
import { hear } from '../page/socket.ts'
import { nameOf } from '../people/users.ts'
import { channelOf } from '../places/find.ts'
import { call, states, takesPart } from './call.ts'
import { pressControl } from './switches.ts'

/**
 * Milliseconds. The timer picks up changes that no button, socket message or end of the call
 * reports.
 */
const MIRROR_EVERY = 10_000

/**
 * Each push carries the whole state rather than a change, so a missed one is made good by the
 * next. In a plain browser the bridge is absent and the optional call does nothing.
 */
function pushVoiceWidget() {
  const channel = channelOf(call.channel)
  globalThis.brimlakeWidget?.voiceState({
    channelId: call.channel,
    channelName: channel ? `#${channel.name}` : '',
    muted: call.mute,
    deafened: call.deaf,
    inVoice: takesPart(),
    participants: states().map(({ userId: id, mute }) => ({ id, name: nameOf(id), mute })),
  })
}

/**
 * Call this once per page: each call adds its own listeners and timer, and nothing here removes
 * them.
 */
export function followWidget() {
  globalThis.brimlakeWidget?.onVoiceCmd((op, arg) => {
    if (op === 'join' && arg) announce('voiceWanted', { channelId: arg })
    if (['mute', 'deafen', 'leave'].includes(op)) pressControl(op)().then(pushVoiceWidget)
    if (op === 'state') pushVoiceWidget()
  })
  hear('voice_state', pushVoiceWidget)
  when('callEnded', pushVoiceWidget)
  setInterval(pushVoiceWidget, MIRROR_EVERY)
}
