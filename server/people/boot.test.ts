/*
 * Tests what loading a store does to its accounts and guilds. Apart from the first test, which
 * starts from nothing, each writes a small data file, opens a world on it and looks at the store
 * that results. That covers missing accounts, missing fields, reserved numbers and old boost ids.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { Store } from '../../common/records/store.ts'
import type { Settings } from '../core/settings.ts'
import { openTestWorld, testSettings } from '../test-world.ts'

/** A world that goes on from that data file. */
async function worldWith(store: object, own: Partial<Settings> = {}) {
  const settings = { ...testSettings(), ...own }
  // The folder and the file have to be there before the world opens, since it loads its store from
  // them.
  mkdirSync(dirname(settings.dataFile), { recursive: true })
  writeFileSync(settings.dataFile, JSON.stringify(store))
  return openTestWorld(settings)
}

const person = (id: string, username = id, more: object = {}) => ({
  ...{ id, username, discriminator: '1234', bot: false, email: '', avatarColor: '#5865F2', bio: '' },
  ...{ createdAt: '2026-01-01T00:00:00.000Z', status: 'online', customStatus: '', ...more },
})
const numbers = ({ users }: Store) => Object.fromEntries(users.map(({ id, discriminator }) => [id, discriminator]))

test('a new world has its headquarters, on disk a moment later', async () => {
  const world = await openTestWorld()
  const { users, guilds, credentials } = world.store
  expect(users.slice(0, 2).map(({ id }) => id)).toEqual(['d_uvirado', 'u_demo'])
  expect(users.slice(2).every(({ bot }) => bot)).toBe(true)
  expect(guilds[0]).toMatchObject({ id: 'g_voduro', ownerId: 'u_demo', invite: 'voduro' })
  expect(credentials).toEqual([])
  // Saving happens a little after the change, hence the wait. The store goes through JSON as well,
  // because fields that are undefined never reach the file.
  await vi.waitFor(() => {
    expect(JSON.parse(readFileSync(world.settings.dataFile, 'utf8'))).toEqual(JSON.parse(JSON.stringify(world.store)))
  })
})

test('the demo account comes back where it is missing, and logs in only with the password of the settings', async () => {
  const helper = person('d_uvirado', 'RoroZav', { bot: true, bio: 'kept' })
  const world = await worldWith({ users: [helper, person('u_ann')] }, { demoPassword: 'a demo' })
  // Only ids that are missing are added, at the end: the helper keeps its place and its bio, and
  // the demo account comes third.
  expect(world.store.users.slice(0, 3).map(({ id }) => id)).toEqual(['d_uvirado', 'u_ann', 'u_demo'])
  expect(world.store.users[0]).toMatchObject({ bio: 'kept', diamonds: 200, entitlements: [] })
  expect(world.store.users[1]?.badges).toEqual(['badge_early'])
  expect(world.store.guilds).toEqual([])
  const logIn = (password: string) => world.anyone.post('/api/auth/login', { username: 'demo', password })
  // The password is hashed in the background while the world is already open, so a login before
  // this point could find no credential.
  await vi.waitFor(() => expect(world.store.credentials).toHaveLength(1))
  expect([(await logIn('a demo')).status, (await logIn('another')).status]).toEqual([200, 401])
})

test('the founder and the co-owners hold the first numbers', async () => {
  const seat = (userId: string, day: number, num?: number) => ({ userId, num, at: `2026-02-0${day}T00:00:00.000Z` })
  // Seats are served by date. u_1 keeps 3; u_gone has no account and is passed over; u_2 also asks
  // for 3, finds it taken and gets 2, the lowest left; u_3 asks for none and gets 4. Ruth matches
  // the founder's name whatever its case.
  const world = await worldWith(
    {
      users: ['u_1', 'u_2', 'u_3', 'u_4'].map((id) => person(id)).concat(person('u_5', 'Ruth')),
      coowners: [seat('u_3', 4), seat('u_1', 1, 3), seat('u_gone', 2, 2), seat('u_2', 3, 3)],
    },
    { founderName: 'ruth' },
  )
  expect(numbers(world.store)).toMatchObject({ u_1: '0003', u_2: '0002', u_3: '0004', u_4: '1234', u_5: '0001' })
  // The list keeps the order of the file, as only a filtered copy is sorted. The seat of u_gone
  // still says 2, though that number went to u_2.
  expect(world.store.coowners.map(({ num }) => num)).toEqual([4, 3, 2, 2])
})

test('levels bought under short ids keep counting', async () => {
  const boosts = ['boost_tier_07', 'boost_tier_008', 'boost_files']
  const world = await worldWith({ guilds: [{ id: 'g_1', boosts }, { id: 'g_2' }].map(bare) })
  // Two digits are filled up to three; other ids stay as they are, and a guild without boosts
  // isn't given a list.
  expect(world.store.guilds.map((guild) => guild.boosts)).toEqual([
    ['boost_tier_007', 'boost_tier_008', 'boost_files'],
    undefined,
  ])
})

const bare = (guild: object) => ({ members: [], channels: [], roles: [], bans: [], ...guild })
