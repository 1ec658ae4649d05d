/** The key pair with which this device opens sealed messages. Its private half never leaves the browser's key store. */
import { type ClientState, S } from '../page/state.ts'
import { jparse, lsDrop, lsGet } from '../page/storage.ts'

interface KeyPair {
  pub: JsonWebKey
  /** Opens messages, and can't be read out. */
  priv: CryptoKey
}

/** As it is kept. A new pair waits beside the old one until its public half is known to have reached the world. */
interface Kept extends Partial<KeyPair> {
  next?: KeyPair
}

export interface DeviceKeys {
  pubJwk: JsonWebKey
  priv: CryptoKey
}

export const RSA = { name: 'RSA-OAEP', hash: 'SHA-256' }

const keyName = (userId: string) => `bm_e2ee_${userId}`

const openStore = () =>
  new Promise<IDBDatabase>((done, fail) => {
    const request = indexedDB.open('brimlake-keys', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('keys')
    request.onsuccess = () => done(request.result)
    request.onerror = () => fail(request.error)
  })

async function inStore<Answer>(mode: IDBTransactionMode, work: (keys: IDBObjectStore) => IDBRequest<Answer>) {
  const store = await openStore()
  try {
    return await new Promise<Answer>((done, fail) => {
      const transaction = store.transaction('keys', mode)
      const request = work(transaction.objectStore('keys'))
      transaction.oncomplete = () => done(request.result)
      transaction.onabort = () => fail(transaction.error)
    })
  } finally {
    store.close()
  }
}

const read = (userId: string) => inStore<Kept | undefined>('readonly', (keys) => keys.get(keyName(userId)))
const write = (userId: string, kept: Kept) => inStore('readwrite', (keys) => keys.put(kept, keyName(userId)))

/** Takes over a pair that lies open in the browser's storage, from where it then goes. */
async function takeOver(userId: string): Promise<Kept | undefined> {
  const open = jparse<{ pub?: JsonWebKey; priv?: JsonWebKey }>(lsGet(keyName(userId)), {})
  if (!open.pub || !open.priv) return undefined
  const priv = await crypto.subtle.importKey('jwk', open.priv, RSA, false, ['decrypt'])
  const kept = { pub: open.pub, priv }
  await write(userId, kept)
  lsDrop(keyName(userId))
  return kept
}

/** What tells one public key from another. */
export const modulusOf = (pub: string | undefined) => jparse<JsonWebKey>(pub ?? null, {}).n ?? ''

const isPublished = (user: ClientState['user'], pair: KeyPair | undefined) =>
  !!pair?.pub.n && pair.pub.n === modulusOf(user?.e2eePub)

/** This device's keys; null when there are none that work. */
export async function e2eeKeys(): Promise<DeviceKeys | null> {
  const { user } = S
  if (!user) return null
  try {
    const kept = (await read(user.id)) ?? (await takeOver(user.id))
    const { pub, priv } = (isPublished(user, kept?.next) ? kept?.next : kept) ?? {}
    return pub && priv ? { pubJwk: pub, priv } : null
  } catch {
    return null
  }
}

export class KeyStoreRefused extends Error {}

/**
 * Makes a new pair and has its public half published. The old pair stays until that is done: whoever still seals for
 * it would otherwise write to nobody.
 */
export async function renewKeys(publish: (pub: string) => Promise<unknown>) {
  const userId = S.user?.id ?? ''
  const options = { ...RSA, modulusLength: 2_048, publicExponent: new Uint8Array([1, 0, 1]) }
  const { publicKey, privateKey } = await crypto.subtle.generateKey(options, false, ['encrypt', 'decrypt'])
  const next: KeyPair = { pub: await crypto.subtle.exportKey('jwk', publicKey), priv: privateKey }
  try {
    const { pub, priv } = (await read(userId)) ?? (await takeOver(userId)) ?? {}
    await write(userId, { pub, priv, next })
  } catch (error) {
    throw new KeyStoreRefused('the browser keeps no keys', { cause: error })
  }
  await publish(JSON.stringify(next.pub))
  await write(userId, next)
  // Otherwise the browser may clear them away when it runs short of room.
  navigator.storage?.persist?.().catch(() => {})
}
