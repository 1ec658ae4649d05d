/** The one world that this page talks to, and when it may see the person's session. */
import { S, type SavedAccount } from '../page/state.ts'
import { jparse, lsDrop, lsGet, lsSet, ssGet } from '../page/storage.ts'
import { bare, ownOrigin } from '../page/worlds.ts'

declare const DEFAULT_SERVERS: readonly string[]

const KEY = 'bm_retro_api'
const ORIGIN = /^https?:\/\/[a-z\d.-]+(:\d+)?$/i
const NUMBERS = '(\\.\\d{1,3})'
const HOME = new RegExp(
  `^(localhost|(127|10)${NUMBERS}{3}|192\\.168${NUMBERS}{2}|172\\.(1[6-9]|2\\d|3[01])${NUMBERS}{2})$`,
)

/** What whoever opened the page handed over. None of it reaches a server. */
export const given = new URLSearchParams(location.hash.slice(1))

const same = (one: string, other: string) => bare(one).toLowerCase() === bare(other).toLowerCase()

const isDefault = (world: string) => /^https:/i.test(world) && DEFAULT_SERVERS.some((own) => same(own, world))

/** Worlds that the page may remember: those it was built with, and those of one's own network. */
function mayBeKept(world: string) {
  if (!ORIGIN.test(world) || !URL.canParse(world)) return false
  return HOME.test(new URL(world).hostname) || isDefault(world)
}

/** Installations without default worlds stay with their own server. */
const firstDefault = () => bare(DEFAULT_SERVERS[0] ?? '') || ownOrigin()

function choose() {
  const asked = given.get('api') ?? ''
  if (!ORIGIN.test(asked)) {
    const kept = lsGet(KEY) ?? ''
    return ORIGIN.test(kept) ? kept : firstDefault()
  }
  if (mayBeKept(asked)) lsSet(KEY, asked)
  else lsDrop(KEY)
  return asked
}

/** The page's world, for as long as the page lives. */
export const API = choose()

/**
 * Whether the person uses this world: nobody else's link may have their session sent elsewhere, and that includes
 * machines of their own network, which may be anybody's.
 */
function isKnown() {
  const accounts = Object.values(jparse<Record<string, SavedAccount>>(lsGet('bm_accounts'), {}))
  const theirs = [ownOrigin(), lsGet('bm_server_url') ?? '', ...accounts.map(({ server }) => server || ownOrigin())]
  return isDefault(API) || theirs.some((own) => !!own && same(own, API))
}

export const token = () => (isKnown() && (lsGet('brimlake_token') || ssGet('brimlake_token'))) || ''

// What the pages share looks here for the world and for who asks.
S.apiBase = API
S.token = token()

/** An address as the page's world means it. */
export const absolute = (url: string) => (url.startsWith('/') ? API + url : url)

/** Asks the world. A refusal throws with its words, or with the status when it gave none. */
export async function ask<Answer = unknown>(method: string, where: string, body?: object): Promise<Answer> {
  const isForm = body instanceof FormData
  const answer = await fetch(API + where, {
    method,
    headers: { authorization: `Bearer ${token()}`, ...(body && !isForm && { 'content-type': 'application/json' }) },
    body: isForm ? body : body && JSON.stringify(body),
  }).catch(() => {
    throw new Error('the world did not answer')
  })
  const read: Answer & { error?: unknown } = await answer.json().catch(() => ({}))
  if (!answer.ok) throw new Error(typeof read?.error === 'string' ? read.error : String(answer.status))
  return read
}
