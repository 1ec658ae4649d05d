/*
 * Checks who counts as founder, staff and legend, when bans end, and how a banned person's pages
 * are closed. The first tests call the functions directly on a world that never listens, with
 * accounts whose creation years decide who is oldest. The last one needs live connections and
 * opens a full test world.
 */
import { expect, test, vi } from 'vitest'
import { add, remove } from '../core/records.ts'
import { makeWorld } from '../core/world.ts'
import { openTestWorld, testSettings } from '../test-world.ts'
import { isBanned, kickUser } from './bans.ts'
import { coownerName, founderBal, founderId, isLegend, isStaff, publicHistory } from './staff.ts'
import { ensureUserFields } from './user.ts'

/** A world whose accounts are put there by the test. */
function peopled(founderName = '') {
  const world = makeWorld(testSettings({ founderName }))
  // The year sets createdAt, by which the oldest person is found; `more` comes last and overrides
  // the other fields.
  const enter = (username: string, year: number, more: object = {}) =>
    add(
      world.store.users,
      ensureUserFields(world, {
        ...{ id: `u_${username}`, username, discriminator: '1234', bot: false, email: '', avatarColor: '', bio: '' },
        ...{ createdAt: `${year}-01-01T00:00:00.000Z`, status: 'online', customStatus: '', ...more },
      }),
    )
  return { world, enter }
}

test('the founder is found once, and moves only when that account is gone', () => {
  const { world, enter } = peopled('Mika')
  enter('demo', 2020)
  enter('helper', 2020, { bot: true })
  // The demo account and bots cannot be founder, so nobody is, and nothing is pinned in the store.
  expect([founderId(world), founderBal(world), isStaff(world, '')]).toEqual([null, 0, false])
  expect(world.store.founderId).toBeUndefined()

  // Whoever bears the configured name comes first, even where the demo account was taken for the founder.
  world.store.founderId = 'u_demo'
  // MIKA is the youngest, so only the name, compared without case, can explain the choice.
  for (const [name, year] of [
    ['bob', 2023],
    ['ann', 2022],
    ['MIKA', 2024],
  ] as const)
    enter(name, year)
  expect([founderId(world), founderBal(world)]).toEqual(['u_MIKA', 999_999_999])
  remove(world.store.users, ({ username }) => username === 'MIKA')
  // Once a founder was pinned, the configured name no longer counts and the oldest person follows:
  // ann from 2022 before bob from 2023.
  expect(founderId(world)).toBe('u_ann')
  enter('mika', 2021)
  // The new mika bears the name and is older, but ann's pin holds while her account exists.
  expect([founderId(world), world.store.founderId]).toEqual(['u_ann', 'u_ann'])
})

test('co-owners are staff, legends are people who own the class, and the founder gives quietly', () => {
  const { world, enter } = peopled()
  // With no name configured, ann is founder as the older of the two.
  const [ann, bob] = [enter('ann', 2022), enter('bob', 2023, { entitlements: ['class_legend'] })]
  enter('robot', 2024, { bot: true, entitlements: ['class_legend'] })
  add(world.store.coowners, { userId: bob.id, at: '' })
  const ids = [ann.id, bob.id, 'u_robot', 'u_gone']
  expect(ids.map((id) => isStaff(world, id))).toEqual([true, true, false, false])
  expect(ids.map((id) => isLegend(world, id))).toEqual([false, true, false, false])
  // An account that is gone is shown by its id.
  expect(ids.map((id) => coownerName(world, id))).toEqual(['ann', 'bob', 'robot', 'u_gone'])
  ann.diamondTx = bob.diamondTx = [{ amount: -5, reason: 'gift-sent:cid', at: '' }]
  // Both have the same gift on record; it is left out for the founder alone.
  expect([publicHistory(world, ann), publicHistory(world, bob)]).toEqual([[], bob.diamondTx])
})

test('bans end on the millisecond, for everyone at once', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1_000 })
  try {
    const { world } = peopled()
    const save = vi.spyOn(world, 'save')
    // The clock stands at 1,000: a ban ending at that very moment is over, one a millisecond later
    // holds, and 0 or undefined never ends.
    const bans = { u_now: 1_000, u_soon: 1_001, u_never: 0, u_unset: undefined }
    for (const [userId, expiresAt] of Object.entries(bans))
      add(world.store.globalBans, { userId, reason: '', by: 'auto', at: '', expiresAt })
    expect(Object.keys(bans).map((id) => isBanned(world, id))).toEqual([false, true, true, true])
    expect(world.store.globalBans).toHaveLength(3)
    // Four checks cause one save, for the single ban that was dropped.
    expect(save).toHaveBeenCalledTimes(1)
  } finally {
    vi.useRealTimers()
  }
})

test('someone just banned is told on every page before it closes', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const pages = [await world.listen(bob), await world.listen(bob), await world.listen(ann)]
  // Each page must be connected before the kick, or it could miss the message.
  for (const page of pages) await page.hear('ready')
  kickUser(world, bob.id)
  await vi.waitFor(() => expect(pages.map(({ socket }) => socket.connected)).toEqual([false, false, true]))
  expect(pages.map((page) => page.all('banned'))).toEqual([[{ reason: 'banned' }], [{ reason: 'banned' }], []])
  // The account's entry is removed, not left behind empty.
  expect(world.gateway.userSockets.has(bob.id)).toBe(false)
})
