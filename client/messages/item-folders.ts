/** Folders of one's own for pinned and bookmarked messages. */
import { html, nothing } from 'lit-html'
import { inputModal } from '../page/dialogs.ts'
import { keptFor } from '../page/kept.ts'
import { toast } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'

const LONGEST = 24

/** Names by message. */
const folders = keptFor<Readonly<Record<string, string>>>('bm_itemfolders', {})
export const getItemFolders = folders.read
export const setItemFolders = folders.write

export const folderOf = (messageId: string) => getItemFolders()[messageId] ?? ''

export async function fileMessage({ id }: ClientMessage) {
  const typed = await inputModal('Folder', 'Folder name (blank removes from folder):', folderOf(id))
  if (typed === null) return
  const name = typed.trim()
  const { [id]: _before, ...others } = getItemFolders()
  setItemFolders(name ? { ...others, [id]: name.slice(0, LONGEST) } : others)
  toast(name ? html`📁 Filed under <b>${name}</b>` : '📁 Unfiled')
}

/** Chooses among the folders of what is listed; nothing where none of it is in one. */
export function folderChoice(messageIds: readonly string[], chosen: string, choose: (name: string) => void) {
  const all = getItemFolders()
  const names = [...new Set(messageIds.flatMap((id) => all[id] || []))].sort()
  // The chosen one stays in view when its last message has left it.
  if (chosen && !names.includes(chosen)) names.push(chosen)
  if (!names.length) return nothing
  const change = ({ target }: Event) => target instanceof HTMLSelectElement && choose(target.value)
  return html`
    <select aria-label="Folder" @change=${change}>
      <option value="">📁 All folders</option>
      ${names.map((name) => html`<option value=${name} ?selected=${name === chosen}>📁 ${name}</option>`)}
    </select>`
}
