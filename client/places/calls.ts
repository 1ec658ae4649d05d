/** Who sits in which call, as the world tells it: for lists that show it, and for the call of this page. */
import type { VoiceState } from '../../common/records/voice.ts'
import { S } from '../page/state.ts'

/** By the id of a channel or conversation; whoever came first stands first. */
export const voiceStates: Record<string, readonly VoiceState[]> = {}

export const participants = (channelId: string): readonly VoiceState[] => voiceStates[channelId] ?? []

export const sitsIn = (channelId: string, userId = S.user?.id) =>
  participants(channelId).some((state) => state.userId === userId)

/** Who is heard right now in the call of this page. */
export const heard = new Set<string>()
export const isTalking = ({ userId, talking }: VoiceState) => !!talking || heard.has(userId)
