/** What can be done with a conversation, offered by a right-click. */
import { html } from 'lit-html'
import type { DmChannel } from '../../common/records/message.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { dmNames } from '../places/find.ts'
import { leaveWhatIsGone } from '../places/open.ts'
import { isStaff } from '../places/rights.ts'
import { loudness } from './attention-menu.ts'
import { calling } from './call-menu.ts'
import { clearMine } from './clearing.ts'
import { offer } from './context-menu.ts'
import { dmPrefs } from './dm-prefs.ts'

/**
 * Offers the menu of a conversation and carries out its closing. The menu gathers entries from the
 * neighbouring modules and adds its own, with `offer` dropping those that don't apply. Closing
 * asks for confirmation and sends the request, and the answer tells whether the conversation is
 * closed or still waits for the other side. Only a completed closing changes the shared list.
 */
export async function closeDM(dm: DmChannel) {
  const others = dm.memberIds.filter((id) => id !== S.user?.id)
  // This picks the words of the question and nothing else: whether the conversation really closed
  // is read from the answer. A conversation whose other members are all bots counts as immediate,
  // since nobody is there to be asked.
  const atOnce = isStaff() || !others.length || others.every((id) => S.users[id]?.bot)
  const words = atOnce
    ? `Close this conversation immediately?${isStaff() ? ' (staff close — shuts it for everyone, no asking)' : ''}`
    : 'Both sides must confirm — they’ll be asked too. Refusing after a staff warning can be punished.'
  if (!(await confirmModal('Close DM?', words, 'Close DM'))) return
  const answer = await attempt(() => api<{ closed?: boolean }>('DELETE', path`/api/dms/${dm.id}`))
  if (!answer) return
  if (!answer.closed) return toast('✋ Close requested — it completes once they confirm they’ve read everything')
  S.dms = S.dms.filter(({ id }) => id !== dm.id)
  toast('DM closed')
  repaint()
  // Comes after the conversation has left `S.dms`, so that the list no longer holds it when the
  // open place is looked at.
  await leaveWhatIsGone()
}

export function dmCtx(x: number, y: number, dm: DmChannel) {
  const info = () =>
    toast(html`👥 <b>${dm.name || 'Group DM'}</b><br><small>${dm.memberIds.map((id) => nameOf(id)).join(', ')}</small>`)
  // The first member who isn't the person. It is undefined in a conversation with nobody else, and
  // then the profile entry is left out.
  const other = dm.memberIds.find((id) => id !== S.user?.id)
  offer(x, y, [
    calling(dm.id),
    dm.isGroup && { icon: '👥', label: 'Group Info', fn: info },
    !dm.isGroup && !!other && { icon: '👤', label: 'View Profile', fn: () => openScreen('profile', other) },
    { icon: '🆔', label: 'Copy ID', fn: () => copyText(dm.id, 'DM ID copied') },
    clearMine(dm.id, dmNames(dm)),
    { sep: true },
    ...loudness(dm.id, dmNames(dm)),
    ...(dm.isGroup ? [] : dmPrefs(dm)),
    { sep: true },
    { icon: '🚪', label: 'Close DM', danger: true, fn: () => closeDM(dm) },
  ])
}
