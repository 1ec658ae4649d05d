/*
 * Drives the real api() against a stubbed fetch and checks what the caller gets, which page event
 * is announced and whether the maintenance strip is switched. The listeners are registered once
 * and write into one shared set, which ask() empties before each request. Modules are imported
 * only after the globals are stubbed, and later imports reuse the same instances, so listeners and
 * state stay connected.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'

const heard = new Set<string>()
/**
 * vi.mock is moved above the imports, so what its factory returns has to be hoisted as well.
 */
const strip = vi.hoisted(() => ({ setMaintenance: vi.fn() }))
vi.mock('./maintenance.ts', () => strip)

/** What a page has, as far as requests need it. */
beforeAll(async () => {
  vi.stubGlobal('CLIENT_BUILD', 'test')
  vi.stubGlobal('DEFAULT_SERVERS', [])
  vi.stubGlobal('location', { protocol: 'https:', origin: 'https://lake.example' })
  // The callback is never run, so whatever asks for a frame here stays undrawn.
  vi.stubGlobal('requestAnimationFrame', () => 1)
  const { when } = await import('./announce.ts')
  for (const event of ['banned', 'sessionEnded', 'requestFailed'] as const) when(event, () => void heard.add(event))
})
afterAll(() => vi.unstubAllGlobals())

/** Sends one request to a world that gives this answer. */
async function ask(answer: Response | Error, where = '/api/guilds', body?: unknown, token = 'mine') {
  const { api } = await import('./api.ts')
  const { S } = await import('./state.ts')
  heard.clear()
  // An Error stands for a request that got no answer at all; a Response is handed over as it is,
  // whatever its status.
  const fetched = vi.fn(async () => {
    if (answer instanceof Error) throw answer
    return answer
  })
  vi.stubGlobal('fetch', fetched)
  S.token = token
  // A refusal becomes a plain record of status and message, so tests compare it in the same way as
  // an answer.
  const said = await api('POST', where, body).catch(({ status, message }) => ({ status, message }))
  return { said, sent: fetched.mock.lastCall?.at(1) as RequestInit | undefined }
}

const refusal = (status: number, error: string) => Response.json({ error }, { status })
/**
 * Here fetch succeeds with status 200 and only reading the body fails, which must count as no
 * answer.
 */
const broken = () =>
  new Response(new ReadableStream({ start: (body) => body.error(new TypeError('connection lost')) }), { status: 200 })
const SILENT = 'Server is under maintenance — please try again shortly. (Connection 0%)'

// An empty path stands for the default of ask(). The path decides what a 403 about a ban means: on
// /api/guilds it announces 'banned', on /api/guilds/join/abc only 'requestFailed'.
test.each([
  ['no answer', new TypeError('failed'), '', 0, SILENT, 'requestFailed'],
  ['half an answer', broken(), '', 0, SILENT, 'requestFailed'],
  ['markup in place of JSON', new Response('<h1>', { status: 502 }), '', 502, 'HTTP 502', 'requestFailed'],
  ['an ordinary refusal', refusal(409, 'taken'), '', 409, 'taken', 'requestFailed'],
  ['a ban from the world', refusal(403, 'Banned: spam'), '', 403, 'Banned: spam', 'banned'],
  ['a guild’s ban', refusal(403, 'banned'), '/api/guilds/join/abc', 403, 'banned', 'requestFailed'],
  ['a public guild’s ban', refusal(403, 'banned'), '/api/guilds/g_1/join-public', 403, 'banned', 'requestFailed'],
  ['a dead token', refusal(401, 'bad token'), '', 401, 'Session expired — log in again', 'sessionEnded'],
  ['an account that is gone', refusal(401, 'account gone — log in again'), '', 401, /^account gone/, 'requestFailed'],
])('%s', async (_name, answer, where, status, message, event) => {
  const { said } = await ask(answer, where || undefined)
  expect(said).toEqual({ status, message: typeof message === 'string' ? message : expect.stringMatching(message) })
  expect([...heard]).toEqual([event])
})

// On /api/voice/turn a 503 counts as an outage only without an error text in JSON: markup shows
// the strip, 'no relay' does not.
test.each([
  ['a fault', refusal(500, 'Something broke'), '/api/guilds', true],
  ['a world that is not ready', refusal(503, 'not ready'), '/api/guilds', true],
  ['no world behind the proxy', new Response('<h1>', { status: 503 }), '/api/voice/turn', true],
  ['a world without a relay', refusal(503, 'no relay'), '/api/voice/turn', false],
  ['a world without some feature', refusal(501, 'not installed'), '/api/guilds', false],
  ['another world that is away', refusal(502, 'origin unreachable'), '/api/guilds', false],
])('The strip shows for what is wrong with the world: %s', async (_name, answer, where, shows) => {
  // Earlier requests have called the same mock, and their calls would be counted here.
  strip.setMaintenance.mockClear()
  await ask(answer, where)
  expect(strip.setMaintenance.mock.calls).toEqual(shows ? [[true]] : [])
})

test('Without a token there is no session to end', async () => {
  const { said, sent } = await ask(refusal(401, 'no token'), undefined, undefined, '')
  expect([said, heard.has('sessionEnded')]).toEqual([{ status: 401, message: 'no token' }, false])
  expect(sent?.headers).not.toHaveProperty('authorization')
})

test('An empty record is sent, nothing is not; an empty answer is an empty record', async () => {
  expect(await ask(new Response(''), undefined, {})).toMatchObject({ said: {}, sent: { body: '{}' } })
  // These bodies are falsy, so send() leaves them out, while the empty record above is truthy and
  // goes out as '{}'.
  for (const body of ['', 0, false, null])
    expect((await ask(Response.json(1), undefined, body)).sent?.body).toBe(undefined)
})

test('Values in a path stay values', async () => {
  const { path } = await import('./api.ts')
  expect(path`/api/guilds/${'../a?b#c'}/roles/${3}`).toBe('/api/guilds/..%2Fa%3Fb%23c/roles/3')
})
