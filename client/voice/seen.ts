/** What there is to see of the call, and whether it is seen in place of the conversation. */
import type { VoiceState } from '../../common/records/voice.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { call, hasPicture, states, voiceAtHome } from './call.ts'

export const isMe = (userId: string) => userId === S.user?.id

/** What someone shows of themselves. A camera that was turned off leaves a black picture behind. */
export const cameraOf = ({ userId, video }: VoiceState) => {
  const stream = isMe(userId) ? call.localStream : (call.remote.get(userId)?.camera ?? null)
  return video && hasPicture(stream) ? stream : null
}

/** Someone's screens, each with the id of its tile. */
export function screensOf({ userId }: VoiceState): [id: string, stream: MediaStream][] {
  const id = `tile-${userId}-screen`
  if (isMe(userId)) return call.screenStream ? [[id, call.screenStream]] : []
  const shown = [...(call.remote.get(userId)?.screens ?? [])].filter(([, stream]) => hasPicture(stream))
  return shown.map(([own, stream]) => [`${id}-${own}`, stream])
}

/** Before the world has answered, the person is there alone. */
const alone = (): VoiceState[] =>
  S.user
    ? [
        {
          userId: S.user.id,
          mute: call.mute,
          deaf: call.deaf,
          video: call.camera,
          screenshare: false,
          stageRole: 'audience',
          region: call.region,
          e2ee: call.e2ee,
        },
      ]
    : []

export const listed = () => (states().length ? states() : alone())

/** Whether anyone shows a camera or a screen. */
export const isSeen = () => listed().some((state) => cameraOf(state) || screensOf(state).length)

/** What the person chose; until then, pictures make the call large. */
let chosen: boolean | null = null

export function spreadCall(isWide: boolean | null) {
  chosen = isWide
  repaint()
}

export const isWide = () => chosen ?? isSeen()

/** The call that is seen in place of the conversation. */
export const callInView = () => (call.channel && voiceAtHome() && isWide() ? call.channel : '')
