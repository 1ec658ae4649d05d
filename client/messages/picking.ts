/** Emoji for a message or for the text in the making. The panel's code comes when it is first opened. */
import { lastXY } from '../page/menu.ts'
import { autosizeComposer, field } from './field.ts'
import { toggleReact } from './reactions.ts'

const picker = async () => (await import('../media/emoji-picker.ts')).openEmojiPicker

export async function pickReaction(messageId: string) {
  const open = await picker()
  open(lastXY.x, lastXY.y, { pick: (emoji) => toggleReact(messageId, emoji) })
}

/** Puts a text where the caret is, in place of what is selected. */
function insert(text: string) {
  const own = field()
  if (!own) return
  own.setRangeText(text, own.selectionStart, own.selectionEnd, 'end')
  autosizeComposer()
}

export async function pickEmoji() {
  const open = await picker()
  open(lastXY.x, lastXY.y, { pick: insert, stays: true })
}
