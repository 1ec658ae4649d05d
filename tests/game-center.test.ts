/** The Game Center: a page of its own, which plays through whatever emulator package its world has. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import type {} from '../client/game-center/contract.ts'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

const open = () => openTestWorld({ publicDir: `${inject('installation')}/public` })

/** Puts a package into the world that only writes down what it was handed. */
async function installPackage(page: Page) {
  // Routes answer inside the browser, so the world is never asked for these two files and needs no
  // package of its own.
  await page.route('**/vendor/emulator/version.json', (route) => route.fulfill({ json: { version: '9.1' } }))
  // The loader keeps a copy of the settings as they were at that moment, since the page could
  // change the object later. It also counts pauses, and writes the game's name into the player
  // element, where tests wait for it.
  await page.route('**/vendor/emulator/loader.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `(globalThis.booted ??= []).push(structuredClone(EMULATOR.settings))
        EMULATOR.game = { pause: () => (globalThis.paused = (globalThis.paused ?? 0) + 1) }
        document.querySelector(EMULATOR.settings.player).textContent = 'plays ' + EMULATOR.settings.gameName`,
    }),
  )
}
const status = (page: Page) => page.locator('#stat')

// No package is installed here, so whatever plays has to come with the page itself.
test('A newcomer plays the game that every world has, with a cheat, and saves it', async () => {
  const world = await open()
  const page = await openPage()
  await page.goto(`${world.address}/retro.html`)
  await page.locator('#cheatres summary', { hasText: 'Night Boat' }).click()
  await page
    .locator('#cheatres li', { hasText: 'The boat never sinks' })
    .getByRole('button', { name: 'Enable' })
    .click()
  await page.getByRole('button', { name: 'Play Night Boat' }).click()
  const game = page.locator('#game')
  await game.locator('canvas').waitFor()
  await page.keyboard.press('Enter')
  await page.keyboard.press('F1')
  // The label joins the game and the cheat. check does nothing to a box that is already ticked, so
  // this step holds whether or not the earlier Enable carried over.
  await game.getByLabel('Night Boat — The boat never sinks').check()
  await page.keyboard.press('F1')
  // The key saves the game. This browser holds no token, and the status has to say that the cloud
  // copy failed while a local one was kept.
  await page.keyboard.press('1')
  await expect
    .poll(() => status(page).innerText())
    .toMatch(/^Cloud sync failed: .+ \(kept locally by the emulator\)\.$/)

  // A console's game needs a package, and what plays goes on.
  await page.locator('#starterlist').getByRole('button', { name: 'Play now' }).first().click()
  await expect.poll(() => status(page).innerText()).toContain('none is installed on this world')
  // The refusal must not take away the game that was running: its canvas is still the only one.
  expect(await game.locator('canvas').count()).toBe(1)
})

test('The newest game that can be had plays, with the cheats of its system', async () => {
  const world = await open()
  const page = await openPage()
  await installPackage(page)
  await page.addInitScript(() => {
    // Of this list, only Lives is expected to reach the emulator. Coins, for example, is for
    // mgba-gba, while the game is started on mgba-gb.
    const code = (sys: string, name: string, code = '01FF') => ({ sys, game: 'Lake', name, code })
    const list = [code('mgba-gb', 'Lives'), code('mgba-gba', 'Coins'), code('mgba-gb', 'Nothing', '')]
    localStorage.setItem('bm_enabled_cheats', JSON.stringify(list))
  })
  const rom = (name: string) => `${world.address}/roms/${name}`
  // The executor of a promise runs at once, so answer already resolves it when the route is set
  // up. The test thereby decides when slow.gb arrives.
  let answer = () => {}
  const slow = new Promise<void>((done) => {
    answer = done
  })
  await page.route(rom('slow.gb'), async (route) => {
    await slow
    await route.fulfill({ body: 'slow' })
  })
  await page.route(rom('there.gb'), (route) => route.fulfill({ body: 'there' }))
  // System and game both come from the hash, so the game starts without a click.
  await page.goto(`${world.address}/retro.html#sys=mgba-gb&rom=/roms/there.gb`)
  const game = page.locator('#game')
  await game.getByText('plays there.gb').waitFor()
  expect(await page.locator('#ejsver').innerText()).toBe('v9.1')
  const handed = () => page.evaluate(() => Reflect.get(globalThis, 'booted'))
  // The system mgba-gb becomes the core mgba, and the relative path of the game becomes a full
  // address. The match also fixes the length of both lists: one start so far, with one cheat.
  expect(await handed()).toMatchObject([
    { core: 'mgba', gameUrl: rom('there.gb'), dataPath: '/vendor/emulator/', cheats: [['Lake — Lives', '01FF']] },
  ])

  // One that is gone leaves it running; a late one gives way to a file that was picked after it.
  const url = page.locator('#romurl')
  const start = page.locator('#start')
  // This address has no route, so the world itself answers that there is no such file.
  await url.fill(rom('gone.gb'))
  await start.click()
  await expect
    .poll(() => status(page).innerText())
    .toBe('"gone.gb" is gone (removed by its owner or mods) — pick another ROM.')
  expect(await game.innerText()).toBe('plays there.gb')
  await url.fill(rom('slow.gb'))
  await start.click()
  // Waiting for this status makes sure that the request for slow.gb is under way before another
  // file is picked.
  await expect.poll(() => status(page).innerText()).toBe('Checking "slow.gb"…')
  await page.locator('#romfile').setInputFiles({ name: 'mine.gb', mimeType: '', buffer: Buffer.from('mine') })
  await start.click()
  await game.getByText('plays mine.gb').waitFor()
  // Let go only when mine.gb is already playing. The late answer must not start a third game.
  answer()
  await url.fill('http://example.org/roms/far.gb')
  // The file field is emptied so that the address is all there is to start from. It is plain http
  // to another host, which the page turns down.
  await page.locator('#romfile').setInputFiles([])
  await start.click()
  await expect.poll(() => status(page).innerText()).toBe('Choose a ROM file or paste an https:// ROM URL first.')
  expect(await game.innerText()).toBe('plays mine.gb')
  // Two starts, there.gb and mine.gb, and a single pause. The missing, the late and the refused
  // game added nothing to either count.
  expect(await handed()).toHaveLength(2)
  expect(await page.evaluate(() => Reflect.get(globalThis, 'paused'))).toBe(1)
})

