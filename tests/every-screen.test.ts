/** Every screen that the page registers, opened and measured: whoever adds one is told here what some people can't use. */
import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'
import { faultsIn } from './faults.ts'

/**
 * Covers native dialogs that are open, other elements in the role of a dialog, and menus that are
 * not hidden. Waiting, measuring and leaving all share it, so a screen built in another way would
 * count as not shown.
 */
const SURFACE = 'dialog[open], [role=dialog]:not(dialog), [role=menu]:not([hidden])'
/** These do something instead of showing it. */
const ACTS = ['call-control', 'call-leave', 'game-widget', 'move', 'shared-inbox', 'world-watch']

/**
 * Asks for reduced motion, because an animation that runs on in spite of it is counted as a fault.
 */
const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce',
}

declare global {
  var screens: Map<string, () => Promise<{ length: number }>>
  var openScreen: (name: string, ...details: string[]) => unknown
}

/**
 * Modules are private to themselves, so a small one imports the registry and puts it on the global
 * object, where evaluate can reach it.
 */
const DOOR = `import { openScreen, screens } from '/screens.js'; Object.assign(globalThis, { openScreen, screens })`

/** The screens' names, each with how many details it must be given. */
async function registered(page: Page) {
  await page.addScriptTag({ type: 'module', content: DOOR })
  await page.waitForFunction(() => 'screens' in globalThis)
  return page.evaluate(async () => {
    const found: [name: string, details: number][] = []
    // A function's length counts its parameters up to the first one with a default value, which
    // tells how many details the screen can't do without.
    for (const [name, load] of screens) found.push([name, (await load()).length])
    return found
  })
}

/** True once it shows something, and nothing is on its way any more. */
const shows = (page: Page) =>
  page
    .waitForFunction(
      (surface) => {
        // The last match in the document is taken as the one on top. It needs some text, and
        // neither placeholder outlines nor a busy mark.
        const shown = [...document.querySelectorAll(surface)].at(-1)
        return shown?.textContent?.trim() && !shown.querySelector('.outlines, [aria-busy=true]')
      },
      SURFACE,
      { timeout: 1_500 },
    )
    .then(
      () => true,
      () => false,
    )

/**
 * The focus is put on the message field first, so that a closing screen has a place to give it
 * back to. The void keeps evaluate from waiting for whatever openScreen returns.
 */
async function open(page: Page, name: string, details: readonly string[]) {
  await page.locator('#msg-input').focus()
  await page.evaluate((words) => void openScreen(...words), [name, ...details] as const)
  return shows(page)
}

/** Leaves by key, as someone without a mouse would. */
async function leave(page: Page) {
  await page.keyboard.press('Escape')
  // One Escape must close everything, since no surface at all may remain.
  await expect.poll(() => page.locator(SURFACE).count()).toBe(0)
}

test.each([
  ['in the light theme', { theme: 'light' }, '* { --text-size: 1 }'],
  ['right to left, with text of twice the size', { lang: 'ar' }, '* { --text-size: 2 !important }'],
])(
  'On a phone every screen can be read, named, pressed and left, %s',
  { timeout: 180_000 },
  async (_, settings, css) => {
    const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
    const [founder, ann] = [await world.member('founder'), await world.member('ann')]
    const { guild } = (await founder.post('/api/guilds', { name: 'Owls', template: 'friends' })).body
    await ann.post(`/api/guilds/join/${guild.invite}`)
    const page = await openPage(PHONE)
    // Token and settings are stored before the page's scripts run, so theme and language hold from
    // the first paint.
    await page.addInitScript(
      ([token = '', kept = '']) => Object.assign(localStorage, { brimlake_token: token, bm_settings: kept }),
      [founder.token, JSON.stringify(settings)],
    )
    await page.goto(world.address)
    await page.locator('#chan-name').waitFor()
    // On a phone the button may be hidden, and a real click would wait for it to be visible. The
    // event is sent to it directly instead.
    await page.getByRole('button', { name: 'Server: Owls', includeHidden: true }).dispatchEvent('click')
    await page.locator('#chan-name', { hasText: 'general' }).waitFor()
    await page.addStyleTag({ content: css })

    const general = guild.channels.find(({ name }: { name: string }) => name === 'general').id
    // Two or more details get the server and a member. For one, a member, a channel and a server
    // are tried in turn, since the count doesn't tell which is meant. For none, a single empty
    // list makes the loop run once.
    const detailsOf = (needs: number): string[][] =>
      needs > 1 ? [[guild.id, ann.id]] : needs ? [[ann.id], [general], [guild.id]] : [[]]
    const faults = new Set<string>()
    let opened = 0
    for (const [name, needs] of await registered(page)) {
      if (ACTS.includes(name)) continue
      for (const details of detailsOf(needs)) {
        // A screen that shows nothing within the time limit is no fault by itself, as the id may
        // be of the wrong kind. The count at the end catches it when too few open.
        if (!(await open(page, name, details))) continue
        // A screen about one thing says so, or stays away, when it is given another's id.
        if (needs && (await page.locator(SURFACE).locator('.failed').count())) {
          await leave(page)
          continue
        }
        opened++
        const look = async (part: string) => {
          for (const fault of await faultsIn(page, SURFACE)) faults.add(`${name}${part}: ${fault}`)
        }
        // Someone using a keyboard or a screen reader must land inside the screen that has just
        // opened.
        if (!(await page.locator(SURFACE).last().locator(':focus').count()))
          faults.add(`${name}: the focus is elsewhere`)
        await look('')
        const tabs = page.locator(SURFACE).last().getByRole('tab')
        // Starts at 1 because the first tab was measured just above. With three tabs this looks at
        // the indexes 1 and 2 and reports them as tab 2 and tab 3.
        for (let at = 1; at < (await tabs.count()); at++) {
          await tabs.nth(at).dispatchEvent('click')
          await shows(page)
          await look(`, tab ${at + 1}`)
        }
        await leave(page)
        // Focus on the body means that the keyboard has lost its place, and the next Tab would
        // start from the top of the page.
        if (await page.evaluate(() => document.activeElement === document.body))
          faults.add(`${name}: the focus is lost`)
        // One set of details that opens the screen is enough, so the remaining ones are not tried.
        break
      }
    }
    // Faults are gathered over all screens, so one failing run lists every one of them, each once.
    expect([...faults]).toEqual([])
    // Without this, the test would also pass if no screen had opened.
    expect(opened).toBeGreaterThan(30)
  },
)
