/** What no animation may do to the page that plays it, whoever made it. */

type Fields = Readonly<Record<string, unknown>>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
export const entries = (value: unknown): readonly Fields[] => (Array.isArray(value) ? value.filter(isFields) : [])

/** Shapes that may be drawn at once: many times what any careful drawing needs. */
const MOST_DRAWN = 20_000

/** Whether a picture's address leads away from the world that has the animation. Browsers overlook some signs in it. */
export const leadsOutside = (address: unknown) =>
  typeof address === 'string' &&
  /^([a-z][\w+.-]*:|[\\/]{2})/i.test(address.slice(0, 1_000).replace(/[\s\p{Cc}]/gu, '')) &&
  !address.startsWith('data:')

/** A number of points or copies. One that changes as it plays could become anything. */
const times = (property: unknown) => {
  const { k, sid } = isFields(property) ? property : {}
  return typeof k === 'number' && sid === undefined ? Math.abs(k) : Number.POSITIVE_INFINITY
}

/** Shapes that a list comes to. A few words can ask for millions. */
function shapesIn(list: unknown) {
  let drawn = 0
  for (const { ty, it, c, pt, r, g } of entries(list)) {
    if (ty === 'rp') drawn *= Math.max(1, times(c))
    else if (ty === 'sr') drawn += times(pt)
    else if (ty === 'zz') drawn *= Math.max(1, times(r))
    else drawn += 1 + shapesIn(it) + (isFields(g) ? Math.abs(Number(g.p)) : 0)
  }
  return drawn
}

/** The same for layers, which may show whole animations within this one. */
function drawnIn({ layers, assets }: Fields) {
  const parts = new Map(entries(assets).map((asset) => [asset.id, asset]))
  const known = new Map<unknown, number>()
  const count = (list: unknown): number =>
    entries(list).reduce((sum, { shapes, refId }) => sum + 1 + shapesIn(shapes) + partOf(refId), 0)
  function partOf(id: unknown) {
    const part = parts.get(id)
    if (part && !known.has(id)) {
      // One that shows itself never ends.
      known.set(id, Number.POSITIVE_INFINITY)
      known.set(id, count(part.layers))
    }
    return known.get(id) ?? 0
  }
  return count(layers)
}

/** Why an animation is not played, or nothing. */
export function lottieHazard(document: unknown) {
  if (!isFields(document)) return 'Not a Lottie object'
  const { fonts, assets } = document
  // A font brings a style sheet along, which could change all of the page.
  if (isFields(fonts) && entries(fonts.list).length) return 'External webfonts not allowed'
  if (entries(assets).some(({ u = '', p = '' }) => leadsOutside(p) || leadsOutside(`${u}${p}`)))
    return 'External asset URL'
  return drawnIn(document) <= MOST_DRAWN ? undefined : 'Too much to draw at once'
}
