/** The world that the main window is signed in to, asked with its session. */
import { jparse, lsGet } from '../../page/storage.ts'
import { bare, ownOrigin } from '../../page/worlds.ts'

/** Only a session that is to be remembered lies where other windows can see it. */
const token = lsGet('brimlake_token') ?? ''

/** Someone who never chose a world is with the one that their account is saved for. */
function worldOf() {
  const chosen = bare(lsGet('bm_server_url') ?? '')
  if (chosen) return chosen
  const accounts = Object.values(jparse<Record<string, { token?: string; server?: string }>>(lsGet('bm_accounts'), {}))
  return bare(accounts.find((own) => own.token === token)?.server ?? '') || ownOrigin()
}

export const world = worldOf()
export const isSignedIn = !!world && !!token

export async function ask<Answer>(method: string, where: string, body?: unknown): Promise<Answer> {
  const response = await fetch(world + where, {
    method,
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })
  const answer = await response.json().catch(() => ({}))
  if (!response.ok) throw new Error(answer?.error || `HTTP ${response.status}`)
  return answer
}
