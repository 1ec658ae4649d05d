/*
 * Opens test worlds with chosen installers and a manifest, asks for their links over HTTP, and
 * checks where each one leads and what was counted. Redirects are read but not followed, so a link
 * into another world can be checked without reaching it. The audit is started by name instead of
 * being waited for, and its verdict stays in the store until the next one, so the order of
 * swapping a file, auditing and asking for the link matters.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { FleetBox } from '../../../common/records/fleet.ts'
import { fedPeers } from '../../core/peers.ts'
import { add } from '../../core/records.ts'
import { openTestWorld, testSettings } from '../../test-world.ts'

const sha = (text: string) => createHash('sha256').update(text).digest('hex')

/** A world that hands out installers with these contents. */
async function openShop(files: Record<string, string>, manifest: object, own = {}) {
  const { appRoot, publicDir } = testSettings()
  mkdirSync(`${publicDir}/downloads`, { recursive: true })
  // Handed back to the tests too, so that a file can be swapped while the world is running; the
  // audit reads the same folder.
  const put = (name: string, text: string) => writeFileSync(`${publicDir}/downloads/${name}`, text)
  for (const [name, text] of Object.entries(files)) put(name, text)
  put('manifest.json', JSON.stringify(manifest))
  const world = await openTestWorld({ appRoot, publicDir, ...own })
  /** Where a link leads. */
  const follow = async (link: string, agent = 'curl') => {
    // Without `manual`, fetch would follow the redirect and the location would be lost. An unknown
    // link has no location, so its text is returned instead.
    const answer = await fetch(world.address + link, { redirect: 'manual', headers: { 'user-agent': agent } })
    return answer.headers.get('location') ?? answer.text()
  }
  return { world, follow, put }
}

const APK = { 'brimlake-android-latest.apk': 'the app' }
/**
 * The hash is in capitals because a release process may write it so; `entryOf` lowers it before
 * the audit compares. The code 57 shows up in the statistics as `v57`.
 */
const ANDROID = { file: 'brimlake-android-latest.apk', sha256: sha('the app').toUpperCase(), versionCode: 57 }

test('links are counted by version, device and day, and everyone sees the sums', async () => {
  const { world, follow } = await openShop(APK, { android: ANDROID })
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  expect(await follow('/dl/mac')).toBe('unknown download (try /dl/android, /dl/windows, /dl/gamecube or /dl/dolphin)')
  // Every object inherits a `constructor`, so a plain look-up in the alias table would find one;
  // only own keys count as links.
  expect(await follow('/dl/constructor')).toContain('unknown download')
  expect(await follow('/dl/Android', 'Linux; Android 15')).toBe('/downloads/brimlake-android-latest.apk')
  expect(await follow('/dl/gamecube')).toBe('/downloads/whinecube-pack.zip')
  // Only the clock is faked, so that real requests and timers go on working. The third click falls
  // on the next day, which makes two uniques of one caller: one for each day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  onTestFinished(() => void vi.useRealTimers())
  await follow('/dl/android', 'Linux; Android 15')

  // This ping sends no body, so version and platform come from the agent: `1.4.2+57` and
  // `android-app`. The founder's ping below names both itself.
  const agent = { 'user-agent': 'BrimlakeAndroid/1.4.2+57', authorization: `Bearer ${ann.token}` }
  await fetch(`${world.address}/api/client/ping`, { method: 'POST', headers: agent })
  await founder.post('/api/client/ping', { ver: '9.9', plat: 'windows' })

  expect((await ann.get('/api/admin/dl/stats')).status).toBe(403)
  const { body } = await founder.get('/api/admin/dl/stats')
  expect(body).toMatchObject({
    ...{ clicks: 3, uniques: 2 },
    byVersion: [
      { k: 'v57 brimlake-android-latest.apk', n: 2 },
      { k: '? whinecube-pack.zip', n: 1 },
    ],
    byPlatform: [
      { k: 'android-web', n: 2 },
      { k: 'other', n: 1 },
    ],
    days: [
      { android: 1, windows: 0, total: 1 },
      { android: 1, windows: 0, total: 2 },
    ],
    installs: {
      total: 2,
      active7d: 2,
      byVersion: { '1.4.2+57': 1, '9.9': 1 },
      byPlatform: { 'android-app': 1, windows: 1 },
    },
  })
  expect(JSON.stringify(world.store.dlEvents)).not.toContain('127.0.0.1')
  expect((await world.anyone.get('/api/dl/public')).body).toEqual({ android: 2, windows: 0, offered: ['android'] })
})

