/**
 * Copies of accounts from paired worlds, and what a peer may say of an account.
 *
 * An account is at home where it was made. Only that world brings it here, speaks for its name, its diamonds and its
 * perks, and takes it away again. How a profile looks may be changed wherever its owner is: the latest change counts.
 */
import type { User } from '../../common/records/user.ts'
import { freeNumber, isRetired } from '../accounts/names.ts'
import { isEmail } from '../accounts/new-account.ts'
import { PF_SECTIONS } from '../accounts/profile.ts'
import { ABOUT, isGiven } from '../accounts/profile-about.ts'
import { LOOK } from '../accounts/profile-look.ts'
import { EVERYONE_HERE } from '../core/gateway.ts'
import { Refusal } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { humansNamed, humansWithEmail, userById } from '../core/look-ups.ts'
import { type FedPeer, fedSelfUrl, isSameWorld } from '../core/peers.ts'
import { fields, raw, text, texts, whole } from '../core/read.ts'
import { add, rekey } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { eraseUser } from '../guilds/erasing.ts'
import { perkById } from '../people/catalogue.ts'
import { bumpHousehold } from '../people/households.ts'
import { setPassword } from '../people/passwords.ts'
import { killSockets } from '../people/sessions.ts'
import { DEMO, isStaff, UNLIMITED } from '../people/staff.ts'
import { ensureUserFields, SIGN_UP_DIAMONDS } from '../people/user.ts'
import { pushCoownerSync, takeAsSent } from './account-sync.ts'
import { fedRelay, SYNC_STRIP } from './outbox.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** Accounts that were erased here: copies that are still around elsewhere don't bring them back. */
    erasedAccounts?: string[]
  }
}

type Doc = ReturnType<typeof fields>

/** All that a profile can have. Where someone is online, and their secrets, are each world's own matter. */
const TAKES = Object.fromEntries(
  Object.entries({ ...ABOUT, ...LOOK }).filter(([field]) => !['status', 'steamKey', ...SYNC_STRIP].includes(field)),
)

/** Perks that are signs of this world's own staff, or of the legends whom they honour. */
const OURS = ['appicon_owner', 'appicon_crown', 'class_legend']

/** A password's bcrypt hash that can be tested in reasonable time. */
const HASH = /^\$2[aby]\$(0\d|1[0-2])\$[./\da-z]{53}$/i

/** Uploads lie in the world that the address was written in. */
function fromHere(world: World, { url }: FedPeer, doc: unknown): Doc {
  const own = `${fedSelfUrl(world)}/uploads/`
  const read = (_key: string, value: unknown) => {
    if (typeof value !== 'string') return value
    if (value.startsWith('/uploads/')) return url + value
    return value.startsWith(own) ? value.slice(own.length - '/uploads/'.length) : value
  }
  return fields(JSON.parse(JSON.stringify(fields(doc)), read))
}

