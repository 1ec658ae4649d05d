/** Compares the application's files with those of a world. */
import type { UpdateCheck } from '../../common/bridge.ts'
import { clientUpdateOk } from '../../common/client-files.ts'
import { type Shell, updLog } from '../shell.ts'
import { hashOf, placeOf } from './files.ts'
import { type FileHash, pickFirstWorld, updateBases } from './sources.ts'
import { armWatchdog } from './watchdog.ts'

const REVIVE_AFTER = 120

/**
 * `hashOf` answers an empty text for a file that is missing or unreadable, which matches no real
 * hash, so such a file counts as differing.
 */
async function differingOf(shell: Shell, files: readonly FileHash[]) {
  const differing: string[] = []
  for (const { path, sha256 } of files) if ((await hashOf(shell, path)) !== sha256) differing.push(path)
  return differing
}

/** Worlds to update from; a page that names none of them is told. */
export function sourcesIn(shell: Shell, sources: unknown) {
  const bases = updateBases(shell, sources)
  if (!bases.length) throw new Error('no server selected — paste your host address first')
  return bases
}

export async function checkClient(shell: Shell, sources: unknown): Promise<UpdateCheck> {
  // Throws before any world is asked when no usable source is named. All that follows compares
  // with the one world picked here.
  const { base: source, v } = await pickFirstWorld(sourcesIn(shell, sources))
  const inside = ({ path }: FileHash) => !!placeOf(shell, path)
  const differing = await differingOf(
    shell,
    v.files.filter((file) => clientUpdateOk(file.path) && inside(file)),
  )
  // The application's own program files are not held against the update allowlist and are told
  // apart: drift among them doesn't set `different`.
  const shellDrift = await differingOf(shell, v.shell.filter(inside))
  const different = differing.length > 0
  updLog(
    shell,
    `check v${v.version} different=${different} files=${differing.length} drift=${shellDrift.length} from=${source}`,
  )
  // With no difference of either kind the watchdog isn't touched, and the line is logged only when
  // it was really armed.
  if ((different || shellDrift.length) && armWatchdog(shell, REVIVE_AFTER))
    updLog(shell, 'watchdog armed (check found issues)')
  return { version: v.version, different, differing, shellDrift, source }
}
