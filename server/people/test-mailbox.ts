/** A mail server for tests, which keeps the letters it takes. */
import { SMTPServer, type SMTPServerOptions } from 'smtp-server'
import { onTestFinished } from 'vitest'

const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgo2WFzbxLfUmIiXMX
Nji8ArrZTcbJmhxH0hz+e2n4ViChRANCAAT2ODnbaVJOThkH/05trPb01XwZr1oc
xy3hyMASkM4obPUkPBZpa8vc1Zuhgp/KZNQXqkVXNeQ44hx5hAqEnouV
-----END PRIVATE KEY-----`

/** Signed by itself, for 127.0.0.1 and no other name, until 2120. */
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBdzCCAR6gAwIBAgIBATAKBggqhkjOPQQDAjAiMSAwHgYDVQQDDBdhIG1haWwg
c2VydmVyIGluIGEgdGVzdDAgFw0yMDAxMDEwMDAwMDBaGA8yMTIwMDEwMTAwMDAw
MFowIjEgMB4GA1UEAwwXYSBtYWlsIHNlcnZlciBpbiBhIHRlc3QwWTATBgcqhkjO
PQIBBggqhkjOPQMBBwNCAAT2ODnbaVJOThkH/05trPb01XwZr1ocxy3hyMASkM4o
bPUkPBZpa8vc1Zuhgp/KZNQXqkVXNeQ44hx5hAqEnouVo0MwQTAPBgNVHRMBAf8E
BTADAQH/MA8GA1UdEQQIMAaHBH8AAAEwHQYDVR0OBBYEFE/iDo9Uspv5OuDcIDNM
OuFizMfOMAoGCCqGSM49BAMCA0cAMEQCIFi0LHZPSk0hVj/K2ShrPYrZtW5ir02Z
1pXOBsV5bTTXAiBk4MsHa+Tjgwe/6ctVASHYvMUwL3lpTX46pAf0puQXlQ==
-----END CERTIFICATE-----`

export interface Letter {
  to: string[]
  headers: string
  text: string
  secure: boolean
  /** Who signed in to send it; empty when nobody did. */
  user: string
}

/** The text of a letter that is sent in seven bits. */
const readable = (text: string) =>
  Buffer.from(
    text
      .replace(/=\r\n/g, '')
      .replace(/=([\dA-F]{2})/g, (_whole, byte) => String.fromCharCode(Number.parseInt(byte, 16))),
    'latin1',
  ).toString()

/** Takes letters from whoever signs in as `world`; answers the world's settings for it. */
export async function openMailbox(own: SMTPServerOptions = {}) {
  const letters: Letter[] = []
  const server = new SMTPServer({
    key: KEY,
    cert: CERTIFICATE,
    authMethods: ['PLAIN', 'LOGIN'],
    onAuth: ({ username, password }, _session, done) =>
      username === 'world' && password === 'letters' ? done(null, { user: username }) : done(new Error('no')),
    onData(stream, { envelope, secure, user = '' }, done) {
      const parts: Buffer[] = []
      stream.on('data', (part) => parts.push(part))
      stream.on('end', () => {
        const [headers = '', ...text] = String(Buffer.concat(parts)).split('\r\n\r\n')
        const to = envelope.rcptTo.map(({ address }) => address)
        letters.push({ to, headers, text: readable(text.join('\r\n\r\n')), secure, user: String(user) })
        done()
      })
    },
    ...own,
  })
  // Callers who hang up are what some tests are about.
  server.on('error', () => {})
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => new Promise<void>((done) => server.close(done)))
  const address = server.server.address()
  const port = typeof address === 'object' ? (address?.port ?? 0) : 0
  const signIn = { user: 'world', pass: 'letters', from: 'lake@example.org' }
  const mail = { host: '127.0.0.1', port, secure: !!own.secure, ca: CERTIFICATE, ...signIn }
  return { letters, mail }
}
