/** Two worlds for a test, paired with each other, each with its founder. */
import { vi } from 'vitest'
import { caller, type Member, openTestWorld, PASSWORD } from '../test-world.ts'
import { fedOutbox } from './outbox.ts'

type TestWorld = Awaited<ReturnType<typeof openTestWorld>>

/** Waits until nothing is left that a world has to tell. */
export const told = (world: TestWorld) => vi.waitUntil(() => !fedOutbox(world).length)

/** Sends what changed in a world, and waits until the other has it. */
export async function sync(world: TestWorld) {
  await world.run('account sync')
  await told(world)
}

export async function openPair() {
  const [here, there] = [await openTestWorld(), await openTestWorld()]
  const [founder, keeper] = [await here.member('founder'), await there.member('keeper')]
  Object.assign(here.settings, { publicUrl: here.address, privateWorlds: [there.address] })
  Object.assign(there.settings, { publicUrl: there.address, privateWorlds: [here.address] })
  const { secret, peer } = (await founder.post('/api/admin/fed/peers', { url: there.address })).body
  await keeper.post('/api/admin/fed/peers', { url: here.address, secret })

  return {
    ...{ here, there, founder, keeper, secret, peer },
    /** Says something to the first world as the second one would, or with other words about who it is. */
    claim: (activity: object, own: object = {}) =>
      here.anyone.post('/api/fed/inbox', { from: there.address, secret, activity, ...own }),
    /** Logs someone from one world in at the other, with the password that they have at home. */
    async visit(world: TestWorld, { record }: Member) {
      const copy = world.store.users.find(({ id }) => id === record.id)
      const username = `${copy?.username}#${copy?.discriminator}`
      const { body } = await world.anyone.post('/api/auth/login', { username, password: PASSWORD })
      return { ...caller(world.address, body.token), ...body }
    },
  }
}
