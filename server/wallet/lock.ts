/** The wallet lock: what spends one person's diamonds happens one after another. Nobody waits for anyone else. */
import { AsyncLocalStorage } from 'node:async_hooks'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'

const LONGEST = 30_000

/** For each person, when the last in line will be through. */
const walletTails = memory(() => new Map<string, Promise<void>>())

/** Whose wallets the running request holds already. */
const held = new AsyncLocalStorage<ReadonlySet<string>>()

const longest = () => new Promise<void>((done) => setTimeout(done, LONGEST).unref())

/**
 * Does the work once everyone before it is through with that person's wallet. Whoever holds the wallet already
 * goes on at once.
 */
export async function withWalletLock<Answer>(world: World, userId: string, work: () => Answer | Promise<Answer>) {
  const mine = held.getStore() ?? new Set()
  if (mine.has(userId)) return work()
  const tails = walletTails(world)
  const before = tails.get(userId)
  let release = () => {}
  const through = new Promise<void>((done) => {
    release = done
  })
  const tail = Promise.race([through, longest()])
  tails.set(userId, tail)
  await before
  try {
    return await held.run(new Set([...mine, userId]), work)
  } finally {
    release()
    if (tails.get(userId) === tail) tails.delete(userId)
  }
}

export function walletLock(world: World) {
  world.http.lockWith((userId, work) =>
    withWalletLock(world, userId, () => work(userById(world, userId) ?? refuse(401, 'account gone — log in again'))),
  )
}
