/** Odd values, sent to every route and gateway event there is: each gets a refusal or a sane answer, never a fault. */
import { existsSync, readFileSync } from 'node:fs'
import { io } from 'socket.io-client'
import { expect, onTestFinished, test } from 'vitest'
import { openWorld } from './brimlake.ts'
import { faultLog } from './core/faults.ts'
import type { World } from './core/world.ts'
import { sign } from './people/sessions.ts'
import { ensureUserFields } from './people/user.ts'
import { caller, testSettings } from './test-world.ts'

/**
 * What the requests and events draw from: wrong types, numbers at the edges, names that live on
 * every object's prototype, and texts that are empty, broken or far too long. The 70,000 letters
 * are longer than the 40,000 that expectSound looks for, so a route that stored them uncut would
 * be found out.
 */
const ODD: readonly unknown[] = [
  undefined,
  null,
  '',
  ' ',
  true,
  false,
  0,
  -1,
  1.5,
  1e308,
  -1e308,
  Number.MAX_SAFE_INTEGER,
  [],
  [[]],
  [null],
  ['a', 7],
  {},
  { length: -1 },
  { toString: null },
  JSON.parse('{"__proto__":{"polluted":1}}'),
  '__proto__',
  'constructor',
  'hasOwnProperty',
  '\u0000',
  '../../../etc/passwd',
  '%',
  '💎'.repeat(40),
  'x'.repeat(70_000),
  '<img src=x onerror=alert(1)>',
  'javascript:alert(1)',
  'file:///etc/passwd',
  '2026-13-45',
  '1e999',
]

/** Draws that come out the same in every run, so that a fault can be found again. */
function draws(seed: number) {
  // The state stays within 31 bits, and Math.imul keeps the low bits exact where a plain product
  // would be rounded. Its lowest bits repeat in short cycles, so the pick drops eight of them.
  // Seed 7 gives 1282168116, which shifts to 5008469: the second item of a list of two.
  let state = seed
  return <Value>(from: readonly Value[]) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff
    return from[(state >>> 8) % from.length] as Value
  }
}

/** A body that has every field it is asked for, each with a value of the draw. */
const bodyOf = (value: (field: string) => unknown) =>
  new Proxy({}, { get: (_body, field) => (typeof field === 'string' ? value(field) : undefined), has: () => true })

/**
 * The hook runs after the body was parsed and right before the handler, so a handler can be given
 * a Proxy, which no JSON could carry. It has to be added before the world listens.
 */
async function sweptWorld() {
  const world = await openWorld(testSettings())
  let next: object | undefined
  world.http.app.addHook('preHandler', async (request) => {
    if (next) request.body = next
  })
  const address = `http://127.0.0.1:${await world.listen()}`
  onTestFinished(() => world.close())
  return {
    world,
    address,
    /** What the next requests' handlers find as their body, whatever was sent. */
    swap(body?: object) {
      next = body
    },
  }
}

function someone(world: World, name: string) {
  const identity = {
    username: name,
    discriminator: '1234',
    bot: false,
    email: `${name}@example.org`,
    avatarColor: '#5865F2',
    bio: '',
  }
  // Goes into the store without registering, so there is no password: such a person is signed in
  // with sign() alone.
  const user = ensureUserFields(world, {
    ...identity,
    id: `u_${name}`,
    createdAt: new Date().toISOString(),
    status: 'online',
    customStatus: '',
  })
  world.store.users = [...world.store.users, user]
  return user
}

/** The world still stands: no fault was recorded, and the store is whole, bounded, and the same once read again. */
async function expectSound(world: World) {
  // No file means that no fault was ever written down.
  const log = faultLog(world.settings.appRoot)
  expect(existsSync(log) ? readFileSync(log, 'utf8') : '').toBe('')
  // The file is read only once the write is over, or it could still hold an older store.
  world.save()
  await world.saved()
  const written = JSON.parse(readFileSync(world.settings.dataFile, 'utf8'))
  expect(written).toEqual(JSON.parse(JSON.stringify(world.store)))
  // Filling in the fields of someone already complete must change nothing. The clone keeps the
  // comparison honest should the fields be filled in place.
  for (const user of written.users) expect(ensureUserFields(world, structuredClone(user))).toEqual(user)
  const longest = JSON.stringify(written).match(/"(?:[^"\\]|\\.){40000,}"/)
  expect(longest?.[0].slice(0, 100)).toBeUndefined()
}

