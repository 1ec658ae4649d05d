/** Changing one's own profile: a request carries only what changes, and changes all of it or nothing. */
import { PROFILE_TEXTS, type User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { humansNamed, humansWithEmail } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { rekey } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { bumpHousehold } from '../people/households.ts'
import { selfUser } from '../people/self.ts'
import { isStaff } from '../people/staff.ts'
import { showStatus } from '../people/statuses.ts'
import { tellProfile } from '../people/user.ts'
import { questTick } from '../wallet/quests.ts'
import { isEmail } from './new-account.ts'
import { ABOUT, isGiven, type Take } from './profile-about.ts'
import { LOOK, unplayable } from './profile-look.ts'

/**
 * Like each `Take` here, this returns what is to change and leaves the record alone. An empty
 * address skips both checks. The person's own account does not count as a conflict, so the same
 * address can be sent again.
 */
const email: Take = (value, user, world) => {
  const address = text(value, 120)
  if (address && !isEmail(address)) refuse(400, 'invalid email')
  if (address && humansWithEmail(world, address).some(({ id }) => id !== user.id))
    refuse(409, 'email already registered')
  return { email: address }
}

/**
 * The checks run from who may do this to what was sent, so somebody without the entitlement gets
 * 402 even for a malformed tag.
 */
const discriminator: Take = (value, user, world) => {
  if (!user.entitlements.includes('disc_custom')) refuse(402, 'Custom # tags unlock at Server Level 50 (highest boost)')
  if (isStaff(world, user.id)) refuse(403, 'Founder & co-owner tags are managed by the system (#0001–#0010)')
  const tag = text(value, 10)
  if (!/^\d{4}$/.test(tag)) refuse(400, 'tag must be 4 digits (e.g. 4242)')
  // The pattern has already made sure of four digits, so `Number` can't be NaN. '0010' becomes 10
  // and is refused; '0011' is the lowest tag that passes.
  if (Number(tag) <= 10) refuse(403, '#0001–#0010 are reserved forever (owner → last co-owner)')
  // A tag is compared only with people of the same username, so two different names can share
  // 4242.
  const others = humansNamed(world, user.username).filter(({ id }) => id !== user.id)
  if (others.some((other) => other.discriminator === tag))
    refuse(409, `Someone named ${user.username} already holds #${tag}`)
  // The history gets the tag that is being given up, newest first, and keeps at most ten entries.
  const before = { username: user.username, discriminator: user.discriminator, at: now() }
  return { discriminator: tag, nameHistory: [before, ...(user.nameHistory ?? [])].slice(0, 10) }
}

/**
 * `changesOf` walks this in order, so of two wrong fields the earlier one here names the refusal.
 * A field of the request without an entry is ignored.
 */
const TAKES: Readonly<Record<string, Take>> = { ...ABOUT, email, discriminator, ...LOOK }

const PARTS = {
  songs: ['profileSong', 'profileSongs', 'songMode', 'songAutoplay'],
  bio: ['bio', 'customStatus', 'status', 'statusEmoji', 'pronouns', 'mood', 'location', 'learning', 'languages'],
  look: [
    ...['avatar', 'avatarColor', 'banner', 'glow', 'frame', 'deco', 'deco2', 'plate', 'effect', 'layout'],
    ...['profileCss', 'profileBg', 'bannerLottie', 'title'],
  ],
}
const OTHERS = ['langs', 'lfg', 'lfgCard', 'countdowns', 'platforms', 'birthday', 'statusList', 'discTheme']
/**
 * Keeps a field from being stamped twice: `mood` belongs to `bio` and drops out of `card`, even if
 * one of the lists behind `card` holds it as well.
 */
const isInPart = (field: string) => Object.values(PARTS).some((part) => part.includes(field))

/** The parts of a profile that tell when they last changed; `card` is all that is in none of the first three. */
export const PF_SECTIONS: Readonly<Record<string, readonly string[]>> = {
  ...PARTS,
  card: [...PROFILE_TEXTS, ...Object.keys(LOOK), ...OTHERS].filter((field) => !isInPart(field)),
}
const WORN = ['banner', 'glow', 'frame', 'deco', 'deco2', 'plate', 'effect', 'layout']

/** Everything that the request changes, tested in the order in which fields are taken. */
function changesOf(world: World, user: User, given: Readonly<Record<string, unknown>>): Partial<User> {
  // Each take sees the person with the changes so far laid over, so a later field is judged by the
  // new value of an earlier one. `user` itself is not touched, and a refusal leaves this loop
  // before anything is assigned.
  let changes: Partial<User> = {}
  for (const [field, take] of Object.entries(TAKES)) {
    if (!isGiven(field, given[field])) continue
    changes = { ...changes, ...take(given[field], { ...user, ...changes }, world) }
  }
  // A status whose time is up ends with any change; one that was just written stays.
  const isOver = changes.statusExp === undefined && user.statusExp && user.statusExp <= Date.now()
  // The order of the spreads matters: a `customStatus` in `changes` replaces the blank before it,
  // while the 0 comes last and wins. A `statusExp` of 0 means that the status has no end.
  return isOver ? { customStatus: '', ...changes, statusExp: 0 } : changes
}

export function profile(world: World) {
  world.http.patch('/api/auth/me', ({ me, session, body }) => {
    const given = fields(body)
    // Log-in codes and new passwords go there.
    if (given.email !== undefined && !session) refuse(403, 'log in yourself for this')
    // This can refuse, so it has to come before the first write below.
    const changes = changesOf(world, me, given)
    // A request with `mood` and `frame` stamps `bio` and `look`. The other sections keep their
    // times, as the old `pfUpd` is spread first.
    const stamps = Object.entries(PF_SECTIONS)
      .filter(([, own]) => own.some((field) => given[field] !== undefined))
      .map(([section]) => [section, Date.now()])
    rekey(world.store.users, me, () =>
      Object.assign(me, changes, { pfUpd: { ...me.pfUpd, ...Object.fromEntries(stamps) } }),
    )
    // Compared with undefined, because an address that was emptied is a change as well.
    if (changes.email !== undefined) bumpHousehold(world)
    // Taking something off does not count: `{ frame: 'neon', glow: '' }` gives 1.
    const equipped = WORN.filter((field) => given[field]).length
    if (equipped) questTick(world, me.id, 'equip', equipped)
    world.save()
    // Read from `changes` and not from `me`, so the status is shown only if this request touched
    // it. The blank left by an outdated status counts as well.
    const { status, customStatus, statusEmoji } = changes
    if ([status, customStatus, statusEmoji].some((own) => own !== undefined)) showStatus(world, me, status)
    tellProfile(world, me.id)
    // Reports the first of the two that dropped anything, the list before the single song.
    const dropped = [given.profileSongs, given.profileSong].map(unplayable)
    return { user: selfUser(world, me), droppedSongs: dropped.find((tracks) => tracks.length) ?? [] }
  })
}
