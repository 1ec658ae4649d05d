/** What can be done with a message, as a menu where it was pressed. */
import { Bookmark } from 'lucide'
import { icon } from '../page/icons.ts'
import { type CtxMenuItem, ctxMenu, lastXY } from '../page/menu.ts'
import { copyText } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { messageLink } from '../places/open.ts'
import { actionsFor } from './actions.ts'
import { bookmark } from './bookmarks.ts'
import { change } from './changing.ts'
import { isMine } from './rights.ts'
import { forwardMessage, quote, startSelection } from './selection.ts'
import { isSolved, reopenThread, toggleSolved } from './threads.ts'

/** What its author or a moderator says about a message. */
const marks = (message: ClientMessage): CtxMenuItem[] => {
  const { sensitive, threadArchived, id } = message
  const isRoot = S.messages.some(({ threadParent }) => threadParent === id)
  return [
    isMine(message) && {
      icon: icon(sensitive ? 'visible' : 'hidden'),
      label: sensitive ? 'Unmark sensitive' : 'Mark sensitive',
      fn: () => change(id, 'sensitive'),
    },
    isMine(message) &&
      isRoot && {
        icon: icon('done'),
        label: isSolved(message) ? 'Unmark solved' : 'Mark solved',
        fn: () => toggleSolved(message),
      },
    !!threadArchived && { icon: icon('unlock'), label: 'Reopen thread', fn: () => reopenThread(message) },
  ].filter((item) => item !== false)
}

export function msgMenu(message: ClientMessage) {
  const actions = actionsFor(message).map(
    ({ icon: drawing, words, name, run }): CtxMenuItem => ({
      icon: icon(drawing),
      label: words,
      danger: name === 'del',
      fn: () => run(message),
    }),
  )
  ctxMenu(lastXY.x, lastXY.y, [
    ...actions,
    ...marks(message),
    { sep: true },
    { icon: icon(Bookmark), label: 'Bookmark', fn: () => bookmark(message) },
    { icon: icon('chat'), label: 'Quote', fn: () => quote([message]) },
    { icon: icon('mail'), label: 'Forward…', fn: () => forwardMessage(message) },
    { icon: icon('check'), label: 'Select…', fn: () => startSelection(message) },
    {
      icon: icon('link'),
      label: 'Copy link',
      fn: () => copyText(messageLink(message.channelId, message.id), 'Message link copied'),
    },
    { icon: icon('id'), label: 'Copy ID', fn: () => copyText(message.id, 'Message ID copied') },
  ])
}

export function msgCtx(event: MouseEvent, message: ClientMessage) {
  const { target } = event
  // Links, pictures and marked text have the browser's own menu.
  const isOwn = target instanceof Element && target.closest('a, img, video, audio, textarea')
  if (isOwn || message.pending || getSelection()?.toString()) return
  event.preventDefault()
  msgMenu(message)
}
