/*
 * Tries the update routes over HTTP on worlds that have real files in a folder. `openInstalled`
 * writes the files and opens a world on them; the tests then look at the answers and at what lies
 * on the disk afterwards. For updates between worlds, one world serves another, or a small service
 * hands out bundles that the test signs itself, so that they can be wrong in chosen ways. Steps
 * within a test build on one another: sources, tokens and files left by one are what the next
 * starts from.
 */
import { createHash, createHmac } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test } from 'vitest'
import { readPack } from '../../../desktop/updates/pack.ts'
import { openTestService } from '../../test-service.ts'
import { openTestWorld, testSettings } from '../../test-world.ts'

const TOKEN = 'a token between friends'

/** A world with these files. */
async function openInstalled(files: Record<string, string>, own = {}) {
  // The folder has to be known first, since the files are written before the world opens.
  const settings = testSettings(own)
  const { appRoot } = settings
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(`${appRoot}/${path}`), { recursive: true })
    writeFileSync(`${appRoot}/${path}`, text)
  }
  const world = await openTestWorld({ ...settings, ...own })
  return { world, appRoot, read: (path: string) => readFileSync(`${appRoot}/${path}`, 'utf8') }
}

/**
 * The é takes two bytes, which shows up any length counted in characters. The compressed copy, the
 * hidden file, the data and the desktop program must all stay out of the page's files.
 */
const PAGE = {
  'public/index.html': '<!doctype html>',
  'public/app.js': 'import "./chunks/é-1.js"',
  'public/chunks/é-1.js': 'alert(1)',
  'public/chunks/é-1.js.br': 'the same, compressed',
  'public/lottie/.hidden': 'no',
  'server.js': 'the program',
  'data/secret.json': 'the data',
  'desktop/main.js': 'the shell',
}

test('installed applications get the page’s files and nothing else', async () => {
  const { world } = await openInstalled(PAGE)
  const { anyone, address } = world
  // Nothing has made the list yet. This call starts it, and running the task below waits for it.
  const listed = await anyone.get('/api/client/version')
  expect(listed).toEqual({ status: 503, body: { error: 'version index building — retry in a few seconds' } })
  await world.run('client version')
  const { body } = await anyone.get('/api/client/version')
  // In the order of `clientBundleFiles`: the names fixed in `CLIENT_FILES`, then what the folders
  // hold, sorted.
  const paths = ['public/index.html', 'public/app.js', 'public/chunks/é-1.js']
  expect(body.files.map(({ path }: { path: string }) => path)).toEqual(paths)
  // `desktop/preload.js` isn't among the installed files, so it is left out without an error.
  expect(body.shell).toEqual([
    { path: 'desktop/main.js', sha256: createHash('sha256').update('the shell').digest('hex') },
  ])

  // Unpacks with the desktop application's own reader, so both ends of the format are held to each
  // other.
  const fetchPack = async (query = '') => {
    const answer = await fetch(`${address}/api/client/pack${query}`)
    const bytes = Buffer.from(await answer.arrayBuffer())
    expect(Number(answer.headers.get('content-length'))).toBe(bytes.length)
    return readPack(bytes).files.map(({ path, bytes }) => [path, bytes.toString()])
  }
  expect(await fetchPack()).toEqual(paths.map((path) => [path, PAGE[path as keyof typeof PAGE]]))
  // The space before the second name is trimmed away. The third would lead out of the public
  // folder, but names must equal a listed path, so it matches nothing.
  const only = encodeURIComponent('data/secret.json, public/app.js,public/../server.js')
  expect(await fetchPack(`?only=${only}`)).toEqual([['public/app.js', PAGE['public/app.js']]])
  const bundle = (await anyone.get(`/api/client/bundle?only=${only}`)).body
  expect(Buffer.from(bundle.files[0].content, 'base64').toString()).toBe(PAGE['public/app.js'])
  // A list without one valid name is refused. It must not count as no list, which would send
  // everything.
  for (const kind of ['pack', 'bundle'])
    expect((await anyone.get(`/api/client/${kind}?only=server.js`)).body.error).toBe('no valid files requested')
})

