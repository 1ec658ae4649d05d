/** Moderators and those whom they moderate, each in a browser of their own: what one does, the other sees at once. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * The init script runs before the page's own scripts, so the app finds the token at its first look
 * and shows no log-in form. It waits until the guild's name stands in the head, so the member must
 * already have joined Owls when this is called.
 */
async function enter(address: string, { token }: Member) {
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), token)
  await page.goto(address)
  await page.getByRole('button', { name: 'Server: Owls' }).click()
  await page.locator('#guild-name', { hasText: 'Owls' }).waitFor()
  return page
}

/** A guild with its host, a moderator and a member, and the founder, who is in it too. */
async function openOwls() {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  const [mo, bo] = [await world.member('mo'), await world.member('bo')]
  const { guild } = (await ann.post('/api/guilds', { name: 'Owls', template: 'blank' })).body
  // They join before any role is given, since the role is set on a member of the guild. Ann needs
  // no invite, as the guild is hers.
  for (const one of [founder, mo, bo]) await one.post(`/api/guilds/join/${guild.invite}`)
  const path = `/api/guilds/${guild.id}`
  // The role carries MANAGE_MESSAGES and nothing else, and the tests below rest on that: mo may
  // kick and mute, but is offered no ban.
  const { role } = (await ann.post(`${path}/roles`, { name: 'Mods', perms: ['MANAGE_MESSAGES'] })).body
  await ann.post(`${path}/members/${mo.id}/roles`, { roles: [role.id] })
  await ann.post(`/api/channels/${guild.channels[0].id}/messages`, { content: 'Good evening' })
  return { world, founder, ann, mo, bo, path }
}

/**
 * Opens the member menu by a right click and returns its texts. Escape comes first, so that a menu
 * left open by an earlier step neither covers the list nor gets read in place of the new one. The
 * menu stays open afterwards, so that choose can click in it. The wait for the first item is
 * needed because allInnerTexts takes what is there at that moment, even if it is nothing.
 */
const menuOf = async (page: Page, name: string) => {
  await page.keyboard.press('Escape')
  await page
    .locator('#member-list')
    .getByRole('button', { name: `Open profile: ${name}`, exact: true })
    .click({ button: 'right' })
  const items = page.locator('#ctx-menu').getByRole('menuitem')
  await items.first().waitFor()
  return items.allInnerTexts()
}
const choose = (page: Page, item: string) => page.locator('#ctx-menu').getByRole('menuitem', { name: item }).click()
/**
 * Several toasts with the same words may stand at once, and waiting on more than one match would
 * fail, hence the last.
 */
const noticed = (page: Page, words: string) => page.locator('.toast', { hasText: words }).last().waitFor()
const message = (page: Page, words: string) => page.locator('.message', { hasText: words })

test('The menu offers what the other one’s rank allows', async () => {
  const { world, founder, ann, mo, bo } = await openOwls()
  for (const one of [founder, ann, bo]) await world.listen(one)
  const page = await enter(world.address, mo)
  const powers = ['Moderate…', 'Mute…', 'Kick bo…', 'Ban bo…', 'Untouchable here', 'No mod powers here']
  // Leaves out the entries that have nothing to do with rank. What remains keeps the order of the
  // menu, not that of powers, so the expectations below check the order too.
  const offered = async (own: Page, name: string) =>
    (await menuOf(own, name)).filter((item) => powers.includes(item.trim())).map((item) => item.trim())
  expect(await offered(page, 'bo')).toEqual(['Moderate…', 'Kick bo…', 'Mute…'])
  // Ann owns the guild, so the moderator gets a single line in place of the powers.
  expect(await offered(page, 'ann')).toEqual(['Untouchable here'])
  const bos = await enter(world.address, bo)
  expect(await offered(bos, 'mo')).toEqual(['No mod powers here'])
  // This goes on in the menu that offered has just left open on mo.
  await choose(bos, 'Report…')
  await bos.locator('#input-field').fill('Too strict')
  await bos.locator('#input-ok').click()
  await noticed(bos, 'Reported (1 reports)')
  const anns = await enter(world.address, ann)
  expect(await offered(anns, 'bo')).toEqual(['Moderate…', 'Kick bo…', 'Ban bo…', 'Mute…'])
})

