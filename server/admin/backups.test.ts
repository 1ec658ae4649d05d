/*
 * Drives the backup routes against worlds that write real files: restoring and undoing a restore,
 * what open pages lose by it, restores that fail, the copies made at start, and encrypted
 * snapshots that are downloaded and pushed to another server. Most tests begin with staffedWorld,
 * while the one about repeated starts opens the same settings over and over. Where a copy is to
 * hold the present state, the test first waits for world.saved(), because a snapshot is read from
 * the data file and not from memory.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openWorld } from '../brimlake.ts'
import { backupFolder, backupNames } from '../core/backups.ts'
import { openTestWorld, testSettings } from '../test-world.ts'

/**
 * Opens a world with a founder, a co-owner and a plain member. The settings in own go to the test
 * world, and folder is the path where backups will lie; it need not exist yet, so a test that
 * writes there before the first backup makes it.
 */
async function staffedWorld(own = {}) {
  const world = await openTestWorld(own)
  const founder = await world.member('founder')
  const coowner = await world.member('coowner')
  const ann = await world.member('ann')
  // Seated straight in the store: these tests need the rights of a co-owner, not the tag, title or
  // balance that the route for seats would add.
  world.store.coowners = [{ userId: coowner.id, at: '' }]
  const folder = backupFolder(world.settings.serverFolder)
  return { world, founder, coowner, ann, folder }
}

test('a restore brings back a backup, and keeps what was there until then', async () => {
  const { world, founder, ann, folder } = await staffedWorld()
  await world.saved()
  await world.run('backup')
  const { body } = await founder.get('/api/admin/backups')
  expect(body.backups).toEqual([{ file: expect.stringMatching(/^db-[\dTZ-]+-auto\.json$/), size: expect.any(Number) }])

  // The oldest of twenty: the copy of the present state pushes it out.
  for (let i = 0; i < 19; i++) writeFileSync(`${folder}/db-9${i + 10}.json`, '{}')
  // Both changes come after the backup, so the restored world may know neither the new bio nor the
  // newcomer.
  ann.record.bio = 'written later'
  await world.member('newcomer')
  expect(await founder.post('/api/admin/backups/restore', body.backups[0])).toEqual({ status: 200, body: { ok: true } })
  expect(ann.record.bio).toBe('')
  expect(readFileSync(world.settings.dataFile, 'utf8')).not.toContain('"newcomer"')
  // The auto backup and nineteen made-up files are twenty, and the copy made before the restore is
  // the twenty-first. Names from db-910 to db-928 sort after one that starts with a year such as
  // 20…, so the file dropped is the very one being restored, and its content still had to arrive.
  expect(readdirSync(folder)).toHaveLength(20)

  // Putting back the copy made just before the restore undoes it, and the founder's token still
  // works after both.
  const kept = readdirSync(folder).find((name) => name.endsWith('pre-restore.json'))
  await founder.post('/api/admin/backups/restore', { file: kept })
  expect(ann.record.bio).toBe('written later')
  expect((await founder.get('/api/auth/me')).status).toBe(200)
})

test('after a restore, nobody hears what they may not know in the restored world', async () => {
  const { world, founder, ann } = await staffedWorld()
  const { guild } = (await founder.post('/api/guilds', { name: 'Lake' })).body
  // The backup falls between the founding of the guild and what follows: it knows the guild, but
  // neither ann's membership nor the newcomer's account.
  await world.saved()
  await world.run('backup')
  await ann.post(`/api/guilds/join/${guild.invites[0].code}`)
  const newcomer = await world.member('newcomer')
  const [hers, theirs] = [await world.listen(ann), await world.listen(newcomer)]
  await Promise.all([hers.hear('ready'), theirs.hear('ready')])
  // A function, so that each call reads the rooms of ann's connections as they are at that moment.
  const rooms = () => world.gateway.connectionsOf(ann.id).flatMap((connection) => [...connection.rooms])
  expect(rooms()).toContain(`guild:${guild.id}`)

  // Listened for before the restore, since a disconnect that came during the request would
  // otherwise be missed.
  const gone = new Promise((done) => theirs.socket.once('disconnect', done))
  const [copy] = (await founder.get('/api/admin/backups')).body.backups
  await founder.post('/api/admin/backups/restore', copy)
  // The newcomer has no account in the restored world, so their page is cut off. Ann has one: her
  // page stays connected and loses just the room of the guild she had not yet joined.
  await gone
  expect(rooms()).toContain('guild:g_voduro')
  expect(rooms()).not.toContain(`guild:${guild.id}`)
})

