/*
 * Plays the life of a lent machine through the HTTP routes: it is offered, paired with a code,
 * approved, heard from by heartbeats, then paused, graduated or taken out. Every test opens its
 * own world with openFleet, whose helpers share that world, a founder who acts as staff and ann
 * who lends. The order matters: a vps that has not paired can't be approved, and the agent's
 * secret is only found in the direct message that approval sends. Later steps look at the answers,
 * the messages and the stored record side by side.
 */
import { createServer } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { messagesIn } from '../../core/look-ups.ts'
import { ensureDm } from '../../messages/dms.ts'
import { openTestWorld } from '../../test-world.ts'
import { boxById } from './boxes.ts'

const VPS = { kind: 'vps', label: 'Attic', host: '203.0.113.9' }

async function openFleet(own = {}) {
  const world = await openTestWorld(own)
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  // Lending needs an account older than 30 days, and a member made just now would be refused, so
  // both are dated back.
  for (const { record } of [founder, ann]) record.createdAt = '2024-01-01T00:00:00.000Z'
  /** What the built-in helper told someone last. */
  const told = (userId: string) => messagesIn(world, ensureDm(world, userId, 'd_uvirado').id).at(-1)?.content ?? ''
  const apply = async (who: typeof ann, body: object = VPS) => (await who.post('/api/fleet/apply', body)).body
  const pair = (code: string) => world.anyone.post('/api/fleet/pair', { code, os: 'A system', ramGB: 4, diskGB: -1 })
  /** A machine of ann's that was let in, and the secret that its agent has. */
  async function admitted(body: object = VPS) {
    const { box, pairing } = await apply(ann, body)
    await pair(pairing)
    await founder.post(`/api/admin/fleet/${box.id}/approve`)
    // told() gives only the latest message, so the secret has to be read right after the approval,
    // before another message to ann takes its place.
    const secret = /BOX_SECRET=(bms_[\da-f]{24})`/.exec(told(ann.id))?.[1]
    const record = boxById(world, box.id)
    if (!record || !secret) throw new Error('the machine was not let in')
    return {
      record,
      // A test can pass another secret to see it refused. The default steps in only when the
      // argument is left out, so an empty string is sent as it is.
      beat: (stats: object, own = secret) => world.anyone.post('/api/fleet/beat', { id: box.id, secret: own, stats }),
    }
  }
  return { world, founder, ann, told, apply, pair, admitted }
}

test('a machine is offered, proves itself once, and waits for the staff', async () => {
  const { world, founder, ann, told, apply, pair } = await openFleet()
  // Unusable values are replaced, not refused: the port that is no number becomes 22, 9,999 GB is
  // cut to 1,024, an unlisted system turns into 'other', and the missing sshUser gets its default.
  const { box, pairing } = await apply(ann, { ...VPS, port: 'none', ramGB: 9_999, os: 'mine' })
  expect(box).toMatchObject({ status: 'pending', port: 22, ramGB: 1_024, os: 'other', sshUser: 'brimlake' })
  expect(box).not.toHaveProperty('pairing')
  expect(pairing).toMatch(/^BM-[\dA-F]{6}$/)
  const approve = () => founder.post(`/api/admin/fleet/${box.id}/approve`)
  expect((await approve()).body.error).toBe('box has not phoned home yet — approve after pairing')

  expect((await pair(` ${pairing.toLowerCase()} `)).body).toEqual({ ok: true, boxId: box.id })
  expect(told(ann.id)).toContain('"Attic" phoned home')
  // A code works once. This is also the second of the five tries that the limit at the end of this
  // test allows, so another pair() call added here would shift the expected statuses there.
  expect((await pair(pairing)).status).toBe(404)
  expect(ann.record.badges).not.toContain('badge_fleet')
  expect((await world.anyone.post('/api/fleet/beat', { id: box.id, secret: '' })).body.error).toBe('unknown box')

  expect((await ann.post(`/api/admin/fleet/${box.id}/approve`)).body.error).toBe('founder/co-owners only')
  const { body } = await approve()
  expect(body.box).toMatchObject({
    status: 'probation',
    indef: false,
    reported: { os: 'A system', ramGB: 4, diskGB: 0 },
  })
  expect(JSON.stringify(body)).not.toMatch(/bms_|boxSecretHash/)
  expect(ann.record.badges).toContain('badge_fleet')

  // Let in again, it goes on with the secret that its agent has.
  await approve()
  // The second approval finds a stored hash, so admission() gets no new secret and leaves out the
  // BOX_SECRET line.
  expect(told(ann.id)).toContain('is live (probation 30 days, relay-only)')
  expect(told(ann.id)).not.toContain('BOX_SECRET')

  await ann.post(`/api/fleet/${box.id}/revoke`)
  expect(ann.record.badges).not.toContain('badge_fleet')
  expect((await ann.get('/api/fleet/mine')).body.boxes).toMatchObject([{ status: 'revoked', note: 'revoked by owner' }])

  // The fifth try within a minute was the last one.
  for (const status of [404, 404, 404, 429]) expect((await pair('BM-000000')).status).toBe(status)
})

test('refuses who may not lend, and what is no machine', async () => {
  const { world, founder, ann, apply } = await openFleet()
  const young = await world.member('young')
  const reported = await world.member('reported')
  // The age of the account is checked before the reports; without the older date this member would
  // be refused for the wrong reason.
  reported.record.createdAt = ann.record.createdAt
  // Looping over the string gives five passes, thus five different reporters, which is just enough
  // to reach MOST_REPORTS.
  for (const at of '12345') {
    const reporter = await world.member(`reporter${at}`)
    await reporter.post(`/api/users/${reported.id}/report`, { reason: 'spam everywhere' })
  }
  const cases = [
    [young, VPS, 'accounts must be 30+ days old to contribute'],
    [reported, VPS, 'too many reports against this account to contribute'],
    [ann, { ...VPS, host: '1.2.3.4 -p' }, 'host must be an IP or hostname'],
    [ann, {}, 'host must be an IP or hostname'],
  ] as const
  for (const [who, body, error] of cases) expect(await apply(who, body)).toEqual({ error })
  // Ann's refused offers above stored nothing, so these five fill her quota exactly and the next
  // one is the sixth. A 'lan' machine has its host dropped unread, which is why 'x y' passes here.
  for (const _ of '12345') expect((await apply(ann, { kind: 'lan', host: 'x y' })).box.host).toBe('')
  expect(await apply(ann)).toEqual({ error: '5 boxes max per account' })
  const [first] = (await ann.get('/api/fleet/mine')).body.boxes
  expect((await founder.post(`/api/fleet/${first.id}/revoke`)).status).toBe(404)
  // Revoked machines stay listed but don't count, so ann is down to four and may offer one more.
  await ann.post(`/api/fleet/${first.id}/revoke`)
  expect((await apply(ann)).ok).toBe(true)
})

test('a founder’s own machine is in once it is paired', async () => {
  const { founder, told, apply, pair } = await openFleet()
  // The setting has to come before the pairing, because the founder's machine starts its probation
  // right then, without an approval.
  await founder.post('/api/admin/fleet/config', { probationDays: 'indefinite' })
  const { box, pairing } = await apply(founder)
  await pair(pairing)
  expect(told(founder.id)).toContain('founder fast lane — open-ended probation, relay on')
  expect(told(founder.id)).toContain(`BOX_ID=${box.id}`)
  const { body } = await founder.get('/api/admin/fleet')
  expect(body.boxes).toMatchObject([{ status: 'probation', indef: true, probationUntil: 0, score: null }])
})

test('heartbeats count only with the machine’s own secret', async () => {
  const { founder, admitted } = await openFleet()
  const { record, beat } = await admitted()
  // The record is the stored object itself, so a copy is needed; comparing it with a mere
  // reference would succeed whatever the refused heartbeats did.
  const before = structuredClone(record)
  for (const secret of ['', 'bms_000000000000000000000000', record.boxSecretHash])
    expect(await beat({ cpu: 1 }, secret)).toEqual({ status: 404, body: { error: 'unknown box' } })
  expect(record).toEqual(before)

  // Set by hand, as if someone had looked at the mirror, so that the test can see the new hashes
  // below clear it.
  record.mirrorOk = true
  const hashes = { android: 'a'.repeat(70), windows: '' }
  await beat({
    ...{ cpu: 140, mem: 'much', disk: 40, mirror: hashes, mirrorBase: 'https://box.example:8443' },
    turn: { host: 'box.example', port: 0 },
  })
  expect(record).toMatchObject({
    stats: { cpu: 100, mem: 0, disk: 40 },
    ...{ mirror: { android: 'a'.repeat(64), windows: '' }, mirrorBase: 'https://box.example:8443' },
    turn: { host: 'box.example', port: 3_478, tls: 0 },
  })
  // Another copy has to be looked at anew.
  expect(record.mirrorOk).toBeUndefined()
  // Refused as a base: plain http with a host name, a path, a trailing slash and another scheme.
  // The turn host fails for its space. Bad values leave what was stored before in place.
  for (const mirrorBase of ['http://box.example', 'https://box.example/files', 'https://box.example/', 'javascript:1'])
    await beat({ mirrorBase, turn: { host: 'a b' } })
  expect(record).toMatchObject({ mirrorBase: 'https://box.example:8443', turn: { host: 'box.example' } })
  await beat({ mirrorBase: 'http://203.0.113.9:8080' })
  expect(record.mirrorBase).toBe('http://203.0.113.9:8080')

  await founder.post(`/api/admin/fleet/${record.id}/pause`)
  expect((await beat({})).body.error).toBe('box is paused')
})

test('the staff set how long a probation is, end it, and take machines out', async () => {
  const { founder, ann, told, admitted } = await openFleet()
  const { record } = await admitted()
  const act = async (deed: string, body?: object) =>
    (await founder.post(`/api/admin/fleet/${record.id}/${deed}`, body)).body
  // Numbers are brought into 30 to 3,650, so 5 gives 30 and 5,000 gives 3,650, while text without
  // a number gives 30. The last case leaves 90 days in force for the rest of the test.
  for (const [given, days] of [
    ['indefinite', 0],
    [5, 30],
    [5_000, 3_650],
    ['abc', 30],
    [-1, 30],
    ['90', 90],
  ] as const)
    expect((await founder.post('/api/admin/fleet/config', { probationDays: given })).body.cfg).toEqual({
      probationDays: days,
    })

  await act('pause', { note: 'moving house' })
  expect(record.note).toBe('moving house')
  expect((await act('resume')).box).toMatchObject({ status: 'probation', note: '' })
  // The machine was admitted for 30 days, so more than 89 shows that resuming starts a full new
  // term by the current setting. The missing day leaves room for the time the test takes.
  expect(record.probationUntil).toBeGreaterThan(Date.now() + 89 * 86_400_000)
  expect((await act('graduate')).box).toMatchObject({ status: 'live', probationUntil: 0 })
  expect(told(ann.id)).toContain('graduated early')
  expect((await act('graduate')).error).toBe('only probation boxes graduate (it is live)')
  // Graduating set probationUntil to 0, so this time resuming leads back to 'live' and not into a
  // probation.
  await act('pause')
  expect((await act('resume')).box.status).toBe('live')
  await act('reject')
  expect(record).toMatchObject({ status: 'revoked', note: 'rejected: not a fit right now' })
  expect(ann.record.badges).not.toContain('badge_fleet')
  expect(await act('remove')).toEqual({ ok: true })
})

test('a machine that stays away is paused at the third check, and one that is over its probation takes on more', async () => {
  // Accepting the connection is all that the health check asks for, so the listener hangs up at
  // once.
  const listener = createServer((socket) => socket.end())
  await new Promise<void>((done) => listener.listen(0, '127.0.0.1', done))
  onTestFinished(() => void listener.close())
  const { port } = Object(listener.address())
  // The health check reaches into the server's own network only where its owner opened it.
  const { world, founder, ann, told, admitted } = await openFleet({ privateWorlds: ['http://127.0.0.1'] })
  const { record: there } = await admitted({ ...VPS, host: '127.0.0.1', port })
  // The port is the same, but the address is not the one opened in privateWorlds, so this check
  // has to fail.
  const { record: inside } = await admitted({ ...VPS, label: 'Inside', host: '127.0.0.2', port })
  const { record: home, beat } = await admitted({ kind: 'lan' })
  await beat({})
  // With two failures already counted, a single run reaches the limit of three.
  inside.fails = 2
  await world.run('fleet health')
  expect([there, inside, home].map(({ status, fails }) => [status, fails])).toEqual([
    ['probation', 0],
    ['paused', 3],
    ['probation', 0],
  ])
  expect(told(founder.id)).toContain('"Inside" (vps 127.0.0.2) failed 3 health checks')
  expect(told(ann.id)).toContain('was auto-paused after 3 failed health checks')

  // Only the date is faked; real timers and sockets must go on working for the connection checks.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // Exactly 15 minutes is already too long, since a heartbeat counts only while it is less than
  // SILENCE old.
  vi.setSystemTime(Date.now() + 15 * 60_000)
  await world.run('fleet health')
  expect(home.fails).toBe(1)
  // The default 30 days are over for both vps machines, but a paused one doesn't graduate.
  vi.setSystemTime(Date.now() + 31 * 86_400_000)
  await world.run('fleet graduations')
  expect([there.status, inside.status]).toEqual(['live', 'paused'])
})
