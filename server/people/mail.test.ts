/*
 * Runs sendMail against mailboxes opened for each test, and once against a bare socket that never
 * ends its greeting. Nearly all tests go through send, which makes a fresh world from the given
 * mail settings and hands back what sendMail answers. What the mailbox collects in letters is then
 * held against that answer, so a test sees both what the world believes and what arrived. Worlds
 * and the bare server are closed through onTestFinished.
 */
import { createServer, type Socket } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { MailSettings } from '../core/settings.ts'
import { makeWorld } from '../core/world.ts'
import { testSettings } from '../test-world.ts'
import { sendMail } from './mail.ts'
import { openMailbox } from './test-mailbox.ts'

function send(mail: MailSettings, to = 'ann@example.org', text = 'a text') {
  const world = makeWorld(testSettings({ mail }))
  onTestFinished(() => world.close())
  return sendMail(world, to, 'Grüße', text)
}

test.each([
  ['TLS after the greeting', {}],
  ['TLS from the first byte', { secure: true }],
])('a letter arrives whole, with %s', async (_how, own) => {
  const { letters, mail } = await openMailbox(own)
  // A line with a lone dot ends a letter in SMTP, so the lone dot and the line that begins with
  // one arrive only if the sender escapes them.
  const text = 'Hello — here:\n.\n.5 of it\n\nEnd'
  expect(await send(mail, 'ann@example.org', text)).toBe(true)
  expect(letters).toMatchObject([{ to: ['ann@example.org'], secure: true, user: 'world' }])
  // Line breaks travel as CRLF, and trim takes off what the transport adds at the end.
  expect(letters[0]?.text.trim()).toBe(text.replaceAll('\n', '\r\n'))
  for (const header of ['From: lake@example.org', 'To: ann@example.org', 'Date: ', 'Message-ID: <'])
    expect(letters[0]?.headers).toContain(header)
})

test('a server without accounts or encryption takes letters from a world that names no user', async () => {
  const { letters, mail } = await openMailbox({ hideSTARTTLS: true, authOptional: true })
  expect(await send({ ...mail, user: '' })).toBe(true)
  expect(letters).toMatchObject([{ secure: false, user: '' }])
})

test.each([
  ['nobody vouches for', { ca: undefined }],
  ['has its certificate for another name', { host: 'localhost' }],
])('a server that %s gets neither password nor letter', async (_what, own) => {
  // The certificate has to be refused both during STARTTLS and on a connection encrypted from the
  // start.
  for (const secure of [false, true]) {
    const onAuth = vi.fn()
    const { letters, mail } = await openMailbox({ secure, onAuth })
    expect(await send({ ...mail, ...own })).toBe(false)
    expect([letters.length, onAuth.mock.calls.length]).toEqual([0, 0])
  }
})

test('a letter that is refused has not gone out', async () => {
  const { letters, mail } = await openMailbox()
  expect(await send({ ...mail, pass: 'a guess' })).toBe(false)
  expect(await send({ ...mail, port: 1 })).toBe(false)
  // With an empty host smtpCfg gives null, so sendMail answers false without trying to connect.
  expect(await send({ ...mail, host: '' })).toBe(false)
  // Nobody gets mail for an address that only ends in theirs.
  await send(mail, 'x,ann@example.org')
  expect(letters.flatMap(({ to }) => to)).not.toContain('ann@example.org')
})

test('the owner reads once why no mail goes out', async () => {
  const { mail } = await openMailbox()
  const world = makeWorld(testSettings({ mail: { ...mail, pass: 'a guess' } }))
  onTestFinished(() => world.close())
  // The second refusal has the same message as the first, and is therefore not recorded again.
  for (let i = 0; i < 2; i++) await sendMail(world, 'ann@example.org', 'Hello', 'a text')
  expect(world.srvErr.latest()).toEqual([expect.stringMatching(/mail .*:\d+ took no letter: Invalid login/)])
  expect(world.srvErr.latest().join()).not.toContain('a guess')
})

test('a server that keeps the world waiting is left after 20 seconds, whatever it says meanwhile', async () => {
  const closed = vi.fn()
  const server = createServer((socket: Socket) => {
    // A line that begins with 220- announces more lines, so the client goes on waiting, and a line
    // every 5 ms keeps the connection from ever looking idle.
    const chatter = setInterval(() => socket.write('220-wait\r\n'), 5)
    socket
      .on('error', () => {})
      .on('close', () => {
        clearInterval(chatter)
        closed()
      })
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  const address = server.address()
  const port = typeof address === 'object' ? (address?.port ?? 0) : 0
  const { timeout } = AbortSignal
  // The real timeout is taken before the spy replaces it. Divided by 200, the 20,000 ms become 100
  // ms.
  const patience = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout.call(AbortSignal, ms / 200))
  onTestFinished(() => patience.mockRestore())
  expect(await send({ host: '127.0.0.1', port, secure: false, user: '', pass: '', from: '' })).toBe(false)
  expect(patience).toHaveBeenCalledWith(20_000)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())
})
