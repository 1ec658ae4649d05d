/** What is put in order among the accounts each time a store is loaded. */
import { credentialOf, each, humansNamed, userById } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import { seedUsers } from '../core/seed.ts'
import { attempt, type World } from '../core/world.ts'
import { bumpHousehold } from './households.ts'
import { hashPassword, setPassword } from './passwords.ts'
import { DEMO } from './staff.ts'
import { ensureUserFields } from './user.ts'

/** The demo account owns the headquarters guild, so a world without it gets it back. */
function seedAccounts(world: World) {
  if (userById(world, DEMO)) return
  for (const user of seedUsers()) if (!userById(world, user.id)) add(world.store.users, ensureUserFields(world, user))
  world.save()
}

/** The demo account can log in only where the owner sets a password for it. */
async function openDemo(world: World) {
  const { demoPassword } = world.settings
  if (!demoPassword || credentialOf(world, DEMO)) return
  const hash = await hashPassword(demoPassword)
  if (!credentialOf(world, DEMO)) setPassword(world, DEMO, hash)
}

/** Accounts grow by fields: what a newer version knows of them is completed here. */
function completeAccounts(world: World) {
  for (const user of each(world, world.store.users)) {
    const before = JSON.stringify([user.entitlements, user.badges])
    ensureUserFields(world, user)
    if (JSON.stringify([user.entitlements, user.badges]) !== before) world.save()
  }
}

/** 0001 belongs to the founder's name, and 0002 to 0010 to the co-owners, who keep the one they have if they can. */
function reserveNumbers(world: World) {
  const { settings, store } = world
  const give = (userId: string, num: number) => {
    const user = userById(world, userId)
    const discriminator = String(num).padStart(4, '0')
    if (!user || user.discriminator === discriminator) return
    user.discriminator = discriminator
    world.save()
  }
  const [founder] = settings.founderName ? humansNamed(world, settings.founderName) : []
  if (founder) give(founder.id, 1)

  const free = new Set([2, 3, 4, 5, 6, 7, 8, 9, 10])
  const seats = store.coowners.filter(({ userId }) => userById(world, userId))
  for (const seat of seats.sort((a, b) => Date.parse(a.at) - Date.parse(b.at))) {
    const num = seat.num && free.has(seat.num) ? seat.num : Math.min(...free)
    if (!free.delete(num)) continue
    if (seat.num !== num) world.save()
    seat.num = num
    give(seat.userId, num)
  }
}

export function boot(world: World) {
  world.when('loaded', () => {
    bumpHousehold(world)
    seedAccounts(world)
    attempt(world, 'demo password', () => openDemo(world))
    completeAccounts(world)
    reserveNumbers(world)
  })
}
