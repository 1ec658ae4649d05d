/** Bytes as text that may stand anywhere. */

/** So many at a time: a call takes no more values than fit on the stack. */
const SLICE = 8_192

export function toBase64(from: ArrayBuffer | Uint8Array) {
  const bytes = new Uint8Array(from)
  let text = ''
  for (let at = 0; at < bytes.length; at += SLICE) text += String.fromCharCode(...bytes.subarray(at, at + SLICE))
  return btoa(text)
}
export const fromBase64 = (text = '') => Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0))
