/** Messages that someone pinned for themselves alone. */
import { choiceModal } from '../page/dialogs.ts'
import { keptFor } from '../page/kept.ts'
import { toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { guildOf, placeIds } from '../places/find.ts'
import { openPlace } from '../places/open.ts'

/**
 * Keeps a personal list of pinned messages and leads back to them. Each pin is a small copy with
 * ids, author name and shortened text, so the list can be shown without loading the messages;
 * later edits do not reach it. Toggling writes a new array to the shelf that the other functions
 * read, and a pin chosen in the dialog goes to jumpToMessage, which first checks that its place is
 * still known.
 */
interface PersonalPin {
  /** The message, and where it was written. */
  mid: string
  cid: string
  author: string
  text: string
  /** Epoch milliseconds. */
  at: number
}

const MOST = 100

/** Newest first. */
const shelf = keptFor<readonly PersonalPin[]>('bm_personalpins', [])
export const personalPins = shelf.read

export const isPersonalPin = (id: string) => personalPins().some(({ mid }) => mid === id)

export function togglePersonalPin({ id: mid, channelId: cid, authorId, content }: ClientMessage) {
  // Serves both ways: it is the whole result when unpinning, and the rest of the list when
  // pinning.
  const others = personalPins().filter((pin) => pin.mid !== mid)
  if (isPersonalPin(mid)) {
    shelf.write(others)
    return toast('📌 Unpinned for you')
  }
  const text = content.slice(0, 80) || '(attachment)'
  const pin = { mid, cid, author: nameOf(authorId, guildOf(cid)?.id), text, at: Date.now() }
  // The new pin goes in front, so with 100 already kept the cut drops the oldest.
  shelf.write([pin, ...others].slice(0, MOST))
  toast('📌 Pinned for you — find it in Search → Mine')
}

/** Opens the place of a message, and brings it into view. */
export function jumpToMessage(cid: string, mid: string) {
  if (placeIds().has(cid)) return openPlace(cid, mid)
  return toast('⚠️ That place is gone, or you left it')
}

export async function viewPersonalPins() {
  const pins = personalPins()
  if (!pins.length) return toast('No personal pins yet — right-click any message → Pin for me')
  const options = pins.map((value) => ({ label: `${value.author} — ${value.text}`.slice(0, 70), value }))
  const pin = await choiceModal('📌 My pins', options)
  if (pin) await jumpToMessage(pin.cid, pin.mid)
}
