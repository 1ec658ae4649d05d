/** The starter shelf: up to 24 games, the first that everyone sees, the same in all paired worlds. */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { StarterSlot } from '../../common/records/store.ts'
import type { User } from '../../common/records/user.ts'
import { isSysId, MOST_STARTERS, RETRO_DEFAULTS, type SysId } from '../../common/retro.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { fedSelfUrl } from '../core/peers.ts'
import { fields, raw, whole } from '../core/read.ts'
import { add, remove, removeFirst } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { founderId, isFounder, isStaff } from '../people/staff.ts'
import { addRom, addressOf, describe, keepRom, romsDb, romUpload, type SharedRom } from './rom-files.ts'

/** A member's game that waits for staff to put it on the shelf. */
interface StarterProposal extends Pick<SharedRom, 'id' | 'userId' | 'by' | 'name' | 'url' | 'size' | 'at'> {
  sys: SysId
}

declare module '../../common/records/store.ts' {
  interface Store {
    romStarterQueue?: readonly StarterProposal[]
  }
}

declare module '../core/world.ts' {
  interface Announcements {
    /** Every paired world is to show the same shelf. */
    startersChanged: { starters: readonly (StarterSlot | null)[] }
  }
}

type Shelf = (StarterSlot | null)[]

const MOST_PROPOSALS = 50
const LONGEST_NAME = 80
/**
 * Fills the gap when a game is uploaded to a slot beyond the shelf's end.
 */
const VACANT: StarterSlot = { n: '(empty slot)', s: 'mgba-gb', u: '' }

/** A file of this world, one below a folder of the uploads or beside them. */
const OWN = /^\/uploads(\/\w[\w.-]*){1,2}$/
/**
 * Where a slot may point: nowhere, to one plain name in the `roms` folders, to `https`, or to
 * `http` where the host begins like this machine or a private network. So `172.20.` passes and
 * `172.32.` does not, and `/roms/../a` fails because no second slash is allowed.
 */
