/** Style sheets that members write: what may stand in one. */

const LONGEST = 20_000
const TAG = /<\/?(script|iframe|object|embed|link|meta|style|html|body|head)[\s>]/i
/** What old browsers ran from a sheet. `scroll-behavior` and its like are ordinary. */
const RUNS = /expression\s*\(|(javascript|vbscript|(?<!-)behaviou?r)\s*:/i
const ADDRESS = /url\(\s*['"]?([^\s'")]*)/gi
/** These load an address that stands without `url`. */
const LOADS = /\b(image-set|image|src)\(/i

/** A name may be written in escapes; browsers read it all the same. */
const unescaped = (css: string) =>
  css.replace(/\\(?:([\da-f]{1,6})\s?|(.))/gi, (_all, code?: string, sign?: string) =>
    code ? String.fromCodePoint(Math.min(Number.parseInt(code, 16), 0x10ffff)) : (sign ?? ''),
  )

/** The sheet, cut to what is stored, or why it can't be. */
export function sanitizeThemeCss(given: string): { css: string } | { error: string } {
  const css = given.slice(0, LONGEST)
  if (!css.trim()) return { error: 'empty theme' }
  const read = unescaped(css)
  if (TAG.test(read)) return { error: 'HTML tags not allowed in themes' }
  if (/@import/i.test(read)) return { error: '@import not allowed (offline-safe themes only)' }
  if (RUNS.test(read)) return { error: 'dynamic CSS not allowed' }
  const addresses = [...read.matchAll(ADDRESS)].map(([, address = '']) => address)
  if (LOADS.test(read) || addresses.some((address) => !/^data:image\//i.test(address)))
    return { error: 'only data: image URLs allowed (no remote fetches)' }
  return { css }
}
