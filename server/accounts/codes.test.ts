/*
 * Checks the log-in by QR code over the HTTP routes of a fresh test world. A signed-in member asks
 * for a code, and a caller without a session redeems it. The cases cover the picture, how loosely
 * the code may be typed, single use, expiry and a ban that came in between.
 */
import jsqr from 'jsqr'
import { PNG } from 'pngjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('a new device reads the code from the picture on the old one, once and in time', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const { ott, qr, expiresIn } = (await ann.post('/api/auth/qr-ott')).body
  const { data, width, height } = PNG.sync.read(Buffer.from(qr.split(',')[1], 'base64'))
  expect(jsqr(new Uint8ClampedArray(data), width, height)?.data).toBe(`BRIMLAKE:${ott}`)
  expect(ott).toMatch(/^[A-HJKMNP-Z2-9]{8}$/)

  // This second code stays unspent, so its refusal at the end can only come from its age.
  const late = (await ann.post('/api/auth/qr-ott')).body.ott
  const redeem = (code: string) => world.anyone.post('/api/auth/qr-redeem', { ott: code })
  // The second factor is no part of this: the old device has passed it.
  ann.record.totp = 'JBSWY3DPEHPK3PXPJBSWY3DPEHPK3PXP'
  expect(await redeem(` ${ott.toLowerCase()} `)).toMatchObject({ status: 200, body: { user: { id: ann.id } } })
  const gone = { status: 401, body: { error: 'code expired or wrong — generate a fresh one' } }
  expect(await redeem(ott)).toEqual(gone)

  // Just Date is faked, so the timers that requests rely on keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + expiresIn * 1_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await redeem(late)).toEqual(gone)
})

test('the code of someone who was banned since is spent without letting them in', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  const { ott } = (await ann.post('/api/auth/qr-ott')).body
  world.store.globalBans = [{ userId: ann.id, reason: '', by: 'auto', at: '' }]
  const redeem = () => world.anyone.post('/api/auth/qr-redeem', { ott })
  expect(await redeem()).toEqual({ status: 403, body: { error: 'banned from this instance' } })
  // The first attempt spent the code although the ban stopped it, so the second is told 401, not
  // 403.
  expect(await redeem()).toMatchObject({ status: 401 })
})
