/** Pictures, videos and sounds of a message, as light as someone wants them while they play. */
import { html, nothing } from 'lit-html'
import { isRendition, renditionOf } from '../../../common/media.ts'
import type { Attachment } from '../../../common/records/message.ts'
import { safeAddress } from '../../page/safe-address.ts'
import { kept, type WidgetSettings } from './kept.ts'
import { world } from './own-world.ts'

/**
 * Counted before the kinds are told apart, so an attachment that draws nothing still takes one of
 * the three places.
 */
const MOST = 3

const LADDERS: Readonly<Record<WidgetSettings['vq'], readonly string[]>> = {
  '144p': ['.144p.mp4', '.360p.mp4', '.240p.mp4'],
  '240p': ['.240p.mp4', '.360p.mp4', '.144p.mp4'],
  orig: [],
  off: [],
}

/** The addresses to try for a video, one after the other; the upload itself comes last. */
export function ladder(url: string, quality: WidgetSettings['vq']) {
  // Only uploads with a path on the world itself have smaller copies, and a copy has none of its
  // own. For /uploads/a.mp4 at 240p there are four addresses: the 240p, 360p and 144p copies, then
  // the upload. Any other address is tried alone.
  const hasCopies = url.startsWith('/uploads/') && !isRendition(url)
  return [...(hasCopies ? LADDERS[quality].map((ending) => renditionOf(url, ending)) : []), url]
}

/** Videos that played nowhere, by their upload. */
const unplayable = new Set<string>()

/**
 * The name's ending decides when the mime type is missing or says something else.
 */
const isOf = (kind: string, endings: RegExp, { mime = '', name = '' }: Attachment) =>
  mime.startsWith(`${kind}/`) || endings.test(name)

function video(attachment: Attachment, repaint: () => void) {
  const { name, needsProxy, url } = attachment
  const whole = safeAddress(url, world)
  if (kept.vq === 'off') return html`<a href=${whole} target="_blank" rel="noopener">🎬 ${name || 'video'}</a>`
  if (unplayable.has(url))
    return html`<a href=${whole} target="_blank" rel="noopener">▶ Video won't play here — open in main app</a>`
  // `further` belongs to this one drawing and is used up by tryNext, which takes an address off
  // its front at each error.
  const [first = url, ...further] = ladder(url, kept.vq).map((own) => safeAddress(own, world))
  const tryNext = ({ currentTarget: player }: Event) => {
    if (!(player instanceof HTMLVideoElement)) return
    const next = further.shift()
    if (next) player.src = next
    else {
      // Noted before the repaint, which then draws the link instead of the player. The repaint
      // must be a whole one, because nothing that the row's guard compares has changed.
      unplayable.add(url)
      repaint()
    }
  }
  return html`
    <video src=${first} controls playsinline preload="metadata" @error=${tryNext}></video>
    ${needsProxy ? html`<small>⏳ HD processing — SD may look soft</small>` : nothing}`
}

export const attachmentsOf = (attachments: readonly Attachment[] = [], repaint: () => void) =>
  attachments.slice(0, MOST).map((attachment) => {
    const { name, url } = attachment
    // The first kind that fits wins, in the order image, video, audio; what fits none draws
    // nothing.
    if (isOf('image', /\.(png|jpe?g|gif|webp|avif|bmp)$/i, attachment))
      return html`<img class="shown" src=${safeAddress(url, world)} alt=${name || 'image'} loading="lazy">`
    if (isOf('video', /\.(mp4|webm|mov|m4v)$/i, attachment)) return video(attachment, repaint)
    if (isOf('audio', /\.(mp3|wav|ogg|opus|m4a|flac)$/i, attachment))
      return html`<audio src=${safeAddress(url, world)} controls preload="none"></audio>`
    return nothing
  })
