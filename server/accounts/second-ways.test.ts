/** The ways in beside the password, each against something that was not written here. */
import jsqr from 'jsqr'
import { generateSync } from 'otplib'
import { PNG } from 'pngjs'
import { SMTPServer } from 'smtp-server'
import { expect, onTestFinished, test, vi } from 'vitest'
import { caller, openTestWorld, PASSWORD } from '../test-world.ts'

type World = Awaited<ReturnType<typeof openTestWorld>>

/**
 * Sends the password that the account was made with. A 401 thus comes from the code, or from a
 * password that has been replaced since.
 */
const logIn = (world: World, username: string, code?: string) =>
  world.anyone.post('/api/auth/login', { username, password: PASSWORD, code })

test('A second factor asks for an authenticator’s code, and takes each backup code once', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  // Computes what an authenticator app would show for this secret at this moment.
  const codeNow = (secret: string) => generateSync({ secret })
  expect(await ann.post('/api/auth/2fa/setup', { password: 'wrong' })).toMatchObject({ status: 401 })
  const { secret, otpauth } = (await ann.post('/api/auth/2fa/setup', { password: PASSWORD })).body
  // Scanning the address and typing the secret by hand must lead to the same codes.
  expect(new URL(otpauth).searchParams.get('secret')).toBe(secret)

  // Only the secret that was just shown counts.
  const other = 'JBSWY3DPEHPK3PXPJBSWY3DPEHPK3PXP'
  // The code is right for this secret, so the refusal can only be about the secret itself.
  expect(await ann.post('/api/auth/2fa/enable', { secret: other, code: codeNow(other) })).toMatchObject({ status: 400 })
  expect(await ann.post('/api/auth/2fa/enable', { secret, code: codeNow(secret) })).toMatchObject({ status: 200 })
  // While a factor is on, even the right password can't start a new setup over it.
  expect(await ann.post('/api/auth/2fa/setup', { password: PASSWORD })).toMatchObject({ status: 400 })

  expect(await logIn(world, 'ann')).toMatchObject({ status: 401 })
  expect(await logIn(world, 'ann', '000000')).toMatchObject({ status: 401 })
  expect(await logIn(world, 'ann', codeNow(secret))).toMatchObject({ status: 200 })

  const { codes } = (await ann.post('/api/auth/2fa/backup', { password: PASSWORD })).body
  expect(new Set(codes).size).toBe(8)
  // The store must not hold a backup code in the form that its owner sees.
  expect(JSON.stringify(world.store.users)).not.toContain(codes[0])
  // People type codes carelessly, so small letters and a left-out dash still count. The next line
  // sends the same code as it was shown, and it is spent in that form too.
  expect(await logIn(world, 'ann', codes[0].toLowerCase().replace('-', ''))).toMatchObject({ status: 200 })
  expect(await logIn(world, 'ann', codes[0])).toMatchObject({ status: 401 })

  expect(await ann.post('/api/auth/2fa/disable', { password: PASSWORD })).toMatchObject({ status: 200 })
  expect(await logIn(world, 'ann')).toMatchObject({ status: 200 })
})

test('A new device reads the code from the picture on the old one, once and in time', async () => {
  const world = await openTestWorld()
  const ann = await world.member('ann')
  const { ott, qr, expiresIn } = (await ann.post('/api/auth/qr-ott')).body
  // The picture comes as a data URL, and what follows the comma is the PNG in base64. It is
  // decoded to pixels and read as a camera would, so the test covers the image and not just the
  // text beside it.
  const { data, width, height } = PNG.sync.read(Buffer.from(qr.split(',')[1], 'base64'))
  expect(jsqr(new Uint8ClampedArray(data), width, height)?.data).toBe(`BRIMLAKE:${ott}`)

  const redeem = (code: string) => world.anyone.post('/api/auth/qr-redeem', { ott: code })
  const { status, body } = await redeem(ott.toLowerCase())
  expect({ status, id: body.user.id }).toEqual({ status: 200, id: ann.id })
  expect(await redeem(ott)).toMatchObject({ status: 401 })

  const late = (await ann.post('/api/auth/qr-ott')).body.ott
  // `expiresIn` is in seconds, the clock in milliseconds. One millisecond past the end makes the
  // second code late, though nobody has used it.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + expiresIn * 1_000 + 1 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await redeem(late)).toMatchObject({ status: 401 })
})

