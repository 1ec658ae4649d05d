/*
 * Checks what pieces a message text is split into, and which addresses a video is offered under.
 * Templates are compared by their values alone, flattened into one string, so the fixed markup
 * around those values goes unchecked.
 */
import { afterAll, expect, test, vi } from 'vitest'

// Static imports would run before these stubs, so the modules under test are awaited further down.
vi.stubGlobal('DEFAULT_SERVERS', [])
vi.stubGlobal('location', { protocol: 'https:', origin: 'https://lake.example' })
afterAll(() => vi.unstubAllGlobals())
const { textOf } = await import('./text.ts')
const { ladder } = await import('./attachments.ts')

/** What was drawn stands in angle brackets, as the values of its template. */
const shown = (pieces: readonly unknown[]): string =>
  pieces
    .map((piece) => {
      if (Array.isArray(piece)) return shown(piece)
      return typeof piece === 'object' && piece && 'values' in piece
        ? `<${shown([piece.values].flat())}>`
        : String(piece)
    })
    .join('')

const CAT = 'https://a.example/cat.png?x=1'
const emojis = new Map([['star', '/star.png']])

// A third entry left undefined expects the same in enhanced mode. `:Star:` is looked up as `star`
// and yields address, alt and title, hence `</star.png:Star::Star:>`; the unknown `:none:` stays
// text.
test.each([
  [`![sticker]\n(${CAT})`, `<${CAT}sticker>`, `<${CAT}sticker>`],
  [`see (${CAT}) now`, `see (<${CAT}image>) now`, `see (<${CAT}image>) now`],
  ['![a](javascript:x) https://a.example/page', '![a](javascript:x) https://a.example/page', undefined],
  ['**so :Star:** `a*b` :none:', '**so :Star:** `a*b` :none:', '<so </star.png:Star::Star:>> <a*b> :none:'],
  ['<img src=x>', '<img src=x>', undefined],
])('%j reads as %j, and enhanced as %j', (content, simple, enhanced = simple) => {
  expect([shown(textOf(content)), shown(textOf(content, emojis))]).toEqual([simple, enhanced])
})

test('Videos start light and fall back to the upload', () => {
  const [light, , , last] = ladder('/uploads/a.mov?t=1', '144p')
  expect([light, last]).toEqual(['/uploads/a.144p.mp4?t=1', '/uploads/a.mov?t=1'])
  expect([ladder('/uploads/a.mov', 'orig'), ladder('https://b.example/a.mov', '144p')]).toEqual([
    ['/uploads/a.mov'],
    ['https://b.example/a.mov'],
  ])
})
