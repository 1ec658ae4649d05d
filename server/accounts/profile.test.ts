import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('A profile takes what fits, leaves what does not, and keeps what it was not sent', async () => {
  const world = await openTestWorld()
  await world.member('first')
  const ann = await world.member('ann')
  await ann.patch('/api/auth/me', { bio: 'I like lakes.', avatarColor: '#12ab9F', frame: 'neon' })
  const { status, body } = await ann.patch('/api/auth/me', {
    status: 'away',
    avatarColor: 'red',
    frame: 'dragon',
    avatar: 'javascript:alert(1)',
    avatarShape: '',
    privacy: { dms: 'verified', friends: 'verified' },
    birthYear: 1899,
    platforms: { tw: 'https://example.org/ann', yt: '', own: 'https://example.org' },
    countdowns: [
      { label: 'Perseids', at: '2027-08-12' },
      { label: 'Never', at: 'soon' },
    ],
    statusExp: Date.now() + 9 * 24 * 60 * 60 * 1_000,
    aliases: { u_bo: 'Bobby', u_cy: '' },
  })
  expect(status).toBe(200)
  expect(body.user).toMatchObject({
    bio: 'I like lakes.',
    status: 'online',
    avatarColor: '#12ab9F',
    frame: 'neon',
    avatar: '',
    avatarShape: 'circle',
    privacy: { dms: 'verified' },
    birthYear: '',
    platforms: { tw: 'https://example.org/ann' },
    countdowns: [{ label: 'Perseids', at: '2027-08-12' }],
    statusExp: 0,
    aliases: { u_bo: 'Bobby' },
  })
  expect(body.user.privacy.friends).not.toBe('verified')
})

test('A refusal names what is wrong and changes nothing', async () => {
  const world = await openTestWorld()
  const founder = await world.member('first')
  const ann = await world.member('ann')
  const cases: [object, number, string][] = [
    [{ avatarShape: 'cube' }, 400, 'unknown avatar shape'],
    [{ avatarFx: 'glitch' }, 402, 'glitch needs Avatar FX Tier 3 💎'],
    [{ avatarFx2: 'spin' }, 402, 'Second FX slot needs Avatar FX Tier 4 💎'],
    [{ songMode: 'shuffle' }, 402, 'Shuffle needs Music Tier 4 🎵'],
    [{ email: 'nobody' }, 400, 'invalid email'],
    [{ email: founder.record.email.toUpperCase() }, 409, 'email already registered'],
    [{ discriminator: '4242' }, 402, 'Custom # tags unlock at Server Level 50 (highest boost)'],
    [{ showDiamonds: true }, 403, 'Only the founder controls diamond display'],
    [{ e2eePub: '{"kty":"EC"}' }, 400, 'e2eePub must be an RSA public JWK'],
  ]
  for (const [wrong, status, error] of cases) {
    const answer = await ann.patch('/api/auth/me', { bio: 'Half a change', ...wrong })
    expect(answer).toMatchObject({ status, body: { error } })
  }
  expect(ann.record.bio).not.toBe('Half a change')

  // Whoever changes their address is found by the new one.
  await ann.patch('/api/auth/me', { email: 'ann@lake.example' })
  expect(await ann.patch('/api/auth/me', { email: 'ANN@lake.example' })).toMatchObject({ status: 200 })
  expect(await founder.patch('/api/auth/me', { email: 'ann@lake.example' })).toMatchObject({ status: 409 })
})
