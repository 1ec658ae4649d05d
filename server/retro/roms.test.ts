/*
 * Takes shared games through the library, the shop and the starter shelf, and checks the answers
 * along with what the store and the upload folder hold afterwards. Each test opens a world of its
 * own through `withMaker`, with three parts to play: the founder acts as staff, the maker has the
 * title that sharing asks for, and ann has neither. Within a test the steps build on one another,
 * so their order counts: a game shared early is searched, sold or deleted later, and the sums at
 * the end include what came before.
 */
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { STORE_CAP, storeBytes } from '../core/managed-storage.ts'
import { openTestWorld } from '../test-world.ts'
import { bytes, share } from './test-forms.ts'

/**
 * `files` reads the folder anew at each call and gives an empty list while the folder does not
 * exist, as in a world where nothing was shared yet.
 */
async function withMaker() {
  const world = await openTestWorld()
  const [founder, maker, ann] = [await world.member('founder'), await world.member('maker'), await world.member('ann')]
  maker.record.title = 'ROMs'
  const folder = join(world.settings.uploadDir, 'roms')
  return { world, founder, maker, ann, files: () => (existsSync(folder) ? readdirSync(folder) : []) }
}

test('a game is shared, found, played by others, and deleted by its owner or staff', async () => {
  const { world, founder, maker, ann, files } = await withMaker()
  // The brackets are cut from the name. `no such` is no known system, so the ending decides, in
  // lower case: `.GBC` leads to `mgba-gbc`.
  const { rom } = await share(world, maker, 'Lake <Race>.GBC', { sys: 'no such', content: bytes(300) })
  expect(rom).toMatchObject({ name: 'Lake Race.GBC', sys: 'mgba-gbc', ext: 'gbc', by: 'maker', size: 300 })
  expect(rom.url).toMatch(/^\/uploads\/roms\/rom_\w+_\w{6}\.gbc$/)
  expect(storeBytes(world)).toBe(300)
  const played = await fetch(world.address + rom.url)
  expect((await played.arrayBuffer()).byteLength).toBe(300)
  // As an attachment the file is downloaded by a browser and not shown as a page.
  expect(played.headers.get('content-disposition')).toMatch(/^attachment/)

  // A name without a dot gets the ending `rom` and the fallback system. A known system in the form
  // beats the ending, and 70 letters are cut to 60. `constructor` is a property that plain objects
  // inherit, so it shows that an ending is looked up among the listed ones alone.
  for (const [file, given, kept] of [
    ['game', {}, { sys: 'mgba-gb', ext: 'rom' }],
    ['game.zip', { sys: 'fbneo', name: 'x'.repeat(70) }, { sys: 'fbneo', name: 'x'.repeat(60) }],
    ['x.constructor', { name: 'odd one' }, { sys: 'mgba-gb', ext: 'constructor' }],
  ] as const)
    expect((await share(world, maker, file, given)).rom, file).toMatchObject(kept)

  const list = async (query: string, who = ann) =>
    (await who.get(`/api/roms?${query}`)).body.roms.map((own: { name: string }) => own.name)
  expect(await list('q=LAKE')).toEqual(['Lake Race.GBC'])
  // The word also matches the uploader's name. The answer comes newest first, and the filter by
  // system leaves out the `mgba-gbc` and `fbneo` games.
  expect(await list('q=maker&sys=mgba-gb')).toEqual(['odd one', 'game'])
  expect(await list('mine=1')).toEqual([])
  expect((await ann.delete(`/api/roms/${rom.id}`)).body.error).toBe('yours or staff only')
  expect((await founder.delete(`/api/roms/${rom.id}`)).body).toEqual({ ok: true })
  expect((await maker.delete(`/api/roms/${rom.id}`)).status).toBe(404)
  // The 300 bytes of the deleted game are given back; 120 bytes in three files remain from the
  // loop above.
  expect([storeBytes(world), files().length]).toEqual([120, 3])
})

