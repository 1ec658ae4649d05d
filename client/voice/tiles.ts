/** Everyone in the call, and every screen that is shown: a tile each. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { MicOff, MonitorUp } from 'lucide'
import type { VoiceState } from '../../common/records/voice.ts'
import { icon, iconButton } from '../page/icons.ts'
import { lastXY } from '../page/menu.ts'
import { S } from '../page/state.ts'
import { avatar } from '../people/avatar.ts'
import { colorOf, nameOf } from '../people/users.ts'
import { isTalking } from '../places/calls.ts'
import { call, hasPicture, states } from './call.ts'
import { sigSpan } from './signal-bars.ts'
import { voiceTileCtx } from './tile-menu.ts'

const pictures = new WeakMap<MediaStream, HTMLVideoElement>()

/** One element for each stream, which every paint puts back. Its sound plays elsewhere. */
function picture(stream: MediaStream) {
  const known = pictures.get(stream)
  const video =
    known ?? Object.assign(document.createElement('video'), { muted: true, playsInline: true, srcObject: stream })
  pictures.set(stream, video)
  // It stops whenever it leaves the page.
  if (video.paused) video.play().catch(() => {})
  return video
}

interface Tile {
  id: string
  userId: string
  stream: MediaStream | null
  tag: TemplateResult
  isScreen?: boolean
  isTalking?: boolean
  hand?: boolean
}

const isMe = (userId: string) => userId === S.user?.id

const fullScreen = (event: Event) =>
  event.currentTarget instanceof Element && event.currentTarget.requestFullscreen().catch(() => {})

const tile = ({ id, userId, stream, tag, isScreen, isTalking: talks, hand }: Tile) => {
  const menu = (event: Event) => {
    event.preventDefault()
    voiceTileCtx(lastXY.x, lastXY.y, userId)
  }
  const filter = isMe(userId) && !isScreen ? call.camFilter : ''
  return html`
    <div class="tile ${talks ? 'speaking' : ''}" id=${id} ?data-screen=${isScreen} data-filter=${filter || nothing}
      style="--own: ${colorOf(userId)}" title="Double-click to fullscreen · right-click for volume"
      @dblclick=${stream ? fullScreen : nothing} @contextmenu=${isMe(userId) ? nothing : menu}>
      ${stream ? picture(stream) : avatar(userId, call.gid ?? undefined)}
      ${hand ? html`<i class="hand">✋</i>` : nothing}
      <p class="nameplate">${tag}</p>
      ${isMe(userId) || isScreen ? nothing : iconButton('more', `Volume and more: ${nameOf(userId)}`, menu)}
    </div>`
}

const sign = (drawing: Parameters<typeof icon>[0], words: string) =>
  html`<span role="img" aria-label=${words} title=${words}>${icon(drawing)}</span>`

const personTag = ({ userId, mute, screenshare, e2ee, rec }: VoiceState) => html`
  ${mute ? sign(MicOff, 'Muted') : sign('mic', 'Microphone on')}
  <b dir="auto">${nameOf(userId, call.gid ?? undefined)}</b>
  ${screenshare ? sign(MonitorUp, 'Sharing their screen') : nothing}
  ${e2ee ? sign('lock', 'E2EE') : nothing}
  ${rec ? html`<span class="tag live">🔴REC</span>` : nothing}
  ${sigSpan(userId)}`

const screenTag = (words: string) => html`<span class="tag live">LIVE</span><b dir="auto">${words}</b>`

/** What someone shows of themselves. A camera that was turned off leaves a black picture behind. */
const cameraOf = ({ userId, video }: VoiceState) => {
  const stream = isMe(userId) ? call.localStream : (call.remote.get(userId)?.camera ?? null)
  return video && hasPicture(stream) ? stream : null
}

function screensOf({ userId }: VoiceState): Tile[] {
  const own = `tile-${userId}-screen`
  if (isMe(userId))
    return call.screenStream
      ? [{ id: own, userId, stream: call.screenStream, tag: screenTag('Your screen'), isScreen: true }]
      : []
  return [...(call.remote.get(userId)?.screens ?? [])]
    .filter(([, stream]) => hasPicture(stream))
    .map(([id, stream]) => ({
      id: `${own}-${id}`,
      userId,
      stream,
      tag: screenTag(`${nameOf(userId)}'s screen`),
      isScreen: true,
    }))
}

const personTile = (state: VoiceState): Tile => ({
  id: `tile-${state.userId}`,
  userId: state.userId,
  stream: cameraOf(state),
  tag: personTag(state),
  isTalking: isTalking(state),
  hand: state.hand,
})

/** Before the world has answered, the person is there alone. */
const alone = (): VoiceState[] =>
  S.user
    ? [
        {
          userId: S.user.id,
          mute: call.mute,
          deaf: call.deaf,
          video: call.camera,
          screenshare: false,
          stageRole: 'audience',
          region: call.region,
          e2ee: call.e2ee,
        },
      ]
    : []

export const listed = () => (states().length ? states() : alone())

/** Whether anyone shows a camera or a screen. */
export const isSeen = () => listed().some((state) => cameraOf(state) || screensOf(state).length)

export const grid = (isCompact: boolean) => {
  const tiles = listed().flatMap((state) => [personTile(state), ...screensOf(state)])
  // The first tile is the large one there.
  if (call.layout === 'focus') tiles.sort((a, b) => Number(!!b.isScreen) - Number(!!a.isScreen))
  const screens = tiles.filter(({ isScreen }) => isScreen).length
  // A screen is large, and the others stand around it.
  const across = screens ? 4 : Math.ceil(Math.sqrt(tiles.length))
  return html`
    <div id="voice-grid" data-compact=${isCompact ? '1' : ''} data-layout=${call.layout} style="--across: ${across}; --screen: ${screens > 1 ? 2 : 3}; --across-phone: ${tiles.length > 2 ? 2 : 1}">
      ${repeat(tiles, ({ id }) => id, tile)}
    </div>`
}