/** What these fields change in a profile: all that its owner could have set here, and nothing else. */
function profileOf(world: World, user: User, doc: Doc, names: readonly string[]) {
  let changes: Partial<User> = {}
  for (const field of names) {
    const take = TAKES[field]
    if (!take || !isGiven(field, doc[field])) continue
    try {
      changes = { ...changes, ...take(doc[field], { ...user, ...changes }, world) }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
  }
  return changes
}

/** The name and number as they are at home, with another number where a namesake has it here. */
function handleHere(world: World, id: string, doc: Doc, before = '') {
  const username = text(raw(doc.username).split('#')[0], 24)
  if (!username || isRetired(world, username)) return undefined
  const taken = humansNamed(world, username).flatMap((user) => (user.id === id ? [] : user.discriminator))
  // The first ten are this world's founder's and co-owners'.
  const isFree = (number: string) => /^\d{4}$/.test(number) && Number(number) > 10 && !taken.includes(number)
  const discriminator = [raw(doc.discriminator), before].find(isFree) ?? freeNumber(world, username)
  return discriminator && { username, discriminator }
}

/** An address that someone else has here stays theirs, and so does the purse that comes with it. */
function emailHere(world: World, id: string, doc: Doc) {
  const email = text(doc.email, 120)
  return isEmail(email) && humansWithEmail(world, email).every((user) => user.id === id) ? { email } : {}
}

/** What is spent and earned here stays so, whatever the account has at home. */
function belongings(world: World, user: User, home: NonNullable<User['home']>, doc: Doc): Partial<User> {
  const given = whole(doc.diamonds, 0, UNLIMITED, home.diamonds)
  // A founder's purse is bottomless at home only.
  const diamonds = given === UNLIMITED ? SIGN_UP_DIAMONDS : given
  const balance = user.diamonds - home.debt + diamonds - home.diamonds
  const perks = texts(doc.entitlements, 2_000, 60).filter((perk) => perkById(world, perk) && !OURS.includes(perk))
  const kept = user.entitlements.filter((perk) => perks.includes(perk) || !home.perks.includes(perk))
  return {
    diamonds: Math.max(0, balance),
    entitlements: [...new Set([...kept, ...perks])],
    home: { ...home, diamonds, perks, debt: Math.max(0, -balance) },
  }
}

function arrive(world: World, { url }: FedPeer, id: string, doc: Doc, credHash: unknown) {
  const handle = handleHere(world, id, doc)
  if (!handle) return undefined
  const since = Date.parse(raw(doc.createdAt, 40))
  const user = ensureUserFields(world, {
    ...{ id, ...handle, bot: false, email: '', bio: '', avatarColor: '#5865F2', status: 'online', customStatus: '' },
    createdAt: since <= Date.now() ? new Date(since).toISOString() : now(),
    diamonds: SIGN_UP_DIAMONDS,
    home: { url, diamonds: SIGN_UP_DIAMONDS, debt: 0, perks: [] },
  })
  add(world.store.users, user)
  if (HASH.test(raw(credHash))) setPassword(world, id, raw(credHash))
  return user
}

const stampOf = (stamps: unknown, section: string) => whole(fields(stamps)[section], 0, Date.now(), 0)

/** The sections that were changed there since they were here. */
function newerSections({ pfUpd }: User, doc: Doc, isHome: boolean) {
  const isNewer = (section: string) => {
    const [theirs, ours] = [stampOf(doc.pfUpd, section), stampOf(pfUpd, section)]
    return doc.pfUpd === undefined || theirs > ours || (isHome && theirs === ours)
  }
  return Object.keys(PF_SECTIONS).filter(isNewer)
}

/** Takes over what a peer says of an account, as far as it may. */
export function applyUserSync(world: World, peer: FedPeer, given: unknown, credHash: unknown) {
  const doc = fromHere(world, peer, given)
  const id = raw(doc.id, 64)
  if (!/^u_\w+$/.test(id) || doc.bot === true || id === DEMO || isStaff(world, id)) return
  const known = userById(world, id)
  // Worlds tell of copies as well, but only an account's own world can bring it here.
  if (!known && (doc.home || world.store.erasedAccounts?.includes(id))) return
  const user = known ?? arrive(world, peer, id, doc, credHash)
  if (!user || user.bot) return

  const before = known && JSON.stringify(known)
  const { home } = user
  const isHome = !!home && isSameWorld(home.url, peer.url)
  const fromHome = isHome && {
    ...(handleHere(world, id, doc, user.discriminator) || {}),
    ...emailHere(world, id, doc),
    ...belongings(world, user, home, doc),
  }
  const sections = newerSections(user, doc, isHome)
  // Privacy, notes and the like come along once, and are set in each world from then on.
  const names = known ? sections.flatMap((section) => PF_SECTIONS[section] ?? []) : Object.keys(TAKES)
  const changes = { ...fromHome, ...profileOf(world, { ...user, ...fromHome }, doc, names) }
  const stamps = sections.map((section) => [section, Math.max(stampOf(doc.pfUpd, section), user.pfUpd[section] ?? 0)])
  rekey(world.store.users, user, () =>
    Object.assign(user, changes, { pfUpd: { ...user.pfUpd, ...Object.fromEntries(stamps) } }),
  )
  takeAsSent(world, user)
  if (before === JSON.stringify(user)) return
  bumpHousehold(world)
  world.save()
  world.emit(EVERYONE_HERE, 'profile_update', { userId: id })
}

/** Accounts that go because their own world said so: the others heard it from there. */
const leaving = memory(() => new Set<string>())

/** Erases the copy of an account that was erased at home. */
export function applyUserDelete(world: World, { url }: FedPeer, userId: string) {
  const user = userById(world, userId)
  if (!user?.home || !isSameWorld(user.home.url, url) || isStaff(world, userId)) return
  leaving(world).add(userId)
  eraseUser(world, userId)
  killSockets(world, userId)
}

export function accountCopies(world: World) {
  world.when('accountErased', ({ userId, wasCoowner }) => {
    world.store.erasedAccounts = [...(world.store.erasedAccounts ?? []), userId]
    world.save()
    if (leaving(world).delete(userId)) return
    fedRelay(world, { type: 'user_delete', userId })
    if (wasCoowner) pushCoownerSync(world)
  })
}
