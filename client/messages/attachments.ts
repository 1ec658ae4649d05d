/** Files under a message: pictures, videos and sound play there, everything else can be saved. */
import { html, nothing } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import type { Attachment } from '../../common/records/message.ts'
import { takeLighter, videoPlayer } from '../media/player.ts'
import { stemOf } from '../media/rungs.ts'
import { beginTransport, playerKeys, transport } from '../media/transport.ts'
import { U } from '../page/address.ts'
import { fmtSize, playableAudio, playableVideo } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { isMine } from './rights.ts'

/**
 * Endings are in lower case, without a dot and parted by single spaces, as `extIcon` splits them.
 */
const EXTENSIONS: Readonly<Record<string, string>> = {
  '💾': 'dll exe msi sys com scr',
  '📟': 'bat cmd ps1 sh',
  '🗜️': 'zip rar 7z tar gz',
  '📕': 'pdf',
  '📝': 'txt md log',
  '📘': 'doc docx',
  '📗': 'xls xlsx',
  '📙': 'ppt pptx',
  '💿': 'iso img',
  '📱': 'apk dmg',
  '🔤': 'ttf otf woff',
  '🗄️': 'db sqlite',
  '🧾': 'json csv',
  '🎬': 'mp4 mkv avi mov',
  '🎵': 'mp3 wav',
  '🖼️': 'png jpg gif',
}

/**
 * Compares whole endings, not parts of them: `Backup.tar.GZ` gives `gz` and so 🗜️, while a lone
 * `c` doesn't match `com`. A name without a dot is compared as a whole, so `README` gets 📎.
 */
export function extIcon(name: string) {
  const extension = name.split('.').at(-1)?.toLowerCase() ?? ''
  return Object.entries(EXTENSIONS).find(([, own]) => own.split(' ').includes(extension))?.[0] ?? '📎'
}

/** Messages whose veiled pictures the person chose to see, until the page is reloaded. */
const revealed = new Set<string>()

/**
 * Counts by calendar year alone: someone born in 2008 counts as 18 from the first day of 2026.
 * Without a known birth year the answer is false.
 */
const isMinor = () => !!S.user?.birthYear && new Date().getFullYear() - Number(S.user.birthYear) < 18

/**
 * A friendship may name the person on either side, so both ids are compared. Requests that aren't
 * accepted don't count.
 */
const isFriend = (userId: string) =>
  S.friends.some(({ userId: one, friendId: other, status }) => status === 'accepted' && [one, other].includes(userId))

/**
 * The order matters. A revealed message stays open whatever else holds; a sensitive one, or any
 * for a minor, is veiled even for its own author. Only after that are one's own messages exempt
 * from the guild's filter and the channel's setting.
 */
export function isVeiled(message: ClientMessage) {
  if (revealed.has(message.id)) return false
  if (message.sensitive || isMinor()) return true
  if (isMine(message)) return false
  const filter = S.activeGuild?.mediaFilter
  if (filter === 'all' || (filter === 'friends' && !isFriend(message.authorId))) return true
  return /^(spoiler|age)$/.test(S.activeChannel?.contentVis ?? '')
}

/**
 * Holds for the whole message: one tap uncovers all its pictures and videos. A minor is refused
 * only in an age-restricted channel and may reveal elsewhere.
 */
function reveal(id: string) {
  if (S.activeChannel?.contentVis === 'age' && isMinor())
    return toast('🔞 Age-restricted channel — minors cannot reveal this media')
  revealed.add(id)
  repaint()
}

/** Videos whose lighter copies the world has made since they were sent, by their address without its ending: a new record with each change. */
let copies: Readonly<Record<string, true>> = {}
export const knownCopies = () => copies

export const followCopies = () =>
  hear('renditions_ready', ({ url, renditions }) => {
    if (!url) return
    // The key leaves out the ending, so a copy and the upload that it was made from meet under the
    // same one. Spreading into a new object keeps records already handed out by `knownCopies`
    // unchanged.
    copies = { ...copies, [stemOf(url)]: true }
    // Takes away the "Processing HD" line, and lets `one` show a player where it offered only a
    // download before.
    repaint()
    takeLighter(url, renditions)
  })

