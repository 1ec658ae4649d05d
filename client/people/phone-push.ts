/** Notices that reach a phone while its application is closed. */
import { api } from '../page/api.ts'

declare global {
  /** Offered by the phone application, which receives them. */
  var BrimlakeFCM: { ensurePermission(): unknown; token(): string | Promise<string> } | undefined
}

const SHORTEST_TOKEN = 10

/** The phone may have been given another token since it was last here. */
export async function pushFcmRegister() {
  const phone = globalThis.BrimlakeFCM
  await phone?.ensurePermission()
  const token = await phone?.token()
  if (token && token.length > SHORTEST_TOKEN) await api('POST', '/api/push/fcm', { token, platform: 'android' })
}

/** The world no longer tells this phone what arrives for the account. */
export async function endPhonePush() {
  const token = await globalThis.BrimlakeFCM?.token()
  if (token) await api('DELETE', '/api/push/fcm', { token })
}