test('every route withstands odd values', { timeout: 300_000 }, async () => {
  const { world, address, swap } = await sweptWorld()
  const founder = someone(world, 'founder')
  const draw = draws(7)

  // Each route gets a caller of its own, with the founder as the second one.
  for (const { method, path } of world.http.routes) {
    const me = someone(world, `m${world.store.users.length}`)
    const sane = [
      me.id,
      founder.id,
      'founder',
      'g_voduro',
      'c_general',
      'a text',
      'someone@example.org',
      3,
      true,
      ['a'],
      'all',
    ]
    for (let round = 0; round < 30; round++) {
      // Every fifth round goes unsigned; of the others, odd ones are the new person and even ones
      // the founder. Round 7 is thus the new person with sane path values, round 6 the founder
      // with odd ones.
      const token = round % 5 ? sign(world, round % 2 ? me.id : founder.id, { ip: '', agent: '' }) : ''
      // Objects are left out because String() throws on the one whose toString is null. That drops
      // null and the arrays too.
      const words = (all: readonly unknown[]) => all.filter((one) => typeof one !== 'object').map(String)
      // Cut to 1,500, since 70,000 letters would not fit in the headers that Node accepts by
      // default. An empty word becomes x, as an empty piece of a path could miss the route.
      const fill = (all: readonly unknown[]) => encodeURIComponent(draw(words(all)).slice(0, 1_500)) || 'x'
      const url = path.replace(/:\w+|\*/g, () => fill(round % 3 ? sane : ODD))
      // Some fields odd, the others as they should be: one odd field alone would hide those read after it.
      const fields = new Map<string, unknown>()
      // A field keeps its value for the whole request, as in a real body: otherwise a handler
      // could check one value and then use another. The Map is asked with has() because undefined
      // may be the value drawn.
      const value = (field: string) => {
        if (!fields.has(field)) fields.set(field, draw(draw([true, false]) ? ODD : sane))
        return fields.get(field)
      }
      // Rounds 0 to 23 swap in the Proxy; the last six send an odd value as the entire body,
      // through the server's own parsing.
      swap(round < 24 ? bodyOf(value) : undefined)
      const sent = round < 24 ? {} : draw(ODD.filter((odd) => odd !== undefined))
      const query = `?q=${fill(ODD)}&channel=${fill(sane)}&limit=${fill(ODD)}`
      const ask = caller(address, token)
      const answer = await (method === 'GET'
        ? ask.get(url + query)
        : ask[method.toLowerCase() as 'post'](url + query, sent))
      // Names the route and round, which the fixed seed makes repeatable.
      const seen = `${method} ${path} round ${round}: ${answer.status} ${JSON.stringify(answer.body).slice(0, 200)}`
      expect([500, 504], seen).not.toContain(answer.status)
      if (answer.status >= 400 && path.startsWith('/api'))
        expect(answer.body.error ?? answer.body, seen).toBeTypeOf('string')
    }
    // Without a swapped body, a plain request shows whether the world still answers, so a
    // breakdown is pinned to the route just swept.
    swap()
    const { status } = await caller(address).get('/api/health')
    expect(status, `after ${method} ${path}`).toBe(200)
  }
  await expectSound(world)
})

test('every gateway event withstands odd values', async () => {
  const { world, address } = await sweptWorld()
  const me = someone(world, 'ann')
  const token = sign(world, me.id, { ip: '', agent: '' })
  const connect = async () => {
    // forceNew keeps the two sockets from sharing one connection, and without reconnection a
    // dropped socket cannot come back unnoticed.
    const socket = io(address, { transports: ['websocket'], forceNew: true, reconnection: false })
    onTestFinished(() => void socket.close())
    await new Promise<void>((done) => socket.once('connect', done))
    return socket
  }
  const draw = draws(11)
  const names = [
    'token',
    'deviceId',
    'status',
    'activity',
    'customStatus',
    'statusEmoji',
    'channelId',
    'how',
    'to',
    'patch',
    'kind',
    'target',
  ]
  // The client library reserves this name and throws when asked to emit it.
  for (const event of world.gateway.heard.filter((name) => name !== 'disconnect')) {
    const [stranger, member] = [await connect(), await connect()]
    member.emit('identify', { token })
    await new Promise((done) => member.once('ready', done))
    for (const odd of ODD) {
      for (const socket of [stranger, member]) {
        socket.emit(event, odd)
        socket.emit(event, Object.fromEntries(names.map((name) => [name, draw(ODD)])))
      }
    }
    // Both still get an answer once everything before it was dealt with.
    for (const socket of [stranger, member]) {
      // Events of one socket arrive in order, so a ready now means that the odd ones before it
      // left the connection working. If none comes, the test runs out of time.
      socket.emit('identify', { token })
      await new Promise((done) => socket.once('ready', done))
      socket.close()
    }
  }
  await expectSound(world)
})
