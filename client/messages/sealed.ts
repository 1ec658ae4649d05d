/** Sealed messages: the world keeps and relays them, and only a page with the right key can open them. */
import { html } from 'lit-html'
import { E2EE_PREFIX, isSealed } from '../../common/sealed.ts'
import { fromBase64, toBase64 } from '../page/base64.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { jparse } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { heldMessage } from './held.ts'
import { e2eeKeys, RSA } from './sealed-keys.ts'

type Written = Pick<ClientMessage, 'content'>

/** What sealed messages say, for as long as this page is open. Null is one that it could not open. */
const _dec = new Map<string, string | null>()

/** Whoever signs in next has not read them. */
export const forgetOpened = () => _dec.clear()

/** The opened text; undefined while the message is locked. */
export const openedText = ({ content }: Written) => _dec.get(content) ?? undefined
/** What a message says to this person, as far as it can be read. */
export const textOf = (message: Written) => openedText(message) ?? message.content
export const isLockedText = (message: Written) => isSealed(message.content) && openedText(message) === undefined

/** Seals a text for whoever has the private half of that key. */
export async function e2eeEncrypt(recipientPubStr: string, text: string) {
  const { kty, n, e }: JsonWebKey = JSON.parse(recipientPubStr)
  const theirs = await crypto.subtle.importKey('jwk', { kty, n, e }, RSA, false, ['encrypt'])
  const own = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, true, ['encrypt'])
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, own, new TextEncoder().encode(text))
  const key = await crypto.subtle.encrypt(RSA, theirs, await crypto.subtle.exportKey('raw', own))
  const envelope = { v: 1, iv: toBase64(iv), key: toBase64(key), data: toBase64(data) }
  const content = E2EE_PREFIX + JSON.stringify(envelope)
  // Its author can't open it either, and still reads what they wrote.
  _dec.set(content, text)
  return content
}

interface Envelope {
  iv?: string
  key?: string
  data?: string
}

/** What a sealed message says; null when it is none, or this device can't open it. */
export async function e2eeDecrypt({ content }: Written, keys = e2eeKeys()) {
  const priv = isSealed(content) && (await keys)?.priv
  if (!priv) return null
  try {
    const { iv, key, data } = jparse<Envelope>(content.slice(E2EE_PREFIX.length), {})
    const raw = await crypto.subtle.decrypt(RSA, priv, fromBase64(key))
    const own = await crypto.subtle.importKey('raw', raw, 'AES-GCM', false, ['decrypt'])
    return new TextDecoder().decode(
      await crypto.subtle.decrypt({ name: 'AES-GCM', iv: fromBase64(iv) }, own, fromBase64(data)),
    )
  } catch {
    return null
  }
}

/** Opens what is held and was not tried yet, all at once. */
export async function refreshE2EE() {
  const { token } = S
  const locked = S.messages.filter(({ content }) => isSealed(content) && !_dec.has(content))
  if (!locked.length) return
  const keys = e2eeKeys()
  const texts = await Promise.all(locked.map((message) => e2eeDecrypt(message, keys)))
  if (S.token !== token) return
  for (const [i, { content }] of locked.entries()) if (!openedText({ content })) _dec.set(content, texts[i] ?? null)
  if (texts.some((text) => text !== null)) repaint()
}

/** On a press: tries once more, and says why when it fails. */
export async function openSealed(id: string) {
  const message = heldMessage(id)
  if (!message) return
  const keys = await e2eeKeys()
  const text = await e2eeDecrypt(message, Promise.resolve(keys))
  if (text !== null) {
    _dec.set(message.content, text)
    return repaint()
  }
  const why = keys
    ? '🔐 Could not open — sealed for a different key (rotated?)'
    : '🔐 No E2EE keys on this device — Settings → Security → Generate'
  const isOwn = message.authorId === S.user?.id
  toast(isOwn ? html`${why}<br>You wrote this one: it was sealed for the other person, who can still read it.` : why)
}
