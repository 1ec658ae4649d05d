/*
 * Sends files to a test server and checks the answers as well as what then lies in the upload
 * folder. The tests cover names and kinds, size caps with the perks and guild boosts that raise
 * them, the rate limit, ringtones, and uploads that break off or cannot be written. Most go
 * through send, which posts a whole form; two write to a bare socket so that they can stop or go
 * on halfway. A kept file has a hash beside it, and a refused one must leave nothing.
 */
import { createHash } from 'node:crypto'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { guildById } from '../core/look-ups.ts'
import { openTestWorld } from '../test-world.ts'
import { send, stored } from './test-uploads.ts'
import { uploadCapFor } from './uploads.ts'

const MB = 1_048_576

test('a file is kept as it came, under a name that says nothing but its kind', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const { status, body } = await send(world, ann, 'hello', { name: '../../Notes é.TXT' })
  const url = expect.stringMatching(/^\/uploads\/\d+-\d+\.TXT$/)
  expect(status).toBe(200)
  expect(body).toEqual({ url, name: 'Notes é.TXT', size: 5, mime: 'text/plain', needsProxy: false })
  expect(await (await fetch(world.address + body.url)).text()).toBe('hello')
  // The nine characters cut off are "/uploads/". The hash lies in .hashes under the same name as
  // the file.
  const hash = readFileSync(join(world.settings.uploadDir, '.hashes', body.url.slice(9)), 'utf8')
  expect(hash).toBe(createHash('sha256').update('hello').digest('hex'))
})

// What counts is the ending of the last part of the path. Dots and spaces behind it do not hide an
// exe, nor does a very long name hide html, while in a.exe/b\c.png the first part does not matter.
// An odd or overlong ending is no reason to refuse a file.
test.each([
  ['report.PDF', 200],
  ['notes.svg', 200],
  ['exe', 415],
  ['.exe', 415],
  ['tool.EXE', 415],
  ['tool.exe. .', 415],
  [`${'x'.repeat(300)}.html`, 415],
  ['a.exe/b\\c.png', 200],
  [`a.${'x'.repeat(60)}`, 200],
  ['a.p/n/g"; rm -rf *', 200],
])('a file called %s: %i', async (name, status) => {
  const world = await openTestWorld()
  expect(await send(world, await world.member('ann'), 'x', { name })).toMatchObject({ status })
  // A kept file makes two entries, itself and its hash.
  expect(stored(world)).toHaveLength(status === 200 ? 2 : 0)
  // Nothing of the sender's name gets to the disk except an ending of one to twenty word
  // characters, and even that may be missing.
  for (const own of stored(world)) expect(own).toMatch(/^(\.hashes\/)?\d+-\d+(\.\w{1,20})?$/)
})

/** Begins to send a file without saying how long it gets. Each piece goes out once there is room for it. */
function startSending(address: string, token: string) {
  const { hostname, port } = new URL(address)
  const socket = connect(Number(port), hostname)
  // Writes one chunk of a chunked body: its length in hexadecimal, the bytes, and a line end after
  // each. A megabyte is announced as 100000. The promise settles when the last piece has been
  // handed on, so awaiting it keeps pace with the server.
  const write = (text: string | Buffer) =>
    new Promise<void>((done) => {
      socket.write(`${Buffer.byteLength(text).toString(16)}\r\n`)
      socket.write(text)
      socket.write('\r\n', () => done())
    })
  const type = 'content-type: multipart/form-data; boundary=x\r\ntransfer-encoding: chunked'
  socket.write(`POST /api/upload HTTP/1.1\r\nhost: x\r\nauthorization: Bearer ${token}\r\n${type}\r\n\r\n`)
  // Opens the file's part of the form and never closes it, so for the server the file is still
  // under way.
  write('--x\r\ncontent-disposition: form-data; name="file"; filename="a.txt"\r\n\r\n')
  // The listener is in place before the caller sends more, so an early answer is not missed.
  const answer = new Promise<string>((done) => socket.once('data', (text) => done(String(text))))
  return { socket, write, answer }
}