test('The session goes only to worlds that the person uses', async () => {
  const world = await open()
  const away = 'https://lake.example'
  const near = 'http://192.168.7.7:2828'
  // In each case, to is the origin that must be asked, signed says whether the token goes along,
  // server is the world chosen in the app, and kept is what the page remembers of the hash. Even a
  // private address gets no token from a link alone; it needs the same address in server.
  const cases = [
    { about: 'its own world', hash: '', to: world.address, signed: true },
    { about: 'an address with a path is none', hash: `#api=${away}/`, to: world.address, signed: true },
    { about: 'a link to elsewhere', hash: `#api=${away}`, to: away, signed: false },
    { about: 'a world that was chosen in the app', hash: `#api=${away}`, to: away, signed: true, server: `${away}/` },
    {
      about: 'a name that only looks like home',
      hash: '#api=http://10.0.0.1.lake.example',
      to: 'http://10.0.0.1.lake.example',
      signed: false,
    },
    // Whoever shares the network with the person can have a machine there, and post a link to it.
    { about: 'a link to a machine nearby', hash: `#api=${near}`, to: near, signed: false, kept: near },
    { about: 'a world nearby that was chosen', hash: `#api=${near}`, to: near, signed: true, server: near, kept: near },
  ]
  // A case without kept expects null, which is what localStorage returns for a key that was never
  // set.
  for (const { about, hash, to, signed, server = '', kept = null } of cases) {
    const page = await openPage()
    await page.addInitScript((server) => {
      localStorage.setItem('brimlake_token', 'secret')
      localStorage.setItem('bm_server_url', server)
    }, server)
    let asked = { from: '', token: '' }
    // The pattern fits any host, so the invented worlds are answered here as well. The headers let
    // the browser hand an answer from another origin to the page.
    await page.route('**/api/arcade/status', (route) => {
      const { authorization = '' } = route.request().headers()
      asked = { from: new URL(route.request().url()).origin, token: authorization }
      return route.fulfill({
        json: { banked: 3_900, lifetime: 7_200 },
        headers: { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' },
      })
    })
    await page.goto(`${world.address}/retro.html${hash}`)
    await expect.poll(() => asked.from, { message: about }).toBe(to)
    // Origin and token are set in one step, so this is not the token of one request beside the
    // origin of another.
    expect(asked.token.includes('secret'), about).toBe(signed)
    expect(await page.evaluate(() => localStorage.getItem('bm_retro_api')), about).toBe(kept)
  }
})

test('A game dropped on the app opens the Game Center and plays there; other files stay', async () => {
  const world = await open()
  const ann = await world.member('ann')
  const page = await openPage()
  const context = page.context()
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), ann.token)
  await page.goto(world.address)
  await page.locator('#messages').waitFor()
  // The files are made inside the page, since a DataTransfer can't be passed in. The result tells
  // whether the app claimed the drop by preventing the browser's default.
  const drop = (...names: string[]) =>
    page.evaluate((names) => {
      const dataTransfer = new DataTransfer()
      for (const name of names) dataTransfer.items.add(new File([`bytes of ${name}`], name))
      const event = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true })
      document.querySelector('#guild-rail')?.dispatchEvent(event)
      return event.defaultPrevented
    }, names)
  // One file that is no game is enough for the app to leave the whole drop alone.
  expect(await drop('a.gba', 'notes.txt')).toBe(false)
  context.on('page', installPackage)
  // The wait for the new page starts before the drop; otherwise the page could open unnoticed.
  const [room] = await Promise.all([context.waitForEvent('page'), drop('first.nes', 'second.nes')])
  // The new page may ask for its package before the routes are in place, so either sign will do.
  // Both can show at once, hence first.
  await room
    .locator('#stat', { hasText: 'Loading first.nes on fceumm' })
    .or(room.getByText('plays first.nes'))
    .first()
    .waitFor()
  expect(await room.locator('#sys').inputValue()).toBe('fceumm')
})

