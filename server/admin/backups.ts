/** The staff's hold on backups: listing them, putting one back, and taking encrypted ones away. */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { backupDb, backupFolder, backupNames, encSnapshot, restore, setBackupKey } from '../core/backups.ts'
import { refuse } from '../core/http.ts'
import { asDownload } from '../core/pages.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isFounder } from '../people/staff.ts'
import { staffOnly } from './discipline.ts'

const SIX_HOURS = 6 * 60 * 60 * 1_000

export function backups(world: World) {
  const { http, settings } = world
  const folder = backupFolder(settings.serverFolder)
  /** The world's fault, and not the caller's. */
  const failed = (place: string, text: string) => (error: unknown) => {
    // The full error goes to the world's own list, and the caller gets just the fixed text with
    // status 500.
    world.srvErr(place, error)
    return refuse(500, text)
  }

  // Four copies a day, marked 'auto' in their names to tell them from those made at a start or
  // before a restore.
  world.every('backup', SIX_HOURS, async () => {
    await backupDb(world, 'auto')
  })

  http.get('/api/admin/backups', async ({ me }) => {
    staffOnly(world, me)
    // Wrapped in one function so that a single catch covers both steps: a folder that can't be
    // read, and a file that goes away between being listed and being measured.
    const list = async () => {
      const names = await backupNames(settings.serverFolder)
      return Promise.all(names.map(async (file) => ({ file, size: (await stat(join(folder, file))).size })))
    }
    return { backups: await list().catch(failed('backup list', 'list failed')) }
  })

  http.post('/api/admin/backups/restore', async ({ me, body }) => {
    if (!isFounder(world, me.id)) refuse(403, 'founder only')
    // What is not a letter, digit, underscore, dot or hyphen is cut out, slashes included, so the
    // name can't lead out of the backup folder: '../../db-1.json' becomes '....db-1.json', and the
    // next line refuses it for its beginning.
    const name = raw(fields(body).file, 200).replace(/[^\w.-]/g, '')
    // Encrypted snapshots end in .enc and so can't be restored by this route.
    if (!/^db-.*\.json$/.test(name)) refuse(400, 'bad backup name')
    await restore(world, name).catch(failed('restore', 'restore failed'))
    return { ok: true }
  })

  // Whoever knows the pass phrase reads every account's secrets in a snapshot.
  http.post('/api/admin/backup-key', { session: true }, async ({ me, body }) => {
    staffOnly(world, me, 'founder + co-owners only')
    const passphrase = raw(fields(body).passphrase)
    if (passphrase.length < 8) refuse(400, 'min 8 characters')
    await setBackupKey(world, passphrase).catch(failed('backup key', 'key setup failed'))
    return { ok: true, note: 'key lives in memory only — re-set after reboot (or BACKUP_PASSPHRASE env)' }
  })

  http.post('/api/admin/backup-snap', async ({ me }) => {
    staffOnly(world, me, 'founder + co-owners only')
    const snapshot = await encSnapshot(world)
    // A missing key comes back from encSnapshot as a value with an error text, which becomes a
    // 400.
    return 'error' in snapshot ? refuse(400, snapshot.error) : { ok: true, file: snapshot.file }
  })

  http.get('/api/admin/backup-latest', async ({ me, reply }) => {
    staffOnly(world, me, 'founder + co-owners only')
    const names = await backupNames(settings.serverFolder).catch(failed('backup download', 'download failed'))
    // The first match is the newest because the names are expected newest first; another order in
    // backupNames would serve an old snapshot here.
    const newest = names.find((name) => name.endsWith('.enc')) ?? refuse(404, 'no encrypted snapshots yet')
    // Streamed from the disk, so the snapshot need not fit into memory as a whole.
    return reply
      .type('application/octet-stream')
      .header('content-disposition', asDownload(newest))
      .send(createReadStream(join(folder, newest)))
  })
}
