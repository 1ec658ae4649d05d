/** What an animation must be like to be kept here, and what is taken out of it. */
import { entries, isFields, leadsOutside, lottieHazard } from '../../common/lottie-safety.ts'

/**
 * Takes numbers and numeric text, so '30' passes as 30. Anything else, and the number 0 too,
 * becomes NaN, which fails both comparisons.
 */
const isWithin = (value: unknown, least: number, most: number) => {
  const number = typeof value === 'string' || typeof value === 'number' ? Number(value || Number.NaN) : Number.NaN
  return number >= least && number <= most
}
/**
 * Objects and null become NaN. Without this, Number(null) would pass for 0.
 */
const number = (value: unknown) => Number(typeof value === 'object' ? Number.NaN : value)

type Fields = Readonly<Record<string, unknown>>

function assetFault({ u, p }: Fields) {
  // Any text in u is refused, whatever it says.
  if (typeof u === 'string') return 'External asset reference (embed images as data URIs)'
  return leadsOutside(p) ? 'External asset URL' : undefined
}

/** Layers within layers, pictures, and four kinds of drawing. */
function layerFault(layer: unknown, assets: readonly Fields[]) {
  if (!isFields(layer)) return 'Bad layer'
  const { ty, refId } = layer
  // The type must be a real number: '4' is refused too. The message shows at most 40 characters of
  // it.
  if (typeof ty !== 'number' || ![0, 1, 2, 3, 4, 5].includes(ty))
    return `Layer type ${typeof ty === 'object' ? 'object' : String(ty).slice(0, 40)} not allowed (0-5 only)`
  // Several assets may share an id; one that fits is enough for the tests below.
  const shown = assets.filter(({ id }) => id === refId)
  if (ty === 0 && !shown.some(({ layers }) => Array.isArray(layers))) return 'Dangling precomp ref'
  if (ty === 2 && !shown.some(({ p }) => typeof p === 'string' && p.startsWith('data:')))
    return 'Images must be embedded (data URI)'
  return undefined
}

/** Why it can't be kept; the first reason there is. */
export function lottieFault(document: unknown): string | undefined {
  if (!isFields(document)) return 'Not a Lottie object'
  const { v, fr, ip, op, layers, w, h, ddd, fonts } = document
  if (typeof v !== 'string') return 'Missing version'
  if (!isWithin(fr, 1, 120)) return 'Bad framerate'
  // A start that can't be read counts as 0. An end that can't be read gives NaN, and the negated
  // test below refuses it, where a plain "frames > 240" would let it through. From 0 to 60 makes
  // 60 frames.
  const frames = number(op) - (number(ip) || 0)
  if (!(frames > 0 && frames <= 240)) return 'Too many frames (240 max)'
  if (!Array.isArray(layers) || !layers.length || layers.length > 80) return 'Layer count out of range (1-80)'
  // Width and height may be missing, but if given they must be in range.
  if (w !== undefined && !isWithin(w, 1, 512)) return 'Canvas width out of range'
  if (h !== undefined && !isWithin(h, 1, 512)) return 'Canvas height out of range'
  if (ddd) return '3D layers not allowed (2D only)'
  if (isFields(fonts) && Array.isArray(fonts.list) && fonts.list.length) return 'External webfonts not allowed'
  const assets = entries(document.assets)
  for (const asset of assets) {
    const fault = assetFault(asset)
    if (fault) return fault
  }
  for (const layer of layers) {
    const fault = layerFault(layer, assets)
    if (fault) return fault
  }
  // Reached only by a document that passed the rest, so it may rely on a list of 1 to 80 layers.
  return lottieHazard(document)
}

/** Takes out expressions, and classes and links that would reach into the page. Answers how many there were. */
export function stripLottie(document: object) {
  let stripped = 0
  // A stack of its own instead of recursion, so deep nesting can't exhaust the call stack here.
  // The document must be a tree, as parsed JSON is; a cycle would never end.
  const open: object[] = [document]
  for (let part = open.pop(); part; part = open.pop()) {
    for (const [key, value] of Object.entries(part)) {
      const isOwn = !Array.isArray(part)
      // Text under x is taken for an expression. A numeric x, as in the easing { x: 0.8, y: 0.8 },
      // is data and must stay.
      if (isOwn && (key === 'cl' || key === 'ln' || (key === 'x' && typeof value === 'string'))) {
        // Changes the caller's document. Object.entries made its list beforehand, so deleting
        // doesn't disturb the loop, and what was inside a deleted value is neither visited nor
        // counted.
        Reflect.deleteProperty(part, key)
        stripped++
      } else if (typeof value === 'object' && value) open.push(value)
    }
  }
  return stripped
}
