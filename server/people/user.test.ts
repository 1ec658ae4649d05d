import { expect, test } from 'vitest'
import type { Identity } from '../../common/records/user.ts'
import { makeWorld } from '../core/world.ts'
import { openTestWorld, testSettings } from '../test-world.ts'
import { ensureUserFields } from './user.ts'

const identity: Identity = {
  ...{ id: 'u_ann', username: 'ann', discriminator: '1234', bot: false, email: '', avatarColor: '#5865F2' },
  ...{ bio: '', createdAt: '2026-01-01T00:00:00.000Z', status: 'online', customStatus: '' },
}

test('an account is completed with what it lacks, and keeps what it has', () => {
  const world = makeWorld(testSettings())
  const complete = (stored: object) => ensureUserFields(world, { ...identity, ...stored })
  const visits = Array.from({ length: 25 }, (_, i) => ({ by: `u_${i}`, at: '' }))
  const cases: [stored: object, completed: object][] = [
    [
      {},
      { diamonds: 200, earnLife: 200, entitlements: ['badge_early'], badges: ['badge_early'], avatarShape: 'circle' },
    ],
    [{ bot: true }, { diamonds: 200, entitlements: [], badges: [] }],
    [{ diamonds: 0 }, { diamonds: 0, earnLife: 0 }],
    [{ diamonds: 5_000 }, { earnLife: 5_000 }],
    [{ diamonds: 5_000, earnLife: 7 }, { earnLife: 7 }],
    // Taken off, it stays off.
    [{ entitlements: ['badge_early'], badges: [] }, { badges: [] }],
    [
      { entitlements: ['upload_plus', 'emoji_plus'] },
      { entitlements: expect.arrayContaining(['upload_t1', 'emoji_t1']) },
    ],
    [
      { entitlements: ['badge_early', 'upload_plus', 'upload_t1'] },
      { entitlements: ['badge_early', 'upload_plus', 'upload_t1'] },
    ],
    [
      { avatarFx: 'halo', avatarShape: 'triangle' },
      { avatarFx: 'halo', avatarShape: 'triangle' },
    ],
    [
      { avatarFx: 'odd', avatarFx2: 'odd', avatarFx3: 5 },
      { avatarFx: '', avatarFx2: 'odd', avatarFx3: '' },
    ],
    [
      { avatarShape: 'odd', songMode: 'odd', plateSize: 'odd' },
      { avatarShape: 'circle', songMode: 'all', plateSize: 'M' },
    ],
    [{ privacy: 'nobody' }, { privacy: { dms: 'public', friends: 'public', invites: 'public' } }],
    [{ privacy: {} }, { privacy: {} }],
    [{ profileViews: visits }, { profileViews: { count: 25, recent: visits.slice(-20) } }],
    [{ profileViews: 'odd' }, { profileViews: { count: 0, recent: [] } }],
    [{ profileSong: '/uploads/lake.mp3' }, { profileSongs: ['/uploads/lake.mp3'] }],
    [{ profileSong: '' }, { profileSongs: [] }],
    // Neither what they own by now nor what nobody knows stays a wish.
    [{ entitlements: ['glow_gold'], wishlist: ['glow_gold', 'odd', 'banner_lava'] }, { wishlist: ['banner_lava'] }],
  ]
  for (const [stored, completed] of cases) {
    const user = complete(stored)
    expect(user, JSON.stringify(stored)).toMatchObject(completed)
    expect(complete(structuredClone(user))).toEqual(user)
  }
  // No two accounts share a list.
  expect(complete({}).entitlements).not.toBe(complete({}).entitlements)
})

test('an account sees itself without its secrets, and the founder with their sign', async () => {
  const world = await openTestWorld({ founderName: 'Ann' })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  Object.assign(ann.record, {
    ...{ totp: 'secret 1', totpBackup: ['secret 2'], steamApiKey: 'secret 3' },
    passkeys: [{ credentialPublicKey: 'secret 4' }],
  })
  await (await world.listen(ann)).hear('ready')
  const { user } = (await ann.get('/api/auth/me')).body
  expect(user).toMatchObject({ id: ann.id, hasTotp: true, founder: true, coowner: false, stackSlots: 1 })
  expect(user.entitlements).toContain('appicon_owner')
  expect(JSON.stringify(user)).not.toContain('secret')
  expect((await bob.get('/api/auth/me')).body.user).toMatchObject({ hasTotp: false, founder: false, diamonds: 200 })
})
