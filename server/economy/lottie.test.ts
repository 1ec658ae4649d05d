/*
 * Runs imports, the studio, shop proposals and the gallery through the routes of a test world, and
 * tries the animation rules directly. Outside pages come from a table that replaces fetchPublic,
 * so imports don't touch the network. Steps within a test build on each other: daily counts, kept
 * files and pending proposals carry over, and later numbers depend on earlier calls.
 */
import { existsSync, readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { ST_PALS } from '../../common/lottie.ts'
import * as outside from '../core/fetch-public.ts'
import { elsewhere, STORE_CAP, storeBytes } from '../core/managed-storage.ts'
import { openTestWorld } from '../test-world.ts'
import { lottieFault } from './lottie-rules.ts'
import { studioPick } from './studio.ts'
import { composed, ST_BUILDERS } from './studio-builders.ts'

const shape = { ty: 4, ks: {}, shapes: [] }
/**
 * Passes all the rules as it stands, so a row that changes one part of it fails for that part
 * alone.
 */
const plain = { v: '5.7.4', fr: 30, ip: 0, op: 60, w: 100, h: 100, layers: [shape] }

/** A world with these pages around it, and someone who may have animations. */
async function withPages(pages: Record<string, unknown> = {}) {
  // An Error in the table is thrown, text that starts like a web address becomes a redirect to it,
  // other text is the body as it is, and anything else is sent as JSON. What isn't listed answers
  // 404.
  const spy = vi.spyOn(outside, 'fetchPublic').mockImplementation(async (_world, address) => {
    // Looked up at each call, so a test can add pages after the world is open.
    const page = pages[address]
    if (page instanceof Error) throw page
    if (page === undefined) return new Response(null, { status: 404 })
    return typeof page === 'string' && /^https?:/.test(page)
      ? new Response(null, { status: 302, headers: { location: page } })
      : new Response(typeof page === 'string' ? page : JSON.stringify(page))
  })
  onTestFinished(() => spy.mockRestore())
  const world = await openTestWorld()
  const founder = await world.member('founder')
  const ann = await world.member('ann')
  // A frame perk allows animations, but not one behind a banner; the studio test needs that
  // difference.
  ann.record.entitlements.push('frame_wolf')
  const bring = async (url: string) => (await ann.post('/api/lottie/import', { url })).body
  // Turns the address a file is served at into its place on disk.
  const onDisk = (path: string) => join(world.settings.uploadDir, path.replace('/uploads/', ''))
  return { world, founder, ann, bring, onDisk, pages }
}

test('what could reach into the page is refused or taken out', () => {
  const asset = { id: 'a', layers: [] }
  // A tiny file with an ellipse repeated a billion times: small to fetch, but far too much to
  // draw.
  const bomb = { ty: 4, shapes: [{ ty: 'el' }, { ty: 'rp', c: { a: 0, k: 1e9 } }] }
  // Each row names the exact words wanted, as lottieFault answers only the first reason. The
  // framerate '30' passes as text, so that row fails for its 0 frames. In the last row an asset
  // shows itself.
  for (const [change, fault] of [
    [{ v: 5 }, 'Missing version'],
    [{ fr: 0 }, 'Bad framerate'],
    [{ fr: '30', op: 0 }, 'Too many frames (240 max)'],
    [{ layers: Array(81).fill(shape) }, 'Layer count out of range (1-80)'],
    [{ w: 513 }, 'Canvas width out of range'],
    [{ ddd: 1 }, '3D layers not allowed (2D only)'],
    [{ fonts: { list: [{ fPath: 'x' }] } }, 'External webfonts not allowed'],
    [{ assets: [{ id: 'a', u: '' }] }, 'External asset reference (embed images as data URIs)'],
    [{ assets: [{ id: 'a', p: 'HTTPS://else.example/a.png' }] }, 'External asset URL'],
    [{ assets: [{ id: 'a', e: 1, p: ' /\t/else.example/a.png' }] }, 'External asset URL'],
    [{ layers: [{ ty: 6 }] }, 'Layer type 6 not allowed (0-5 only)'],
    [{ layers: [{ ty: 0, refId: 'b' }], assets: [asset] }, 'Dangling precomp ref'],
    [{ layers: [{ ty: 2, refId: 'a' }], assets: [asset] }, 'Images must be embedded (data URI)'],
    [{ layers: [bomb] }, 'Too much to draw at once'],
    [{ layers: [{ ty: 0, refId: 'a' }], assets: [{ id: 'a', layers: [{ refId: 'a' }] }] }, 'Too much to draw at once'],
  ] as const)
    expect(lottieFault({ ...plain, ...change }), fault).toBe(fault)
  // What the studio builds must pass the same rules as an import.
  for (const name of Object.keys(ST_BUILDERS) as (keyof typeof ST_BUILDERS)[])
    expect(lottieFault(composed(name, ST_PALS.ice)), name).toBeUndefined()
})

test('an import is fetched with care, cleaned and kept', async () => {
  // A numeric x belongs to easing and has to survive the cleaning.
  const eased = { t: 0, i: { x: 0.8, y: 0.8 } }
  // Three things to take out: one cl and two x that hold text.
  const dirty = { ...plain, layers: [{ ...shape, cl: 'app', ks: { o: { x: 'alert(1)', k: [eased] }, r: { x: 'b' } } }] }
  // The deep page is put together as text, because JSON.stringify would itself fail on 50,000
  // nested arrays.
  const { ann, bring, onDisk, world, pages } = await withPages({
    'https://a.example/a.JSON?v=2': 'https://a.example/b.json',
    'https://a.example/b.json': dirty,
    'https://a.example/down.json': 'http://a.example/b.json',
    'https://a.example/round.json': 'https://a.example/round.json',
    'https://a.example/own.json': new outside.Unreached('private'),
    'https://a.example/deep.json': JSON.stringify(plain).replace(
      '{',
      `{"deep":${'['.repeat(50_000)}${']'.repeat(50_000)},`,
    ),
  })
  const say = async (name: string) => (await bring(`https://a.example/${name}`)).error
  // Refused for its form, before anything is fetched.
  expect((await bring('http://a.example/a.json')).error).toBe('Give an https:// .json URL')
  // The first address is https, so this shows that the target of a redirect is tested too.
  expect(await say('down.json')).toBe('Only https:// URLs can be imported')
  // Three redirects are followed; the fourth is refused.
  expect(await say('round.json')).toBe('Too many redirects')
  expect(await say('own.json')).toBe('Import host is not public')
  expect(await say('gone.json')).toBe('Import source answered 404')
  // The source parses, but is too deep to be walked, and cleaned turns that error into a plain
  // refusal.
  expect(await say('deep.json')).toBe('Import failed')

  // The first import that counts today: the failed ones above never reached storeLottie.
  const { path, stripped } = await bring('https://a.example/a.JSON?v=2')
  expect(stripped).toBe(3)
  const kept = JSON.parse(readFileSync(onDisk(path), 'utf8'))
  expect(kept).toMatchObject({ _bmStripped: 3, layers: [{ ks: { o: { k: [eased] }, r: {} } }] })
  // toMatchObject overlooks extra keys, so the text itself is searched for what should be gone.
  expect(JSON.stringify(kept)).not.toMatch(/alert|"cl"/)
  expect((await fetch(world.address + path)).status).toBe(200)

  // However many are under way at once, a day has five.
  pages['https://a.example/c.json'] = plain
  // All seven may pass the route's early check while the count is still low. The second check in
  // storeLottie holds the limit.
  const all = await Promise.all(Array.from({ length: 7 }, () => bring('https://a.example/c.json')))
  // Four, because one of the day's five is already used.
  expect(all.filter(({ ok }) => ok)).toHaveLength(4)
  expect(all.find(({ error }) => error)?.error).toBe('5 imports/day — back tomorrow')
  expect(ann.record.lotDay?.n).toBe(5)
  // Files made in the same millisecond still need names of their own, or one would overwrite
  // another.
  expect(new Set(ann.record.lottieFiles?.map(({ f }) => f)).size).toBe(5)
})

test('the studio makes what the words speak of, and dresses its maker', async () => {
  // 'abc' shows what comes out when no word is known. The palette of 'string lights' isn't
  // compared.
  for (const [words, builder, pal] of [
    ['Pink sakura storm', 'petals', 'pink'],
    ['neon sunset', 'speed', 'gold'],
    ['string lights', 'rings', 'blue'],
    ['abc', 'twinkle', 'blue'],
  ])
    expect(studioPick(words ?? ''), words).toMatchObject({ builder, ...(words !== 'string lights' && { pal }) })

  const { world, ann, onDisk } = await withPages()
  const make = async (prompt: string, wear?: string) => (await ann.post('/api/lottie/studio', { prompt, wear })).body
  expect((await make('  ')).error).toBe('Describe the deco (e.g. "pink sakura storm")')
  // Ann's frame perk lets her use the studio, but not wear the result as a background.
  expect((await make('snow', 'banner')).error).toBe('Backgrounds need any banner or Big Uploads perk')
  const first = await make('pink sakura storm', 'avatar')
  expect(first).toMatchObject({ ok: true, builder: 'petals', palette: 'pink', worn: 'avatar' })
  // Wearing it as an avatar writes its address into her record.
  expect(ann.record.lottie).toBe(first.path)
  expect(JSON.parse(readFileSync(onDisk(first.path), 'utf8')).layers).toHaveLength(7)

  // The eleventh takes the oldest one's place.
  const before = storeBytes(world)
  // Nine invented entries and the first real one make ten, so the next animation pushes out the
  // first, which is the oldest.
  ann.record.lottieFiles?.push(...Array.from({ length: 9 }, (_, i) => ({ f: `old${i}.json`, at: '' })))
  expect(await make('snow', 'hat')).toMatchObject({ ok: true, worn: 'hat' })
  expect(ann.record.lottieFiles).toHaveLength(10)
  // Leaving the list also deletes the file, as the shop has no proposal for it.
  expect(existsSync(onDisk(first.path))).toBe(false)
  expect(storeBytes(world)).toBeGreaterThan(0)
  // One file came and one went, and the store's byte count must have followed.
  expect(storeBytes(world)).not.toBe(before)

  // A full world asks the others.
  world.store.storeBytes = STORE_CAP
  // With no other world to take the file, keeping it fails after the day was already counted.
  expect((await make('snow')).error).toBe('this world is full — try another world')
  // Two, not three: storeLottie gives back the count of an animation that couldn't be kept.
  expect(ann.record.studioDay?.n).toBe(2)
  // Stands in for another world that takes the file and answers with its own address.
  elsewhere(world).storeForward = async (kind, _content, name) => `https://other.example/uploads/${kind}/${name}`
  expect((await make('snow')).path).toMatch(/^https:\/\/other\.example\/uploads\/lottie\/st_/)
})

test('members propose what is theirs; staff put it on sale, and its file stays', async () => {
  const { world, founder, ann, onDisk } = await withPages()
  const bob = await world.member('bob')
  const propose = async (body: object, who = ann) => (await who.post('/api/shop/proposals', body)).body
  const decide = async (id: string, body: object) => (await founder.post(`/api/shop/proposals/${id}/decide`, body)).body
  const { path } = (await ann.post('/api/lottie/studio', { prompt: 'snow' })).body
  // Only the opening bytes of a GIF, placed straight in the upload folder and not under lottie.
  await writeFile(join(world.settings.uploadDir, 'ring.gif'), 'GIF89a')
  const mist = { kind: 'effect', name: 'Mist', template: 'voidmist', rights: true }
  // The art path with '..' is refused although a ring.gif lies in the upload folder.
  for (const [body, error] of [
    [{ kind: 'hat' }, 'kind must be deco, banner, frame, effect, or plate'],
    [{ kind: 'deco', name: 'ab' }, 'Name it (3-40 chars, your @name is credited)'],
    [{ kind: 'deco', name: 'Snow', path: '/uploads/lottie/other.json' }, 'That file is not yours'],
    [
      { kind: 'frame', name: 'Ring', art: '/uploads/../ring.gif', rights: true },
      'Art file not found on this world — upload it here first',
    ],
    [
      { kind: 'frame', name: 'Ring', art: '/uploads/ring.gif' },
      'Confirm it is YOUR art or freely licensed (rights:true)',
    ],
  ] as const)
    expect((await propose(body)).error, error).toBe(error)

  // The query is dropped from the stored path, and a studio animation needs no word about rights.
  const { proposal } = await propose({ kind: 'deco', name: 'Snow', path: `${path}?v=2` })
  expect(proposal).toMatchObject({ path, status: 'pending', rights: true })
  // The same file counts as a duplicate even under another kind.
  expect((await propose({ kind: 'banner', name: 'Snow', path })).error).toBe('Already proposed')
  const ring = (await propose({ kind: 'frame', name: 'Ring', art: '/uploads/ring.gif', rights: true })).proposal
  const effect = (await propose(mist)).proposal
  // Duplicates are looked for across members, not only among one's own.
  expect((await propose(mist, bob)).error).toBe('Already proposed')
  // Snow, Ring and Mist are waiting, so a fourth is refused although its template is new.
  expect((await propose({ ...mist, template: 'emberfall' })).error).toBe('3 pending proposals max')
  expect((await bob.get('/api/shop/proposals')).body).toEqual({ error: 'staff only' })
  expect((await founder.get('/api/shop/proposals')).body.proposals).toHaveLength(3)

  const before = ann.record.diamonds
  // A price of 10 is raised to 50, and further down 9,999 is lowered to 5,000.
  const { perk } = await decide(proposal.id, { approve: true, price: 10 })
  expect(perk).toMatchObject({ kind: 'deco', css: 'bubble', lot: path, price: 50, community: true, by: 'ann' })
  expect(ann.record.entitlements).toContain(perk.id)
  // The list must match in length, so the bounty of 250 was paid exactly once.
  expect(ann.record).toMatchObject({
    diamonds: before + 250,
    diamondTx: [{ amount: 250, reason: `forge:bounty:${perk.id}` }],
  })
  // A proposal can be decided only once, so a second approval can't pay again.
  expect((await decide(proposal.id, { approve: true })).error).toBe('proposal not found')
  expect((await decide(ring.id, { approve: true, price: 9_999 })).perk).toMatchObject({
    art: '/uploads/ring.gif',
    price: 5_000,
  })
  // Without approve it is turned down, and the answer has no perk.
  expect(await decide(effect.id, {})).toEqual({ ok: true })
  // Once rejected, the same template is free to be proposed again, by Bob too.
  expect((await propose(mist, bob)).ok).toBe(true)

  // Ten newer ones push it off its maker's list, not out of the shop.
  ann.record.lottieFiles?.push(...Array.from({ length: 10 }, (_, i) => ({ f: `new${i}.json`, at: '' })))
  // The list now holds twelve for a moment, so the two oldest go, the one on sale among them.
  await ann.post('/api/lottie/studio', { prompt: 'rain' })
  expect(ann.record.lottieFiles?.some(({ f }) => path.endsWith(f))).toBe(false)
  // dropAnimation leaves the file alone because a proposal that wasn't rejected points to it.
  expect(existsSync(onDisk(path))).toBe(true)
})

test('every animation that the catalogue names is there, and fit to be played', async () => {
  const { world, ann } = await withPages()
  const { perks } = (await ann.get('/api/perks')).body
  const { items, count } = (await world.anyone.get('/lottie/index.json')).body
  const files = new Set(items.map(({ file }: { file: string }) => `/lottie/${file}`))
  // The address of a gallery perk is made from its id: lot_a_b_c becomes /lottie/a/b-c.json. Other
  // perks give their lot, or nothing.
  const lots = perks.flatMap(({ id, kind, lot }: { id: string; kind: string; lot?: string }) =>
    kind === 'lottie' ? id.replace(/^lot_([a-z]+)_([a-z]+)_(.*)$/, '/lottie/$1/$2-$3.json') : (lot ?? []),
  )
  // Keeps the next check from passing on an empty list.
  expect(lots.length).toBeGreaterThan(300)
  expect(lots.filter((lot: string) => !files.has(lot))).toEqual([])
  expect(count).toBe(items.length)
  // Each one is really drawn, and must have as many layers as the index says.
  for (const { file, layers } of items) {
    const drawn = (await world.anyone.get(`/lottie/${file}`)).body
    expect(lottieFault(drawn), file).toBeUndefined()
    expect(drawn.layers, file).toHaveLength(layers)
  }
  // Every plain object inherits a constructor, so a careless lookup by name would find something
  // here.
  expect((await fetch(`${world.address}/lottie/anime/constructor-gold.json`)).status).toBe(404)
})
