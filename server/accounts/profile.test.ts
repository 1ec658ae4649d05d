/*
 * Sends PATCH requests to `/api/auth/me` as members of a fresh test world and checks both the
 * answer and the stored record. A value that does not fit is either passed over while the rest
 * goes through, or refused together with everything sent beside it. The member's `record` is the
 * live object of that world, so a test can set entitlements or times on it directly and the next
 * request obeys them.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('A profile takes what fits, leaves what does not, and keeps what it was not sent', async () => {
  const world = await openTestWorld()
  await world.member('first')
  const ann = await world.member('ann')
  await ann.patch('/api/auth/me', { bio: 'I like lakes.', avatarColor: '#12ab9F', frame: 'neon' })
  // The request as a whole still gets 200. 'red' and 'dragon' do not fit, so '#12ab9F' and 'neon'
  // from the request before stay, as does the bio that is not sent here. In lists and maps the
  // entries are judged one by one: 'Perseids' stays while 'Never', whose `at` is no date, falls
  // out, and so does the empty alias.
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
  // 'verified' counts for `dms` but not for `friends`. What `friends` holds instead is left open,
  // so this only rules out the value that was sent.
  expect(body.user.privacy.friends).not.toBe('verified')
})

test('A refusal names what is wrong and changes nothing', async () => {
  const world = await openTestWorld()
  const founder = await world.member('first')
  // Ann has to come second: the refusal of `showDiamonds` below is for somebody who is not the
  // founder.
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
    // The bio would be fine alone and goes along with each wrong field. Changes are gathered
    // before any is assigned, so the refusal has to keep the bio out of the record too, which the
    // check after the loop confirms.
    const answer = await ann.patch('/api/auth/me', { bio: 'Half a change', ...wrong })
    expect(answer).toMatchObject({ status, body: { error } })
  }
  expect(ann.record.bio).not.toBe('Half a change')

  // Whoever changes their address is found by the new one.
  await ann.patch('/api/auth/me', { email: 'ann@lake.example' })
  // The look-up leaves out the asker's own account, so her address in capitals is no conflict. The
  // same address is one for the founder.
  expect(await ann.patch('/api/auth/me', { email: 'ANN@lake.example' })).toMatchObject({ status: 200 })
  expect(await founder.patch('/api/auth/me', { email: 'ann@lake.example' })).toMatchObject({ status: 409 })
})

test('A style for the profile may load nothing and run nothing, however it is written', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const remote = 'profile CSS: only data: image URLs allowed (no remote fetches)'
  const dynamic = 'profile CSS: dynamic CSS not allowed'
  // A case without an error must be accepted; its `scroll-behavior` must not be mistaken for
  // `behavior`. The others vary the spelling: capitals, spaces after a bracket or before it, a bad
  // address behind a good one, and CSS escapes, where `\72` is the letter r and makes `u\72l(`
  // read as `url(`.
  const cases: [css: string, error?: string][] = [
    ['h2 { scroll-behavior: smooth; background: url( "data:image/png;base64,AA==" ) }'],
    ['h2 { background: URL( "https://spy.example/a" ) }', remote],
    ['h2 { background: u\\72l(//spy.example/a) }', remote],
    ['h2 { background: url(data:image/png,a), url(/uploads/a.png) }', remote],
    ['h2 { background: image-set("https://spy.example/a" 1x) }', remote],
    ['@\\69mport "a.css";', 'profile CSS: @import not allowed (offline-safe themes only)'],
    ['h2 { width: expression (alert(1)) }', dynamic],
    ['h2 { behavior: url(a.htc) }', dynamic],
    ['</style ><b>', 'profile CSS: HTML tags not allowed in themes'],
  ]
  for (const [profileCss, error] of cases) {
    const answer = await ann.patch('/api/auth/me', { profileCss })
    expect(answer, profileCss).toMatchObject(error ? { status: 400, body: { error } } : { status: 200 })
  }
  // Only the first case was accepted, so its text must still stand, unchanged to the last space,
  // after all the refusals.
  expect(ann.record.profileCss).toBe(cases[0]?.[0])
  await ann.patch('/api/auth/me', { profileCss: ' ' })
  expect(ann.record.profileCss).toBe('')
})

test('What people wear is theirs, and what is not a list leaves a list as it is', async () => {
  const world = await openTestWorld()
  await world.member('first')
  const ann = await world.member('ann')
  // The entitlements decide what she may wear: the ring by the id of its perk, the ice bolt by an
  // id that goes with its file. `cpk_other` exists in the store but is not hers.
  ann.record.entitlements.push('cpk_ring', 'lot_anime_bolt_ice')
  ann.record.langs = ['de']
  world.store.customPerks = [
    { id: 'cpk_ring', kind: 'frame', name: 'Ring', desc: '', art: '/uploads/ring.webp' },
    { id: 'cpk_other', kind: 'frame', name: 'Other', desc: '', art: '/uploads/other.webp' },
  ]
  const own = { frameUrl: '/uploads/ring.webp', lottie: '/lottie/anime/bolt-ice.json' }
  // `langs` is a text here and not a list, so ['de'] survives.
  await ann.patch('/api/auth/me', { ...own, langs: 'en' })
  await ann.patch('/api/auth/me', { frameUrl: '/uploads/other.webp', lottie: '/lottie/anime/bolt-gold.json' })
  // An address elsewhere is dropped without a refusal, and the field stays unset.
  await ann.patch('/api/auth/me', { bannerLottie: 'https://example.org/a.json' })
  expect(ann.record).toMatchObject({ ...own, langs: ['de'] })
  expect(ann.record.bannerLottie).toBeUndefined()

  // A status whose time is up goes; the one that follows it stays.
  Object.assign(ann.record, { customStatus: 'Lunch', statusExp: 1 })
  // A `statusExp` of 1 is one millisecond into 1970 and so long past. The bio has nothing to do
  // with the status, yet any change clears an outdated one.
  expect((await ann.patch('/api/auth/me', { bio: 'Hi' })).body.user).toMatchObject({ customStatus: '', statusExp: 0 })
  Object.assign(ann.record, { customStatus: 'Lunch', statusExp: 1 })
  await ann.patch('/api/auth/me', { customStatus: 'Back' })
  expect(ann.record).toMatchObject({ customStatus: 'Back', statusExp: 0 })
})
