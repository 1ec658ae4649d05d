/*
 * Plays cloud saves through from refusal to deletion in one world, where ann owns the states, bob
 * is a stranger and the founder acts as staff. The steps share one running count: one large state,
 * then small ones up to the limit of twenty, then deletions, with the stored bytes checked along
 * the way.
 */
import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { storeBytes } from '../core/managed-storage.ts'
import { openTestWorld } from '../test-world.ts'

test('states follow their player, twenty at most, and go when they are deleted', async () => {
  const world = await openTestWorld()
  const [founder, ann, bob] = [await world.member('founder'), await world.member('ann'), await world.member('bob')]
  const data = Buffer.alloc(90, 7).toString('base64')
  const save = async (own: object = {}, who = ann) =>
    (await who.post('/api/saves', { game: 'Night Boat', sys: 'mgba-gb', data, ...own })).body
  // 99 characters are one too few, 8,388,609 one too many, and a line break is no base64 sign. A
  // hundred equals signs pass those checks but decode to no bytes, hence the other message.
  for (const [own, error] of [
    [{ game: ' x ' }, 'game name required'],
    [{ data: 'A'.repeat(99) }, 'bad state data (6MB max)'],
    [{ data: `${data}\n` }, 'bad state data (6MB max)'],
    [{ data: 'A'.repeat(8_388_609) }, 'bad state data (6MB max)'],
    [{ data: '='.repeat(100) }, 'bad state data'],
  ] as const)
    expect((await save(own)).error, error).toBe(error)

  // 6,291,456 bytes make exactly 8,388,608 characters of base64, the most that is taken.
  const whole = (await save({ sys: '', data: Buffer.alloc(6_291_456, 1).toString('base64') })).save
  expect(whole).toMatchObject({ game: 'Night Boat', sys: '', size: 6_291_456 })
  expect((await (await fetch(world.address + whole.url)).arrayBuffer()).byteLength).toBe(6_291_456)
  // All at once are still no more than there may be.
  const answers = await Promise.all(Array.from({ length: 22 }, (_, i) => save({ game: `Game ${i}` })))
  // One save is there already, so 19 of the 22 fit.
  expect(answers.filter(({ error }) => error === '20 cloud saves max — delete one first')).toHaveLength(3)
  const list = async (query = '', who = ann) => (await who.get(`/api/saves${query}`)).body.saves
  // The game's name must match to the letter; `night boat` finds nothing.
  expect([(await list()).length, (await list('?game=night boat')).length, (await list('', bob)).length]).toEqual([
    20, 0, 0,
  ])
  expect((await list('?game=Night%20Boat'))[0].id).toBe(whole.id)
  expect(storeBytes(world)).toBe(6_291_456 + 19 * 90)

  expect((await bob.delete(`/api/saves/${whole.id}`)).body.error).toBe('yours or staff only')
  const file = join(world.settings.uploadDir, whole.url.replace('/uploads/', ''))
  expect((await founder.delete(`/api/saves/${whole.id}`)).body).toEqual({ ok: true })
  expect(existsSync(file)).toBe(false)
  expect(storeBytes(world)).toBe(19 * 90)
  // A file that is gone already keeps nobody from deleting its save.
  await rm(join(world.settings.uploadDir, 'saves'), { recursive: true })
  const [other] = await list()
  expect((await ann.delete(`/api/saves/${other.id}`)).body).toEqual({ ok: true })
  expect(await list()).toHaveLength(18)
})
