/** Sending a GIF. */
import { toast } from '../page/notices.ts'
import { clearComposer } from './drafts.ts'
import { field } from './field.ts'
import { sendMessage } from './send.ts'

/** Sends it at once, after what was written so far. */
export async function sendGif(url: string) {
  if (!url) return toast('⚠️ That GIF has no image — pick another')
  const typed = field()?.value.trim() ?? ''
  clearComposer()
  const address = url.replaceAll('(', '%28').replaceAll(')', '%29')
  await sendMessage(`${typed}${typed && ' '}![gif](${address})`, { typed: true })
  return undefined
}
