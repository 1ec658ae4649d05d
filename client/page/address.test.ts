/*
 * Runs safeAddress over addresses that pass, relative ones that gain the base, and script-bearing
 * ones that must become '#'. The globals are stubbed before a dynamic import, since a static one
 * would be hoisted above the stubs.
 */
import { afterAll, expect, test, vi } from 'vitest'

vi.stubGlobal('CLIENT_BUILD', 'test')
vi.stubGlobal('DEFAULT_SERVERS', [])
afterAll(() => vi.unstubAllGlobals())
const { safeAddress } = await import('./address.ts')

test.each([
  ['/uploads/a:b.png', 'https://lake.example/uploads/a:b.png'],
  ['https://other.example', 'https://other.example'],
  ['//other.example/a.png', '//other.example/a.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['', ''],
  ['javascript:alert(1)', '#'],
  [' java\tscript\n:alert(1)', '#'],
  ['\u0001JAVASCRIPT:alert(1)', '#'],
  ['data:text/html,<script>alert(1)</script>', '#'],
  ['vbscript:x', '#'],
])('%j may stand in the page as %j', (url, safe) => {
  expect(safeAddress(url, 'https://lake.example')).toBe(safe)
})