test('Members share games, staff put them on the shelf, and a save of one is taken up again', async () => {
  const world = await open()
  const ines = await world.member('ines')
  const kenji = await world.member('kenji')
  const visit = async (token: string) => {
    const page = await openPage()
    page.setDefaultTimeout(10_000)
    await installPackage(page)
    await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
    await page.goto(`${world.address}/retro.html`)
    return page
  }
  const share = async (page: Page, name: string) => {
    await page.locator('#sharerfile').setInputFiles({ name: `${name}.gb`, mimeType: '', buffer: Buffer.from(name) })
    await page.locator('#sharergo').click()
  }
  const theirs = await visit(kenji.token)
  await share(theirs, 'pier story')
  // Kenji's file is refused for want of a title. The same page shares it further down without a
  // reload, once ines has granted him one.
  await expect.poll(() => status(theirs).innerText()).toMatch(/^Share failed: .*ROMs title/)
  expect(await theirs.locator('#starteredit').isVisible()).toBe(false)

  const mine = await visit(ines.token)
  await mine.locator('#romgrantname').fill('kenji')
  await mine.locator('#romgrantgo').click()
  await mine.getByText('ROMs title granted').waitFor()
  await mine.getByRole('button', { name: 'Close' }).click()
  await share(theirs, 'pier story')
  await expect.poll(() => status(theirs).innerText()).toBe('Shared! "pier story" is on the shelf.')

  await mine.locator('#romqueuego').click()
  await mine.getByRole('button', { name: 'Approve' }).click()
  const card = mine.locator('#starterlist li', { hasText: 'pier story' })
  await card.getByRole('button', { name: 'Play now' }).click()
  await mine.locator('#game').getByText('plays pier story').waitFor()
  // The fake package never saves, so the page's own handler is called with 200 bytes. If there
  // were no handler, the call would pass silently and the wait for the card below would fail.
  await mine.evaluate(() => globalThis.EMULATOR?.saved?.({ state: new Uint8Array(200) }))
  const save = mine.locator('#savesres li', { hasText: 'pier story' })
  await save.getByRole('button', { name: 'Load' }).click()
  const resumed = () => mine.evaluate(() => globalThis.EMULATOR?.settings?.loadStateUrl)
  // The state has to come back from the world's uploads, which shows that it was stored there and
  // not only in the browser.
  await expect.poll(resumed).toMatch(/\/uploads\/saves\/.+\.state$/)

  // Their own browser can call the card something else.
  await card.getByRole('button', { name: 'Rename' }).click()
  await mine.locator('#input-field').fill('Our pier')
  await mine.locator('#input-ok').click()
  await mine.locator('#starterlist li', { hasText: 'Our pier' }).waitFor()
})
