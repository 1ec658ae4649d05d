/*
 * Plays through the proof that a profile on Steam, GitHub or Twitch belongs to a member: a code is
 * given out, put on a page, and looked for there. `withPages` answers in place of `fetchPublic`
 * from a table of addresses, so no request leaves the machine, and a test changes what a service
 * shows by writing to `pages` between two calls. The Steam card is tested the same way, with and
 * without an API key.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import * as outside from '../core/fetch-public.ts'
import { openTestWorld } from '../test-world.ts'
import { steamCard } from './steam.ts'

const ID = '76561198000000001'
const EXPIRED = 'challenge expired — get a fresh code first'
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString()

/** A world in which only these addresses answer, and what was asked for. */
async function withPages(pages: Record<string, string | undefined>) {
  const asked: string[] = []
  // The spy sits on the module's namespace, hence the `* as outside` import: that way it also
  // catches the calls made by the server code.
  const spy = vi.spyOn(outside, 'fetchPublic').mockImplementation(async (_world, address) => {
    asked.push(address)
    const page = pages[address]
    if (page === undefined) return new Response(null, { status: 404 })
    // A page that starts with 'https:' stands for a redirect to that address, anything else for
    // the body of a 200. The target is then asked for as well and needs an entry of its own.
    return page.startsWith('https:')
      ? new Response(null, { status: 302, headers: { location: page } })
      : new Response(page)
  })
  // Runs after a failed test too, so the next one does not inherit the spy.
  onTestFinished(() => spy.mockRestore())
  const world = await openTestWorld()
  // `pages` is handed back as the very object that the spy reads, so later entries take effect at
  // once.
  return { world, ann: await world.member('ann'), pages, asked }
}

