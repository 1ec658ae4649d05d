/*
 * Plays one member's arcade time through the HTTP routes on a faked clock. Each step builds on the
 * bank and the last counted beat left by the one before, so the steps can't be reordered.
 */
import { expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('Play is counted at most once in 45 seconds, and paid by whole blocks while the month has room', async () => {
  const world = await openTestWorld()
  await world.member('first')
  const ann = await world.member('ann')
  const beat = (secs?: unknown) => ann.post('/api/arcade/heartbeat', { secs })
  for (const secs of [undefined, 'abc', 0, 0.5])
    expect(await beat(secs)).toMatchObject({ status: 400, body: { error: 'secs required' } })

  vi.useFakeTimers({ toFake: ['Date'] })
  try {
    // 500 told seconds are cut to 90. The refused beats above never set the time of the last one,
    // so this one counts.
    expect((await beat(500)).body).toMatchObject({ banked: 90, paid: 0, block: 18_000, rate: 1_000 })
    vi.setSystemTime(Date.now() + 30_000)
    expect((await beat(60)).body).toEqual({ ok: true, banked: 90, ignored: 'too soon — play on' })
    vi.setSystemTime(Date.now() + 20_000)
    ann.record.arcadeBank = 17_990
    // The ignored beat did not restart the wait: 50 seconds have passed since the counted one.
    // 17,990 + 60 - 18,000 leaves 50.
    expect((await beat(60)).body).toMatchObject({ banked: 50, paid: 1_000 })
    expect(ann.record.diamondTx[0]).toMatchObject({ amount: 1_000, reason: 'arcade:5h-play' })

    // The month is full: the seconds wait for the next one.
    if (ann.record.earnMonth) ann.record.earnMonth.total = 250_000
    ann.record.arcadeBank = 40_000
    vi.setSystemTime(Date.now() + 60_000)
    expect((await beat(60)).body).toMatchObject({ banked: 40_060, paid: 0 })
    delete ann.record.earnMonth
    vi.setSystemTime(Date.now() + 60_000)
    // 40,060 + 60 holds two blocks of 18,000, which leaves 4,120.
    expect((await beat(60)).body).toMatchObject({ banked: 4_120, paid: 2_000 })
  } finally {
    vi.useRealTimers()
  }
  expect((await ann.get('/api/arcade/status')).body).toEqual({
    banked: 4_120,
    lifetime: 270,
    block: 18_000,
    rate: 1_000,
  })
  ann.record.bot = true
  expect(await beat(60)).toMatchObject({ status: 403, body: { error: 'players only' } })
})
