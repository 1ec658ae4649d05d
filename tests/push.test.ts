/** A browser that has the page closed hears of what it missed. */
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

test('The service worker shows what is pushed, also when it can’t be read', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const page = await openPage()
  const context = page.context()
  // The permission, the page and each pushed message have to name the same origin, so it is worked
  // out once.
  const origin = world.address.replace('127.0.0.1', 'localhost')
  await context.grantPermissions(['notifications'], { origin })
  await page.goto(origin)
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('/sw.js')
    await navigator.serviceWorker.ready
  })

  const session = await context.newCDPSession(page)
  // The listener goes on before the domain is enabled, as the event with the id may follow at
  // once. An update with an empty list is passed over, and once the promise is settled, later
  // updates change nothing.
  const registration = new Promise<string>((done) => {
    session.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [own] }) => own && done(own.registrationId))
  })
  await session.send('ServiceWorker.enable')
  const registrationId = await registration
  const push = (data: string) => session.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data })
  await push(JSON.stringify({ title: 'bo mentioned you', body: 'Look at the lake!' }))
  // What can't be parsed still has to be shown, as the app's name with an empty body.
  await push('not JSON')

  // Notifications turn up some time after the push, hence the polling below. They are sorted so
  // that their order of arrival doesn't matter; a capital B comes before a small one.
  const shown = () =>
    page.evaluate(async () => {
      const own = await navigator.serviceWorker.getRegistration()
      return (await own?.getNotifications())?.map(({ title, body }) => `${title}: ${body}`).sort()
    })
  await expect.poll(shown).toEqual(['Brimlake: ', 'bo mentioned you: Look at the lake!'])
})

test('Whoever logs out of a browser is no longer reached there', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const ann = await world.member('ann')
  const sub = { endpoint: 'https://push.invalid/browser', keys: { p256dh: 'key', auth: 'secret' } }
  const elsewhere = { ...sub, endpoint: 'https://push.invalid/phone' }
  // Both subscriptions have the same keys, so only the endpoint tells them apart when one is taken
  // away.
  for (const own of [sub, elsewhere]) await ann.post('/api/push/subscribe', { sub: own })

  const page = await openPage()
  // The browser of a test reaches no push service.
  await page.addInitScript((own) => {
    Object.assign(PushManager.prototype, { getSubscription: async () => ({ toJSON: () => own }) })
  }, sub)
  await page.goto(world.address)
  await page.evaluate(async (token) => {
    await navigator.serviceWorker.register('/sw.js')
    localStorage.setItem('brimlake_token', token)
  }, ann.token)
  await page.reload()
  await page.locator('#you').click()
  await page.locator('#you-menu').getByRole('button', { name: 'Log Out' }).click()
  await page.locator('#confirm-yes').click()
  await page.locator('#auth-screen').waitFor()
  // The store is read once, without polling: this browser's endpoint has to be gone by the time
  // the sign-in screen shows.
  expect(world.store.pushSubs.map((own) => own.sub.endpoint)).toEqual([elsewhere.endpoint])
})
