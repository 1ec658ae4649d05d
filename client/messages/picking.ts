/** Emoji, GIFs and stickers for a message or for the text in the making. The panel's code comes when it is first opened. */
import { lastXY } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { noteDraft } from './drafts.ts'
import { autosizeComposer, field, focusField } from './field.ts'
import { sendGif } from './gifs.ts'
import { toggleReact } from './reactions.ts'

const picker = async () => (await import('../media/emoji-picker.ts')).openEmojiPicker

export async function pickReaction(messageId: string) {
  const open = await picker()
  open(lastXY.x, lastXY.y, { mode: 'react', pick: (emoji) => toggleReact(messageId, emoji), sendGif })
}

/** Puts a text where the caret is, in place of what is selected. */
function epInsertText(text: string) {
  const own = field()
  if (!own) return toast('⚠️ No composer open')
  own.setRangeText(text, own.selectionStart, own.selectionEnd, 'end')
  autosizeComposer()
  noteDraft()
  return focusField()
}

export async function pickEmoji() {
  const open = await picker()
  open(lastXY.x, lastXY.y, { mode: 'compose', pick: epInsertText, sendGif })
}
