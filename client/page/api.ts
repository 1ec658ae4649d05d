/** Requests to the current world. A refusal throws with the words that the person should read. */
import { announce } from './announce.ts'
import { setMaintenance } from './maintenance.ts'
import { S } from './state.ts'

declare module './announce.ts' {
  interface PageEvents {
    /** The account is banned from the whole world. */
    banned: { reason: string }
    /** The world no longer takes this token. */
    sessionEnded: { token: string; world: string }
    /** A request failed: for whoever collects what went wrong. */
    requestFailed: { where: string; error: string }
  }
}

export class ApiError extends Error {
  /** 0 when no answer came. */
  readonly status: number

  constructor(status: number, text: string) {
    super(text)
    this.status = status
  }
}

/** An address whose values may hold anything: each is encoded. */
export const path = (parts: TemplateStringsArray, ...values: readonly (string | number)[]) =>
  parts.reduce((whole, part, i) => whole + encodeURIComponent(values[i - 1] ?? '') + part)

/** Refusals of a guild's own door speak of bans as well. */
const isGuildDoor = (where: string) => /^\/api\/guilds\/(join\/|[^/]+\/join-public)/.test(where)

/** What a world may do without: that it has none says nothing about the world. */
const isExtra = (where: string) => /^\/api\/(voice\/turn|push\/key|fleet\/pubkey)$/.test(where)

/** Whether a world is down, rather than unable to do this one thing. */
function isDown(status: number, error: string, where: string) {
  if (status < 500 || status === 501 || status === 507) return false
  return !error || (status !== 502 && !(status === 503 && isExtra(where)))
}

async function send(method: string, where: string, body: unknown) {
  const { apiBase, token } = S
  try {
    const response = await fetch(apiBase + where, {
      method,
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: body ? JSON.stringify(body) : undefined,
    })
    // An answer that breaks off half-way is none.
    return { status: response.status, ok: response.ok, text: await response.text() }
  } catch {
    setMaintenance(true)
    announce('requestFailed', { where: `${method} ${where}`, error: 'network failure' })
    throw new ApiError(0, 'Server is under maintenance — please try again shortly. (Connection 0%)')
  }
}

/** What is no JSON reads as an empty record. */
function read(text: string) {
  try {
    return JSON.parse(text) ?? {}
  } catch {
    return {}
  }
}

export async function api<Answer = unknown>(method: string, where: string, body?: unknown): Promise<Answer> {
  const { token, apiBase: world } = S
  const { status, ok, text } = await send(method, where, body)
  const answer = read(text)
  if (ok) {
    setMaintenance(false)
    return answer
  }
  const error = typeof answer.error === 'string' ? answer.error : ''
  if (isDown(status, error, where)) setMaintenance(true)
  if (status === 403 && /banned/i.test(error) && !isGuildDoor(where)) announce('banned', { reason: error })
  else if (status === 401 && token && /no token|bad token|session revoked/i.test(error)) {
    announce('sessionEnded', { token, world })
    throw new ApiError(status, 'Session expired — log in again')
  } else announce('requestFailed', { where: `${method} ${where}`, error: error || `HTTP ${status}` })
  throw new ApiError(status, error || `HTTP ${status}`)
}
