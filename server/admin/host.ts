/** What staff see of the machine: its latest faults, and what changed in this version. */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { World } from '../core/world.ts'
import { staffOnly } from './discipline.ts'

export function host(world: World) {
  const { http, settings } = world

  http.get('/api/admin/errors', ({ me }) => {
    staffOnly(world, me, 'founder + co-owners only')
    return { errors: world.srvErr.latest() }
  })

  http.get('/api/changelog', async () => {
    const changelog = await readFile(join(settings.serverFolder, 'CHANGELOG.md'), 'utf8').catch(() => '')
    return { changelog: changelog.slice(0, 8_000) }
  })
}
