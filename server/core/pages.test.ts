/*
 * Checks over real HTTP how a world serves its entry pages, static files and uploads. Each test
 * opens its own world through `servingWorld`, which lays files into that world's folder and hands
 * back two ways to ask for them. `get` is for headers and content, `status` for requests that must
 * go out exactly as written. What is expected is mostly headers: caching, compression and
 * disposition.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { dirname, join } from 'node:path'
import { brotliCompressSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

/**
 * Keys are paths below `appRoot`, such as `public/app.js` or `uploads/1-2.png`. They are written
 * once the world is already open, so these tests also rely on files being looked up at request
 * time.
 */
async function servingWorld(files: Record<string, string | Buffer>) {
  const world = await openTestWorld({ clientBuild: '2026-10-20.219' })
  for (const [name, content] of Object.entries(files)) {
    const file = join(world.settings.appRoot, name)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, content)
  }
  // Redirects are not followed, so a test can read the `location` header itself.
  const get = (path: string, headers: Record<string, string> = {}) =>
    fetch(world.address + path, { headers, redirect: 'manual' })
  /** The same for what `fetch` would change: it straightens paths, and asks for no answer without content. */
  const status = (path: string, headers: Record<string, string> = {}) =>
    new Promise((done) => request(world.address, { path, headers }, (answer) => done(answer.resume().statusCode)).end())
  return { world, get, status }
}

test('entry pages ask for the files of this build, and are read afresh', async () => {
  // Two different old stamps, so that a replacement which stops after the first would fail.
  const page = '<link href="/styles.css?v=old-1"><script src="/app.js?v=2026-01-01.5"></script>'
  const { world, get } = await servingWorld({ 'public/index.html': page })
  for (const path of ['/', '/index.html']) {
    const answer = await get(path)
    expect(answer.headers.get('cache-control')).toBe('no-store')
    expect(answer.headers.get('content-type')).toBe('text/html; charset=utf-8')
    expect(await answer.text()).toBe(page.replace(/\?v=[^"]+/g, '?v=2026-10-20.219'))
  }
  // Changing the file under a running world shows that the page is read from disk for each
  // request.
  writeFileSync(`${world.settings.publicDir}/index.html`, 'another')
  expect(await (await get('/')).text()).toBe('another')
  // `/help.html` is a known entry page, but no such file was written here.
  const missing = await get('/help.html')
  expect([missing.status, await missing.text()]).toEqual([404, ''])
})

test('the page comes compressed, and what never changes is kept for a year', async () => {
  const script = 'console.log("hello")'
  const { get, status } = await servingWorld({
    'public/app.js': script,
    'public/app.js.br': brotliCompressSync(script),
    'public/chunks/a-1234.js': script,
    'public/.hidden': 'a secret',
    'public/roms/maxbrew.gb': 'a game',
  })
  const app = await get('/app.js?v=2', { 'accept-encoding': 'br' })
  expect(Object.fromEntries(app.headers)).toMatchObject({
    'content-encoding': 'br',
    'content-type': 'application/javascript; charset=utf-8',
    'cache-control': 'no-cache',
    'access-control-allow-origin': '*',
    vary: 'accept-encoding',
  })
  expect(await app.text()).toBe(script)
  const etag = app.headers.get('etag') ?? ''
  expect(await status('/app.js', { 'accept-encoding': 'br', 'if-none-match': etag })).toBe(304)
  // The range counts bytes of the plain script, both ends included: 0 to 6 are the seven letters
  // of `console`.
  const plain = await get('/app.js', { 'accept-encoding': 'identity', range: 'bytes=0-6' })
  expect([plain.status, await plain.text()]).toEqual([206, 'console'])
  expect((await get('/chunks/a-1234.js')).headers.get('cache-control')).toBe('public, max-age=31536000, immutable')
  // The old address answers with the content of `maxbrew.gb`.
  expect(await (await get('/roms/maxpirate.gb')).text()).toBe('a game')
  expect((await get('/.hidden')).status).toBe(404)
})

// `null` means no such header, so the file shows in place; `PDF` proves that case doesn't matter.
// In the last name `é` becomes `_` in the plain form and its two UTF-8 bytes `%C3%A9` in the
// starred one, where the brackets are escaped too.
test.each([
  ['1-2.PDF', null],
  ['1-2.html', 'attachment; filename="1-2.html"'],
  ['1-2.svg', 'attachment; filename="1-2.svg"'],
  ['1-2', 'attachment; filename="1-2"'],
  ['1-2.(été)', `attachment; filename="1-2.(_t_)"; filename*=UTF-8''1-2.%28%C3%A9t%C3%A9%29`],
])('an upload called %s has the disposition %s', async (name, disposition) => {
  const { get } = await servingWorld({ [`uploads/${name}`]: 'content' })
  const answer = await get(`/uploads/${encodeURIComponent(name)}`)
  expect([answer.status, await answer.text()]).toEqual([200, 'content'])
  expect(answer.headers.get('content-disposition')).toBe(disposition)
  expect(answer.headers.get('x-content-type-options')).toBe('nosniff')
})

test('what is missing is not remembered, and nothing outside the folders is found', async () => {
  const { world, get, status } = await servingWorld({})
  for (const path of ['/uploads/1-2.png', '/roms/none.gb', '/downloads/none.zip', '/vendor/', '/other']) {
    const answer = await get(path)
    expect([answer.status, await answer.text(), answer.headers.get('cache-control')]).toEqual([404, '', 'no-store'])
  }
  // The router decodes the code to `a b`, so it must be encoded again for the query.
  expect((await get('/invite/a%20b')).headers.get('location')).toBe('/?invite=a%20b')
  expect((await world.anyone.get('/api/none')).body).toEqual({ error: 'not found' })
  // Saving comes first, so that the refusals below aren't owed merely to a store not yet written.
  await world.member('ann')
  await world.saved()
  // The ways up are a plain `..`, an encoded slash and an encoded backslash. Which layer refuses
  // may differ, so several statuses will do.
  for (const path of ['/uploads/../data/db.json', '/uploads/..%2fdata%2fdb.json', '/..%5cdata%5cdb.json'])
    expect([400, 403, 404]).toContain(await status(path))
})
