/** From the log-in to the app's frame and back: what becomes of a token, whatever its world says. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { removeMember } from '../server/guilds/members.ts'
import { caller, openTestWorld, PASSWORD } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * The client files come from the directory that the test run provides as 'installation', so the
 * browser gets the page and the API from one address.
 */
const openWorld = (publicUrl = '') => openTestWorld({ publicDir: `${inject('installation')}/public`, publicUrl })
type World = Awaited<ReturnType<typeof openWorld>>

/** A browser that holds a token from an earlier visit, and counts how often its page loads. */
async function returning(world: World, token: string) {
  const page = await openPage()
  // The clock must be installed before the page loads, so that the page's own timers can be jumped
  // with fastForward. Between jumps, time runs on as usual.
  await page.clock.install()
  await page.addInitScript((token) => {
    // An init script runs at every load, before the page's own scripts. The token is therefore
    // written at the first load only; otherwise a reload would bring back a token that the app had
    // just dropped. sessionStorage outlives a reload, so the count goes from nothing to 1, then to
    // 2.
    if (!sessionStorage.getItem('loads')) localStorage.setItem('brimlake_token', token)
    sessionStorage.setItem('loads', `${Number(sessionStorage.getItem('loads')) + 1}`)
  }, token)
  return {
    page,
    open: () => page.goto(world.address),
    loads: () => page.evaluate(() => Number(sessionStorage.getItem('loads'))),
    // Tells only whether a token is left, and how many accounts are remembered. A missing account
    // list reads as an empty object and counts 0.
    kept: () =>
      page.evaluate(() => ({
        token: !!localStorage.getItem('brimlake_token'),
        accounts: Object.keys(JSON.parse(localStorage.getItem('bm_accounts') ?? '{}')).length,
      })),
  }
}

const signedIn = (page: Page, name: string) => page.locator('#you-name', { hasText: name }).waitFor()
const logInShown = (page: Page) => page.locator('#auth-go').waitFor()
/**
 * Several toasts can hold the same words, and a locator that matches more than one element makes
 * waitFor throw, hence the last one.
 */
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()

test('Someone registers, sees who is here, and is still in after a reload', async () => {
  const world = await openWorld()
  const bo = await world.member('bo')
  const page = await openPage()
  await page.goto(world.address)
  await page.getByRole('tab', { name: 'Register' }).click()
  await page.locator('#auth-user').fill('ann')
  await page.locator('#auth-pass').fill(PASSWORD)
  await page.locator('#auth-email').fill('ann@example.org')
  await page.locator('#auth-go').click()
  await signedIn(page, 'ann')
  await page.getByRole('button', { name: 'Harden everything' }).click()
  await noticed(page, 'Hardened')
  // The toast has been awaited by now, so the store is read after the click took effect. One
  // button has to change all of these settings on the server.
  expect(world.store.users.find(({ username }) => username === 'ann')).toMatchObject({
    privacy: { dms: 'friends', friends: 'servers', invites: 'servers' },
    privateProfile: true,
    hideTyping: true,
  })

  // Without exact, a name would also match as part of a longer one.
  const here = (name: string) =>
    page.locator('#member-list').getByRole('button', { name: `Open profile: ${name}`, exact: true })
  await here('ann').waitFor()
  // Bo has no browser here. The socket alone puts him on the list, and closing it takes him off.
  const { socket } = await world.listen(bo)
  await here('bo').waitFor()
  socket.close()
  await here('bo').waitFor({ state: 'detached' })

  // No init script puts a token into this page, so only what the app itself kept can sign ann in
  // again.
  await page.reload()
  await signedIn(page, 'ann')
  await here('ann').waitFor()
})

test('Whoever has no server yet is shown the first steps, finds one, and invites others at its public address', async () => {
  const world = await openWorld('https://owls.example')
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  for (const name of ['Owls', 'Foxes']) await bo.post('/api/guilds', { name, template: 'study' })
  // The loop walks a copy, so a list that shrinks during a removal can't make it skip a guild.
  for (const guild of [...world.store.guilds]) removeMember(world, guild, ann.id)
  const { page, open } = await returning(world, ann.token)
  await open()
  await page.locator('#choice-list').getByRole('button', { name: 'Join Brimlake HQ' }).click()
  await page.locator('#disc-q').fill('owl')
  const found = page.locator('#disc-results > li')
  // Foxes is there as well, so a single result shows that the search filters. The click on Join
  // below also needs exactly one match.
  await expect.poll(() => found.count()).toBe(1)
  await found.getByRole('button', { name: 'Join' }).click()
  await noticed(page, 'Joined Owls')
  await page.getByRole('button', { name: 'Invite people' }).click()
  // The page was opened at the world's local address, yet the link has to carry the public one.
  expect(await page.locator('#invite-link').inputValue()).toMatch(/^https:\/\/owls\.example\/invite\/\w+$/)
})

test('A wrong password is refused in words, and what was typed stays', async () => {
  const world = await openWorld()
  await world.member('ann')
  const page = await openPage()
  await page.goto(world.address)
  await page.locator('#auth-user').fill('ann')
  await page.locator('#auth-pass').fill('wrong horse')
  await page.locator('#auth-go').click()
  // The element may be there before it has anything to say, so the wait is for at least one word
  // character.
  await page.locator('#auth-err', { hasText: /\w/ }).waitFor()
  expect(await page.locator('#auth-user').inputValue()).toBe('ann')
  await page.locator('#auth-pass').fill(PASSWORD)
  await page.locator('#auth-go').click()
  await signedIn(page, 'ann')
})

