/** Co-owners: the founder seats them, co-owners propose them, and any of the staff can take a seat back. */
import type { User } from '../../common/records/user.ts'
import { freeNumber } from '../accounts/names.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import {
  allowOwnerCommands,
  L1_COMMANDS,
  MOST_SEATS,
  ownerCommandsOf,
  pendingRequests,
  proposeCoowner,
} from '../people/seats.ts'
import { coownerIds, coownerName, founderBal, founderId, isFounder, isStaff } from '../people/staff.ts'
import { tellProfile } from '../people/user.ts'
import { givePerks } from '../wallet/classes.ts'
import { note, tellBalance } from '../wallet/spending.ts'
import { staffOnly } from './discipline.ts'

/**
 * Also the mark by which unseat knows a title that came with the seat.
 */
const TITLE = 'CO-Owner'
const OUTRANKED = 'The founder outranks everyone 👑'

/**
 * Pads to four digits: 7 becomes '0007'.
 */
const tagOf = (num: number) => String(num).padStart(4, '0')
/** Tags that come with a seat, and go with it. */
const isSeatTag = (tag: string) => Number(tag) <= MOST_SEATS && tag !== tagOf(1)

/** Someone who can have a seat. */
function candidate(world: World, userId: string) {
  const user = userById(world, userId)
  // One answer for an unknown id and for a bot.
  if (!user || user.bot) return refuse(404, 'user not found (bots excluded)')
  return isFounder(world, user.id) ? refuse(403, OUTRANKED) : user
}

/**
 * The limit is checked before anything changes, so a refusal leaves the store and the account as
 * they were.
 */
function takeSeat(world: World, user: User, grantedBy: string) {
  const { coowners } = world.store
  if (coowners.length >= MOST_SEATS) refuse(422, `Co-owner limit reached (${MOST_SEATS} max) — revoke one first`)
  // The lowest number that no seat holds: with 2 and 4 taken it is 3. There are nine to give, so
  // one more seat gets 0 and the tag '0000'. 1 is left out, and isSeatTag does not count it as a
  // seat's either.
  const num = [2, 3, 4, 5, 6, 7, 8, 9, 10].find((free) => coowners.every((seat) => seat.num !== free)) ?? 0
  add(coowners, { userId: user.id, grantedBy, at: now(), num })
  user.discriminator = tagOf(num)
}

/** Seats someone, with all that belongs to a seat. Nobody gets poorer by it. */
function seat(world: World, userId: string, grantedBy: string) {
  const user = candidate(world, userId)
  // A request may be approved after the founder has seated the same person directly. No second
  // seat is added then, but the title, perks and balance are renewed.
  if (!coownerIds(world).includes(user.id)) takeSeat(world, user, grantedBy)
  const granter = userById(world, grantedBy)
  const before = user.diamonds
  // The new balance follows the granter's, capped by founderBal, and counts as 0 if the granter is
  // gone. The outer max keeps what the account had: with 200 of their own and a granter who has
  // 50, it stays at 200.
  user.diamonds = Math.max(before, Math.min(granter ? balanceOf(world, granter) : 0, founderBal(world)))
  // Noted just when something was added, and as the difference.
  if (user.diamonds !== before) note(user, user.diamonds - before, 'coowner-grant')
  user.title = TITLE
  givePerks(user, ['title_flair', 'badge_booster', 'appicon_crown'])
  world.save()
  tellProfile(world, user.id)
  world.announce('seatsChanged', {})
  tellBalance(world, user)
  return { ok: true, balance: balanceOf(world, user), count: world.store.coowners.length }
}

/** Takes the signs of a seat off an account, also when it kept them without one. */
function unseat(world: World, userId: string) {
  // Other parts of the world hear of a change only if there was a seat to remove; the clean-up
  // below runs in either case.
  if (remove(world.store.coowners, (own) => own.userId === userId).length) world.announce('seatsChanged', {})
  // Done before the account is looked up, so lent commands go even if the account no longer
  // exists.
  allowOwnerCommands(world, userId, [])
  const user = userById(world, userId)
  if (!user || user.bot) return
  // A title that has since been changed to something else is left alone.
  if (user.title === TITLE) user.title = ''
  // Of the three perks that come with a seat, the crown is the one taken back.
  user.entitlements = user.entitlements.filter((perk) => perk !== 'appicon_crown')
  // True for '0000' and '0002' to '0010', so an ordinary number is kept. If no number is free for
  // this name, the seat's tag stays.
  if (isSeatTag(user.discriminator)) user.discriminator = freeNumber(world, user.username) ?? user.discriminator
  world.save()
  tellProfile(world, user.id)
}

