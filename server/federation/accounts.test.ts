/*
 * Plays out what paired worlds tell each other about accounts, co-owner seats and relayed
 * messages. Most tests open a pair, change something in one world, let it sync and then read the
 * other world's store directly. Where a peer has to say something that a real world would not,
 * `claim` sends a handwritten document in its name. Steps depend on their order, since copies keep
 * what they were last told and later expectations build on that.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openWorld } from '../brimlake.ts'
import { userById } from '../core/look-ups.ts'
import { fedPeers } from '../core/peers.ts'
import { fedOutbox } from './outbox.ts'
import { openPair, sync, told } from './test-pair.ts'

test('an account is there in both worlds, with its password, and its profile follows its owner', async () => {
  const { here, there, visit } = await openPair()
  const ann = await here.member('ann')
  await ann.patch('/api/auth/me', { bio: 'at home', avatar: '/uploads/ann.png' })
  // Written straight into the record, as these fields fare differently: the diamonds and memos
  // reach the copy, the strikes and backup codes stay at home.
  Object.assign(ann.record, { diamonds: 5_000, totpBackup: ['a digest'], strikes: 2, friendMemos: { u_1: 'nice' } })
  await sync(here)

  const away = await visit(there, ann)
  // The home world stores a relative upload path, which would point to the wrong place elsewhere,
  // so the copy has the home address in front of it.
  expect(away.user).toMatchObject({ id: ann.id, bio: 'at home', avatar: `${here.address}/uploads/ann.png` })
  expect(away.user).toMatchObject({
    diamonds: 5_000,
    strikes: 0,
    friendMemos: { u_1: 'nice' },
    email: 'ann@example.org',
  })
  expect(userById(there, ann.id)?.totpBackup).toEqual([])

  // What each world was told last of its own section counts, and no money comes back with it.
  await away.patch('/api/auth/me', { mainGame: 'Chess' })
  await ann.patch('/api/auth/me', { bio: 'newer' })
  const copy = userById(there, ann.id)
  // Stands for spending 2,000 and buying a perk in the other world. Ann's own record has no
  // `home`, so the sync back must leave her diamonds and perks alone.
  Object.assign(copy ?? {}, { diamonds: 3_000, entitlements: ['badge_early', 'glow_gold'] })
  await sync(there)
  expect(ann.record).toMatchObject({ bio: 'newer', mainGame: 'Chess', avatar: '/uploads/ann.png', diamonds: 5_000 })
  expect(ann.record).toMatchObject({ entitlements: ['badge_early'], totpBackup: ['a digest'], strikes: 2 })

  // 2,000 were spent there. Whatever changes at home, they stay spent, and what they bought stays.
  for (const [atHome, left] of [
    [6_000, 4_000],
    [1_000, 0],
    [2_500, 500],
  ] as const) {
    // The copy moves by the difference at home: 3,000 + 6,000 - 5,000 is 4,000. Going down to
    // 1,000 would give -1,000, so the copy shows 0 and keeps a debt of 1,000. At 2,500 that debt
    // comes off first: 0 - 1,000 + 2,500 - 1,000 is 500.
    ann.record.diamonds = atHome
    await sync(here)
    expect(copy).toMatchObject({ diamonds: left, bio: 'newer', entitlements: ['badge_early', 'glow_gold'] })
  }
})

test('what someone asked the assistant, and what they were warned for, stays in their own world', async () => {
  const { here } = await openPair()
  const heard: unknown[] = []
  // A bare HTTP server takes the peer's place and keeps each body it receives, so the test sees
  // what is really sent and not just what a world would store.
  const peer = createServer(async (request, response) => {
    heard.push(await json(request))
    response.end('{}')
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void peer.close())
  // The port is picked by the system and can be read only once the server listens.
  await vi.waitUntil(() => peer.listening)
  const url = `http://127.0.0.1:${(peer.address() as AddressInfo).port}`
  here.settings.privateWorlds = [url]
  // Keeps the pairing as it is and changes just where its messages go.
  for (const own of fedPeers(here)) own.url = url

  const ann = await here.member('ann')
  const warnLog = [{ reason: 'a warning' }]
  Object.assign(ann.record, { bio: 'open', warnLog, aiThread: [{ role: 'user', text: 'a question', at: 1 }] })
  await sync(here)
  const sent = JSON.stringify(heard)
  // Proves that the account was sent at all; without this the next check would also pass on
  // silence.
  expect(sent).toContain('"bio":"open"')
  expect(sent).not.toMatch(/a question|a warning/)
})

test('a peer gets no hold of an account that is at home here', async () => {
  const { here, there, founder, claim } = await openPair()
  const ann = await here.member('ann')
  // Things that only an account's home world may speak for. The bio in the claim below is
  // different: any paired world may bring a newer one.
  const forged = { email: 'thief@example.org', diamonds: 9e8, entitlements: ['upload_t5'], username: 'x', home: null }
  const credHash = '$2b$08$abcdefghijklmnopqrstuuNb1ZB0nVYqRKbYl5pVfOoFfJv7mVwCe'
  const secrets = {
    totp: 'known',
    e2eePub: '{"kty":"RSA","n":"n","e":"e"}',
    privacy: { dms: 'everyone' },
    passkeys: [{}],
  }
  // A deep copy, because the sync changes the record in place.
  const before = structuredClone(ann.record)
  const answer = await claim({ type: 'user_sync', user: { ...forged, ...secrets, id: ann.id, bio: 'hi' }, credHash })
  // The answer is the same however little was taken over, so the record itself has to be compared.
  expect(answer).toEqual({ status: 200, body: { ok: true, synced: ann.id } })
  // The document has no `pfUpd`, which makes each profile section count as newer. Even so just the
  // bio changes, and the section stamps with it.
  expect(ann.record).toEqual({ ...before, bio: 'hi', pfUpd: expect.anything() })
  // Ann has no `home` in this world, so no peer can have her erased.
  await claim({ type: 'user_delete', userId: ann.id })
  expect(ann.record.id).toBe(ann.id)

  // Staff, and the demo account that owns the first guild, are nobody else's business at all.
  const all = structuredClone(here.store.users)
  // The founder is staff and the demo account is excluded by its id; the last three don't have the
  // form of a user id.
  for (const id of [founder.id, 'u_demo', 'd_uvirado', '__proto__', ''])
    await claim({ type: 'user_sync', user: { ...forged, id, bio: 'hi' }, credHash })
  expect(here.store.users).toEqual(all)
  // No password was stored for the refused ids either.
  expect(here.store.credentials).toHaveLength(2)

  // An account that it brings has neither an address nor a number that is taken, no founder's purse, no staff's signs.
  const { username, discriminator, email } = ann.record
  // Takes Ann's name, number and address on purpose. The name may be shared, but the number is
  // replaced and the address left empty.
  const bob = { id: 'u_bob', username, discriminator, email, diamonds: 999_999_999, createdAt: '2001-01-01' }
  const perks = ['appicon_crown', 'class_legend', 'no such perk', 'glow_gold']
  await claim({ type: 'user_sync', user: { ...bob, entitlements: perks, title: 'FOUNDER' }, credHash })
  const copy = userById(here, 'u_bob')
  // The huge purse is taken for a founder's and comes down to the 200 of a new account.
  expect(copy).toMatchObject({ username, email: '', diamonds: 200, title: '', home: { url: there.address } })
  expect(copy?.discriminator).not.toBe(discriminator)
  // Staff signs and unknown perks are dropped. The early badge is not in the peer's list but
  // stays, because the copy had it before home named any perks.
  expect(copy?.entitlements).toEqual(['badge_early', 'glow_gold'])
  // Only who is at home here can follow the founder.
  here.store.users = here.store.users.filter(({ id }) => id !== founder.id)
  // The copy claims to date from 2001, long before Ann's account, and is still passed over.
  expect((await ann.get('/api/auth/me')).body.user.founder).toBe(true)
})

test('who erases their account is gone everywhere, and no copy brings them back', async () => {
  const { here, there, visit, claim } = await openPair()
  const [ann, bob] = [await here.member('ann'), await there.member('bob')]
  await sync(here)
  await sync(there)
  const [annThere, bobHere] = [await visit(there, ann), await visit(here, bob)]
  // Taken before the erasure, to be sent again afterwards as a stale copy would be.
  const copy = structuredClone(userById(there, ann.id))
  const remove = (who: Pick<typeof ann, 'delete'>) => who.delete('/api/auth/me', { password: 'correct horse' })

  expect((await remove(ann)).status).toBe(200)
  await told(here)
  expect(userById(there, ann.id)).toBeUndefined()
  // The session that Ann had in the other world ends together with her copy.
  expect((await annThere.get('/api/auth/me')).status).toBe(401)
  // `home` is removed because an unknown account that has one is turned away anyway. This way it
  // is the list of erased accounts that has to stop it.
  await claim({ type: 'user_sync', user: { ...copy, home: undefined } })
  expect(userById(here, ann.id)).toBeUndefined()

  // Whoever only leaves the other world stays at home.
  expect((await remove(bobHere)).status).toBe(200)
  await told(here)
  // Bob's own world ignores the deletion, since his record there has no `home`. Its next sync must
  // not bring back the copy that he erased here.
  await sync(there)
  expect([userById(here, bob.id), userById(there, bob.id)?.id]).toEqual([undefined, bob.id])
})

test('seats of another world are proposals to the founder, once', async () => {
  const { here, founder, claim } = await openPair()
  const [ann, bob] = [await here.member('ann'), await here.member('bob')]
  // Just the first seat names both an account known here and this world's founder as the one who
  // granted it. The null sent along must do no harm.
  const seats = [
    { userId: ann.id, num: 2, grantedBy: founder.id },
    { userId: bob.id, num: 3, grantedBy: 'u_stranger' },
    { userId: 'u_nobody', grantedBy: founder.id },
  ]
  const send = () => claim({ type: 'coowners_sync', coowners: [...seats, null] })
  // A proposal is not a seat yet, so the count stays at 0.
  expect((await send()).body).toEqual({ ok: true, count: 0 })
  const requests = async () => (await founder.get('/api/coowners')).body.requests
  expect(await requests()).toMatchObject([{ userId: ann.id, requestedBy: 'founder' }])
  await founder.post(`/api/coowners/requests/${(await requests())[0].id}/reject`)
  // The same seats again after the rejection must not raise a second request.
  await send()
  expect(await requests()).toEqual([])
})

test('a world that was down hears of everything once it is back, and only once', async () => {
  const { here, there, founder } = await openPair()
  const people = [await here.member('ann'), await here.member('bob')]
  await sync(here)
  const channel = here.store.guilds[0]?.channels[0]
  const post = async (content: string) =>
    (await founder.post(`/api/channels/${channel?.id}/messages`, { content })).body
  const relay = async (messageId: string) => founder.post(`/api/channels/${channel?.id}/fed-relay`, { messageId })

  // Noted before closing, because the world has to come back at the address that its peer knows.
  const { port } = new URL(there.address)
  await there.close()
  for (const person of people) await person.patch('/api/auth/me', { bio: `${person.record.username} is here` })
  await here.run('account sync')
  const [first, second] = [await post('one'), await post('two')]
  // The first message is relayed twice, yet must arrive once.
  for (const { message } of [first, second, first]) await relay(message.id)
  // A second change while the peer is still down; what arrives in the end has to be this one.
  await people[1]?.patch('/api/auth/me', { bio: 'the latest' })
  await vi.waitUntil(() => fedOutbox(here).length >= 4)

  // Only the date is faked. Real timers and network calls go on working, while `round` moves the
  // clock past the waits between attempts.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  onTestFinished(() => void vi.useRealTimers())
  const round = async (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    await here.run('federation outbox')
  }
  await round(2)
  // The peer is still down, so the round fails and the entries stay, none of them tried more than
  // once.
  expect(Math.max(...fedOutbox(here).map(({ tries }) => tries))).toBe(1)

  // Same settings and port as before, so what waits in the outbox reaches it without pairing
  // again.
  const back = await openWorld({ ...there.settings, port: Number(port) })
  await back.listen()
  onTestFinished(() => back.close())
  await round(6)
  await round(6)
  // An entry leaves the outbox once it is delivered, so nothing is left to be sent twice.
  expect(fedOutbox(here)).toEqual([])
  const bios = people.map(({ id }) => userById(back, id)?.bio)
  expect(bios).toEqual(['ann is here', 'the latest'])
  const heard = back.store.messages.map(({ content }) => content).filter((content) => content.startsWith('🌐'))
  const from = `🌐 **remote** founder@${new URL(here.address).host} in #${channel?.name}:\n`
  // Sorted, because the test does not depend on the order of arrival.
  expect(heard.sort()).toEqual([`${from}one`, `${from}two`])
})
