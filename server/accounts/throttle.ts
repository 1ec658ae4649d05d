/** Guessing passwords is slow: ten failures for one name from one address lock that pair for a minute. */
import { refuse } from '../core/http.ts'
import { memory, type World } from '../core/world.ts'
import { parseLoginName } from './names.ts'

interface Fails {
  /** Failures since the last lock. */
  n: number
  /** The latest one. */
  t: number
  lockUntil: number
}

const MOST_FAILS = 10
const LOCK = 60_000
const MOST_KEYS = 5_000

const loginFails = memory(() => new Map<string, Fails>())

function keyOf(ip: string, login: string) {
  const { name, disc } = parseLoginName(login.toLowerCase())
  return `${ip}|${name}${disc === null ? '' : `#${disc}`}`
}

/** Whole seconds until the lock ends; 0 when there is none. */
function loginWait(world: World, ip: string, login: string) {
  const { lockUntil = 0 } = loginFails(world).get(keyOf(ip, login)) ?? {}
  return Math.max(0, Math.ceil((lockUntil - Date.now()) / 1_000))
}

/** Refuses whoever has to wait. */
export function checkLock(world: World, ip: string, login: string) {
  const wait = loginWait(world, ip, login)
  if (wait) refuse(429, `Too many tries — wait ${wait}s`)
}

/**
 * Counts a try before it is checked, so that many at once do not pass; `loginClear` forgives them all.
 * Answers how to take this one back, for tries that were no guess.
 */
export function loginFail(world: World, ip: string, login: string) {
  const fails = loginFails(world)
  if (fails.size > MOST_KEYS) {
    const oldest = [...fails].sort(([, a], [, b]) => a.t - b.t).slice(0, 1_000)
    for (const [key] of oldest) fails.delete(key)
  }
  const key = keyOf(ip, login)
  const before = fails.get(key) ?? { n: 0, t: 0, lockUntil: 0 }
  const tries = before.n + 1
  const locks = tries >= MOST_FAILS
  const lockUntil = locks ? Date.now() + LOCK : before.lockUntil
  fails.set(key, { n: locks ? 0 : tries, t: Date.now(), lockUntil })
  return () => {
    const now = fails.get(key)
    if (locks && now?.lockUntil === lockUntil) fails.set(key, before)
    else if (now?.n) fails.set(key, { ...now, n: now.n - 1 })
  }
}

export const loginClear = (world: World, ip: string, login: string) => loginFails(world).delete(keyOf(ip, login))
