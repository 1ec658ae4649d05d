/** How a conversation between two looks and behaves, for both of them. */
import type { DmChannel } from '../../common/records/message.ts'
import { unseal } from '../messages/sealed-sending.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'

/**
 * Builds the menu entries that change how a conversation between two looks and behaves. Each entry
 * works out a new value from the conversation as it was when the menu opened and passes it to
 * `change`. That sends only the setting concerned, merges the answer into the shared list and
 * repaints. A film as wallpaper is measured first, before anything is sent.
 */
type Settings = Pick<DmChannel, 'bg' | 'cozy' | 'expireDays' | 'readReceipts' | 'e2ee'>

async function change({ id }: DmChannel, settings: Partial<Settings>, words: string) {
  const answer = await attempt(() => api<{ dm: Partial<DmChannel> }>('POST', path`/api/dms/${id}/settings`, settings))
  if (!answer) return
  // Merges what the server answered, not what was asked for, and makes new objects, so a `dm` held
  // by an open menu keeps its old values.
  S.dms = S.dms.map((own) => (own.id === id ? { ...own, ...answer.dm } : own))
  repaint()
  toast(words)
}

const LONGEST = 10
const PATIENCE = 8_000

/** How long a film runs, in minutes; 0 when it doesn't say. */
const minutesOf = (address: string) =>
  new Promise<number>((done) => {
    // Only the metadata is asked for, as it already holds the duration. Three outcomes race:
    // loaded, failed, or 8 seconds gone by. The first settles the promise and later calls do
    // nothing. The timer's last argument is handed to `done`, which makes a timeout count as 0.
    const film = Object.assign(document.createElement('video'), { preload: 'metadata', src: U(address) })
    film.onloadedmetadata = () => done(film.duration / 60)
    film.onerror = () => done(0)
    setTimeout(done, PATIENCE, 0)
  })

async function wallpaper(dm: DmChannel) {
  const words = 'Image or music-video URL, mp4/webm under 10 min (blank to clear):'
  const bg = (await inputModal('DM wallpaper', words, dm.bg))?.trim()
  // Undefined means that the dialog was cancelled. An empty string goes on, because it clears the
  // wallpaper.
  if (bg === undefined) return
  // A film of 720 seconds gives 12 minutes and is refused. One of unknown length gives 0 and
  // passes.
  if (/\.(mp4|webm)/i.test(bg) && (await minutesOf(bg)) > LONGEST)
    return toast('⚠️ That video is over 10 minutes — trim it first')
  await change(dm, { bg }, '🖼️ Wallpaper set')
}

/** Off, a week, a month, and off again. */
const nextExpiry = (days = 0) => ({ 0: 7, 7: 30 })[days] ?? 0

function expire(dm: DmChannel) {
  // An unset timer counts as 0 and becomes 7, then 7 becomes 30, and 30 has no entry in the table
  // and so returns to 0.
  const expireDays = nextExpiry(dm.expireDays)
  return change(dm, { expireDays }, expireDays ? `⏳ Auto-delete after ${expireDays}d` : '⏳ Auto-delete off')
}

export const dmPrefs = (dm: DmChannel): CtxMenuItem[] => {
  // A setting that was never made counts as off, so its first toggle sends true.
  const { cozy = false, readReceipts = false, e2ee = false } = dm
  return [
    { icon: '🖼️', label: 'DM wallpaper…', fn: () => wallpaper(dm) },
    {
      icon: '✨',
      label: 'Toggle cozy mode',
      fn: () => change(dm, { cozy: !cozy }, cozy ? '🧸 Cozy off' : '🧸 Cozy on'),
    },
    { icon: '⏳', label: 'Auto-delete timer…', fn: () => expire(dm) },
    {
      icon: '👁️',
      label: 'Toggle read receipts',
      fn: () =>
        change(dm, { readReceipts: !readReceipts }, readReceipts ? '👁️ Read receipts off' : '👁️ Read receipts on'),
    },
    {
      icon: '🔐',
      label: 'Toggle sealed DMs (E2EE)',
      fn: () => {
        if (e2ee) unseal(dm.id)
        change(dm, { e2ee: !e2ee }, e2ee ? '🔐 Sealed DMs off' : '🔐 Sealed DMs on — server sees only gibberish')
      },
    },
  ]
}