export function coowners(world: World) {
  const { http } = world
  const founderOnly = (me: User, refusal = 'founder only') => isFounder(world, me.id) || refuse(403, refusal)
  // Looks among open requests only, so one that was approved or rejected answers 404 from then on.
  const pending = (id: string) =>
    pendingRequests(world).find((request) => request.id === id) ?? refuse(404, 'request not found')

  world.when('accountErased', ({ userId }) => allowOwnerCommands(world, userId, []))

  http.get('/api/coowners', ({ me }) => {
    // Everyone signed in may see who the co-owners are, but open requests are shown to staff
    // alone.
    const canGrant = isStaff(world, me.id)
    const name = (id: string) => coownerName(world, id)
    const requests = canGrant ? pendingRequests(world) : []
    return {
      coowners: world.store.coowners.map(({ userId, grantedBy = '', at }) => ({
        ...{ userId, username: name(userId), grantedBy: name(grantedBy), at },
      })),
      requests: requests.map(({ id, userId, requestedBy, at }) => ({
        ...{ id, userId, username: name(userId), requestedBy: name(requestedBy), at },
      })),
      ...{ max: MOST_SEATS, canGrant, founder: name(founderId(world) ?? ''), isFounder: isFounder(world, me.id) },
      l1commands: L1_COMMANDS,
    }
  })

  // A seat opens every account: an application's token gives none, whatever its scopes.
  http.post('/api/coowners', { session: true }, ({ me, body }) => {
    staffOnly(world, me, 'Only the founder or co-owners can grant')
    const user = candidate(world, text(fields(body).userId, 64))
    // Comes before the split below, so that neither the founder nor a co-owner can name someone
    // who is already seated.
    if (coownerIds(world).includes(user.id)) refuse(409, 'already a co-owner')
    if (isFounder(world, me.id)) return seat(world, user.id, me.id)

    // A co-owner gets this far, the founder having been answered above. A second proposal for the
    // same person is refused, whoever made the first.
    if (pendingRequests(world).some(({ userId }) => userId === user.id))
      refuse(409, 'already awaiting founder approval')
    const { id } = proposeCoowner(world, { userId: user.id, requestedBy: me.id })
    const told = { id, userId: user.id, username: user.username, requestedBy: me.username }
    // Sent to the founder's own room, with the request's id, by which the two routes below decide
    // it.
    world.emit(`user:${founderId(world)}`, 'coowner_request', told)
    return { ok: true, pending: true, message: 'Sent to the founder for approval 👑' }
  })

  http.post('/api/coowners/requests/:id/approve', { session: true }, ({ me, params }) => {
    founderOnly(me, 'founder only 👑')
    const request = pending(params.id)
    // Seated before the request is marked: if all seats are taken, this throws and the request
    // stays open for another try. The proposer counts as the granter, so it is their balance that
    // the new co-owner's is measured by.
    const seated = seat(world, request.userId, request.requestedBy)
    Object.assign(request, { status: 'approved', approvedBy: me.id, decidedAt: now() })
    return { ...seated, approved: true }
  })

  http.post('/api/coowners/requests/:id/reject', ({ me, params }) => {
    const request = pending(params.id)
    // Whoever made the proposal may withdraw it; for all others this is the founder's decision.
    if (request.requestedBy !== me.id) founderOnly(me, 'founder only 👑')
    Object.assign(request, { status: 'rejected', decidedAt: now() })
    world.save()
    return { ok: true, rejected: true }
  })

  http.delete('/api/coowners/:uid', ({ me, params }) => {
    staffOnly(world, me, 'Only the founder or co-owners can revoke')
    // Co-owners may unseat each other, but can't aim this at the founder.
    if (isFounder(world, params.uid)) founderOnly(me, OUTRANKED)
    // Runs for someone without a seat too, and clears a title or crown that was left over.
    unseat(world, params.uid)
    return { ok: true, count: world.store.coowners.length }
  })

  http.get('/api/coowners/l1', ({ me }) => {
    founderOnly(me)
    return { grants: world.store.coownerL1 ?? {}, commands: L1_COMMANDS }
  })

  http.post('/api/coowners/l1', ({ me, body }) => {
    founderOnly(me)
    const { userId, cmd } = fields(body)
    const id =
      coownerIds(world).find((own) => own === userId) ?? refuse(422, 'grants are for co-owners — grant CO-Owner first')
    // Taken from the list and not from the request, so what is stored is one of the known
    // commands.
    const command = L1_COMMANDS.find((own) => own === cmd) ?? refuse(400, 'not an Owner-level command')
    // The Set keeps a command that was lent before from being listed twice.
    allowOwnerCommands(world, id, [...new Set([...ownerCommandsOf(world, id), command])])
    return { ok: true, grants: ownerCommandsOf(world, id) }
  })

  http.delete('/api/coowners/l1/grant', ({ me, body }) => {
    founderOnly(me)
    const given = fields(body)
    const [id, command] = [raw(given.userId, 64), raw(given.cmd, 40)]
    // Without a command, all that were lent are taken back.
    const left = command ? ownerCommandsOf(world, id).filter((own) => own !== command) : []
    // Skipped for someone to whom nothing is lent, so that no change is made for an id picked at
    // random.
    if (ownerCommandsOf(world, id).length) allowOwnerCommands(world, id, left)
    return { ok: true, grants: left }
  })
}
