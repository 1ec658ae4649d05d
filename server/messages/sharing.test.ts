/*
 * Covers two ways of passing things on: themes, which need approval by the staff, and sticker
 * packs, which travel by a code. The theme test takes one submission through approval, rejection
 * and deletion while another stays approved beside it. The pack test publishes as ann and redeems
 * as bo, then looks at bo's shelf.
 */
import { expect, test } from 'vitest'
import { openTestWorld } from '../test-world.ts'

test('a theme is for everyone once the staff approved it, and gone for them when it is withdrawn', async () => {
  const world = await openTestWorld()
  const [staff, ann, bo] = [await world.member('founder'), await world.member('ann'), await world.member('bo')]
  const submit = async (css: unknown, more = {}) => (await ann.post('/api/themes/submit', { css, ...more })).body
  const names = async (query = '') =>
    (await bo.get(`/api/themes${query}`)).body.themes.map(({ name }: { name: string }) => name)

  for (const [css, error] of [
    [' ', 'empty theme'],
    [{}, 'empty theme'],
    ['a{}</style><b>', 'HTML tags not allowed in themes'],
    ['@import "x.css";', '@import not allowed (offline-safe themes only)'],
    ['a{width:expression (1)}', 'dynamic CSS not allowed'],
    ['a{background:url( "https://example.org/a.png")}', 'only data: image URLs allowed (no remote fetches)'],
  ])
    expect(await submit(css)).toEqual({ error })

  // A `data:` image is the one kind of url that the last refusal above leaves open.
  const css = 'a{background:url(data:image/png;base64,AA)}'
  const { id } = await submit(css, { name: 'Dusk', kind: 'layout' })
  const { id: other } = await submit('b{}'.padEnd(25_000, ' ').concat('@import "x";'), { kind: 'odd' })
  const read = async () => (await ann.get(`/api/themes/${id}/css`)).status
  const judge = (theme: string, body = {}, by = staff) => by.post(`/api/admin/themes/${theme}`, body)
  // Until it is approved the theme is in no list, its CSS is a 404 even for its author, and the
  // author cannot approve it.
  expect([await names(), await read(), (await judge(id, {}, ann)).status]).toEqual([[], 404, 403])
  expect((await judge(id)).body).toEqual({ ok: true, approved: true })
  await judge(other)
  expect(await names()).toEqual(['Dusk', 'Untitled theme'])
  expect([await names('?kind=layout'), await names('?kind=theme')]).toEqual([['Dusk'], ['Untitled theme']])
  expect((await bo.get(`/api/themes/${id}/css`)).body).toEqual({ css })
  // Rejecting works after approval too and hides the theme again, whereas the deletion below takes
  // it out of the staff's list.
  await judge(id, { reject: true })
  expect([await names(), await read()]).toEqual([['Untitled theme'], 404])
  await staff.delete(`/api/admin/themes/${id}`)
  expect((await staff.get('/api/admin/themes')).body.themes).toHaveLength(1)
})

test('a pack of stickers goes onto any shelf that has room', async () => {
  const world = await openTestWorld()
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const publish = async (urls: unknown, name = 'Owls') => (await ann.post('/api/stickerpacks', { name, urls })).body
  const redeem = async (code: string) => (await bo.post('/api/stickerpacks/redeem', { code })).body

  const pictures = Array.from({ length: 15 }, (_, i) => `/uploads/${i}.png`)
  expect([await publish(['javascript:alert(1)']), await publish(pictures, ' ')]).toEqual(
    Array(2).fill({ error: 'name + at least one image URL required' }),
  )
  // The ftp address is dropped and takes up no place. Twelve of the 15 pictures are kept, numbers
  // 0 to 11, which is why the last sticker is 11.png.
  const { code } = await publish(['ftp://example.org/a.png', ...pictures])
  // The code leaves out I, L, O, 0 and 1, which are easily confused.
  expect(code).toMatch(/^[A-HJKMNP-Z2-9]{4}$/)
  expect(await redeem('????')).toEqual({ error: 'unknown pack code' })
  expect(await redeem(` ${code.toLowerCase()} `)).toEqual({ ok: true, added: 12 })
  // Redeeming again adds nothing, since all twelve are on the shelf already.
  expect(await redeem(code)).toEqual({ ok: true, added: 0 })
  expect(bo.record.stickers.at(-1)).toMatchObject({ url: '/uploads/11.png', name: 'Owls' })

  // With 58 stickers in place only 2 of the 12 fit, so a shelf holds 60 and a pack may be added in
  // part.
  const full = Array.from({ length: 58 }, (_, i) => ({ id: `s${i}`, url: `/uploads/s${i}.png`, name: 's' }))
  bo.record.stickers = full
  expect(await redeem(code)).toEqual({ ok: true, added: 2 })
})
