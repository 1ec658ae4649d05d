/** Where something will be posted: fixed when it is begun, wherever the person goes meanwhile. */
import { S } from '../page/state.ts'
import { openId } from './held.ts'

export interface Place {
  channelId: string
  threadParent: string | null
  /** The message that it answers. */
  replyTo: string | null
}

export const openPlace = (): Place => ({
  channelId: openId(),
  threadParent: S.threadView,
  replyTo: S.replyTo?.id ?? null,
})

export const isOpenPlace = ({ channelId }: Place) => channelId === openId()
