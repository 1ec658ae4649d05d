/** The wallet lock: what spends from one purse happens one after another. Nobody waits for anyone else's. */
import { AsyncLocalStorage } from 'node:async_hooks'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'
import { walletOf } from '../people/purse.ts'

/** Work that never ends holds up the next in line no longer than this. */
const LONGEST = 30_000

/** For each purse, by its holder's id: when the last in line will be through. */
const walletTails = memory(() => new Map<string, Promise<void>>())

/** Which purses the running request holds already. */
const held = new AsyncLocalStorage<Set<string>>()

/**
 * Does the work once everyone before it is through with the purse that this person spends from, which their household
 * shares. Whoever holds it already goes on at once.
 */
export async function withWalletLock<Answer>(world: World, userId: string, work: () => Answer | Promise<Answer>) {
  const user = userById(world, userId)
  const purse = user ? walletOf(world, user).id : userId
  const mine = held.getStore()
  if (mine?.has(purse)) return work()
  const tails = walletTails(world)
  const before = tails.get(purse)
  let release = () => {}
  const tail = new Promise<void>((done) => {
    release = done
  })
  tails.set(purse, tail)
  await before
  const late = setTimeout(release, LONGEST).unref()
  const now = new Set(mine).add(purse)
  try {
    return await held.run(now, work)
  } finally {
    // What the work left running behind it waits like everyone.
    now.delete(purse)
    clearTimeout(late)
    release()
    if (tails.get(purse) === tail) tails.delete(purse)
  }
}

export function walletLock(world: World) {
  world.http.lockWith((userId, work) =>
    withWalletLock(world, userId, () => work(userById(world, userId) ?? refuse(401, 'account gone — log in again'))),
  )
}
