/** Everyone in the call, and every screen that is shown: a tile each. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { Maximize, MicOff, MonitorUp, PencilLine, PictureInPicture2 } from 'lucide'
import type { VoiceState } from '../../common/records/voice.ts'
import { icon, iconButton } from '../page/icons.ts'
import { lastXY } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { avatar } from '../people/avatar.ts'
import { colorOf, nameOf } from '../people/users.ts'
import { isTalking } from '../places/calls.ts'
import { annotate, annotations } from './annotation.ts'
import { call } from './call.ts'
import { picture } from './picture.ts'
import { cameraOf, isMe, listed, screensOf } from './seen.ts'
import { sigSpan } from './signal-bars.ts'
import { voiceTileCtx } from './tile-menu.ts'

/**
 * One shape for people and screens, so that grid can sort, count and draw them in a single list.
 */
interface Tile {
  /**
   * Both the element's id and the key by which repeat knows the tile, so no two tiles may share
   * one.
   */
  id: string
  /**
   * For a screen this is whoever shares it; colour, name and menu follow from it.
   */
  userId: string
  /**
   * Null draws the avatar instead of a picture, and double-clicking then does nothing.
   */
  stream: MediaStream | null
  tag: TemplateResult
  isScreen?: boolean
  isTalking?: boolean
  hand?: boolean
}

/**
 * The listener sits on the tile itself, so currentTarget is what grows. A browser may refuse, and
 * that is passed over.
 */
const fullScreen = (event: Event) =>
  event.currentTarget instanceof Element && event.currentTarget.requestFullscreen().catch(() => {})

/**
 * Only a video can float, not the tile, so the button climbs to its tile and looks for the video
 * inside. Without one nothing happens; the notice appears only when the browser refuses.
 */
const floatAlone = ({ currentTarget }: Event) =>
  currentTarget instanceof Element &&
  currentTarget
    .closest('.tile')
    ?.querySelector('video')
    ?.requestPictureInPicture()
    .catch(() => toast('⚠️ This browser keeps the picture here'))

/**
 * Unlike fullScreen this starts from a button within the tile, so it has to climb to the tile
 * first.
 */
const growTile = ({ currentTarget }: Event) =>
  currentTarget instanceof Element &&
  currentTarget
    .closest('.tile')
    ?.requestFullscreen()
    .catch(() => {})

/** What can be done with a screen, over its corner. */
const screenTools = (id: string) => html`
  <div class="tools">
    ${iconButton(PencilLine, 'Draw on this screen', () => annotate(id))}
    ${document.pictureInPictureEnabled ? iconButton(PictureInPicture2, 'Show in a window of its own', floatAlone) : nothing}
    ${iconButton(Maximize, 'Fullscreen', growTile)}
  </div>`

/**
 * The flag is renamed to talks because isTalking is already the imported function here.
 */
const tile = ({ id, userId, stream, tag, isScreen, isTalking: talks, hand }: Tile) => {
  // Serves the right-click and the "more" button alike. It opens at the last known pointer
  // position, and preventDefault keeps the browser's own menu away.
  const menu = (event: Event) => {
    event.preventDefault()
    voiceTileCtx(lastXY.x, lastXY.y, userId)
  }
  // The camera filter belongs to one's own camera picture, never to one's own screen. An empty
  // filter becomes nothing, which removes the attribute altogether.
  const filter = isMe(userId) && !isScreen ? call.camFilter : ''
  return html`
    <div class="tile ${talks ? 'speaking' : ''}" id=${id} ?data-screen=${isScreen} data-filter=${filter || nothing}
      style="--own: ${colorOf(userId)}" title="Double-click to fullscreen · right-click for volume"
      @dblclick=${stream ? fullScreen : nothing} @contextmenu=${isMe(userId) ? nothing : menu}>
      ${stream ? picture(stream) : avatar(userId, call.gid ?? undefined)}${isScreen ? annotations(stream) : nothing}
      ${isScreen ? screenTools(id) : nothing}
      ${hand ? html`<i class="hand">✋</i>` : nothing}
      <p class="nameplate">${tag}</p>
      ${isMe(userId) || isScreen ? nothing : iconButton('more', `Volume and more: ${nameOf(userId)}`, menu)}
    </div>`
}

/**
 * The icon alone would say nothing to a screen reader, so the words are given as its label as well
 * as its tooltip.
 */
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

/**
 * Someone may show several screens, and each gets a tile with the id that screensOf gives it.
 */
const screenTiles = (state: VoiceState): Tile[] =>
  screensOf(state).map(([id, stream]) => ({
    id,
    userId: state.userId,
    stream,
    tag: screenTag(isMe(state.userId) ? 'Your screen' : `${nameOf(state.userId)}'s screen`),
    isScreen: true,
  }))

/**
 * Everyone listed gets this tile, with or without a camera, in addition to those of their screens.
 */
const personTile = (state: VoiceState): Tile => ({
  id: `tile-${state.userId}`,
  userId: state.userId,
  stream: cameraOf(state),
  tag: personTag(state),
  isTalking: isTalking(state),
  hand: state.hand,
})

export const grid = (isCompact: boolean) => {
  // Each person is followed by their own screens. In the focus layout the sort brings screens to
  // the front and, being stable, leaves the rest in order: A, B, B's screen becomes B's screen, A,
  // B.
  const tiles = listed().flatMap((state) => [personTile(state), ...screenTiles(state)])
  // The first tile is the large one there.
  if (call.layout === 'focus') tiles.sort((a, b) => Number(!!b.isScreen) - Number(!!a.isScreen))
  // Any screen fixes the grid at four columns. Without one the columns follow the root of the
  // number of tiles: five people give 3, and nine also give 3.
  const screens = tiles.filter(({ isScreen }) => isScreen).length
  // A screen is large, and the others stand around it.
  const across = screens ? 4 : Math.ceil(Math.sqrt(tiles.length))
  // Keyed by id, a tile keeps its element when the order changes, so a running video moves along
  // instead of being handed to another tile. A single screen gets 3 for --screen, several get 2
  // each.
  return html`
    <div id="voice-grid" data-compact=${isCompact ? '1' : ''} data-layout=${call.layout} style="--across: ${across}; --screen: ${screens > 1 ? 2 : 3}; --across-phone: ${tiles.length > 2 ? 2 : 1}">
      ${repeat(tiles, ({ id }) => id, tile)}
    </div>`
}