test('a file that grows over the cap while it comes is refused, and nothing of it stays', async () => {
  const world = await openTestWorld({ maxUploadMb: 1 })
  const { token } = await world.member('ann')
  const { socket, write, answer } = startSending(world.address, token)
  // Browsers read an answer once they are through with sending: it must be taken from them, if not kept.
  for (let sent = 0; sent < 40; sent++) await write(Buffer.alloc(MB))
  expect(await answer).toMatch(/^HTTP\/1.1 413 .*"File over 1MB — upgrade Uploads tiers in the 💎 Shop/s)
  expect(stored(world)).toEqual([])
  socket.destroy()
})

test('of an upload that breaks off nothing stays', async () => {
  const world = await openTestWorld()
  const { token } = await world.member('ann')
  const { socket, write } = startSending(world.address, token)
  await write(Buffer.alloc(MB))
  // The test waits for the partial file to appear. If it broke off sooner, the empty folder at the
  // end would prove nothing.
  await vi.waitFor(() => expect(stored(world)).toEqual([expect.stringMatching(/\.part$/)]))
  socket.destroy()
  await vi.waitFor(() => expect(stored(world)).toEqual([]))
  // A sender who goes away is not recorded as a server error.
  expect(world.srvErr.latest()).toEqual([])
})

test('boosted guilds let their members send more', async () => {
  const world = await openTestWorld({ maxUploadMb: 1 })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Lake' })).body
  const channel = guild.channels.find(({ type }: { type: string }) => type === 'text').id
  // Three megabytes are over the server's own cap of one, so it takes the guild's boost to let
  // them through.
  const big = Buffer.alloc(3 * MB)
  const boost = (...boosts: string[]) => Object.assign(guildById(world, guild.id) ?? {}, { boosts })

  const refused = {
    status: 413,
    body: { error: 'File over cap - upgrade Uploads tiers in the 💎 Shop for more headroom' },
  }
  expect(await send(world, ann, big, { query: `channel=${channel}` })).toEqual(refused)
  boost('boost_tier_01')
  expect(await send(world, ann, big, { query: `channel=${channel}` })).toMatchObject({ status: 200 })
  // The channel may also be named in a form field, here one that comes before the file.
  expect(await send(world, ann, big, { before: { channel } })).toMatchObject({ status: 200 })
  // The boost helps only an upload that names the guild's channel, and only for a member: bob
  // names it too and is still refused.
  expect(await send(world, ann, big)).toEqual(refused)
  expect(await send(world, bob, big, { query: `channel=${channel}` })).toEqual(refused)
})

test('caps add up: tier, boost and levels', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const { guild } = (await ann.post('/api/guilds', { name: 'Lake' })).body
  const record = guildById(world, guild.id)
  // Gives the guild the first so many tiers, boost_tier_01 upwards, and any further boosts. The
  // person is a copy with other entitlements, so ann's own record stays unchanged from one case to
  // the next.
  const capOf = (levels: number, boosts: string[], tiers: string[]) => {
    const bought = Array.from({ length: levels }, (_, n) => `boost_tier_${String(n + 1).padStart(2, '0')}`)
    Object.assign(record ?? {}, { boosts: [...bought, ...boosts] })
    return uploadCapFor(world, { ...ann.record, entitlements: tiers }, guild.channels[0].id)
  }
  expect([
    capOf(3, [], []),
    capOf(40, ['boost_files'], []),
    capOf(90, ['boost_files'], ['upload_t1', 'upload_t5']),
    uploadCapFor(world, { ...ann.record, entitlements: ['upload_plus'] }, 'no channel'),
  ]).toEqual([31, 380, 2_048 + 955, 100])
  // A server whose own cap is 300 keeps it: the tier does not lower it.
  const generous = await openTestWorld({ maxUploadMb: 300 })
  expect(uploadCapFor(generous, { ...ann.record, entitlements: ['upload_t1'] }, '')).toBe(300)
})

test('ten uploads a minute, refused ones among them', async () => {
  // Only Date is faked, so the timers that the requests may need run on as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const statuses = []
  // The first file is an exe and gets 415, yet it uses up one of the ten. After nine more the
  // eleventh upload is turned away.
  for (let n = 0; n < 10; n++) statuses.push((await send(world, ann, 'x', { name: n ? 'a.txt' : 'a.exe' })).status)
  expect(statuses).toEqual([415, ...Array(9).fill(200)])
  const late = await send(world, ann, 'x')
  expect(late).toEqual({ status: 429, body: { error: 'upload rate limited — 10/min' } })
  // The count is kept for each person, so bob can still send.
  expect(await send(world, bob, 'x')).toMatchObject({ status: 200 })
  vi.setSystemTime(Date.now() + 60_000)
  expect(await send(world, ann, 'x')).toMatchObject({ status: 200 })
})

test('a ringtone is a short sound, whichever end of the form says that it is one', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  // Here the kind comes after the file, so the server learns that it is a ringtone only when the
  // bytes are already in.
  const after = { kind: 'ring' }
  expect(await send(world, ann, 'x', { type: 'audio/mpeg', after })).toMatchObject({
    status: 200,
    body: { ring: true },
  })
  const before = stored(world)
  expect(await send(world, ann, 'x', { type: 'video/mp4', after })).toEqual({
    status: 415,
    body: { error: 'ringtones must be audio files' },
  })
  // One byte over five megabytes is too much. This time the kind stands in the query.
  expect(await send(world, ann, Buffer.alloc(5 * MB + 1), { type: 'audio/mpeg', query: 'kind=ring' })).toEqual({
    status: 413,
    body: { error: 'ringtones cap at 5MB — trim it first' },
  })
  // Both refused ringtones are gone from the disk, and the accepted one with its hash is still
  // there.
  expect(stored(world)).toEqual(before)
})

test('what is no file is refused, and a full or lost disk is said to be one', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  expect(await ann.post('/api/upload', {})).toEqual({ status: 400, body: { error: 'no file' } })
  expect(await send(world, ann, '', { name: '' })).toMatchObject({ status: 400 })
  rmSync(world.settings.uploadDir, { recursive: true })
  // An ordinary file now stands where the folder was, so that writing into it fails with ENOTDIR.
  writeFileSync(world.settings.uploadDir, '')
  const { status, body } = await send(world, ann, 'x')
  // The pattern ends right after the name of the failed operation, so the answer must not give
  // away the path on the disk.
  expect([status, body.error]).toEqual([
    500,
    expect.stringMatching(/^upload failed \(#\w+\): ENOTDIR: not a directory, \w+$/),
  ])
})
