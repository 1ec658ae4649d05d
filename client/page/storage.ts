/** The browser's storage, which may be full, forbidden or filled with anything. Nothing here throws. */

const local = () => window.localStorage
const session = () => window.sessionStorage

function quietly<Answer>(work: () => Answer, fallback: Answer) {
  try {
    return work()
  } catch {
    return fallback
  }
}

const write = (storage: () => Storage, key: string, value: string) =>
  quietly(() => {
    storage().setItem(key, value)
    return true
  }, false)

/** Answers whether the browser took it. */
export const lsSet = (key: string, value: string) => write(local, key, value)
export const ssSet = (key: string, value: string) => write(session, key, value)
export const lsGet = (key: string) => quietly(() => local().getItem(key), null)
export const ssGet = (key: string) => quietly(() => session().getItem(key), null)
export const lsDrop = (key: string) => quietly(() => local().removeItem(key), undefined)
export const ssDrop = (key: string) => quietly(() => session().removeItem(key), undefined)

const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)

/** Stored JSON, or the fallback when there is none, it can't be read, or it is of another kind. */
export function jparse<Value>(text: string | null, fallback: Value): Value {
  const value = quietly(() => JSON.parse(text ?? 'null'), null)
  if (Array.isArray(fallback)) return Array.isArray(value) ? (value as Value) : fallback
  if (isRecord(fallback)) return isRecord(value) ? value : fallback
  return value ?? fallback
}

/** The device's own id, by which the world tells this browser from others. */
export function deviceId() {
  const known = lsGet('bm_device_id')
  if (known) return known
  const chance = Math.random().toString(36).slice(2, 12)
  const made = `d_${chance}${Date.now().toString(36)}`
  lsSet('bm_device_id', made)
  return made
}