test('what may not be shared leaves nothing behind', async () => {
  const { world, maker, ann, files } = await withMaker()
  // One byte above the limit, so the upload is cut off while it is read.
  const tooBig = bytes(64 * 1_024 ** 2 + 1)
  const ATTACH = 'Attach a file (64MB max — exe/bat/ps1 and friends refused)'
  // `game.gb.SCR. ` is caught because dots and blanks at the end are dropped and the rest is put
  // in lower case before the look-up. The name ` <"> ` has nothing left once its signs are cut.
  // For ann the size comes before the missing title: the form is read to its end first, and her
  // right to share is judged after that.
  for (const [who, file, given, status, error] of [
    [maker, '', {}, 400, ATTACH],
    [maker, 'game.exe', {}, 400, ATTACH],
    [maker, 'game.gb.SCR. ', {}, 400, ATTACH],
    [maker, 'game.gb', { name: ' <"> ' }, 400, 'Name it (3-60 chars)'],
    [maker, 'game.gb', { content: tooBig }, 413, 'ROM must be under 64MB'],
    [ann, 'game.gb', { content: tooBig }, 413, 'ROM must be under 64MB'],
    [ann, 'game.gb', {}, 403, 'ROM sharing needs the ROMs title (ask staff) or staff rank'],
  ] as const)
    expect(await share(world, who, file, given), `${file} ${error}`).toEqual({ status, error })

  // Up to the cap it is kept here; one byte more would need another world.
  world.store.storeBytes = STORE_CAP - 40
  expect((await share(world, maker, 'last.gb')).status).toBe(200)
  expect(await share(world, maker, 'more.gb')).toEqual({ status: 507, error: 'this world is full — try another world' })
  // One record and one file, both of `last.gb`: neither the refusals in the loop nor the full
  // world left anything.
  expect([world.store.roms?.length, files().length]).toEqual([1, 1])
})

test('makers sell their games: staff admit them, buyers pay once, and only they get the address', async () => {
  const { world, founder, maker, ann } = await withMaker()
  const { rom } = await share(world, maker, 'lake.gb')
  const offer = async (price?: unknown, who = maker) => (await who.post('/api/romshop', { romId: rom.id, price })).body
  expect((await offer(100, ann)).error).toBe('your own shared ROM only')
  // Above the highest price, so it is set to that: 50,000.
  const { listing } = await offer(99_999)
  expect(listing).toMatchObject({ price: 50_000, status: 'pending' })
  // The first offer still waits for staff, and that already blocks a second.
  expect((await offer()).error).toBe('already listed')
  const decide = async (body: object, who = founder) => (await who.post(`/api/romshop/${listing.id}/decide`, body)).body
  expect((await decide({}, maker)).error).toBe('staff only')
  // Each row starts from the price the row before it left. 0 and `abc` count as no price and keep
  // 50,000; 0.5 is floored to 0 and raised to 10; the last row leaves 105, on which the sums below
  // rest.
  for (const [price, set] of [
    [0, 50_000],
    ['abc', 50_000],
    [0.5, 10],
    [12.9, 12],
    [105, 105],
  ])
    expect((await decide({ approve: true, price })).listing.price, String(price)).toBe(set)

  const shop = async (who = ann) => (await who.get('/api/romshop')).body
  const onShelf = async (query = '') => (await maker.get(`/api/roms${query}`)).body.roms.length
  expect((await shop()).listings).toMatchObject([{ name: 'lake.gb', owned: false, url: null }])
  // Once live, the game is gone from the open library, even for its maker, who still finds it
  // among their own.
  expect([await onShelf(), await onShelf('?mine=1')]).toEqual([0, 1])

  const buy = async (who = ann) => (await who.post(`/api/romshop/${listing.id}/buy`)).body
  Object.assign(ann.record, { diamonds: 100 })
  Object.assign(maker.record, { diamonds: 0 })
  expect((await buy()).error).toBe('Need 105💎 (you have 100💎)')
  expect((await buy(maker)).error).toBe('that is yours already')
  ann.record.diamonds = 300
  // Two clicks are one purchase.
  const both = await Promise.all([buy(), buy()])
  // 300 less 105 is 195, and a twentieth of 105, rounded down, is 5. Either click may be served
  // first, so the two answers are looked for in any order.
  expect(both).toContainEqual({ ok: true, balance: 195, fee: 5 })
  expect(both).toContainEqual({ ok: true, balance: 195, owned: true })
  // 105 less the fee of 5, and paid once, though two requests came.
  expect(maker.record.diamonds).toBe(100)
  expect((await shop()).listings[0]).toMatchObject({ owned: true, url: rom.url })
  expect((await shop(maker)).mine).toMatchObject([{ status: 'live', sales: 1 }])

  // The listing itself stays in the store; the shop passes over it because its game is gone.
  await maker.delete(`/api/roms/${rom.id}`)
  expect((await shop()).listings).toEqual([])
  expect((await buy(founder)).error).toBe('not for sale')
})

