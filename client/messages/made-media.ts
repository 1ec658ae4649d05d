/** Posting what was made in this page: to where the person was when they began it, with the composer's text unless there is another one. */
import { uploadAttachment } from '../media/upload.ts'
import { isOpenPlace, openPlace } from './place.ts'
import { sendMessage } from './send.ts'

/** Fixes the place, and answers how to post there. That answers whether the world took it. */
export function postingHere() {
  const to = openPlace()
  return async (file: File, text?: string) => {
    if (!to.channelId) throw new Error('open a conversation first')
    const attachment = await uploadAttachment(file, to.channelId)
    // The text is meant for the place that is open now.
    return sendMessage(isOpenPlace(to) ? text : '', { attachments: [attachment], to })
  }
}
