/** What can be done with a folder of the rail. */
import { inputModal } from '../page/dialogs.ts'
import { ctxMenu } from '../page/menu.ts'
import { changeRail, railPrefs } from './rail-prefs.ts'

/**
 * Opens the menu of one folder in the rail, or nothing when the id is unknown. The labels come
 * from the folder as it is at opening. Each change goes through `changeRail` and looks the folder
 * up again by id, as the preferences may have changed in between.
 */
export function folderCtx(x: number, y: number, id: string) {
  const folder = railPrefs().folders.find((own) => own.id === id)
  if (!folder) return
  const name = folder.name || 'Folder'
  const move = (by: number) => () =>
    changeRail((prefs) => {
      // Swaps the folder with its neighbour. At the top, moving by -1 reads index -1, finds
      // nothing and leaves the order alone; the bottom ends likewise.
      const at = prefs.folders.findIndex((own) => own.id === id)
      const other = prefs.folders[at + by]
      if (!other || at < 0) return
      prefs.folders[at + by] = folder
      prefs.folders[at] = other
    })
  // If the folder has gone meanwhile, the values land in a throwaway object and nothing changes.
  const change = (own: Partial<typeof folder>) =>
    changeRail(({ folders }) => void Object.assign(folders.find((each) => each.id === id) ?? {}, own))
  const rename = async () => {
    const typed = await inputModal('Folder name', 'Name', folder.name)
    // Null means cancelled, while an empty name falls back to `Folder`. Longer names are cut to 16
    // characters.
    if (typed !== null) change({ name: typed.slice(0, 16) || 'Folder' })
  }
  const paint = async () => {
    const { colorModal } = await import('./look-pickers.ts')
    const color = await colorModal(`Folder color — ${name}`, folder.color)
    if (color !== null) change({ color })
  }
  ctxMenu(x, y, [
    { header: `${name} (${folder.ids.length})` },
    { icon: '📁', label: folder.open ? 'Collapse' : 'Expand', fn: () => change({ open: !folder.open }) },
    { icon: '⬆️', label: 'Move folder up', fn: move(-1) },
    { icon: '⬇️', label: 'Move folder down', fn: move(1) },
    { icon: '✏️', label: 'Rename…', fn: rename },
    { icon: '🎨', label: 'Folder color…', fn: paint },
    { sep: true },
    { icon: '📂', label: 'Ungroup (keep servers)', fn: () => change({ ids: [] }) },
  ])
}
