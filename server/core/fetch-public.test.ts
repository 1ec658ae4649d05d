/*
 * Tries the guarded fetch against real servers on this machine and against faked name resolution.
 * A refusal is judged by the `why` of its error and, where a call could slip through, by what the
 * listener or the fakes were asked. The listeners sit on a private address, so a test that wants
 * their answer has to name them in `privateWorlds`.
 */
import dns from 'node:dns'
import { createServer, type RequestListener } from 'node:http'
import { syncBuiltinESMExports } from 'node:module'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'
import { fetchPublic } from './fetch-public.ts'

/** Something that listens on this machine. Answers its port. */
async function listener(answer: RequestListener) {
  const server = createServer(answer)
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => {
    // `close` alone waits for open connections, and the silent and dripping answers below never
    // end theirs.
    server.closeAllConnections()
    server.close()
  })
  const { port } = server.address() as AddressInfo
  return port
}

test('the own network is never called, however its address is written', async () => {
  let calls = 0
  const port = await listener((_request, response) => {
    calls++
    response.end()
  })
  // Trust goes by the whole origin, port included, so trusting the next port opens nothing on the
  // listener's own.
  const trusted = `http://localhost:${port + 1}`
  const world = await openTestWorld({ privateWorlds: [trusted] })
  // 2130706433 is 127 × 2^24 + 1, and 0x7f.1 is a short form of the same 127.0.0.1. Parsing the
  // URL turns both into the dotted form.
  const names =
    '127.0.0.1 localhost 2130706433 0x7f.1 0.0.0.0 10.1.2.3 172.20.0.1 192.168.1.1 169.254.169.254 100.64.0.1'
  const others =
    '224.0.0.1 255.255.255.255 192.0.0.192 [::1] [::] [fd00::1] [fe80::1] [ff02::1] [::ffff:127.0.0.1] [::ffff:10.0.0.1]'
  const translated = '[64:ff9b::10.1.2.3] [64:ff9b::169.254.169.254]'
  for (const host of `${names} ${others} ${translated}`.split(' '))
    await expect(fetchPublic(world, `http://${host}:${port}/`), host).rejects.toMatchObject({ why: 'private' })
  expect(calls).toBe(0)
})

test('a name that turns from a public address to an own one does not get there', async () => {
  const port = await listener((_request, response) => response.end())
  const world = await openTestWorld()
  const first = vi.fn(async () => [{ address: '203.0.113.7', family: 4 }])
  // A connection resolves names with the callback lookup by default. Were the name resolved a
  // second time, this answer would lead to the listener.
  const again = vi.fn((_name: string, _options: object, tell: (error: null, found: object[]) => void) =>
    tell(null, [{ address: '127.0.0.1', family: 4 }]),
  )
  const resolveWith = (promised: object, called: object) => {
    Object.assign(dns.promises, { lookup: promised })
    Object.assign(dns, { lookup: called })
    // Named imports of built-in modules don't see the replaced functions until this is called.
    syncBuiltinESMExports()
  }
  const { lookup, promises } = dns
  const { lookup: promisedLookup } = promises
  onTestFinished(() => resolveWith(promisedLookup, lookup))
  resolveWith(first, again)
  await expect(fetchPublic(world, `http://turning.example:${port}/`, { ms: 100 })).rejects.toMatchObject({
    why: 'failed',
  })
  expect([first.mock.calls.length, again.mock.calls.length]).toEqual([1, 0])
})

test('what is no address on the web is not called', async () => {
  const world = await openTestWorld()
  // The last one is well formed and passes the parsing, but names under .invalid never resolve.
  for (const address of ['', 'no address', 'file:///etc/passwd', 'ftp://example.org/', 'http://nowhere.invalid/'])
    await expect(fetchPublic(world, address), address).rejects.toMatchObject({ why: 'unknown' })
})

test('a world that the owner trusts is called, within the limits', async () => {
  const port = await listener(async (request, response) => {
    if (request.url === '/moved') return response.writeHead(302, { location: 'http://127.0.0.1/' }).end()
    if (request.url === '/silent') return
    // The headers and a first part arrive, so the time limit has to cover reading the body too.
    if (request.url === '/drip') return response.write('one')
    if (request.url === '/long') return response.end('x'.repeat(2_000))
    let body = ''
    for await (const part of request) body += part
    response.end(JSON.stringify({ method: request.method, host: request.headers.host, body }))
  })
  const address = `http://localhost:${port}`
  const world = await openTestWorld({ privateWorlds: [address] })

  const echo = await fetchPublic(world, `${address}/`, { method: 'POST', body: 'héllo' })
  expect(await echo.json()).toEqual({ method: 'POST', host: `localhost:${port}`, body: 'héllo' })
  const moved = await fetchPublic(world, `${address}/moved`)
  expect([moved.status, moved.headers.get('location')]).toEqual([302, 'http://127.0.0.1/'])
  // 2,000 bytes are one too many here; an answer of exactly `most` bytes would pass.
  await expect(fetchPublic(world, `${address}/long`, { most: 1_999 })).rejects.toMatchObject({ why: 'too big' })
  for (const path of ['/silent', '/drip'])
    await expect(fetchPublic(world, address + path, { ms: 50 }), path).rejects.toMatchObject({ why: 'failed' })
})