test('a restore that fails changes nothing', async () => {
  // The failures below are expected, and what they log would clutter the output of the run.
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'log').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  const { world, founder, coowner, ann, folder } = await staffedWorld()
  const { store } = world
  mkdirSync(folder, { recursive: true })
  writeFileSync(`${folder}/db-1.enc`, 'a snapshot')
  writeFileSync(`${folder}/db-2.json`, '{"users": [')
  const restore = (who: typeof ann, file: unknown) => who.post('/api/admin/backups/restore', { file })
  const bad = { status: 400, body: { error: 'bad backup name' } }
  // Each name fails the check before any file is read. The first loses its slashes and becomes
  // '....db.json', which does not begin with 'db-'; 'db-1.enc' does exist, but has the wrong
  // ending.
  for (const name of ['../../db.json', 'db-1.enc', 'other.json', { length: 3 }, ''])
    expect(await restore(founder, name)).toEqual(bad)
  const failed = { status: 500, body: { error: 'restore failed' } }
  // Both names are well formed, so these get as far as the restore itself: db-2.json breaks off in
  // the middle of its JSON, and db-3.json does not exist.
  for (const name of ['db-2.json', 'db-3.json']) expect(await restore(founder, name)).toEqual(failed)
  for (const who of [coowner, ann])
    expect(await restore(who, 'db-2.json')).toEqual({ status: 403, body: { error: 'founder only' } })
  // toBe compares identity: the world must still hold the same store object, not an equal one.
  expect(world.store).toBe(store)

  // The disk takes the copy of the present state, but not the restored store.
  await world.saved()
  await world.run('backup')
  const copy = readdirSync(folder).find((name) => name.endsWith('auto.json'))
  // On Linux, each write to /dev/full fails with ENOSPC. The store is written to this .tmp path on
  // its way to the data file, so the link makes that write fail while the backup folder still
  // takes files.
  symlinkSync('/dev/full', `${world.settings.dataFile}.tmp`)
  expect(await restore(founder, copy)).toEqual(failed)
  expect(world.store).toBe(store)
  // The caller is told just 'restore failed'; the cause stands in the list of errors for the
  // staff.
  expect((await founder.get('/api/admin/errors')).body.errors.join('\n')).toContain('ENOSPC')
})

test('a world that starts again and again keeps its older backups', async () => {
  const settings = testSettings()
  // One whole life of a world on the same settings: open, change the store, save, close. The
  // change comes after opening, so a backup made at start holds what the life before left behind.
  const starts = async (change: string) => {
    const world = await openWorld(settings)
    world.store.founderId = change
    world.save()
    await world.close()
    return backupNames(settings.serverFolder)
  }
  // The first start finds no data to copy, and the second copies what the first left. The third
  // finds the same data again and adds nothing. The fourth writes u_2, but only after its start,
  // so there is still one backup.
  expect(await starts('u_1')).toEqual([])
  expect(await starts('u_1')).toHaveLength(1)
  expect(await starts('u_1')).toHaveLength(1)
  expect(await starts('u_2')).toHaveLength(1)
  // A file whose name does not begin with 'db-' must not count as a backup. This start finds u_2
  // on the disk, which differs from the last copy, and so adds a second one.
  writeFileSync(`${backupFolder(settings.serverFolder)}/unfinished-db-3.json`, 'half a backup')
  expect(await starts('u_2')).toEqual([expect.stringMatching(/-boot\.json$/), expect.stringMatching(/-boot\.json$/)])
})

