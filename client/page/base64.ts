/** Bytes as text that may stand anywhere. */
export const toBase64 = (bytes: ArrayBuffer | Uint8Array) =>
  btoa(Array.from(new Uint8Array(bytes), (byte) => String.fromCharCode(byte)).join(''))
export const fromBase64 = (text = '') => Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0))