test('staff keep the starter shelf; what others share waits for them', async () => {
  const { world, founder, maker, ann } = await withMaker()
  const told: unknown[] = []
  world.when('startersChanged', ({ starters }) => told.push(starters))
  const shelf = async () => (await ann.get('/api/retro/starters')).body
  const post = async (path: string, body = {}, who = founder) =>
    (await who.post(`/api/retro/starters${path}`, body)).body
  const slot = { n: 'One', s: 'mgba-gb', u: '/roms/one.gb' }

  const first = await shelf()
  expect([first.starters.length, first.custom]).toEqual([8, false])
  expect((await post('', { list: [] }, ann)).error).toBe('staff only')
  // `/roms/../a` fails because just one plain name may follow the folder, the `http` address
  // because its host is not a local one, and the last because of the quote.
  for (const [list, error] of [
    [{}, 'list[] of {n, s, u} required'],
    [Array(25).fill(null), '24 max'],
    [[{ n: 'One' }], 'each needs n/s/u strings (or null for empty slot)'],
    [[{ ...slot, s: 'chess' }], 'bad system: chess'],
    ...['javascript:alert(1)', 'http://else.example/a.gb', '/roms/../a', 'https://a.example/"'].map((u) => [
      [{ ...slot, u }],
      'url must be /roms/…, /uploads/roms/…, https://… (http LAN ok) or empty',
    ]),
  ])
    expect((await post('', { list })).error, JSON.stringify(list)).toBe(error)
  // Refused lists are not announced to the peers.
  expect(told).toEqual([])

  const lan = { ...slot, u: 'http://192.168.1.2/a.gb' }
  // A slot without a name is taken in, but reads back as null.
  expect((await post('', { list: [slot, null, lan, { ...slot, n: '' }] })).starters).toEqual([slot, null, lan, null])
  expect((await post('/clear', { what: 'all' })).starters).toEqual([])
  // A wiped shelf stays empty and does not fall back on the eight defaults. `custom` is false as
  // there is no slot in it.
  expect(await shelf()).toEqual({ starters: [], custom: false })

  // Into a slot of a shelf without any.
  const filled = await share(world, founder, 'two.gb', { to: '/api/retro/starters/upload', slot: 2, name: 'Two' })
  // The shelf was empty, so slots 0 and 1 are filled with placeholders to reach slot 2.
  expect(filled.starters.map(({ n }: { n: string }) => n)).toEqual(['(empty slot)', '(empty slot)', 'Two'])
  expect(filled.url).toMatch(/^http:\/\/localhost:\d+\/uploads\/roms\//)

  const { rom } = await share(world, maker, 'three.gb')
  expect((await ann.get('/api/retro/starters/pending')).status).toBe(403)
  expect((await founder.get('/api/retro/starters/pending')).body.pending).toMatchObject([{ id: rom.id, by: 'maker' }])
  const approved = (await post('/approve', { id: rom.id })).starters
  // The proposal holds a bare path; the world's own address is put before it when the shelf is
  // read, since the file lies here.
  expect(approved[0]).toEqual({ n: 'three.gb', s: 'mgba-gb', u: `http://localhost:0${rom.url}` })
  // Approving took the proposal out of the queue, so there is nothing left to reject.
  expect((await post('/reject', { id: rom.id })).error).toBe('proposal not found')
  // The founder's own go there at once.
  await share(world, founder, 'four.gb')
  expect((await shelf()).starters[0].n).toBe('four.gb')

  expect((await post('/publish')).error).toBe('home world URL not configured')
  Object.assign(world.settings, { publicUrl: 'https://home.example' })
  const { count, starters } = await post('/publish')
  // Publishing takes the founder's own games, newest first. The maker's `three.gb` is not among
  // them, although it stood on the shelf.
  expect([count, starters.map(({ n }: { n: string }) => n)]).toEqual([2, ['four.gb', 'Two']])
  expect(starters[0].u).toMatch(/^https:\/\/home\.example\/uploads/)
  expect((await post('/clear', { what: 'defaults' })).starters).toEqual(first.starters)
  expect(told.at(-1)).toEqual(first.starters)
})