/**
 * A size of 0 or none leaves out the separator too.
 */
const facts = ({ name, size }: Attachment) => html`<small>${name || 'file'}${size ? ` · ${fmtSize(size)}` : ''}</small>`

const shownVideo = (attachment: Attachment, messageId: string) => html`
  <figure class="attach film ${attachment.videoNote ? 'video-note' : ''}">
    ${attachment.videoNote ? html`<small>${icon('clip')}Video note</small>` : nothing}
    ${attachment.needsProxy && !copies[stemOf(attachment.url)] ? html`<small>${icon('timer')}Processing HD — SD plays now</small>` : nothing}
    ${videoPlayer(attachment.url, { facts: facts(attachment), messageId })}
  </figure>`

const shownSound = (attachment: Attachment) => html`
  <figure class="attach sound card" @keydown=${playerKeys}>
    ${attachment.voice ? html`<small>${icon('mic')}Voice message</small>` : nothing}
    <audio src=${U(attachment.url)} preload="metadata" data-chapters ${ref(beginTransport)}></audio>
    ${transport()}
    ${facts(attachment)}
    <div class="chapters"></div>
  </figure>`

const saved = (attachment: Attachment) => html`
  <a class="file card" href=${U(attachment.url)} download=${attachment.name || 'file'} target="_blank" rel="noopener">
    <i>${extIcon(attachment.name)}</i>
    <span><b>${attachment.name || 'file'}</b><small>${attachment.size ? `${fmtSize(attachment.size)} · ` : nothing}Preview unavailable for this format — downloads to play locally</small></span>
    ${icon('download')}
  </a>`

/** What can't be shown leaves its name. */
const showsGone = ({ target }: Event) => target instanceof Element && target.parentElement?.classList.add('gone')

/**
 * The first match wins, so the order is part of the rule: pictures by their type, then voice, then
 * what plays as video or sound.
 */
const one = (attachment: Attachment, messageId: string) => {
  if (attachment.mime?.startsWith('image/'))
    return html`<a class="picture" href=${U(attachment.url)} target="_blank" rel="noopener" data-picture=${attachment.name || 'image'}><img src=${U(attachment.url)} alt=${attachment.name || 'image'} loading="lazy" decoding="async" @error=${showsGone}></a>`
  // A recorded voice has the same ending as a video.
  if (attachment.voice) return shownSound(attachment)
  if (playableVideo(attachment)) return shownVideo(attachment, messageId)
  if (playableAudio(attachment)) return shownSound(attachment)
  // A video that the browser can't play itself becomes a player once the world has made a copy;
  // until then it is a file to save.
  return attachment.mime?.startsWith('video/') && copies[stemOf(attachment.url)]
    ? shownVideo(attachment, messageId)
    : saved(attachment)
}

/**
 * Tells what a veil covers. Voice, sound and plain files stay usable in a veiled message.
 */
const isSeen = ({ mime = '', name = '', voice }: Attachment) =>
  !voice && (mime.startsWith('image/') || playableVideo({ mime, name }))

/**
 * The veil is decided once for the message, then applied to each attachment. `inert` keeps clicks
 * and focus from the covered media, so the button has to stand outside of it. The class `veiled`
 * also matters elsewhere: `watchBmvVideo` doesn't fetch videos ahead that lie within it.
 */
export const attachmentCards = (message: ClientMessage) => {
  if (!message.attachments.length) return nothing
  const veiled = isVeiled(message)
  const shown = (attachment: Attachment) =>
    veiled && isSeen(attachment)
      ? html`<div class="veiled">
          <div inert>${one(attachment, message.id)}</div>
          <button type="button" @click=${() => reveal(message.id)}>⚠️ Sensitive — tap to reveal</button>
        </div>`
      : one(attachment, message.id)
  return html`<div class="attachments">${message.attachments.map(shown)}</div>`
}