/**
 * What the mailbox keeps of each letter. `to` comes from the envelope and not from the headers,
 * `text` is the whole raw message, and `secure` tells whether the connection was encrypted when
 * the letter came, whatever the server was opened with.
 */
interface Letter {
  to: string[]
  text: string
  secure: boolean
  user: string
}

/** A mail server that takes letters from whoever signs in. */
async function openMailbox(secure: boolean) {
  const letters: Letter[] = []
  const server = new SMTPServer({
    secure,
    authMethods: ['PLAIN', 'LOGIN'],
    // The user handed to `done` becomes `session.user`, which is how a letter later shows who
    // signed in to send it.
    onAuth: ({ username, password }, _session, done) =>
      password === 'letters' ? done(null, { user: username }) : done(new Error('no')),
    // A message arrives in pieces, which are joined as bytes before they are read as text, so a
    // character split between two pieces survives. The letter is stored before `done` tells the
    // sender that it was accepted.
    onData(stream, session, done) {
      const parts: Buffer[] = []
      stream.on('data', (part) => parts.push(part))
      stream.on('end', () => {
        const to = session.envelope.rcptTo.map(({ address }) => address)
        letters.push({ to, text: String(Buffer.concat(parts)), secure: session.secure, user: String(session.user) })
        done()
      })
    },
  })
  // An `error` event without a listener would be thrown and end the test run.
  server.on('error', () => {})
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => new Promise<void>((done) => server.close(done)))
  const address = server.server.address()
  return { letters, port: typeof address === 'object' ? (address?.port ?? 0) : 0 }
}

test.each([
  ['TLS after the greeting', false],
  ['TLS from the first byte', true],
])('Whoever lost their password gets a code by mail, with %s', async (_how, secure) => {
  const { letters, port } = await openMailbox(secure)
  // The mail server of this test signed its own certificate.
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0')
  // The variable holds for the whole process, so it has to be put back for the tests that follow.
  onTestFinished(() => void vi.unstubAllEnvs())
  const mail = { host: '127.0.0.1', port, secure, user: 'world', pass: 'letters', from: 'lake@example.org' }
  const world = await openTestWorld({ mail })
  const ann = await world.member('ann')
  const recover = (username: string, email: string) => world.anyone.post('/api/auth/recover', { username, email })

  const known = await recover('ann', 'ann@example.org')
  // The address belongs to ann but the name to nobody, so name and address have to fit together.
  const unknown = await recover('nobody', 'ann@example.org')
  // The answer tells nobody whether there is such an account.
  expect(known).toEqual(unknown)
  // The answer doesn't wait for the letter, so the test looks again until it is there.
  await vi.waitFor(() => expect(letters.some(({ text }) => text.includes('One-time login code'))).toBe(true))
  const letter = letters.find(({ text }) => text.includes('One-time login code'))
  // `secure` is true in both rows: where the connection starts in the clear, it must be upgraded
  // before the letter is sent.
  expect(letter).toMatchObject({ to: ['ann@example.org'], secure: true, user: 'world' })

  const code = /One-time login code: (\w+)/.exec(letter?.text ?? '')?.[1]
  const redeem = () => caller(world.address).post('/api/auth/code-redeem', { code })
  expect(await redeem()).toMatchObject({ status: 200, body: { user: { id: ann.id } } })
  expect(await redeem()).toMatchObject({ status: 401 })
  // The old password still works.
  expect(await logIn(world, 'ann')).toMatchObject({ status: 200 })
})

test('Without mail, a temporary password takes over and every session ends', async () => {
  const world = await openTestWorld()
  await world.member('founder')
  const ann = await world.member('ann')
  // The name is right but the address isn't, so ann's session must live on. The second request
  // differs from her address only in its capitals, and does count.
  await world.anyone.post('/api/auth/recover', { username: 'ann', email: 'other@example.org' })
  expect(await ann.get('/api/auth/me')).toMatchObject({ status: 200 })
  await world.anyone.post('/api/auth/recover', { username: 'ann', email: 'ANN@example.org' })
  // The reset may finish after the answer has gone out, hence the repeated look. The old password
  // is tried only after that.
  await vi.waitFor(async () => expect((await ann.get('/api/auth/me')).status).toBe(401))
  expect(await logIn(world, 'ann')).toMatchObject({ status: 401 })
})