test('only those at home and the staff learn the addresses in the world’s own network', async () => {
  const world = await openTestWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const lanFor = async (headers: Record<string, string>) =>
    Object(await (await fetch(`${world.address}/api/version`, { headers })).json()).lan.length
  // The test calls from the same machine, so it gets the full list. How long that is depends on
  // the machine, so later answers are compared with it.
  const all = await lanFor({})
  // Makes the call look as if it came from outside.
  const away = { 'x-forwarded-for': '203.0.113.9' }
  expect(await lanFor(away)).toBe(0)
  expect(await lanFor({ ...away, authorization: `Bearer ${ann.token}` })).toBe(0)
  expect(await lanFor({ ...away, authorization: `Bearer ${founder.token}` })).toBe(all)
  // The same token is sent again afterwards: being staff doesn't help once the session has ended.
  await founder.post('/api/auth/logout')
  expect(await lanFor({ ...away, authorization: `Bearer ${founder.token}` })).toBe(0)
})

test('a world takes a newer version from a source that it trusts', async () => {
  // Compared as text, 1.1.10 would come before 1.1.9.
  const there = await openInstalled(PAGE, { version: '1.1.10', updateToken: TOKEN })
  const url = there.world.address
  // The compressed copy has to go with the file it was made from, and the data has to stay as it
  // is.
  const old = { 'server.js': 'old', 'public/app.js': 'old', 'public/app.js.br': 'old', 'data/secret.json': 'mine' }
  // The source runs on this very machine, an address that is closed to a world unless its settings
  // name it.
  const here = await openInstalled(old, { version: '1.1.9', privateWorlds: [url] })
  const [founder, ann] = [await here.world.member('founder'), await here.world.member('ann')]
  const apply = async (who = founder) => (await who.post('/api/admin/update/apply', { url })).body
  expect((await ann.get('/api/admin/update/check')).body.error).toBe('admins only')
  expect((await apply()).error).toBe('unknown source — add it first')
  const addSource = (source: string, token = '') => founder.post('/api/admin/update/sources', { url: source, token })
  // In turn: no encryption to a public host, fewer than four characters after the slashes, a name
  // that merely starts like a private address, another protocol, and nothing.
  for (const unfit of ['http://example.org', 'https://abc', 'http://10.evil.example', 'ftp://localhost', ''])
    expect((await addSource(unfit)).body.error).toBe('source must be https (http only for localhost/LAN)')

  // The slash at the end is cut off, so adding the address again below replaces the wrong token
  // instead of making a second source.
  await addSource(`${url}/`, 'wrong')
  expect((await apply()).error).toBe('bad update token')
  await addSource(url, TOKEN)
  const { sources } = (await founder.get('/api/admin/update/sources')).body
  // Compared in full, so a token in the answer would fail here.
  expect(sources).toEqual([{ url, addedAt: expect.any(String) }])
  const found = (await founder.get('/api/admin/update/check')).body
  expect(found).toMatchObject({ current: '1.1.9', latest: '1.1.10', updateAvailable: true })

  const done = await apply()
  // The four are `server.js`, `index.html`, `app.js` and the chunk. The desktop program isn't
  // taken.
  expect(done).toMatchObject({ ok: true, version: '1.1.10', files: 4, needsRestart: true })
  for (const path of ['server.js', 'public/app.js', 'public/chunks/é-1.js'] as const)
    expect(here.read(path)).toBe(PAGE[path])
  expect(existsSync(`${here.appRoot}/public/app.js.br`)).toBe(false)
  expect(here.read('data/secret.json')).toBe('mine')
  // Copies lie side by side in one folder, with the slashes of their paths turned into
  // underscores.
  expect(here.read(`${done.backup}/public_app.js`)).toBe('old')

  await founder.delete('/api/admin/update/sources', { url })
  // Without sources, the latest version is the world's own, so none is ahead.
  expect((await founder.get('/api/admin/update/check')).body).toMatchObject({ sources: [], updateAvailable: false })
})

