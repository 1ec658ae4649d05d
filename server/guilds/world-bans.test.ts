/*
 * Calls checkForgery directly with plausible and forged amounts, then follows one ban to the page
 * and to the next request. The harmless amounts and the founder go first, so that the list of bans
 * can be shown to be still empty.
 */
import { expect, test } from 'vitest'
import { Refusal } from '../core/http.ts'
import { openTestWorld } from '../test-world.ts'
import { checkForgery } from './world-bans.ts'

test('an amount that no page sends bans its sender for good, unless they run the world', async () => {
  const world = await openTestWorld()
  const [founder, ann] = [await world.member('founder'), await world.member('ann')]
  // A blank text passes because Number turns it into 0.
  for (const amount of [undefined, null, '', ' ', 0, 12.5, '250'])
    expect(checkForgery(world, ann.record, amount, 'gift'), String(amount)).toBeUndefined()
  for (const amount of [-1, '-1', 'lots', true, [5], {}, 'Infinity'])
    expect(() => checkForgery(world, founder.record, amount, 'gift'), String(amount)).toThrow(Refusal)
  expect(world.store.globalBans).toEqual([])

  const page = await world.listen(ann)
  await page.hear('ready')
  expect(() => checkForgery(world, ann.record, { $gt: 'x'.repeat(90) }, 'donate')).toThrow('diamond tampering')
  await page.hear('banned')
  // The amount is cut to 60 characters: 8 for the opening {"$gt":" and 52 of the 90 letters.
  const reason = `CHEAT: forged donate amount {"$gt":"${'x'.repeat(52)}`
  expect(world.store.globalBans).toMatchObject([{ userId: ann.id, reason, by: 'auto', expiresAt: 0 }])
  expect((await ann.get('/api/guilds')).body).toEqual({ error: `banned: ${reason}` })
})