test('a Steam profile is someone’s once their code stands in its summary', async () => {
  const { world, ann, pages } = await withPages({})
  const verify = (steamId?: string) => ann.post('/api/auth/steam/verify', { steamId })
  expect((await verify(ID)).body).toEqual({ error: EXPIRED })
  const { code } = (await ann.post('/api/auth/steam/challenge')).body
  expect(code).toMatch(/^BRIMLAKE-[A-HJ-NP-Z2-7]{6}$/)
  expect((await verify()).body).toEqual({ error: 'enter your Steam ID / custom name first' })
  expect((await verify('../x')).status).toBe(404)
  // 'lake' is a custom name, which first has to lead to an ID. No page answers for it yet, so this
  // ends in 404.
  expect((await verify('lake')).status).toBe(404)

  const address = `https://steamcommunity.com/profiles/${ID}?xml=1`
  pages['https://steamcommunity.com/id/lake?xml=1'] = `<profile><steamID64>${ID}</steamID64></profile>`
  // The name now leads to the ID, but the page with the summary is not there, which is a 502.
  expect((await verify('lake')).status).toBe(502)
  // Someone else's site does not vouch for it.
  pages[address] = 'https://elsewhere.example/'
  pages['https://elsewhere.example/'] = `<summary>${code}</summary>`
  // `pageText` gives up at a redirect to another origin, so the right code on that page is never
  // read.
  expect((await verify('lake')).status).toBe(502)
  pages[address] = '<summary><![CDATA[No information given.]]></summary>'
  expect((await verify('lake')).body.error).toMatch(/^code not found in that Steam summary/)

  // This redirect stays on the same site and is followed. The code counts in small letters too.
  pages[address] = 'https://steamcommunity.com/id/lake/?xml=1'
  pages['https://steamcommunity.com/id/lake/?xml=1'] = `<summary><![CDATA[Hi! ${code.toLowerCase()}]]></summary>`
  const challenge = { code, at: ago(31) }
  // The record holds this same object, so setting `at` below moves the stored challenge. A code
  // lasts 30 minutes: 31 is too old, 29 still passes. The failed tries before did not use it up.
  ann.record.steamChallenge = challenge
  expect((await verify('lake')).body).toEqual({ error: EXPIRED })
  challenge.at = ago(29)
  expect((await verify('lake')).body).toEqual({ ok: true, steamVerified: ID })
  expect(ann.record).toMatchObject({ steamId: 'lake', steamVerified: ID, steamChallenge: null })

  // Unlinking takes back the proof but not the name that was typed in, so the card still has a
  // link to show.
  await ann.post('/api/auth/steam/unlink')
  expect(ann.record).toMatchObject({ steamId: 'lake', steamVerified: '' })
  expect(await steamCard(world, ann.record)).toMatch(
    /^🎮 \*\*ann\*\* on Steam: https:\/\/steamcommunity.com\/id\/lake\n\(Add/,
  )
})

test('the Steam card tells of the last games only with the person’s own key', async () => {
  const key = 'ab'.repeat(16)
  const api = 'https://api.steampowered.com'
  const { world, ann, pages } = await withPages({})
  expect(await steamCard(world, ann.record)).toBe("🎮 **ann** hasn't linked Steam — Profile → Steam ID.")
  expect((await ann.patch('/api/auth/me', { steamKey: 'my key' })).body.error).toMatch('32 hex chars')
  const { body } = await ann.patch('/api/auth/me', { steamId: 'lake', steamKey: key })
  // Searches the whole answer as text, so the key would be found under whatever field it turned
  // up.
  expect(JSON.stringify(body)).not.toContain(key)
  expect(await steamCard(world, ann.record)).toMatch('(Add a Steam API key')

  // With a custom name two calls are needed: this one turns 'lake' into the ID, and the next asks
  // for the games of that ID.
  pages[`${api}/ISteamUser/ResolveVanityURL/v1/?key=${key}&vanityurl=lake`] = `{"response":{"steamid":"${ID}"}}`
  const recent = `${api}/IPlayerService/GetRecentlyPlayedGames/v1/?key=${key}&steamid=${ID}&count=3`
  // Playtimes are in minutes: 0, 100, 200 and 300. The 100 of 'Boats' is 1.67 hours and shows as
  // 2h. A fourth game comes back although three were asked for.
  const games = ['Fish', 'Boats', 'Nets', 'Hooks'].map((name, i) => ({ name, playtime_2weeks: 100 * i }))
  pages[recent] = JSON.stringify({ response: { games } })
  // After the second dot `[^·]+$` allows no other, so the card has to stop at three games.
  expect(await steamCard(world, ann.record)).toMatch(
    /\n🕹️ Recently: \*\*Fish\*\* \(0h\/2wk\) · \*\*Boats\*\* \(2h\/2wk\) · [^·]+$/,
  )
})

test('other profiles are linked by a code for one handle, wherever the service shows it', async () => {
  const { ann, pages, asked } = await withPages({})
  // Without a `code` the request hands one out, with it the page is searched. `given` is spread
  // last and so replaces the defaults.
  const link = (given: object) => ann.post('/api/auth/linkverify', { provider: 'github', handle: 'alice', ...given })
  const required = { error: 'provider (github/youtube/twitch) + handle required' }
  // Plain objects inherit a property named 'constructor', so a bare look-up in a table of
  // providers would find something for it.
  for (const wrong of [{ provider: 'constructor' }, { handle: ' ' }]) expect((await link(wrong)).body).toEqual(required)
  const { code, note } = (await link({})).body
  expect(note).toBe(
    'Paste this into your GitHub profile README, wait a minute, then verify again with the same handle + code.',
  )
  // The code belongs to the handle exactly as it was written, capitals included.
  expect((await link({ code, handle: 'Alice' })).body).toEqual({ error: EXPIRED })
  expect((await link({ code: 'BRIMLAKE-0000' })).body).toEqual({ error: 'code mismatch' })
  expect((await link({ code })).body.error).toBe('code not found there yet (wait a minute, check publicity)')
  // The failed try has asked at more than one address. The code goes only on the second, so the
  // search has to carry on past a first page that is not there.
  const [, master] = asked
  pages[master ?? ''] = `# Alice\n${code.toLowerCase()}`
  expect((await link({ code: ` ${code.toLowerCase()} ` })).body).toEqual({
    ...{ ok: true, linked: { github: { handle: 'alice', at: expect.any(String) } } },
  })
  expect((await ann.get(`/api/users/${ann.id}`)).body.user.linked.github.handle).toBe('alice')

  const tv = { provider: 'twitch', handle: 'a/b' }
  const second = (await link(tv)).body.code
  expect((await link({ ...tv, code: second })).body.error).toMatch('Twitch often blocks bots')
  // The slash is encoded, so a handle can't lead to another path on the site.
  expect(asked.at(-1)).toBe('https://www.twitch.tv/a%2Fb/about')
})