const PLACES = [
  /^$/,
  /^\/(uploads\/)?roms\/[\w.-]+$/,
  /^https:\/\/[^\s"'<>]+$/,
  /^http:\/\/(localhost|127\.|192\.168\.|10\.|172\.(1[6-9]|2\d|3[01])\.)[^\s"'<>]*$/,
]

/**
 * A copy, so callers may push and set slots without touching the store or the defaults. An empty
 * list in the store counts as a shelf and stays empty; the defaults come in when nothing is stored
 * at all.
 */
const shelf = ({ store }: World): Shelf => [...(store.retroStarters ?? RETRO_DEFAULTS)]

/** The shelf as pages and peers read it: what lies here plays from every paired world. */
export function retroStarters(world: World): readonly (StarterSlot | null)[] {
  // The pattern wants each part to begin with a letter, digit or underscore, which keeps `..` out
  // of the path that is then looked up on disk.
  const isHere = (u: string) => OWN.test(u) && existsSync(join(world.settings.uploadDir, u.replace('/uploads/', '')))
  return shelf(world)
    .slice(0, MOST_STARTERS)
    .map((slot) => {
      // A slot without name or system turns into null instead of being left out, so that the
      // others keep their places.
      if (!slot?.n || !slot.s) return null
      const u = slot.u.slice(0, 500)
      return { n: slot.n.slice(0, LONGEST_NAME), s: slot.s.slice(0, 24), u: isHere(u) ? fedSelfUrl(world) + u : u }
    })
}

/**
 * Hands back the very list it announced, so a route answers what the peers were told.
 */
function tellPeers(world: World) {
  const starters = retroStarters(world)
  world.announce('startersChanged', { starters })
  return starters
}

/** Puts a game first. An address stands on the shelf once, and gaps close. */
function starterFront(world: World, slot: StarterSlot) {
  // Empty slots and an older entry with the same address fall out here, so sharing a game again
  // moves it and does not double it.
  const rest = shelf(world).filter((own) => own && own.u !== slot.u)
  // On a full shelf of 24 the last game drops off.
  world.store.retroStarters = [slot, ...rest].slice(0, MOST_STARTERS)
}

function queue({ store }: World): readonly StarterProposal[] {
  store.romStarterQueue ??= []
  return store.romStarterQueue
}

function queueStarterProposal(world: World, { id, userId, by, name, sys, url, size }: SharedRom) {
  add(queue(world), { id, userId, by, name, sys, url, size, at: now() })
  // The number is zero or less until the queue passes 50. At 51 it is 1, and the proposal at the
  // head gives way.
  removeFirst(queue(world), queue(world).length - MOST_PROPOSALS)
}

/** A game that was just shared: what staff share is on the shelf at once, everyone else's may come there. */
export function offerStarter(world: World, rom: SharedRom) {
  attempt(world, 'offer a starter', () => {
    // A proposal changes nothing on the shelf, so the peers are not told.
    if (!isStaff(world, rom.userId)) return queueStarterProposal(world, rom)
    // The address is stored as the game has it; `retroStarters` completes it on reading if the
    // file lies here. Saving is left to the route that shared the game, which does so right after.
    starterFront(world, { n: rom.name, s: rom.sys, u: rom.url })
    return tellPeers(world)
  })
}

/**
 * Null is a slot left empty on purpose. Name and address may be empty strings, but the system must
 * be a known one.
 */
function readSlot(value: unknown): StarterSlot | null {
  if (value === null) return null
  const { n, s, u } = fields(value)
  if (typeof n !== 'string' || typeof s !== 'string' || typeof u !== 'string')
    refuse(400, 'each needs n/s/u strings (or null for empty slot)')
  if (!isSysId(s)) refuse(400, `bad system: ${s.slice(0, 24)}`)
  if (!PLACES.some((place) => place.test(u)))
    refuse(400, 'url must be /roms/…, /uploads/roms/…, https://… (http LAN ok) or empty')
  return { n: n.slice(0, LONGEST_NAME), s, u: u.slice(0, 500) }
}

function proposals(world: World) {
  const { http } = world
  const staffOnly = (me: User) => isStaff(world, me.id) || refuse(403, 'founder/co-owners only')

  // Checks the rank, then takes the proposal out of the queue in the same step as it is read. Each
  // can thus be decided once; a second approval or rejection gets 404.
  function takeProposal(me: User, body: unknown) {
    staffOnly(me)
    const id = raw(fields(body).id)
    const [proposal] = remove(queue(world), (own) => own.id === id)
    return proposal ?? refuse(404, 'proposal not found')
  }

  http.get('/api/retro/starters/pending', ({ me }) => {
    staffOnly(me)
    return { pending: queue(world) }
  })

  http.post('/api/retro/starters/approve', ({ me, body }) => {
    const { id, name, sys, url } = takeProposal(me, body)
    starterFront(world, { n: name, s: sys, u: url })
    world.save()
    audit(world, 'instance', me.id, 'STARTER_APPROVE', id, name)
    return { ok: true, starters: tellPeers(world) }
  })

  http.post('/api/retro/starters/reject', ({ me, body }) => {
    const { id, name } = takeProposal(me, body)
    world.save()
    audit(world, 'instance', me.id, 'STARTER_REJECT', id, name)
    return { ok: true }
  })
}

export function starters(world: World) {
  const { http } = world
  const staffOnly = (me: User) => isStaff(world, me.id) || refuse(403, 'staff only')

  /** Saves the new shelf, tells everyone, and answers it. */
  function changed(me: User, action: string, detail = '', target = '') {
    // Callers must have put the new shelf into the store before this, since the answer and the
    // announcement are both read from there.
    world.save()
    audit(world, 'instance', me.id, action, target, detail)
    return { ok: true, starters: tellPeers(world) }
  }

  http.get('/api/retro/starters', () => ({
    starters: retroStarters(world),
    custom: !!world.store.retroStarters?.length,
  }))

  http.post('/api/retro/starters', ({ me, body }) => {
    staffOnly(me)
    const { list } = fields(body)
    if (!Array.isArray(list)) refuse(400, 'list[] of {n, s, u} required')
    if (list.length > MOST_STARTERS) refuse(400, `${MOST_STARTERS} max`)
    // Every slot is read before the result is stored, so one bad slot refuses the list and leaves
    // the old shelf as it was.
    world.store.retroStarters = list.map(readSlot)
    return changed(me, 'STARTERS_EDIT', `${list.length} slots`)
  })

  http.post('/api/retro/starters/clear', ({ me, body }) => {
    staffOnly(me)
    // Deleting the field brings the defaults back, while an empty list keeps the shelf bare.
    const restores = fields(body).what === 'defaults'
    if (restores) delete world.store.retroStarters
    else world.store.retroStarters = []
    return changed(me, restores ? 'STARTERS_RESTORE' : 'STARTERS_WIPE')
  })

  http.post('/api/retro/starters/upload', async (call) => {
    staffOnly(call.me)
    // The default is worked out just when no file came, and `refuse` throws there, so below this
    // line `upload` is there.
    const { given, upload = refuse(400, 'Attach a ROM file (64MB max)') } = await romUpload(call)
    const at = whole(given.get('slot'), 0, MOST_STARTERS - 1, 0)
    const game = describe(given, upload, LONGEST_NAME)
    if (game.name.length < 3) refuse(400, 'Name it (3-80 chars)')
    const kept = await keepRom(world, upload.content, game)
    // The full address goes into both the slot and the game's record, so the two match.
    const url = kept.url.startsWith('/') ? fedSelfUrl(world) + kept.url : kept.url
    // The shelf may have changed while the file was on its way.
    const slots = shelf(world)
    // With an empty shelf and slot 2, three placeholders are added and the last is then replaced.
    // Each is a copy of its own, so that changing one would not change the rest.
    while (slots.length <= at) slots.push({ ...VACANT })
    slots[at] = { n: game.name, s: game.sys, u: url }
    world.store.retroStarters = slots
    // Recorded directly and not offered through `offerStarter`, as the game has its slot already.
    addRom(world, call.me, { ...game, ...kept, url, size: upload.content.length, rights: true })
    return { ...changed(call.me, 'STARTER_UPLOAD', game.name, `slot ${at}`), url }
  })

  http.post('/api/retro/starters/publish', ({ me }) => {
    if (!isFounder(world, me.id)) refuse(403, 'founder only')
    const home = world.settings.publicUrl
    if (!/^https?:\/\/.{4}/.test(home)) refuse(400, 'home world URL not configured')
    const own = romsDb(world).filter(({ userId }) => userId === founderId(world))
    // Without this an empty library would replace the shelf with nothing.
    if (!own.length) refuse(400, 'no uploads to publish')
    const slots = own.slice(-MOST_STARTERS).reverse()
    // The whole shelf is replaced, not added to. Paths get the home world's address before them,
    // while full addresses stay as they are.
    world.store.retroStarters = slots.map((rom) => {
      const url = addressOf(rom)
      return { n: rom.name, s: rom.sys, u: url.startsWith('/') ? home + url : url }
    })
    return { count: slots.length, ...changed(me, 'STARTER_PUBLISH', `${slots.length} starters`) }
  })

  proposals(world)
}
