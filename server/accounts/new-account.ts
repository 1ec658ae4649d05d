/** What every way to make an account has in common. */
import { randomInt } from 'node:crypto'
import type { User } from '../../common/records/user.ts'
import type { Call } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { humansWithEmail } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { bumpHousehold, recordDevice } from '../people/households.ts'
import { setPassword } from '../people/passwords.ts'
import { isStaff } from '../people/staff.ts'
import { ensureUserFields } from '../people/user.ts'

const COLOURS = ['#5865F2', '#57F287', '#EB459E', '#FEE75C', '#ED4245', '#00AFF4'] as const
const ALTS_PER_EMAIL = 50

/** An address: no blanks, one @, and a dot with something on each side after it. */
export const isEmail = (address: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address)

/** An address belongs to one account; only the founder and co-owners may have several with theirs. */
export function isEmailFree(world: World, email: string) {
  const holders = humansWithEmail(world, email)
  return !holders.length || (holders.length < ALTS_PER_EMAIL && holders.some(({ id }) => isStaff(world, id)))
}

type Newcomer = Pick<User, 'username' | 'discriminator' | 'email' | 'bio' | 'roamedFrom'> & { avatarColor?: string }

/** Adds the account with its password, and remembers where it was made. */
export function addAccount(world: World, newcomer: Newcomer, passwordHash: string, { body, ip }: Call) {
  const user = ensureUserFields(world, {
    avatarColor: COLOURS[randomInt(COLOURS.length)] ?? COLOURS[0],
    ...newcomer,
    id: uid('u'),
    bot: false,
    createdAt: now(),
    status: 'online',
    customStatus: '',
  })
  add(world.store.users, user)
  setPassword(world, user.id, passwordHash)
  recordDevice(world, user, text(fields(body).deviceId, 64), ip)
  bumpHousehold(world)
  return user
}
