/** Pictures and emoji of a message, taken along: to the clipboard, to a file, to one's own stickers. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { api } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { knowSelf } from '../people/own.ts'
import { resolveEmote } from './markdown.ts'
import { newId } from './when.ts'

interface ImageTarget {
  url: string
  name: string
  mime: string
}

const MOST = 5
/**
 * The ending counts only at the very end or before a query or fragment: 'cat.PNG?w=2' matches,
 * 'cat.pngx' doesn't.
 */
const IMAGE = /\.(png|jpe?g|gif|webp|bmp|avif|svg)(?=[?#]|$)/i
/**
 * The address ends at the first space or ')', so parentheses in it fit only when encoded, as
 * sendGif writes them.
 */
const LINKED = /!\[[^\]]{0,500}\]\((https?:\/\/[^\s)]{1,2000})\)/g
const EMOTE = /:([\w+-]+):/g

/** The pictures that a message holds, each once: its files first, then those in its text. */
export function mImageTargets({ attachments, content }: Pick<ClientMessage, 'attachments' | 'content'>): ImageTarget[] {
  // These have no MIME type, so only the ending of their address can let them through the filter
  // below.
  const linked = [...content.matchAll(LINKED)].map(([, url = '']) => ({ url, name: 'sticker-image', mime: '' }))
  const images = [...attachments, ...linked].filter(({ url, mime }) => mime.startsWith('image/') || IMAGE.test(url))
  // The first with an address stays, so a file keeps its name over a link to the same picture.
  const once = images.filter(({ url }, i) => images.findIndex((own) => own.url === url) === i)
  // Numbered after duplicates are gone: a nameless third picture becomes 'image-3'.
  return once.slice(0, MOST).map(({ url, name, mime }, i) => ({ url, name: name || `image-${i + 1}`, mime }))
}

async function copyImageFile({ url, mime }: ImageTarget) {
  toast('🖼️ Copying image…')
  try {
    const response = await fetch(U(url))
    if (!response.ok) throw new Error(response.statusText)
    const body = await response.blob()
    // Parameters after ';' are cut off; a body without a type falls back to the message's, then to
    // PNG.
    const type = body.type.split(';')[0] || mime || 'image/png'
    await navigator.clipboard.write([new ClipboardItem({ [type]: body })])
    toast('🖼️ Image copied — paste it anywhere (chats, notes, editors)')
  } catch {
    // A failed fetch, a bad status and a refused clipboard all end here; browsers may refuse types
    // other than PNG.
    toast('⚠️ Copy blocked here — use Save image instead')
  }
}

function saveImageFile({ url, name }: ImageTarget) {
  // Browsers ignore the download name for another origin and open the address instead; the target
  // keeps that from replacing this page.
  const link = { href: U(url), download: name.slice(0, 80), target: '_blank', rel: 'noopener' }
  Object.assign(document.createElement('a'), link).click()
  toast('💾 Saving image… check downloads')
}

async function saveSticker(name: string, url: string) {
  const shelf = S.user?.stickers ?? []
  if (shelf.some((own) => own.url === url)) return toast('Already in your stickers')
  // The whole shelf is sent, with the new one last and its name cut to 24 characters.
  const stickers = [...shelf, { id: newId(), url, name: name.slice(0, 24) }]
  const answer = await attempt(() => api<{ user: SelfUser }>('PATCH', '/api/auth/me', { stickers }))
  if (!answer) return
  knowSelf(answer.user)
  // The world keeps as many as the person's perks allow.
  const isKept = answer.user.stickers.some((own) => own.url === url)
  toast(
    isKept
      ? html`💾 <b>:${name}:</b> saved to your stickers — use it anywhere`
      : '⚠️ Your sticker shelf has no room — art-studio perks in the 💎 Shop make some',
  )
}

/** Emoji of guilds in a text, each picture once. */
function emotesIn(content: string) {
  const found = [...content.matchAll(EMOTE)].map(([, name = '']) => [resolveEmote(name)?.url ?? '', name] as const)
  // Keyed by address: unresolved names, whose address is empty, fall out, and of two names for one
  // picture the later is kept.
  return [...new Map(found.filter(([url]) => url))].slice(0, MOST)
}

export function mImageMenuItems(message: ClientMessage): CtxMenuItem[] {
  const targets = mImageTargets(message)
  const images = targets.flatMap((target, i) => {
    // Numbered only where there is more than one, as in ' (2/3)'.
    const tag = targets.length > 1 ? ` (${i + 1}/${targets.length})` : ''
    return [
      { icon: icon('image'), label: `Copy image${tag}`, fn: () => copyImageFile(target) },
      { icon: icon('download'), label: `Save image${tag}`, fn: () => saveImageFile(target) },
    ]
  })
  const emotes = emotesIn(message.content).map(([url, typed]) => {
    const name = typed.toLowerCase()
    return { icon: icon('download'), label: `Save :${name}: as sticker`, fn: () => saveSticker(name, url) }
  })
  return [...images, ...emotes]
}
