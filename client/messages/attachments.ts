/** Files under a message: pictures, videos and sound play there, everything else can be saved. */
import { html, nothing } from 'lit-html'
import type { Attachment } from '../../common/records/message.ts'
import { U } from '../page/address.ts'
import { fmtSize, playableAudio, playableVideo } from '../page/format.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { isMine } from './rights.ts'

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

export function extIcon(name: string) {
  const extension = name.split('.').at(-1)?.toLowerCase() ?? ''
  return Object.entries(EXTENSIONS).find(([, own]) => own.split(' ').includes(extension))?.[0] ?? '📎'
}

/** Messages whose veiled pictures the person chose to see, until the page is reloaded. */
const revealed = new Set<string>()

const isMinor = () => !!S.user?.birthYear && new Date().getFullYear() - Number(S.user.birthYear) < 18

const isFriend = (userId: string) =>
  S.friends.some(({ userId: one, friendId: other, status }) => status === 'accepted' && [one, other].includes(userId))

export function isVeiled(message: ClientMessage) {
  if (revealed.has(message.id)) return false
  if (message.sensitive || isMinor()) return true
  if (isMine(message)) return false
  const filter = S.activeGuild?.mediaFilter
  if (filter === 'all' || (filter === 'friends' && !isFriend(message.authorId))) return true
  return /^(spoiler|age)$/.test(S.activeChannel?.contentVis ?? '')
}

function reveal(id: string) {
  if (S.activeChannel?.contentVis === 'age' && isMinor())
    return toast('🔞 Age-restricted channel — minors cannot reveal this media')
  revealed.add(id)
  repaint()
}

const stemOf = (url: string) => url.replace(/[?#].*$/s, '').replace(/\.[a-z0-9]+$/i, '')

/** What is known of videos' lighter copies, by the address without its ending: a new record with each change. */
let copies: Readonly<Record<string, 'ready' | 'missing'>> = {}
export const knownCopies = () => copies

const sourceOf = ({ url, needsProxy }: Attachment) => {
  const stem = stemOf(url)
  const isOwn = url.startsWith('/uploads/')
  return isOwn && copies[stem] !== 'missing' && (needsProxy || copies[stem]) ? `${stem}.360p.mp4` : url
}

/** A copy may not be made yet: then the video plays from its own file. */
function useOther(attachment: Attachment) {
  const stem = stemOf(attachment.url)
  if (copies[stem] === 'missing') return
  copies = { ...copies, [stem]: 'missing' }
  repaint()
}

/** Takes up the lighter copy where the video stands. */
function takeLighter(url: string) {
  const stem = stemOf(url)
  const videos = [...document.querySelectorAll<HTMLVideoElement>(`video[data-stem="${CSS.escape(stem)}"]`)]
  const before = videos.map((video) => ({ video, at: video.currentTime, plays: !video.paused }))
  copies = { ...copies, [stem]: 'ready' }
  repaint()
  paintNow()
  for (const { video, at, plays } of before) {
    video.currentTime = at
    if (plays) video.play().catch(() => {})
    toast('⚡ Lighter copy ready — swapped in')
  }
}

export const followCopies = () => hear('renditions_ready', ({ url }) => url && takeLighter(url))

const facts = ({ name, size }: Attachment) => html`<small>${name || 'file'}${size ? ` · ${fmtSize(size)}` : ''}</small>`

const shownVideo = (attachment: Attachment) => {
  const stem = stemOf(attachment.url)
  const waits = attachment.needsProxy && copies[stem] !== 'ready'
  return html`
    <figure class="film">
      ${attachment.videoNote ? html`<small>${icon('clip')}Video note</small>` : nothing}
      ${waits ? html`<small>${icon('timer')}Processing HD — SD plays now</small>` : nothing}
      <video src=${U(sourceOf(attachment))} data-stem=${stem} controls preload="metadata" playsinline @error=${() => useOther(attachment)}></video>
      ${facts(attachment)}
    </figure>`
}

const shownSound = (attachment: Attachment) => html`
  <figure class="sound card">
    ${attachment.voice ? html`<small>${icon('mic')}Voice message</small>` : nothing}
    <audio src=${U(attachment.url)} controls preload="metadata"></audio>
    ${facts(attachment)}
  </figure>`

const saved = (attachment: Attachment) => html`
  <a class="file card" href=${U(attachment.url)} download=${attachment.name || 'file'} target="_blank" rel="noopener">
    <i>${extIcon(attachment.name)}</i>
    <span><b>${attachment.name || 'file'}</b><small>${attachment.size ? `${fmtSize(attachment.size)} · ` : nothing}Preview unavailable for this format — downloads to play locally</small></span>
    ${icon('download')}
  </a>`

/** What can't be shown leaves its name. */
const showsGone = ({ target }: Event) => target instanceof Element && target.parentElement?.classList.add('gone')

const one = (attachment: Attachment) => {
  if (attachment.mime?.startsWith('image/'))
    return html`<a class="picture" href=${U(attachment.url)} target="_blank" rel="noopener" data-picture=${attachment.name || 'image'}><img src=${U(attachment.url)} alt=${attachment.name || 'image'} loading="lazy" decoding="async" @error=${showsGone}></a>`
  if (playableVideo(attachment)) return shownVideo(attachment)
  if (playableAudio(attachment)) return shownSound(attachment)
  return attachment.mime?.startsWith('video/') && copies[stemOf(attachment.url)] === 'ready'
    ? shownVideo(attachment)
    : saved(attachment)
}

const isSeen = ({ mime = '', name = '' }: Attachment) => mime.startsWith('image/') || playableVideo({ mime, name })

export const attachmentCards = (message: ClientMessage) => {
  if (!message.attachments.length) return nothing
  const veiled = isVeiled(message)
  const shown = (attachment: Attachment) =>
    veiled && isSeen(attachment)
      ? html`<div class="veiled">
          <div inert>${one(attachment)}</div>
          <button type="button" @click=${() => reveal(message.id)}>⚠️ Sensitive — tap to reveal</button>
        </div>`
      : one(attachment)
  return html`<div class="attachments">${message.attachments.map(shown)}</div>`
}
