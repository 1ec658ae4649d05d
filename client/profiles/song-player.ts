/** The songs on someone's profile: a small player that goes on while the rest of the window is painted anew. */
import './song-player.css'
import { html, nothing, render } from 'lit-html'
import { AudioLines, Pause, Play, Repeat, Repeat1, Shuffle, SkipBack, SkipForward } from 'lucide'
import { closeDialog } from '../page/dialogs.ts'
import { unfold } from '../page/folding.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { type KnownUser, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { load, type Mode, makePlayer, type Player, play, reloadSameSpot, step } from './song-playing.ts'
import { hasCopies, nextOf, nextQuality, type SongQuality, songQuality, songTracksOf } from './song-tracks.ts'
import { nextVizStyle } from './visualizer.ts'

const MODES = ['all', 'one', 'shuffle'] as const
/**
 * The lowest tier for each mode.
 */
const NEEDS: Readonly<Record<Mode, number>> = { all: 0, one: 3, shuffle: 4 }
const MODE_ICONS = { all: Repeat, one: Repeat1, shuffle: Shuffle }

function nextMode(player: Player) {
  // Moves on at least once, then skips modes above the player's tier. At tier 3, going on from one
  // meets shuffle, which needs 4, and passes on to all. Since all needs 0, there is a mode to stop
  // at on every tier.
  do player.mode = nextOf(MODES, player.mode)
  while (NEEDS[player.mode] > player.tier)
  paint(player)
}

const qualityWords = (quality: SongQuality) => (quality === 'auto' ? 'Auto' : quality === 'orig' ? 'Full' : quality)

function chooseQuality(player: Player) {
  const next = nextQuality()
  // The quality is not held on the player: paint reads it back through songQuality, whereas
  // audioOnly is a property of the player.
  reloadSameSpot(player, html`🎞️ Quality: <b>${next === 'auto' ? 'Auto (by speed)' : qualityWords(next)}</b>`)
}

function toggleAudio(player: Player) {
  // Flipped before the reload, so the reload already works with the new setting.
  player.audioOnly = !player.audioOnly
  const words = player.audioOnly ? html`🎧 <b>Audio only</b> — picture off, plays instantly` : html`🎬 <b>Video on</b>`
  reloadSameSpot(player, words)
}

function playPause({ media }: Player) {
  // Asks the media element itself rather than a flag, so the button stays right when playback
  // stopped for another reason.
  if (media.paused) play(media)
  else media.pause()
}

/**
 * Extra content turns the icon button into a small labelled one. Leaving out `on` removes
 * aria-pressed altogether, while false writes it as "false", so only real toggles are announced as
 * such.
 */
const button = (
  act: string,
  drawing: Drawing,
  words: string,
  run: () => void,
  more: unknown = nothing,
  on?: boolean,
) => html`
  <button type="button" class="${more === nothing ? 'icon-button' : 'small'} ${on ? 'vc-on' : ''}" data-act=${act} data-tip=${words} aria-label=${words} aria-pressed=${on ?? nothing} @click=${run}>${icon(drawing)}${more}</button>`

/**
 * Renders into the player's own element, apart from the page's painting, so a click on a control
 * redraws just this player. stage and canvas are handed in from the player, not built here, and so
 * outlast each redraw.
 */
function paint(player: Player) {
  const { element, title, stage, media, mode, canvas, audioOnly, tracks } = player
  element.dataset.mode = mode
  // One track with copies is enough to show the quality and audio-only buttons for the whole list.
  const hasVideo = tracks.some(hasCopies)
  render(
    html`
      <div class="song-title">${label(title)}</div>
      ${stage}
      <div class="song-ctrl">
        ${button('prev', SkipBack, 'Previous', () => step(player, -1))}
        ${button('pp', media.paused ? Play : Pause, 'Play / pause', () => playPause(player))}
        ${button('next', SkipForward, 'Next', () => step(player, 1))}
        ${button('mode', MODE_ICONS[mode], 'Play mode', () => nextMode(player))}
        ${
          hasVideo
            ? html`
              ${button('q', 'clip', 'Video quality', () => chooseQuality(player), qualityWords(songQuality()))}
              ${button('ao', 'headphones', 'Audio only (instant on slow links — picture off)', () => toggleAudio(player), nothing, audioOnly)}`
            : nothing
        }
        ${player.tier >= 5 ? button('viz', AudioLines, 'Visualizer theme', () => toast(html`🎛️ Visualizer: <b>${nextVizStyle()}</b>`)) : nothing}
      </div>
      ${canvas}`,
    element,
  )
}

/**
 * At most one player is kept, together with the key that tells whether it still fits.
 */
let kept: { key: string; player: Player } | undefined

export function dropSongPlayer() {
  // A media element goes on sounding after it has left the document, so it has to be paused before
  // the reference is given up.
  kept?.player.media.pause()
  kept = undefined
}

/** The same songs keep their player, which may be in the middle of one. */
function songPlayer(user: KnownUser) {
  const tracks = songTracksOf(user)
  // Made from the person, the tracks in order, and the mode. A repaint with the same three returns
  // the same element, so the music is not interrupted; reordering the tracks builds a new player.
  // Autoplay is not part of the key, so switching it does not restart anything.
  const key = JSON.stringify([user.id, tracks, user.songMode ?? 'all'])
  if (key === kept?.key) return kept.player.element
  dropSongPlayer()
  // Checked after the old player is dropped, so removing the last song also stops the music.
  // songCard then shows its hint in place of the player.
  if (!tracks.length) return undefined
  const player = makePlayer(user, tracks, paint)
  kept = { key, player }
  // Runs only for a newly built player. Repaints return earlier, so autoplay cannot start the song
  // again.
  load(player, !!user.songAutoplay)
  return player.element
}

function addSongs() {
  // The profile closes first, then the section is unfolded and the settings open. The last
  // argument is the id of the address input in songForm.
  closeDialog('profile-modal')
  unfold('pf-studio')
  openScreen('settings', 'profile', 'set-song-url')
}

/** Music goes on while another tab is open. */
export const songCard = (user: KnownUser, isShown: boolean) => {
  const isOwn = user.id === S.user?.id
  const none = html`
    <small>No tracks yet${isOwn ? ' — add some in Settings → Profile → Songs' : ''}.</small>
    ${isOwn ? html`<button type="button" class="small" id="prof-goto-songs" @click=${addSongs}>＋ Add songs</button>` : nothing}`
  // songPlayer runs even when the card is hidden, so a song set to autoplay is loaded while the
  // About tab is showing.
  return html`<section class="card" ?hidden=${!isShown}><h3>${label('🎵 Songs')}</h3>${songPlayer(user) ?? none}</section>`
}
