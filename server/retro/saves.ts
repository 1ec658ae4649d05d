/** Cloud saves: states of games that follow their player's login. */
import { Refusal, refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { dropFile, type Kept, keepFile, managedName } from '../core/managed-storage.ts'
import { fields, raw, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'

interface CloudSave extends Kept {
  id: string
  userId: string
  /** The owner's name then. */
  by: string
  game: string
  /** What it is played on; may be empty. */
  sys: string
  size: number
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    saves?: readonly CloudSave[]
  }
}

const MOST_SAVES = 20
/** Of a state as text: 6 MB of bytes. */
const LENGTHS = { least: 100, most: 8_388_608 }

function savesDb({ store }: World): readonly CloudSave[] {
  store.saves ??= []
  return store.saves
}

/**
 * A save kept on this world's disk may have no address of its own; its path below the uploads then
 * serves as one.
 */
const shown = ({ id, game, sys, size, at, url, file }: CloudSave) => ({
  ...{ id, game, sys, size, at },
  url: url || `/uploads/${file}`,
})

/**
 * Lengths are checked before the pattern, so an overlong text is refused without being searched.
 * Just the signs are checked here, not whether they decode to anything.
 */
function readState(value: unknown) {
  const data = raw(value)
  if (data.length < LENGTHS.least || data.length > LENGTHS.most || /[^A-Za-z\d+/=]/.test(data))
    refuse(400, 'bad state data (6MB max)')
  return data
}

export function cloudSaves(world: World) {
  const { http } = world
  const savesOf = (userId: string) => savesDb(world).filter((own) => own.userId === userId)
  // Goes on quietly while there is room and throws once twenty are reached.
  const checkRoom = (userId: string) =>
    savesOf(userId).length >= MOST_SAVES && refuse(429, `${MOST_SAVES} cloud saves max — delete one first`)

  // Writes the file first and the record after it. Between the check below and `add` nothing is
  // awaited, so saves sent at once cannot pass the limit together: with one stored and 22
  // arriving, 19 get in.
  async function keep(userId: string, game: string, sys: string, content: Buffer) {
    const kept = await keepFile(world, 'saves', content, `${managedName('sv')}.state`, `${game.slice(0, 30)}.state`)
    try {
      // Others may have come in meanwhile, and the owner may have gone.
      checkRoom(userId)
      // The name is read after the wait, so the save bears the owner's present one.
      const { username: by } = userById(world, userId) ?? refuse(401, 'unauthorized')
      return add(savesDb(world), { id: uid('sv'), userId, by, game, sys, ...kept, size: content.length, at: now() })
    } catch (error) {
      // No record will point to the file now, so it is dropped before the error goes on.
      await dropFile(world, 'saves', kept.file)
      throw error
    }
  }

  http.post('/api/saves', async ({ me, body }) => {
    const given = fields(body)
    const game = text(given.game, 80)
    const sys = text(given.sys, 24)
    if (game.length < 2) refuse(400, 'game name required')
    const data = readState(given.data)
    // An early look, which spares decoding and writing when the player is full already. The one
    // that counts is in `keep`.
    checkRoom(me.id)
    const content = Buffer.from(data, 'base64')
    // Text such as a row of equals signs passes `readState` and still decodes to nothing.
    if (!content.length) refuse(400, 'bad state data')
    // Refusals keep their own status, such as 429 for a full player. Other failures are reported
    // to the world and answered with a plain 500.
    const save = await keep(me.id, game, sys, content).catch((error: unknown) => {
      if (error instanceof Refusal) throw error
      world.srvErr('keep a save', error)
      return refuse(500, 'could not store save')
    })
    world.save()
    return { ok: true, save: shown(save) }
  })

  http.get('/api/saves', ({ me, query }) => {
    // Cut at 80 like the name when it was saved, so that a long name still matches.
    const game = raw(query.game, 80)
    const found = savesOf(me.id).filter((own) => !game || own.game === game)
    return { saves: found.slice(-50).reverse().map(shown) }
  })

  http.delete('/api/saves/:id', async ({ me, params }) => {
    const save = savesDb(world).find(({ id }) => id === params.id) ?? refuse(404, 'not found')
    if (save.userId !== me.id && !isStaff(world, me.id)) refuse(403, 'yours or staff only')
    // The record goes after its file, and is looked for by id again because the list may have
    // changed during the wait.
    await dropFile(world, 'saves', save.file)
    remove(savesDb(world), ({ id }) => id === params.id)
    world.save()
    return { ok: true }
  })
}