test('A log-out elsewhere only interrupts the connection; the end of this session leads back to the log-in, once', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  // A second session of the same person. The page holds ann.token, so this one can end without
  // touching the page's own.
  const { body } = await world.anyone.post('/api/auth/login', { username: 'ann', password: PASSWORD })
  const { page, open, loads, kept } = await returning(world, ann.token)
  const connected = () => expect.poll(() => world.gateway.connectionsOf(ann.id).length).toBe(1)
  await open()
  await signedIn(page, 'ann')
  await connected()

  // Ending the other session still drops the page's connection. Its token remains good, so it
  // connects again without a second load.
  await caller(world.address, body.token).post('/api/auth/logout')
  await noticed(page, 'live-connection')
  await page.clock.fastForward(2_000)
  await connected()
  expect(await loads()).toBe(1)

  // noticed is content with any matching toast that is still on the page, so time has to pass
  // before the same words are awaited again.
  await page.clock.fastForward(10_000)
  await ann.post('/api/auth/logout')
  await noticed(page, 'live-connection')
  await page.clock.fastForward(2_000)
  await noticed(page, 'Session expired — please log in again (reloading…)')
  await page.clock.fastForward(1_200)
  await expect.poll(loads).toBe(2)
  await logInShown(page)
  // A page caught in a loop would load again in these ten seconds. The count has to stay at 2: the
  // first visit and one reload.
  await page.clock.fastForward(10_000)
  await noticed(page, 'Session expired — please log in again (one click below)')
  expect([await loads(), await kept()]).toEqual([2, { token: false, accounts: 0 }])
})

test.each([
  { says: 'nothing', answer: undefined, banner: true },
  { says: 'a fault in front of it', answer: { status: 503, body: '<h1>Busy</h1>' }, banner: true },
  { says: 'to come back later', answer: { status: 429, json: { error: 'slow down' } }, banner: false },
  { says: 'something of another server', answer: { status: 200, body: '<h1>Wi-Fi</h1>' }, banner: false },
])('A world that says $says at the start keeps the token, and the app opens once it answers', async (one) => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const { page, open, kept } = await returning(world, ann.token)
  // Without an answer the request is aborted, which the page sees as a network failure. The last
  // case is a success by its status, but its body is HTML instead of an account.
  await page.route('**/api/auth/me', (route) => (one.answer ? route.fulfill(one.answer) : route.abort()))
  await open()
  await logInShown(page)
  expect(await page.locator('#bm-maint > button').count()).toBe(one.banner ? 1 : 0)
  expect(await kept()).toMatchObject({ token: true })
  // Nothing reloads the page from here on. It has to ask again by itself within the five seconds
  // that are skipped.
  await page.unroute('**/api/auth/me')
  await page.clock.fastForward(5_000)
  await signedIn(page, 'ann')
})

test('What someone does while the connection is away, their world hears once they are signed in again', async () => {
  const world = await openWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const { page, open } = await returning(world, ann.token)
  await open()
  await signedIn(page, 'ann')
  const field = page.locator('#composer textarea')
  await field.waitFor()
  await expect.poll(() => world.gateway.connectionsOf(ann.id).length).toBe(1)
  const bos = await world.listen(bo)
  // Bo's connection has to be ready before ann types, or the event could go out with nobody
  // listening.
  await bos.hear('ready')

  // Closed from the server's side while the session stays valid. The typing falls into the gap and
  // has to reach bo after the reconnection.
  for (const connection of world.gateway.connectionsOf(ann.id)) connection.close()
  await noticed(page, 'live-connection')
  await field.pressSequentially('Hi')
  await page.clock.fastForward(2_000)
  expect(await bos.hear('typing')).toMatchObject({ userId: ann.id })
})

test('A token that its world refuses is forgotten at the door', async () => {
  const world = await openWorld()
  const { page, open, loads, kept } = await returning(world, 'no token of this world')
  await open()
  await noticed(page, 'Session expired — log in again')
  await logInShown(page)
  // Unlike a session that ends while the app is open, a refusal at the start needs no reload, so
  // the count stays at 1.
  await page.clock.fastForward(10_000)
  expect([await loads(), await kept()]).toEqual([1, { token: false, accounts: 0 }])
})

test('A token that a default world refuses is tried at the page’s own server', async () => {
  const world = await openWorld()
  const other = await openWorld()
  const { page, open } = await returning(world, (await world.member('ann')).token)
  // The default world is the other one, which has no such member. Ann can get in only if the page
  // turns to the server it came from.
  await page.addInitScript(
    (url) => Object.assign(globalThis, { BM_ORACLE_ONLY: true, BM_ORACLE_URLS: [url] }),
    other.address,
  )
  await open()
  await signedIn(page, 'ann')
})

test('A ban empties the page, and a reload starts at the log-in', async () => {
  const world = await openWorld()
  const ann = await world.member('ann')
  const { page, open, kept } = await returning(world, ann.token)
  await open()
  await signedIn(page, 'ann')
  // An event that is emitted before the page is connected would reach nobody.
  await expect.poll(() => world.gateway.connectionsOf(ann.id).length).toBe(1)
  // Only the event is sent and ann's record stays as it is, so what the page does next comes from
  // this message alone.
  world.emit(`user:${ann.id}`, 'banned', { reason: 'banned' })
  await page.getByRole('heading', { name: 'Account banned' }).waitFor()
  expect(await page.locator('#app, #auth-screen').count()).toBe(0)
  expect(await kept()).toEqual({ token: false, accounts: 0 })
  await page.reload()
  await logInShown(page)
})
