/** What staff see of the machine: its latest faults, and what changed in this version. */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { refuse } from '../core/http.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'

export function host(world: World) {
  const { http, settings } = world

  http.get('/api/admin/errors', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founder + co-owners only')
    return { errors: world.srvErr.latest() }
  })

  http.get('/api/changelog', async () => {
    const changelog = await readFile(join(settings.serverFolder, 'CHANGELOG.md'), 'utf8').catch(() => '')
    return { changelog: changelog.slice(0, 8_000) }
  })
}
