/** The ROM library: games that members share with one another. */
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { hasRomTitle, isStaff } from '../people/staff.ts'
import { addRom, addressOf, describe, dropRom, keepRom, romsDb, romUpload, type SharedRom } from './rom-files.ts'
import { romsOnSale } from './rom-shop.ts'
import { offerStarter } from './starters.ts'

/**
 * Counted for each member in the store, so deleting a game makes room again.
 */
const MOST_ROMS = 100
const SHOWN = 200

/**
 * Picks the fields that go out; `userId`, `file` and `rights` stay behind.
 */
const shown = (rom: SharedRom) => {
  const { id, name, sys, ext, by, size, at } = rom
  return { id, name, sys, ext, by, size, at, url: addressOf(rom) }
}

export function roms(world: World) {
  const { http } = world

  http.post('/api/roms', async (call) => {
    const { me } = call
    const may = hasRomTitle(me) || isStaff(world, me.id)
    // The right is worked out first so that the bytes of someone who may not share are read but
    // not held. The refusal itself comes further down, once the form is through.
    const { given, upload } = await romUpload(call, may)
    if (!upload) refuse(400, 'Attach a file (64MB max — exe/bat/ps1 and friends refused)')
    const game = describe(given, upload, 60)
    if (game.name.length < 3) refuse(400, 'Name it (3-60 chars)')
    if (!may) refuse(403, 'ROM sharing needs the ROMs title (ask staff) or staff rank')
    const own = romsDb(world).filter(({ userId }) => userId === me.id)
    if (own.length >= MOST_ROMS) refuse(429, `${MOST_ROMS} shared ROMs max per user`)
    const kept = await keepRom(world, upload.content, game)
    // Writing the file takes time in which the member may have been removed. They are looked up
    // again, and without them the file is dropped, or it would stay with no record pointing to it.
    const owner = userById(world, me.id)
    if (!owner) {
      await dropRom(world, kept)
      return refuse(401, 'unauthorized')
    }
    const rom = addRom(world, owner, { ...game, ...kept, size: upload.content.length, rights: 'community' })
    offerStarter(world, rom)
    world.save()
    return { ok: true, rom: shown(rom) }
  })

  http.get('/api/roms', ({ me, query }) => {
    // Without a query this is the empty string, which each name contains, so nothing is filtered
    // out.
    const words = raw(query.q).toLowerCase().slice(0, 40)
    const sys = raw(query.sys)
    const isMine = query.mine === '1'
    const onSale = romsOnSale(world)
    const found = romsDb(world).filter(
      (rom) =>
        (isMine ? rom.userId === me.id : !onSale.has(rom.id)) &&
        (!sys || rom.sys === sys) &&
        (rom.name.toLowerCase().includes(words) || rom.by.toLowerCase().includes(words)),
    )
    // The store is oldest first: the last 200 are taken, then turned round.
    const newest = found.slice(-SHOWN).reverse()
    return { roms: newest.map((rom) => ({ ...shown(rom), mine: rom.userId === me.id })) }
  })

  http.delete('/api/roms/:id', async ({ me, params }) => {
    const rom = romsDb(world).find(({ id }) => id === params.id) ?? refuse(404, 'not found')
    if (rom.userId !== me.id && !isStaff(world, me.id)) refuse(403, 'yours or staff only')
    // The file goes first, and the record is then found by id again, as the list may have changed
    // during the wait.
    await dropRom(world, rom)
    remove(romsDb(world), ({ id }) => id === params.id)
    world.save()
    return { ok: true }
  })
}
