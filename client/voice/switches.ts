/** The person's microphone and hearing as buttons show them, in a call and out of it. */
import { HeadphoneOff, MicOff } from 'lucide'
import { openScreen } from '../page/screens.ts'
import { call } from './call.ts'

/** Works one of the call's controls. */
export const pressControl = (key: string) => () => openScreen('call-control', key)

export const micWords = () => (call.mute ? 'Unmute' : 'Mute')
export const hearingWords = () => (call.deaf ? 'Undeafen' : 'Deafen')
export const micIcon = () => (call.mute ? MicOff : 'mic')
export const hearingIcon = () => (call.deaf ? HeadphoneOff : 'headphones')
