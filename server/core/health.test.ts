/*
 * Compares what the health report, the config, the status page and the badge say about one world,
 * first with two real members and then with a presence map filled by hand. The numbers are worked
 * out anew on each request, so changing the map between requests is enough.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('the health report, the badge and the status page count who is here', async () => {
  const own = { worldCap: 120, clientBuild: '2026-10-20.219', version: '1.2.3', livekitUrl: 'wss://voice.example' }
  const world = await openTestWorld(own)
  const ann = await world.member('ann')
  const bo = await world.member('bo')
  // `bo` is connected but invisible, so the report counts one online, while the status page
  // expects a 2 in its `now` row. Waiting for `ready` makes sure that both have arrived.
  for (const [who, status] of [
    [ann, 'idle'],
    [bo, 'invisible'],
  ] as const)
    await (await world.listen(who, { status })).hear('ready')
  expect((await world.anyone.get('/api/health')).body).toEqual({
    ...{ ok: true, app: 'Brimlake', version: '1.2.3', clientBuild: '2026-10-20.219' },
    ...{
      users: world.store.users.length,
      guilds: 1,
      messages: world.store.messages.length,
      online: 1,
      cap: 120,
      loadPct: 1,
    },
    voice: { provider: 'livekit' },
  })
  const { clientBuild, version } = own
  expect((await world.anyone.get('/api/config')).body).toEqual({ publicUrl: '', version, clientBuild })
  const page = (await world.anyone.get('/status')).body
  for (const row of [/Version.*1\.2\.3 \(2026-10-20\.219\)/, /Uptime.*0h 0m/, /Servers.*\d+ \/ 1 \/ \d/, /now.*2</])
    expect(page).toMatch(row)
  expect(page).toMatch(/LiveKit SFU.*off.*none yet/s)

  const presence = world.gateway.presence.get(ann.id)
  if (!presence) throw new Error('ann is not here')
  // Eight made-up people and `ann` make nine.
  for (let i = 0; i < 8; i++) world.gateway.presence.set(`u_${i}`, presence)
  expect((await world.anyone.get('/api/online.svg')).body).toMatch(/width="90" height="20".*>9 online</s)
  // The ids from `u_0` to `u_7` are overwritten, not added: 110 and `ann` make 111, and 111 of 120
  // is 92.5, shown as 93.
  for (let i = 0; i < 110; i++) world.gateway.presence.set(`u_${i}`, presence)
  expect((await world.anyone.get('/api/health')).body).toMatchObject({ online: 111, loadPct: 93 })
  // 131 of 120 would be 109 percent, but the load stops at 100, while `online` keeps the real
  // count.
  for (let i = 0; i < 130; i++) world.gateway.presence.set(`u_${i}`, presence)
  expect((await world.anyone.get('/api/health')).body).toMatchObject({ online: 131, loadPct: 100 })
})
