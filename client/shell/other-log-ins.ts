/** Ways in without this world's password: a code, a passkey, an account from another world, and a forgotten password. */
import type { LoginReply } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { choiceModal, inputModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { deviceId, lsSet } from '../page/storage.ts'
import { bare, ownOrigin } from '../page/worlds.ts'
import { afterAltLogin } from './signed-in.ts'

declare const DEFAULT_SERVERS: readonly string[]

/** Asks for a code from another device, or from a mail: the box takes both. */
export async function useCode() {
  const text = await inputModal(
    'Login code',
    'Enter the 8-character code from your logged-in device (Settings → Security → QR login):',
  )
  const code = text?.trim().replace(/^BRIMLAKE:/i, '')
  if (!code) return
  const reply = await api<LoginReply>('POST', '/api/auth/qr-redeem', { ott: code, deviceId: deviceId() }).catch(() =>
    api<LoginReply>('POST', '/api/auth/code-redeem', { code, deviceId: deviceId() }),
  )
  await afterAltLogin(reply, reply.user.username)
}

const otherWorlds = () => DEFAULT_SERVERS.map(bare).filter((url) => url !== bare(S.apiBase || ownOrigin()))

async function originWorld() {
  const worlds = otherWorlds()
  // Without default worlds to offer, the address is asked for.
  if (!worlds.length) return inputModal('Copy account from…', 'Address of the world that has your account:')
  const options = worlds.map((value, i) => ({ label: `Server ${i + 1} — ${value.replace(/^https?:\/\//, '')}`, value }))
  return choiceModal('Copy account from…', options)
}

export async function copyAccount() {
  const origin = bare((await originWorld()) ?? '')
  if (!origin) return
  const username = (await inputModal('Origin account', 'Username on that world (no #tag needed):'))?.trim()
  if (!username) return
  const ask = `Password for ${username} on that world (checked there, never saved here):`
  const password = await inputModal('Origin password', ask, '', true)
  if (!password) return
  const newPassword = await inputModal('New password HERE', 'Password for the copy on this world (4+):', '', true)
  if (!newPassword) return
  const account = { origin, username, password, newPassword, deviceId: deviceId() }
  const reply = await api<LoginReply & { discriminator?: string }>('POST', '/api/auth/roam-start', account)
  lsSet('bm_server_url', S.apiBase)
  await afterAltLogin(reply, reply.user.username)
  const number = reply.discriminator ? ` #${reply.discriminator}` : ''
  toast(`🌍 Account copied — welcome${number}! Per-world wallet starts fresh.`)
}

const asksForCode = (error: unknown): error is Error =>
  error instanceof Error && /2fa|authenticator/i.test(error.message)

export async function usePasskey(username: string) {
  if (!username) throw new Error('Enter your username first.')
  if (!globalThis.PublicKeyCredential) throw new Error('Passkeys not supported in this browser.')
  const { startAuthentication } = await import('@simplewebauthn/browser')
  type Options = Parameters<typeof startAuthentication>[0]['optionsJSON'] & { userId: string }
  const { userId, ...optionsJSON } = await api<Options>('POST', '/api/auth/passkey/login-options', { username })
  const authResp = await startAuthentication({ optionsJSON })
  const verify = (code?: string) =>
    api<LoginReply>('POST', '/api/auth/passkey/login-verify', { userId, authResp, ...(code && { code }) })
  const reply = await verify().catch(async (error) => {
    if (!asksForCode(error)) throw error
    const code = (await inputModal('Two-factor code', 'Enter your 6-digit authenticator code:'))?.trim()
    if (!code) throw error
    return verify(code)
  })
  await afterAltLogin(reply, username)
}

/** Asks for a way back in, and answers what the world says to it. */
export async function recover(username: string, typedEmail: string) {
  const email = typedEmail || (await inputModal('Forgot password?', 'Email used at signup:'))?.trim()
  if (!username || !email) throw new Error('Enter your username and signup email first.')
  const { message } = await api<{ message?: string }>('POST', '/api/auth/recover', { username, email })
  return message || 'Recovery requested.'
}
