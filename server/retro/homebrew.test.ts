import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

/** A world whose homebrew database is a stand-in that answers from these pages. */
async function withDatabase(pages: Record<string, string | number>) {
  const asked: string[] = []
  const server = createServer(({ url = '', method }, answer) => {
    asked.push(`${method} ${url}`)
    const page = pages[url] ?? 404
    answer.writeHead(typeof page === 'number' ? page : 200).end(typeof page === 'number' ? '' : page)
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const outside = { homebrewService: address, homebrewFiles: address, privateWorlds: [address] }
  const world = await openTestWorld(outside)
  const ann = await world.member('ann')
  return { ann, asked, address, ask: async (path: string) => (await ann.get(`/api/retro/${path}`)).body }
}

const searchPage = (title: string, platform: string) =>
  `/api/search?title=${title}&type=game&platform=${platform}&page_elements=10`

test('the database is searched thirty times a day, and only answers count', async () => {
  const entries = [
    {
      ...{ title: 'Lake', developer: ['Ann', 'Bob'], license: 'MIT', slug: 'lake' },
      files: [{ filename: 'notes.txt' }, { filename: 'lake.gb', playable: true }],
    },
    { slug: 'sea', developer: 0, gameLicense: 'Zlib', files: [{ filename: 'sea.gb' }] },
    { title: 'Nothing to play', slug: 'air', files: [] },
  ]
  const { ann, ask } = await withDatabase({
    [searchPage('lake', 'GB')]: JSON.stringify({ entries }),
    [searchPage('odd', 'NES')]: 'no JSON',
    [searchPage('down', 'GBA')]: 503,
  })
  expect((await ask('search?q=lake&sys=snes')).entries).toEqual([
    { title: 'Lake', dev: 'Ann, Bob', license: 'MIT', sys: 'GB', slug: 'lake', file: 'lake.gb', repo: '' },
    { title: 'untitled', dev: '0', license: 'Zlib', sys: 'GB', slug: 'sea', file: 'sea.gb', repo: '' },
  ])
  for (const [query, error] of [
    ['q=<lake>', 'Search letters/numbers, up to 40 chars'],
    ['q=odd&sys=NES', 'Hub search failed'],
    ['q=down&sys=gba', 'Hub answered 503'],
  ])
    expect((await ask(`search?${query}`)).error).toBe(error)
  expect(ann.record.retroDay?.n).toBe(1)
  if (ann.record.retroDay) ann.record.retroDay.n = 30
  expect((await ask('search?q=<')).error).toBe('30 Hub searches/day')
  if (ann.record.retroDay) ann.record.retroDay.d = '2020-01-01'
  expect((await ask('search?q=lake')).entries).toHaveLength(2)
})

test("a game is found on either branch of its author's folder, and nowhere else", async () => {
  const { ask, asked, address } = await withDatabase({
    '/gbadev-org/games/main/entries/lake/out/a%20boat.GBA': 'bytes',
  })
  expect(await ask('rom?slug=lake&file=out/a%20boat.GBA&sys=gba')).toEqual({
    ok: true,
    url: `${address}/gbadev-org/games/main/entries/lake/out/a boat.GBA`,
  })
  expect(asked).toEqual([
    'HEAD /gbadev-org/games/master/entries/lake/out/a%20boat.GBA',
    'HEAD /gbadev-org/games/main/entries/lake/out/a%20boat.GBA',
  ])
  for (const file of ['a.zip', '../a.gb', 'a/../../../../../other/games/main/a.gb', 'a?b.gb'])
    expect((await ask(`rom?slug=lake&file=${encodeURIComponent(file)}`)).error, file).toBe('bad slug/file')
  expect((await ask('rom?slug=lake&file=a.gb')).error).toMatch(/^ROM not found/)
  expect(asked).toHaveLength(4)
})
