/** The accounts saved on this device, and how each of them shows itself to others. */
import type { Status } from '../../common/records/user.ts'
import { toast } from '../page/notices.ts'
import { saveSettings } from '../page/settings.ts'
import { tell } from '../page/socket.ts'
import { S, type SavedAccount } from '../page/state.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const saveAccounts = () => lsSet('bm_accounts', JSON.stringify(S.accounts))

/** Entries of people who asked not to be remembered: they go with the page. */
const unsaved: Record<string, Partial<SavedAccount>> = {}

/** The entry of whoever is signed in. */
export function accEntry(): Partial<SavedAccount> {
  const id = S.user?.id ?? ''
  unsaved[id] ??= {}
  return S.accounts[id] ?? unsaved[id]
}
export const isIncognito = () => !!accEntry().incognito
/** The status that this device shows. */
export const shownStatus = (): Status => S.settings.presence ?? S.user?.status ?? 'online'

function change(entry: Partial<SavedAccount>) {
  Object.assign(accEntry(), entry)
  saveAccounts()
}

function show(status: Status) {
  S.settings.presence = status
  saveSettings()
  repaint()
}

/** Shows this account again as it was last shown here. */
export function applyAccPresence() {
  const { presence, incognito } = accEntry()
  if (incognito) show('invisible')
  else if (presence) show(presence)
}

export function chooseStatus(status: Status) {
  show(status)
  tell('presence', { status })
}

export function setIncognito(on: boolean) {
  // What is shown now comes back afterwards.
  change(on ? { incognito: true, presence: shownStatus() } : { incognito: false })
  chooseStatus(on ? 'invisible' : (accEntry().presence ?? 'online'))
  toast(on ? '🥷 Incognito — invisible, silent typing, no read receipts' : '👁️ Visible again')
}

export function forgetAccount(userId: string) {
  delete S.accounts[userId]
  saveAccounts()
  repaint()
}

/** Reloads the page as another saved account. */
export function switchAccount(userId: string) {
  if (!isIncognito()) change({ presence: shownStatus() })
  const target = S.accounts[userId]
  if (!target) return
  lsSet('brimlake_token', target.token)
  lsSet('bm_server_url', target.server)
  location.reload()
}
