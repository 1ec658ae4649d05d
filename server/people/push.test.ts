/*
 * Tests notices from end to end: one member writes to another over the HTTP API, and what leaves
 * the world is caught by small local servers or by a replaced fetch. A world reaches a local
 * server only when its address is listed in privateWorlds; a second server that is not listed
 * shows that nothing gets through to the rest of the network. Notices go out after the message has
 * been answered, so the tests wait for deliveries or for the stored subscriptions to change. The
 * browser helper holds real keys and decrypts what arrives, which checks the encryption and not
 * just the request.
 */
import {
  createDecipheriv,
  createECDH,
  createPublicKey,
  generateKeyPairSync,
  hkdfSync,
  randomBytes,
  verify,
} from 'node:crypto'
import { mkdirSync, statSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type Member, openTestWorld, testSettings } from '../test-world.ts'

interface Delivery {
  path: string
  headers: IncomingHttpHeaders
  body: Buffer
}

/** Something outside the world that takes deliveries, and answers each with the status that its path names. */
async function outside() {
  const deliveries: Delivery[] = []
  const server = createServer(async (request, response) => {
    const parts: Buffer[] = []
    for await (const part of request) parts.push(part)
    const path = request.url ?? ''
    deliveries.push({ path, headers: request.headers, body: Buffer.concat(parts) })
    // The path /410 gives 410; a path such as /a gives no number, and the answer is 201.
    response.writeHead(Number(path.slice(1, 4)) || 201).end()
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, deliveries }
}

/** A browser's keys, and how it opens what is pushed to it. */
function browser() {
  const own = createECDH('prime256v1')
  own.generateKeys()
  const auth = randomBytes(16)
  const derive = (key: Buffer, salt: Buffer, info: string | Buffer, length: number) =>
    Buffer.from(hkdfSync('sha256', key, salt, info, length))
  // The public key and the secret go to the world in the form a browser sends them; the private
  // key stays in this closure, and only open can use it.
  return {
    keys: { p256dh: own.getPublicKey('base64url'), auth: auth.toString('base64url') },
    open(body: Buffer) {
      // The body starts with 16 bytes of salt, 4 of record size and 1 of key length, which puts
      // the sender's 65-byte public key at 21 to 86. The encrypted text follows, and its last 16
      // bytes are the authentication tag.
      const salt = body.subarray(0, 16)
      const sender = body.subarray(21, 86)
      const info = Buffer.concat([Buffer.from('WebPush: info\0'), own.getPublicKey(), sender])
      // Two steps of derivation: the shared secret is first bound to this browser's auth secret
      // and to both public keys, and the result then yields the content key and the nonce with the
      // salt of this one message.
      const secret = derive(own.computeSecret(sender), auth, info, 32)
      const key = derive(secret, salt, 'Content-Encoding: aes128gcm\0', 16)
      const decipher = createDecipheriv('aes-128-gcm', key, derive(secret, salt, 'Content-Encoding: nonce\0', 12))
      decipher.setAuthTag(body.subarray(-16))
      const padded = Buffer.concat([decipher.update(body.subarray(86, -16)), decipher.final()])
      // A byte of value 2 closes the text, and zeros may follow as padding, so everything from the
      // last 2 on is cut off before parsing.
      return JSON.parse(padded.subarray(0, padded.lastIndexOf(2)).toString())
    },
  }
}

/**
 * Returns once the message is accepted, which may be before any notice has arrived; callers have
 * to wait for deliveries themselves.
 */
async function write(from: Member, to: Member, content: string) {
  const { dm } = (await from.post('/api/dms', { memberIds: [to.id] })).body
  expect((await from.post(`/api/channels/${dm.id}/messages`, { content })).status).toBe(200)
}

test('someone who is away gets a notice that only their browser can read, from a world that it knows', async () => {
  const { address, deliveries } = await outside()
  // Not listed in privateWorlds, so the world must refuse to deliver here although the server
  // would answer.
  const inside = await outside()
  const world = await openTestWorld({ privateWorlds: [address] })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const { keys, open } = browser()
  const { publicKey } = (await bob.get('/api/push/key')).body
  const silent = 'http://nobody.invalid/b'
  // Seven requests make six subscriptions, as the second /a replaces the first. The one with odd
  // keys below brings the store to seven.
  const endpoints = [
    `${address}/a`,
    `${address}/a`,
    `${address}/503`,
    silent,
    `${address}/410`,
    inside.address,
    'no address',
  ]
  for (const endpoint of endpoints)
    expect((await bob.post('/api/push/subscribe', { sub: { endpoint, keys } })).body).toEqual({ ok: true })
  await bob.post('/api/push/subscribe', { sub: { endpoint: `${address}/odd`, keys: { p256dh: 'odd', auth: 7 } } })
  expect(world.store.pushSubs).toHaveLength(7)

  await write(ann, bob, 'see you at the lake')
  // Browsers that have gone, or never were any, are forgotten; an outage on the way costs nobody their notices.
  const kept = [`${address}/a`, `${address}/503`, silent]
  // The refusal with 410, the address inside the network, the text that is no address and the odd
  // keys each cost a subscription. The 503 and the host that cannot be found do not.
  await vi.waitFor(() => expect(world.store.pushSubs.map(({ sub }) => sub.endpoint)).toEqual(kept))
  const delivery = deliveries.find(({ path }) => path === '/a')
  // Nothing arrives at /odd, because its keys fail while the request is being built, before
  // anything is sent.
  expect(deliveries.map(({ path }) => path).sort()).toEqual(['/410', '/503', '/a'])
  expect(inside.deliveries).toEqual([])
  expect(open(delivery?.body ?? Buffer.alloc(0))).toEqual({ title: 'ann', body: 'see you at the lake' })

  const [, token = '', key] = /^vapid t=(\S+), k=(\S+)$/.exec(delivery?.headers.authorization ?? '') ?? []
  expect(key).toBe(publicKey)
  const [head, claims = '', signature = ''] = token.split('.')
  // An uncompressed point is one marker byte, then 32 bytes of x and 32 of y, which a JWK wants
  // separately.
  const point = Buffer.from(publicKey, 'base64url')
  const jwk = {
    ...{ kty: 'EC', crv: 'P-256' },
    ...{ x: point.subarray(1, 33).toString('base64url'), y: point.subarray(33).toString('base64url') },
  }
  // Signatures in a JWT are the two bare numbers one after the other, while verify expects DER
  // unless told otherwise.
  const signer = { key: createPublicKey({ key: jwk, format: 'jwk' }), dsaEncoding: 'ieee-p1363' } as const
  expect(verify('sha256', Buffer.from(`${head}.${claims}`), signer, Buffer.from(signature, 'base64url'))).toBe(true)
  // The token is made out to the origin of the push service, without the path of the subscription.
  expect(JSON.parse(Buffer.from(claims, 'base64url').toString())).toMatchObject({ aud: address })
  // The mask drops the bits for the file type and leaves the permissions: the private key is
  // readable and writable for its owner alone.
  expect(statSync(join(world.settings.serverFolder, 'data', '.vapid.json')).mode & 0o777).toBe(0o600)
})

test('someone in the app is left alone, and someone who turned notices off too', async () => {
  const { address, deliveries } = await outside()
  const world = await openTestWorld({ privateWorlds: [address] })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const page = await world.listen(bob)
  // Bob has to be connected before the first message is written, or he would count as away and get
  // a notice.
  await page.hear('ready')
  const subscribe = (path: string) =>
    bob.post('/api/push/subscribe', { sub: { endpoint: address + path, keys: browser().keys } })
  await subscribe('/one')
  await write(ann, bob, 'first')
  page.tell('presence', { status: 'dnd' })
  await page.hear('presence', ({ status }) => status === 'dnd')
  await write(ann, bob, 'second')
  // pushTo holds back only for the status online, so the message written under dnd is the one that
  // is delivered.
  await vi.waitFor(() => expect(deliveries).toHaveLength(1))

  await subscribe('/two')
  await bob.post('/api/push/unsubscribe', { endpoint: `${address}/one` })
  expect(world.store.pushSubs.map(({ sub }) => sub.endpoint)).toEqual([`${address}/two`])
  // Without an endpoint, all subscriptions of the person go.
  await bob.post('/api/push/unsubscribe', {})
  expect(world.store.pushSubs).toEqual([])
  expect(await bob.post('/api/push/subscribe', { sub: { keys: {} } })).toEqual({
    status: 400,
    body: { error: 'bad subscription' },
  })
  // The paths run from /0 to /26. With room for 25, the two oldest fall out and /2 comes first.
  for (let n = 0; n < 27; n++) await subscribe(`/${n}`)
  expect([world.store.pushSubs.length, world.store.pushSubs[0]?.sub.endpoint]).toEqual([25, `${address}/2`])
})

test('a broken key pair turns browser notices off, and costs nobody theirs', async () => {
  const settings = testSettings()
  mkdirSync(join(settings.serverFolder, 'data'), { recursive: true })
  // Both fields are filled, so the pair is read as it stands and not replaced; it fails when the
  // world tries to sign with it.
  writeFileSync(join(settings.serverFolder, 'data', '.vapid.json'), '{"publicKey":"a","privateKey":"b"}')
  const world = await openTestWorld(settings)
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  await bob.post('/api/push/subscribe', { sub: { endpoint: 'http://127.0.0.1:1/', keys: browser().keys } })
  expect(await bob.get('/api/push/key')).toEqual({ status: 503, body: { error: 'push unavailable on this host' } })
  await write(ann, bob, 'hello')
  // Without usable keys no delivery is tried, so the subscription is not mistaken for a browser
  // that has gone.
  expect(world.store.pushSubs).toHaveLength(1)
})

test("someone's own relay gets ten texts a day, of the kinds that they chose, and never the own network's", async () => {
  // Only the date is faked; timers and network keep running, as the waits below need them. The day
  // has ten minutes left.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-12-31T23:50:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  const { address, deliveries } = await outside()
  const world = await openTestWorld({ privateWorlds: [address] })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  // The relay answers each text with 500, and those texts still count towards the ten.
  Object.assign(bob.record, { smsUrl: `${address}/500`, smsEvents: ['mention'] })
  await write(ann, bob, 'not asked for')
  bob.record.smsEvents = ['dm']
  // The first text is longer than any limit and the eleventh is one too many. The relay gets 120
  // letters, fewer than smsTo itself would allow, so the text is cut before it gets there.
  for (let n = 1; n <= 11; n++) await write(ann, bob, n === 1 ? 'x'.repeat(400) : `text ${n}`)
  await vi.waitFor(() => expect(deliveries).toHaveLength(10))
  expect(JSON.parse(String(deliveries[0]?.body))).toEqual({
    ...{ text: `ann: ${'x'.repeat(120)}`, title: 'ann', body: 'x'.repeat(120), kind: 'dm' },
  })
  vi.setSystemTime(Date.parse('2027-01-01T00:00:01Z'))
  await write(ann, bob, 'a new day')
  await vi.waitFor(() => expect(deliveries).toHaveLength(11))
  const inside = await outside()
  bob.record.smsUrl = inside.address
  await write(ann, bob, 'to the own network')
  bob.record.smsUrl = address
  // A text to an allowed address follows the refused one, so that there is a delivery to wait for.
  await write(ann, bob, 'and out again')
  await vi.waitFor(() => expect(deliveries).toHaveLength(12))
  // The count started again with the new day, and the refused text took one of its places too:
  // one, then the refused one, then the last make 3.
  expect([bob.record.smsDay, inside.deliveries]).toEqual([{ d: '2027-01-01', total: 3 }, []])
})

test('phones are reached through their push service, which says which of them are gone', async () => {
  const settings = testSettings({ publicUrl: 'https://lake.example' })
  const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2_048 })
  const fcmServiceJson = join(settings.appRoot, 'service.json')
  const account = { client_email: 'world@example.org', project_id: 'lake' }
  const pem = privateKey.export({ type: 'pkcs8', format: 'pem' })
  // The key pair is made here, so the world signs with a key whose public half the test can check
  // against.
  writeFileSync(fcmServiceJson, JSON.stringify({ ...account, private_key: pem }))
  const world = await openTestWorld({ ...settings, fcmServiceJson })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]

  const asked: { url: string; init: RequestInit }[] = []
  const { fetch: real } = globalThis
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    // Requests to other hosts go through to the real fetch.
    if (!url.includes('googleapis.com')) return real(url, init)
    asked.push({ url, init })
    if (url.includes('oauth2')) return Response.json({ access_token: 'pass', expires_in: 3_600 })
    const token = JSON.parse(String(init.body)).message.token
    if (token.startsWith('off')) throw new Error('no network')
    // The first four letters of a token choose the answer: gone gives 404, busy gives 500, others
    // 200. Tokens that begin with off never get an answer at all.
    return new Response(null, { status: { gone: 404, busy: 500 }[String(token).slice(0, 4)] ?? 200 })
  })
  onTestFinished(() => void vi.unstubAllGlobals())

  const phone = (token: string) => bob.post('/api/push/fcm', { token })
  expect(await phone('short')).toEqual({ status: 400, body: { error: 'token required' } })
  // Registered twice, early is kept once, which leaves five phones.
  for (const name of ['early', 'early', 'offline', 'gone', 'busy', 'fine']) await phone(`${name}-telephone`)
  await write(ann, bob, 'hello')
  const tokens = () => world.store.fcmTokens.map(({ token }) => token.replace('-telephone', ''))
  await vi.waitFor(() => expect(tokens()).toEqual(['early', 'offline', 'busy', 'fine']))
  // One request for an access token and five messages, sent in the order of registration, so the
  // last one, at index 5, is for fine.
  await vi.waitFor(() => expect(asked).toHaveLength(6))

  const [head, claims, signature = ''] =
    new URLSearchParams(String(asked[0]?.init.body)).get('assertion')?.split('.') ?? []
  expect(verify('sha256', Buffer.from(`${head}.${claims}`), publicKey, Buffer.from(signature, 'base64url'))).toBe(true)
  expect(asked[5]?.url).toBe('https://fcm.googleapis.com/v1/projects/lake/messages:send')
  expect(asked[5]?.init.headers).toMatchObject({ authorization: 'Bearer pass' })
  expect(JSON.parse(String(asked[5]?.init.body))).toEqual({
    message: {
      token: 'fine-telephone',
      data: { title: 'ann', body: 'hello', url: 'https://lake.example/mobile.html' },
    },
  })
  await write(ann, bob, 'again')
  // Four phones are left and the access token is still good, so four requests are added to the
  // six.
  await vi.waitFor(() => expect(asked).toHaveLength(10))

  // Four phones and seven new ones make eleven, one more than an account may have, and early as
  // the oldest is dropped.
  for (let n = 0; n < 7; n++) await phone(`${n}-telephone`)
  expect(tokens()).toEqual(['offline', 'busy', 'fine', '0', '1', '2', '3', '4', '5', '6'])
  await bob.delete('/api/push/fcm', { token: 'busy-telephone' })
  expect(tokens()).not.toContain('busy')
  // Without a token, every phone of the person is forgotten.
  await bob.delete('/api/push/fcm')
  expect(tokens()).toEqual([])
})