test('nothing of a bundle is written unless all of it is its source’s own', async () => {
  const hash = (content: string) => createHash('sha256').update(content).digest('hex')
  // The hash is made of the base64 text, as `signedFiles` expects, not of the bytes behind it.
  const entry = (path: string, text: string) => {
    const content = Buffer.from(text).toString('base64')
    return { path, content, sha256: hash(content) }
  }
  // Builds the signature anew instead of calling the code under test, so a change to the signed
  // format shows up here.
  const sign = (token: string, files: readonly ReturnType<typeof entry>[], version = '2.0.0') => {
    const list = files.map(({ path, sha256 }) => `${path}:${sha256}`).join('|')
    return { version, files, sig: createHmac('sha256', token).update(`${version}|${list}`).digest('hex') }
  }
  const program = entry('server.js', 'new')
  // Correctly signed further down, so that what stops them is their paths alone.
  const strange = [entry('data/db.json', '{}'), entry('../out.js', 'x'), entry('public/../server.js', 'x')]
  const mismatch = 'bundle signature mismatch — source may be tampered, update refused'
  // Token stored here, bundle sent, error expected. The one that succeeds must come last, because
  // each round begins by checking that `server.js` is still the old one.
  const cases = [
    [TOKEN, sign('another', [program]), mismatch],
    [TOKEN, { ...sign(TOKEN, [program]), files: [{ ...program, content: 'eA==' }] }, mismatch],
    [TOKEN, { ...sign(TOKEN, [program]), version: '3.0.0' }, mismatch],
    // Anyone can sign with nothing.
    ['', sign('', [program]), mismatch],
    [TOKEN, sign(TOKEN, [program], '1.0.0'), 'already on the newest version'],
    [TOKEN, sign(TOKEN, []), 'empty bundle'],
    [TOKEN, sign(TOKEN, strange), 'nothing applied'],
    [TOKEN, sign(TOKEN, [program, ...strange]), undefined],
  ] as const
  // The service reads it at each request, so a new value changes the next answer.
  let body = ''
  const { settings } = await openTestService(() => ({ type: 'application/json', body }))
  const { world, appRoot, read } = await openInstalled({ 'server.js': 'old' }, { version: '1.0.0', ...settings })
  const founder = await world.member('founder')
  const [url] = settings.privateWorlds
  for (const [token, bundle, error] of cases) {
    expect(read('server.js')).toBe('old')
    body = JSON.stringify(bundle)
    // The address stays the same, so this just swaps the token for the case at hand.
    await founder.post('/api/admin/update/sources', { url, token })
    expect((await founder.post('/api/admin/update/apply', { url })).body.error).toBe(error)
  }
  expect(read('server.js')).toBe('new')
  // Looked for in the application's folder and, below, in the one above it, where `../out.js`
  // would lead.
  expect(readdirSync(appRoot)).not.toContain('out.js')
  expect(existsSync(`${dirname(appRoot)}/out.js`)).toBe(false)

  // One file that can't be written keeps all others as they were.
  mkdirSync(`${appRoot}/README.md`)
  // `server.js` is made ready first. Then `README.md`, being a folder, can't be copied for the
  // backup, and this fails before any file is put in place.
  body = JSON.stringify(sign(TOKEN, [entry('server.js', 'newer'), entry('README.md', 'x')], '3.0.0'))
  expect((await founder.post('/api/admin/update/apply', { url })).body.error).toBe('nothing applied')
  expect(read('server.js')).toBe('new')
  // The new files that were waiting for their turn are cleared away after a failure too.
  expect(readdirSync(appRoot).filter((name) => name.endsWith('.next'))).toEqual([])
})
