/** What every successful log-in leaves on this device before the app opens. */
import type { LoginReply } from '../../common/records/user.ts'
import { S } from '../page/state.ts'
import { lsDrop, lsGet, lsSet, ssDrop, ssSet } from '../page/storage.ts'
import { enter } from './enter.ts'

/** The name that a device is bound to: in lower case, without its number. */
export const boundName = (username: string) => username.split('#')[0]?.trim().toLowerCase() ?? ''

/** Keeps the token for this device, or for this tab alone. */
export function keepToken(reply: Pick<LoginReply, 'token'> & Partial<LoginReply>) {
  S.token = reply.token
  if (reply.newLocation) S._newLoc = reply.loginIp || 'a new location'
  if (S.rememberMe) {
    lsSet('brimlake_token', reply.token)
    ssDrop('brimlake_token')
  } else {
    ssSet('brimlake_token', reply.token)
    lsDrop('brimlake_token')
  }
}

/** The common end of the log-ins without a password. */
export function afterAltLogin(reply: LoginReply, username: string) {
  keepToken(reply)
  if (S.rememberMe && !lsGet('bm_device_user')) lsSet('bm_device_user', boundName(username))
  return enter()
}
