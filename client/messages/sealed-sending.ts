/** Sealing what someone writes, and seeing to it that nobody puts a key of their own in the way unnoticed. */
import { html } from 'lit-html'
import { isSealed } from '../../common/sealed.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { type KnownUser, S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { nameOf, remember } from '../people/users.ts'
import type { Place } from './place.ts'
import { e2eeEncrypt } from './sealed.ts'
import { e2eeKeys, modulusOf } from './sealed-keys.ts'
import { splitLong } from './splitting.ts'

/** A conversation between two whose texts are sealed. */
export const isSealedPlace = (id: string | undefined) => S.dms.some((dm) => dm.id === id && !!dm.e2ee && !dm.isGroup)

/** The other side may have turned sealing on since this page asked: what comes back is sealed as well. */
export function followSealing(channelId: string, content: string) {
  if (!isSealed(content) || isSealedPlace(channelId)) return
  S.dms = S.dms.map((dm) => (dm.id === channelId && !dm.isGroup ? { ...dm, e2ee: true } : dm))
}

/** Bytes of a text whose envelope has room within that many characters. */
const roomWithin = (limit: number) => Math.floor((limit - 401) / 4) * 3 - 16

const bytesOf = (text: string) => new TextEncoder().encode(text).length

/** Parts that still fit into a message once they are sealed. */
export function splitSealed(text: string, limit: number): string[] {
  const room = roomWithin(limit)
  const bytes = bytesOf(text)
  if (bytes <= room) return text ? [text] : []
  const longest = Math.max(2, Math.floor((text.length * room) / bytes))
  return splitLong(text, longest).flatMap((part) => splitSealed(part, limit))
}

/** What this device knows of the person's sealed conversations, so that nothing about them changes behind its back. */
const KEY = 'bm_e2ee_known'
const known = () => jparse<Record<string, string>>(lsGet(KEY), {})
const entryOf = (id: string) => [S.apiBase, S.user?.id, id].join(' ')

function keep(id: string, value: string) {
  const { [entryOf(id)]: _before, ...others } = known()
  lsSet(KEY, JSON.stringify(value ? { ...others, [entryOf(id)]: value } : others))
}

/** A key as people can compare it, by phone or face to face. */
export async function keyCode(pub: string | undefined) {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(modulusOf(pub)))
  const signs = Array.from(new Uint8Array(digest).slice(0, 16), (byte) => byte.toString(16).padStart(2, '0'))
  return signs.join('').replace(/.{4}(?=.)/g, '$& ')
}

/**
 * The world hands out everyone's keys, and could hand out its own. So this device remembers whom it sealed for with
 * which key, and asks when that changes.
 */
async function isTrusted(id: string, pub: string | undefined) {
  const code = pub ? await keyCode(pub) : ''
  const before = known()[entryOf(id)]
  if (before && before !== code) {
    const name = nameOf(id)
    const words = pub
      ? html`Either they made new keys, or someone put theirs in between. Ask ${name} in another way whether their code is<br><b><code>${code}</code></b>`
      : html`${name} had keys, and this server says that they have none any more. Without them it can read what you send.`
    const title = pub ? `${name} has new keys` : `${name} has no keys`
    if (!(await confirmModal(title, words, pub ? 'Seal for the new keys' : 'Send in the open'))) return false
  }
  if (code) keep(id, code)
  return true
}

/** The person turned sealing off themselves. */
export const unseal = (dmId: string) => keep(dmId, '')

/** The other side can turn sealing off, and so could the world: whoever still counts on it is asked once. */
async function mayBeOpen(dmId: string, other: string) {
  if (!known()[entryOf(dmId)]) return true
  const words = `This conversation was sealed, and isn’t any more: ${nameOf(other)} may have turned that off. What you send now can be read by this server.`
  if (!(await confirmModal('No longer sealed', words, 'Send in the open'))) return false
  unseal(dmId)
  return true
}

async function keyOf(id: string) {
  if (!S.users[id]?.e2eePub) remember([(await api<{ user: KnownUser }>('GET', path`/api/users/${id}`)).user])
  return S.users[id]?.e2eePub
}

interface Leaving {
  content: string
  attachments: readonly unknown[]
  poll: unknown
  to: Pick<Place, 'channelId' | 'threadParent'>
}

/** The text as it may leave this page: sealed where the conversation is. Nothing when it must not leave, which was told. */
export async function sealed(
  { content, attachments, poll, to }: Leaving,
  isDue = isSealedPlace(to.channelId),
): Promise<string | undefined> {
  const other = S.dms.find(({ id }) => id === to.channelId)?.memberIds.find((id) => id !== S.user?.id)
  if (!other || !content || isSealed(content)) return content
  if (!isDue) return (await mayBeOpen(to.channelId, other)) ? content : undefined
  if (poll || attachments.length || to.threadParent) {
    toast('🔓 Sent in the open — only plain messages are sealed')
    return content
  }
  try {
    const [pub, own] = [await keyOf(other), await e2eeKeys()]
    if (pub && !own) {
      toast('🔐 Generate your E2EE keys first (Settings → Security)')
      return undefined
    }
    if (!(await isTrusted(other, pub))) return undefined
    if (pub) {
      keep(to.channelId, 'sealed')
      return await e2eeEncrypt(pub, content)
    }
    toast('🔐 They have no E2EE key yet — sent in the open')
    return content
  } catch {
    toast('🔐 Seal failed — message not sent')
    return undefined
  }
}
