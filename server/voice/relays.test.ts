/*
 * Checks which relay people are offered and how reports about connections are counted. The first
 * test is one story in one world, each step adding to the last: no secret, no machine, three
 * machines, ten reports, and at the end a relay of the owner's. The second starts from stored
 * counts.
 */
import { createHmac } from 'node:crypto'
import { expect, test } from 'vitest'
import type { FleetBox } from '../../common/records/fleet.ts'
import { readSettings } from '../core/settings.ts'
import { openTestWorld } from '../test-world.ts'
import { relayScore } from './relays.ts'

/**
 * Fills in what the type asks for, so that a test names just what matters to it; more comes last
 * and replaces even the relay address made from the id.
 */
const box = (id: string, more: Partial<FleetBox> = {}): FleetBox => ({
  ...{ id, ownerId: 'u_lender', kind: 'vps', label: id, host: '', port: 22, sshUser: '', os: 'other' },
  ...{ ramGB: 0, diskGB: 0, status: 'live', fails: 0, pairedAt: 0, lastOk: 0, lastBeat: 0, pairing: '' },
  ...{ pairingExp: 0, boxSecretHash: '', note: '', createdAt: '', probationUntil: 0 },
  ...{ turn: { host: `${id}.example`, port: 3_478, tls: 0 }, ...more },
})

test('the owner’s relay comes first, then the lent one through which calls come about best', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const ask = async () => (await ann.get('/api/voice/turn')).body
  expect(await ask()).toEqual({ error: 'no fleet relay configured on this world' })
  Object.assign(world.settings, { fleetTurnSecret: 'the secret' })
  expect(await ask()).toEqual({ error: 'no fleet relay online right now' })

  // Port 0 lies below the range and becomes 1 in the addresses; a tls port adds the third of them.
  const secured = { host: 'poor.example', port: 0, tls: 5_349 }
  const boxes = [
    box('paused', { status: 'paused' }),
    box('poor', { turn: secured }),
    box('new', { status: 'probation' }),
  ]
  // The paused machine is left out. The other two have no reports yet, so being live puts poor
  // ahead of new.
  world.store.fleet = boxes
  const { urls, username, credential, ...rest } = await ask()
  const addresses = [
    'turn:poor.example:1',
    'turn:poor.example:1?transport=tcp',
    'turns:poor.example:5349?transport=tcp',
  ]
  expect([urls, rest]).toEqual([addresses, { ttl: 86_400, box: 'poor' }])
  const [until, who] = username.split(':')
  expect([Math.abs(until - 86_400 - Date.now() / 1_000) < 5, who]).toEqual([true, ann.id])
  expect(credential).toBe(createHmac('sha1', 'the secret').update(username).digest('base64'))

  const report = (ok: boolean) => ann.post('/api/voice/path', { box: 'poor', ok, ms: 90_000 })
  // Three good reports in nine are a rate of 0.33, below the limit of 0.4, but that counts against
  // a machine from ten reports on. The tenth makes it 0.3 and puts new in front.
  for (let i = 0; i < 9; i++) await report(i < 3)
  expect((await ask()).box).toBe('poor')
  await report(false)
  expect((await ask()).box).toBe('new')

  const env = { OPERATOR_TURN_URLS: 'stun:a.example, turn://b.example:3478', OPERATOR_TURN_USER: 'me' }
  // Without a credential the owner's relay isn't used, and the lent ones stay in play.
  const half = readSettings([], { JWT_SECRET: 'x', ...env }, world.settings.appRoot)
  Object.assign(world.settings, { ownRelay: half.ownRelay })
  expect((await ask()).box).toBe('new')
  Object.assign(world.settings, { ownRelay: { ...half.ownRelay, credential: 'word' } })
  const own = { urls: ['turn://b.example:3478'], username: 'me', credential: 'word', ttl: 86_400, box: 'operator' }
  expect(await ask()).toEqual(own)
})

test('reports of paths are counted whatever they hold, and old ones fade', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  world.store.relayStats = { stun: { ok: 400, fail: 100, ms: 1_000, n: 500 } }
  await ann.post('/api/voice/path', { box: 'stun', ok: true, ms: -5 })
  // The 501st sample goes over the limit of 500 and halves the counts: 401 becomes 201, 100
  // becomes 50, and n is their new sum. The negative time added 0 to the 1,000.
  expect(world.store.relayStats.stun).toEqual({ ok: 201, fail: 50, ms: 500, n: 251 })
  // A report without box and ok counts as a failure of the public relay, and a time that is no
  // number as 0.
  expect((await ann.post('/api/voice/path', { ms: 'soon' })).body).toEqual({ ok: true })
  expect(world.store.relayStats.public).toEqual({ ok: 0, fail: 1, ms: 0, n: 1 })
  // Every plain object inherits a constructor, so this would find something if inherited keys
  // counted.
  expect([relayScore(world, 'constructor'), relayScore(world, 'public')]).toEqual([null, { rate: 0, ms: 0, n: 1 }])
})
