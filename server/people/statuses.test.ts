import { expect, test, vi } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('a custom status shows when it is set, and ends when its time is over', async () => {
  const world = await openTestWorld()
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  await (await world.listen(ann)).hear('ready')
  const page = await world.listen(bob)
  await page.hear('ready')
  const shows = (customStatus: string) =>
    vi.waitFor(() =>
      expect(page.all('presence').at(-1)).toMatchObject({ userId: ann.id, status: 'online', customStatus }),
    )
  await ann.patch('/api/auth/me', { customStatus: 'Fishing', statusExp: Date.now() + 60_000 })
  await shows('Fishing')

  await world.run('custom statuses')
  expect(ann.record.customStatus).toBe('Fishing')
  ann.record.statusExp = Date.now()
  await world.run('custom statuses')
  expect(ann.record).toMatchObject({ customStatus: '', statusExp: 0 })
  await shows('')
})
