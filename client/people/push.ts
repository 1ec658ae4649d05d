/** Notices that reach this browser while the page is closed. */
import { api } from '../page/api.ts'

export async function pushSubscription() {
  const registration = await navigator.serviceWorker?.getRegistration()
  return (await registration?.pushManager.getSubscription()) ?? null
}

/** The world no longer tells this browser what arrives for the account. Other accounts on it stay as they are. */
export async function endPush() {
  const own = await pushSubscription().catch(() => null)
  if (own) await api('POST', '/api/push/unsubscribe', { sub: own.toJSON() }).catch(() => {})
  return own
}