test('snapshots open with the pass phrase alone, and are sent away', async () => {
  const received: Buffer[] = []
  // Stands in for the place that snapshots are sent to, and gathers the bytes of what it is sent.
  const other = createServer(async (request, response) => {
    for await (const part of request) received.push(part)
    response.end()
  })
  // Port 0 lets the system choose a free one, which is read back for the address below.
  await new Promise<void>((done) => other.listen(0, '127.0.0.1', done))
  onTestFinished(() => void other.close())
  const backupPushUrl = `http://127.0.0.1:${(other.address() as AddressInfo).port}/`
  const { world, coowner, ann, folder } = await staffedWorld({ backupPushUrl })

  const snap = () => coowner.post('/api/admin/backup-snap')
  // Without a key there is nothing to encrypt with, and so no snapshot to download either.
  expect(await snap()).toEqual({ status: 400, body: { error: 'no key — set a passphrase first' } })
  expect((await coowner.get('/api/admin/backup-latest')).body).toEqual({ error: 'no encrypted snapshots yet' })
  const setKey = (passphrase: string) => coowner.post('/api/admin/backup-key', { passphrase })
  // Seven characters and then eight, the two sides of the limit.
  expect(await setKey('1234567')).toEqual({ status: 400, body: { error: 'min 8 characters' } })
  expect(await setKey('12345678')).toMatchObject({ status: 200, body: { ok: true } })

  await world.saved()
  const { body } = await snap()
  expect(body).toEqual({ ok: true, file: expect.stringMatching(/^db-[\dTZ-]+\.enc$/) })
  const snapshot = readFileSync(`${folder}/${body.file}`)
  // The script runs as a process of its own, with the pass phrase as its whole environment, so the
  // key has to follow from that and the snapshot file, without help from the running world.
  const open = (passphrase: string) =>
    spawnSync(process.execPath, ['scripts/open-snapshot.js', `${folder}/${body.file}`], {
      env: { BACKUP_PASSPHRASE: passphrase },
      encoding: 'utf8',
    })
  expect(open('a guess')).toMatchObject({ status: 1, stderr: expect.stringContaining('another one') })
  expect(open('12345678').status).toBe(0)
  // The script leaves the opened snapshot beside the encrypted one, and it must equal the data
  // file byte for byte.
  const opened = readFileSync(`${folder}/${body.file.replace('.enc', '.json')}`)
  expect(opened.equals(readFileSync(world.settings.dataFile))).toBe(true)
  // The answer to the request does not wait for the push, so its arrival is polled for.
  await vi.waitFor(() => expect(Buffer.concat(received).equals(snapshot)).toBe(true))

  // A plain fetch, because the bytes of the answer are compared and not a JSON body.
  const headers = { authorization: `Bearer ${coowner.token}` }
  const download = await fetch(`${world.address}/api/admin/backup-latest`, { headers })
  expect(download.headers.get('content-disposition')).toBe(`attachment; filename="${body.file}"`)
  expect(Buffer.from(await download.arrayBuffer()).equals(snapshot)).toBe(true)
  for (const path of ['/api/admin/backups', '/api/admin/backup-latest', '/api/admin/errors'])
    expect((await ann.get(path)).status).toBe(403)
})

test('the pass phrase may come with the settings, and what fails is told', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  // One character is enough here, as the minimum of eight is checked by the route and not for the
  // settings. Nothing is expected to listen on port 1, so the push fails, and the query shows
  // whether the address leaks into the error.
  const own = { backupPassphrase: 'x', backupPushUrl: 'http://127.0.0.1:1/?token=secret' }
  const { world, founder } = await staffedWorld(own)
  await world.saved()
  // The snapshot itself succeeds; the failed push turns up later, in the list of errors.
  expect((await founder.post('/api/admin/backup-snap')).status).toBe(200)
  await vi.waitFor(async () => {
    const { errors } = (await founder.get('/api/admin/errors')).body
    expect(errors).toEqual([expect.stringMatching(/backup push .*a snapshot was not taken: no answer/)])
    expect(errors[0]).not.toContain('secret')
  })
  // With the data file gone there is nothing to encrypt, and the caller is told why.
  rmSync(world.settings.dataFile)
  expect((await founder.post('/api/admin/backup-snap')).body.error).toMatch(/^snapshot failed: ENOENT/)
})