test('a damaged installer is replaced by a paired world’s, and the staff hear of it once', async () => {
  const { world, follow, put } = await openShop(APK, { android: ANDROID })
  const founder = await world.member('founder')
  const told = () => world.store.messages.filter(({ content }) => content.includes('Download audit FAILED'))
  const peer = { name: 'there', secret: '', secretHash: '', pairedAt: '', lastOk: 0, inboxChannelId: '', hits: [] }
  // One of the two peers is this very world, which must be passed over when a sound copy is
  // sought.
  for (const url of [`http://localhost:${world.settings.port}`, 'https://there.example/'])
    add(fedPeers(world), { id: url, url, ...peer })
  await world.run('audit downloads')
  expect(await follow('/dl/android')).toBe('/downloads/brimlake-android-latest.apk')
  // It never had one for Windows.
  expect(told()).toEqual([])

  put('brimlake-android-latest.apk', 'something else')
  // The first of these audits turns the verdict from good to bad and tells the staff; the second
  // finds it unchanged and stays silent.
  await world.run('audit downloads')
  await world.run('audit downloads')
  expect(told().map(({ content }) => content)).toEqual([
    expect.stringContaining('(hash mismatch brimlake-android-latest.apk)'),
  ])
  expect((await founder.get('/api/dms')).body.dms).toHaveLength(1)
  expect(await follow('/dl/android')).toBe('https://there.example/dl/android?rerouted=1')
  // A caller whom another world sent here gets the local file, damaged or not, instead of being
  // sent on again.
  expect(await follow('/dl/android?rerouted=1')).toBe('/downloads/brimlake-android-latest.apk')
})

test('a mirror gets downloads only for files that were looked at themselves', async () => {
  const { world: mirror, put } = await openShop(APK, {})
  const { world, follow } = await openShop(APK, { android: ANDROID }, { privateWorlds: [mirror.address] })
  await world.member('founder')
  const box: FleetBox = {
    ...{ id: 'bm_1', ownerId: 'u_lender', kind: 'vps', label: 'Attic', host: '', port: 22, sshUser: '', os: 'other' },
    ...{ ramGB: 0, diskGB: 0, status: 'live', fails: 0, pairedAt: 1, lastOk: 0, lastBeat: 0, pairing: '' },
    ...{ pairingExp: 0, boxSecretHash: '', note: '', createdAt: '', probationUntil: 0 },
    ...{ mirror: { android: sha('the app'), windows: '' }, mirrorBase: mirror.address },
  }
  world.store.fleet = [box]
  const own = '/downloads/brimlake-android-latest.apk'
  // The box is live and claims the right hash, but no audit has set `mirrorOk` yet, so it gets
  // nobody.
  expect(await follow('/dl/android')).toBe(own)
  // It says that it has the right file, and hands out another.
  put('brimlake-android-latest.apk', 'a trap')
  await world.run('audit downloads')
  expect([box.mirrorOk, await follow('/dl/android')]).toEqual([false, own])
  expect(world.store.messages.at(-1)?.content).toContain('Fleet mirror "Attic" hash mismatch')
  put('brimlake-android-latest.apk', 'the app')
  // Only successes are remembered between audits, so the mended file is fetched again and the
  // mirror comes back at once.
  await world.run('audit downloads')
  expect(await follow('/dl/android')).toBe(mirror.address + own)
  // An open-ended probation keeps a box out of the rotation even though its files were found good.
  box.indef = true
  expect(await follow('/dl/android')).toBe(own)
})