test('Who is muted, warned or banned sees it at once, and what is over as well', async () => {
  const { world, ann, bo, path } = await openOwls()
  const [anns, bos] = [await enter(world.address, ann), await enter(world.address, bo)]
  // The message has to be seen first, or its absence after the timeout would prove nothing.
  await message(bos, 'Good evening').waitFor()
  await menuOf(anns, 'bo')
  await choose(anns, 'Moderate…')
  await anns.locator('#mod-reason').fill('Too loud')
  await anns.getByRole('button', { name: 'Timeout' }).click()
  await anns.getByRole('button', { name: '10 minutes' }).click()
  await noticed(anns, 'Timed out 10m')
  await noticed(bos, 'You are timed out')
  // A timeout takes the messages off bo's open page, without a reload.
  await message(bos, 'Good evening').waitFor({ state: 'detached' })
  // Zero minutes ends the timeout. It is sent past ann's page, so bo's page can learn of it from
  // the server alone.
  await ann.post(`${path}/members/${bo.id}/mute`, { minutes: 0 })
  await message(bos, 'Good evening').waitFor()

  await menuOf(anns, 'bo')
  await choose(anns, 'Ban bo…')
  await anns.locator('#confirm-yes').click()
  await noticed(bos, 'You were banned from Owls')
  await bos.getByRole('button', { name: 'Server: Owls' }).waitFor({ state: 'detached' })
  // Owls is the guild made last in this world, hence at(-1). Each entry becomes one string, such
  // as "TIMEOUT Too loud", where the detail is the reason typed in the dialog.
  const audit = world.store.guilds.at(-1)?.auditLog.map(({ action, detail }) => `${action} ${detail}`)
  // Other entries may stand between these two, and their order is left open.
  expect(audit).toEqual(expect.arrayContaining(['TIMEOUT Too loud', 'BAN via member menu']))
})

test('The desk shows what waits, and keeps rules, reasons and notes', async () => {
  const { world, founder, ann, mo, bo, path } = await openOwls()
  await world.listen(bo)
  await ann.post(`/api/users/${bo.id}/report`, { reason: 'Hoots at noon' })
  const page = await enter(world.address, mo)
  await page.locator('#guild-banner').click()
  await choose(page, 'Moderation…')
  const dialog = page.locator('#moderation-modal')
  await dialog.getByText('Hoots at noon').waitFor()
  // The quarantine begins while the dialog is already open, so the Release button has to appear in
  // it by itself.
  await ann.post(`${path}/quarantine/${bo.id}`)
  await dialog.getByRole('button', { name: 'Release' }).click()
  await page.locator('#confirm-yes').click()
  await dialog.getByRole('button', { name: 'Release' }).waitFor({ state: 'detached' })

  await dialog.getByRole('tab', { name: 'AutoMod' }).click()
  // Two keys, parted by a comma. The lone bracket is an ordinary keyword but no valid pattern,
  // which lets the same input serve both modes.
  await page.locator('#ss-am-keys').fill('mice, (')
  // The capitals show that keywords match whatever the case.
  await page.locator('#ss-am-test').fill('Free MICE')
  await page.locator('#ss-am-testgo').click()
  await dialog.getByText('MATCH — this text would be blocked').waitFor()
  await page.locator('#ss-am-mode').selectOption('regex')
  // This text contains no "mice", so it is the bracket, which doesn't compile, that decides the
  // answer.
  await page.locator('#ss-am-test').fill('voles')
  await page.locator('#ss-am-testgo').click()
  await dialog.getByText('bad pattern: ').waitFor()
  // The mode goes back before the rule is added, so that the bracket is stored as a keyword.
  await page.locator('#ss-am-mode').selectOption('keyword')
  await page.locator('#ss-am-add').click()
  await dialog.locator('#ss-automod li', { hasText: 'mice, (' }).waitFor()

  await dialog.getByRole('tab', { name: 'Reason templates' }).click()
  await page.locator('#ss-tpl-name').fill('Noise')
  await page.locator('#ss-tpl-text').fill('Quiet by day')
  await page.locator('#ss-tpl-min').fill('10')
  await page.locator('#ss-tpl-add').click()
  await dialog.getByText('Quiet by day (10m)').waitFor()
  await dialog.getByRole('tab', { name: 'Shift handover' }).click()
  await page.locator('#ss-shift-text').fill('All calm')
  await page.locator('#ss-shift-add').click()
  await dialog.locator('li', { hasText: 'All calm' }).waitFor()
  // The dialog has to close before the member list beneath it can be clicked.
  await dialog.getByRole('button', { name: 'Done' }).click()

  await menuOf(page, 'bo')
  await choose(page, 'Moderate…')
  // The label is made of the template's name and its minutes, and choosing it fills in the reason.
  await page.locator('#mod-template').selectOption({ label: 'Noise (10m)' })
  expect(await page.locator('#mod-reason').inputValue()).toBe('Quiet by day')
  // The same limit as in the member menu holds in the dialog: mo's role gives no ban.
  expect(await page.locator('#moderate-modal .acts button').allInnerTexts()).not.toContain('Ban')
  await page.getByRole('button', { name: 'Case file' }).click()
  // This counts the report that ann sent before the page was opened.
  await page.locator('#confirm-text', { hasText: 'Reports: 1' }).waitFor()
  await page.keyboard.press('Escape')

  // Someone whose account goes is in nobody's lists any more.
  await founder.post(`/api/admin/users/${bo.id}/erase`)
  await page.locator('#member-list').getByRole('button', { name: 'Open profile: bo' }).waitFor({ state: 'detached' })
})
