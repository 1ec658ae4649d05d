/**
 * Moving between the default worlds, which are paired and mirror their accounts. A world takes in whoever comes from the
 * account's own one with a ticket; anywhere else, home included, the token that was left there opens the door again.
 */
import { html } from 'lit-html'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { probeServer } from '../page/probes.ts'
import { S } from '../page/state.ts'
import { jparse, lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { bare, isBridgedWorld, ownOrigin, shortHost, worldName } from '../page/worlds.ts'
import { joinServer } from '../settings/instances.ts'
import { enter } from './enter.ts'
import { keepToken } from './signed-in.ts'
import { tokensOf } from './world-tokens.ts'

declare const DEFAULT_SERVERS: readonly string[]

const SNOOZE = 'bm_migrate_snooze'
const SNOOZED_FOR = 600_000
const PATIENCE = 8_000
/** In percent of what a world holds: from here on it is full, and below that another one has room. */
const FULL = 90
const ROOM = 80
const FAILS = 3

let migFails = 0
let busy = false

const currentWorld = () => bare(S.apiBase || ownOrigin())
const nameOfWorld = (url: string) => worldName(url) ?? shortHost(url)

export const migrateSnoozed = () => Number(lsGet(SNOOZE)) > Date.now()

/** The default world with the most room, away from that one; the first that there is when none has any. */
export async function migrateTarget(except = currentWorld()) {
  const others = [...new Set(DEFAULT_SERVERS.map(bare))].filter((url) => url && url !== bare(except))
  if (others.length < 2) return others[0]
  let best: { url: string; load: number } | undefined
  for (const url of others) {
    const { ok, loadPct } = await probeServer(url)
    const load = loadPct ?? 0
    if (ok && load < ROOM && load < (best?.load ?? ROOM)) best = { url, load }
  }
  return best?.url ?? others[0]
}

/** A request to a world that is not the page's own: what it refuses ends no session here. */
async function askWorld(world: string, where: string, token: string, body?: object) {
  const response = await fetch(world + where, {
    method: body ? 'POST' : 'GET',
    headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(PATIENCE),
  })
  const answer = jparse<Readonly<Record<string, unknown>>>(await response.text(), {})
  if (response.ok) return answer
  throw new Error(typeof answer.error === 'string' ? answer.error : `move refused (${response.status})`)
}

/** A fresh session in a world, for a ticket of another one. */
async function byTicket(to: string, from: string, token: string) {
  const issued =
    from === currentWorld()
      ? await api<{ ticket?: string }>('POST', '/api/migrate-ticket', { to })
      : await askWorld(from, '/api/migrate-ticket', token, { to })
  if (!issued.ticket) throw new Error('no ticket')
  const { token: fresh } = await askWorld(to, '/api/migrate-redeem', '', { from, ticket: issued.ticket })
  if (typeof fresh !== 'string' || !fresh) throw new Error('move refused (200)')
  return fresh
}

/** Whether the token still opens the door to this person. */
const opens = (world: string, token: string) =>
  askWorld(world, '/api/auth/me', token).then(
    ({ user }) => !!user && typeof user === 'object' && 'id' in user && user.id === S.user?.id,
    () => false,
  )

/** What opens that world: the token that was left there, or else a ticket of this world or of another one. */
async function tokenFor(target: string) {
  const tokens = tokensOf(S.user?.id ?? '')
  const kept = tokens[target]
  if (kept && (await opens(target, kept))) return kept
  const here = currentWorld()
  const others = Object.keys(tokens).filter((world) => world !== here && world !== target && isBridgedWorld(world))
  let first: unknown
  for (const from of [here, ...others]) {
    try {
      return await byTicket(target, from, tokens[from] ?? '')
    } catch (error) {
      // Why this world could not send them says the most.
      first ??= error
    }
  }
  throw first
}

async function offerLogIn(target: string, error: unknown) {
  const why = wordsOf(error) || 'ticket failed'
  const words = html`${why} — switch to <b>${nameOfWorld(target)}</b> and log in there? Your account exists on both worlds.`
  if (!(await confirmModal('Move needs a login', words, 'Switch + log in'))) return
  // A page can't be loaded again from a world that is silent.
  if (currentWorld() === ownOrigin() && !(await check(ownOrigin())).answers) location.assign(`${target}/`)
  else joinServer(target)
}

async function move(target: string) {
  toast(`🔀 Moving to ${nameOfWorld(target)} — keeping you logged in…`)
  try {
    const token = await tokenFor(target)
    S.apiBase = target
    lsSet('bm_server_url', target)
    keepToken({ token })
    lsDrop(SNOOZE)
    migFails = 0
  } catch (error) {
    return offerLogIn(target, error)
  }
  await enter()
  // The new world may have judged the token otherwise.
  if (S.user && S.apiBase === target)
    toast(`✅ Moved to ${nameOfWorld(target)} — still logged in as ${S.user.username}`)
  return undefined
}

/** Takes the signed-in person to another default world; to any other address the page goes by itself. */
export async function migrateTo(url: string) {
  const target = bare(url)
  if (!target) return toast('⚠️ No healthy world to move to right now')
  if (target === currentWorld() || !S.token || !S.user) return joinServer(target)
  if (busy) return undefined
  busy = true
  return move(target).finally(() => {
    busy = false
  })
}

/** How the current world is: its load, or that it did not answer. */
async function check(world: string) {
  try {
    const { loadPct, clientBuild } = await askWorld(world, '/api/health', '')
    if (typeof clientBuild === 'string') announce('buildSeen', { world, build: clientBuild })
    return { answers: true, load: typeof loadPct === 'number' ? loadPct : 0 }
  } catch {
    return { answers: false, load: 0 }
  }
}

async function offerMove(from: string, answers: boolean, reason: string) {
  const target = await migrateTarget(from)
  if (!target) return
  const { ok, loadPct } = await probeServer(target)
  if (!ok || (loadPct ?? 0) >= ROOM) return
  const name = worldName(target) ?? target
  // A silent world signs no tickets.
  const stays = answers || !!tokensOf(S.user?.id ?? '')[target]
  const load = typeof loadPct === 'number' ? ` (${loadPct}% load)` : ''
  const words = html`
    <b>${worldName(from) ?? 'This world'}</b> is ${reason}.<br>Move to <b>${name}</b>${load} now?<br>
    <small>${stays ? 'You stay logged in — no password, no reconnect hassle.' : 'You may have to log in there.'}</small>`
  if (await confirmModal('World busy — move smoothly?', words, `Move to ${name}`, 'Stay here')) await migrateTo(target)
  else lsSet(SNOOZE, String(Date.now() + SNOOZED_FOR))
}

let watching = false

/** One look at the current world. A short silence is no reason to go. */
export async function migrateWatchdog() {
  const world = currentWorld()
  if (watching || busy || !S.user || !S.token || !isBridgedWorld(world) || migrateSnoozed() || document.hidden) return
  watching = true
  try {
    const { answers, load } = await check(world)
    migFails = answers ? 0 : migFails + 1
    if (answers ? load >= FULL : migFails >= FAILS)
      await offerMove(world, answers, answers ? `at ${load}% capacity` : 'not responding')
  } finally {
    watching = false
  }
}
