/** The songs of one's own profile: each change counts at once. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { songCapOf, songTierOf } from '../../common/capacities.ts'
import { songPlayable } from '../../common/media.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { api } from '../page/api.ts'
import { fill, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf, refreshSelf } from '../people/own.ts'
import { isPlayable, isUpload, isVideoTrack, songTracksOf } from './song-tracks.ts'
import { fileButton } from './upload-button.ts'

interface Pending {
  /** The picked file, as this page alone can play it. */
  url: string
  name: string
  /**
   * Set once the upload or the saving after it has failed. The row then stays, still playable
   * here, until it is closed by hand.
   */
  error?: string
}

/**
 * Replaced by a new array on each change, never altered in place. The object URL tells rows apart,
 * so two picks of the same file remain two rows.
 */
let pending: readonly Pending[] = []

const FULL = 'Playlist full — Music tiers raise the cap (💎 Shop → Upgrades)'
const ACCEPT =
  'audio/*,video/mp4,video/webm,video/quicktime,.mp3,.wav,.ogg,.oga,.opus,.m4a,.mp4,.webm,.mov,.m4v,.flac,.mid,.midi'

/**
 * decodeURIComponent throws on a malformed escape such as %zz; the undecoded text is then shown
 * instead of breaking the whole list.
 */
function readable(path: string) {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

/** What follows the path says nothing about the file. */
const pathOf = (track: string) => (URL.canParse(track, 'http://world') ? new URL(track, 'http://world').pathname : '')

/**
 * For /songs/My%20Song.mp3?v=2 the path drops the query, its last part is decoded, and the name is
 * My Song.mp3. A path that ends in a slash gives "track", and text without a usable path is shown
 * as it is. Everything is cut to 40 characters.
 */
export const trackName = (track: string) =>
  (pathOf(track) ? readable(pathOf(track).split('/').at(-1) || 'track') : track).slice(0, 40)

/**
 * The answer to a change. profileSongs in user is the list as it was really stored, which may
 * differ from the list that was sent; droppedSongs names those left out as unplayable.
 */
interface Saved {
  user: SelfUser
  droppedSongs: readonly string[]
}

async function change(body: Partial<Pick<SelfUser, 'profileSongs' | 'songMode' | 'songAutoplay'>>) {
  const saved = await api<Saved>('PATCH', '/api/auth/me', body)
  // Must happen before returning, so that the next own() and the next paint start from the stored
  // state.
  knowSelf(saved.user)
  return saved
}

const own = () => songTracksOf(S.user ?? {})
/**
 * Sends the complete list, so adding, moving and removing are all one replacement. Callers take a
 * falsy result to mean that the change failed.
 */
const keep = (tracks: readonly string[], button?: EventTarget | null) =>
  attempt(() => change({ profileSongs: [...tracks] }), button)

const toastDroppedSongs = ({ droppedSongs }: Saved) =>
  droppedSongs.length &&
  toast(html`⚠️ Skipped (browsers cannot play): <b>${droppedSongs.join(', ')}</b> — direct mp3/wav/ogg links only`)

const forget = (gone: Pending) => {
  URL.revokeObjectURL(gone.url)
  pending = pending.filter(({ url }) => url !== gone.url)
  repaint()
}

/** It plays here at once; everyone else hears it when the world has it. */
async function upload(file: File) {
  // Only a warning: the upload goes on regardless.
  if (!isPlayable(file.name)) toast('⚠️ That format lists but browsers cannot play it (use mp3/wav/ogg/m4a/mp4 video).')
  const row: Pending = { url: URL.createObjectURL(file), name: file.name }
  pending = [...pending, row]
  repaint()
  toast('🎵 Playing your file now — uploading in the background…')
  try {
    const { url, converted } = await uploadFetch(file, { kind: 'song' })
    // own() is read after the upload has finished, not before it. Tracks added or removed during a
    // long upload are therefore respected instead of being overwritten by an old list.
    const saved = await change({ profileSongs: [...own(), url] })
    // A full playlist shows not as a failed request but as an answer without the new address.
    // Throwing sends it down the same path as a failed upload, so the row is kept and marked.
    if (!saved.user.profileSongs.includes(url)) throw new Error(FULL)
    // From here the stored track has its own row, so the temporary one goes and its object URL is
    // released.
    forget(row)
    if (converted) toast('🔧 Your file was converted (MP3/MP4) so it plays in every browser')
    toast('✅ Profile song set 🎵 (live for everyone now)')
    toastDroppedSongs(saved)
  } catch (failure) {
    const error = wordsOf(failure) || 'upload failed'
    // Matches by address. If the row was closed during the upload, nothing matches and it does not
    // come back.
    pending = pending.map((other) => (other.url === row.url ? { ...other, error } : other))
    repaint()
    toast(`⚠️ ${error} — your file still plays locally above; retry or pick another`)
  }
}

async function addTyped({ currentTarget }: Event) {
  const track = typedAt('set-song-url')
  if (!track) return
  // The world reads the whole address, this page only its path: what ends otherwise is no file.
  if (!songPlayable(track) || !isPlayable(pathOf(track)))
    return toast(
      '⚠️ That link will not play in browsers — direct audio/video links only (mp3/wav/ogg/mp4/mov, no YouTube/Spotify pages)',
    )
  const saved = await keep([...own(), track], currentTarget)
  if (!saved) return
  // The request itself went through, but the stored list lacks the track, which is treated as the
  // cap being reached. The typed address is not touched in that case.
  if (!saved.user.profileSongs.includes(track)) return toast(`⚠️ ${FULL}`)
  fill('set-song-url')
  toast('🎵 Track added')
  toastDroppedSongs(saved)
}

async function clear({ currentTarget }: Event) {
  // A successful change gives an object, so even an emptied list counts as success here.
  if (!(await keep([], currentTarget))) return
  fill('set-song-url')
  toast('Songs cleared')
}

async function compress(track: string, button: EventTarget | null) {
  await attempt(async () => {
    const made = await api<{ renditions?: string[]; url?: string }>('POST', '/api/songs/compress', { url: track })
    // Fetches the user anew, since the answer to the compress call is used only for the words of
    // the toast.
    await refreshSelf()
    toast(`🗜️ Compressed: ${made.renditions?.join(', ') ?? made.url}`)
  }, button)
}

/**
 * The file starts playing by itself while no error is set. songForm keys these rows by their
 * object URL, so closing one row does not shift the players of the others.
 */
const pendingRow = (row: Pending) => html`
  <li>
    <span>${label(`🎵 ${row.name.slice(0, 40)}`)}</span>
    <small>${row.error ? `⚠️ ${row.error} — plays locally only` : '⏳ uploading…'}</small>
    <audio controls preload="metadata" src=${row.url} ?autoplay=${!row.error}></audio>
    ${iconButton('close', '✕', () => forget(row))}
  </li>`

const trackRow = (track: string, i: number, tracks: readonly string[]) => {
  // Without the track itself, i + by is its exact target. For a, b, c, moving b down inserts it at
  // 2 into a, c and gives a, c, b; moving c up inserts it at 1 into a, b and gives a, c, b too.
  const others = tracks.filter((each) => each !== track)
  const move =
    (by: number) =>
    ({ currentTarget }: Event) =>
      keep(others.toSpliced(i + by, 0, track), currentTarget)
  // Up is disabled on the first row for a reason: the index would be -1, which toSpliced counts
  // from the end, so the track would land near the bottom of the list.
  return html`
    <li>
      <span>${label(`${isVideoTrack(track) ? '🎬' : '🎵'} Track ${i + 1}`)} <small title=${track}>${trackName(track)}</small>
        ${songPlayable(track) ? nothing : html`<small class="warns">(lists only — browsers can’t play this format)</small>`}</span>
      ${isUpload(track) ? html`<button type="button" class="icon-button" data-tip="Compress: make smaller smooth-play copies" aria-label="Compress" @click=${({ currentTarget }: Event) => compress(track, currentTarget)}>🗜️</button>` : nothing}
      <button type="button" class="icon-button" data-tip="Move up" aria-label="Move up" ?disabled=${!i} @click=${move(-1)}>▲</button>
      <button type="button" class="icon-button" data-tip="Move down" aria-label="Move down" ?disabled=${i === tracks.length - 1} @click=${move(1)}>▼</button>
      ${iconButton('close', '✕', ({ currentTarget }) => keep(others, currentTarget))}
    </li>`
}

/**
 * Each entry holds the stored value, its label, the suffix shown while it is locked, and the
 * lowest tier that unlocks it.
 */
const MODES = [
  ['all', '🔁 All', '', 0],
  ['one', '🔂 One', ' (T3)', 3],
  ['shuffle', '🔀 Shuffle', ' (T4)', 4],
] as const

async function setAutoplay({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  await attempt(() => change({ songAutoplay: target.checked }))
  // The browser has already flipped the switch. Setting it from the stored user puts it back when
  // the change was not saved.
  target.checked = !!S.user?.songAutoplay
}

async function setMode({ target }: Event) {
  if (!(target instanceof HTMLSelectElement)) return
  // Looking the value up narrows a plain string to one of the known modes, as the type of change
  // demands.
  const mode = MODES.find(([value]) => value === target.value)?.[0]
  await attempt(() => change({ songMode: mode }))
  target.value = S.user?.songMode ?? 'all'
}

/**
 * Autoplay opens at tier 2 and the modes at the tiers in MODES. At tier 3, "One" can be chosen,
 * while "Shuffle" is disabled and carries its (T4) suffix. From tier 5 on, the line says (max)
 * instead of pointing to the shop.
 */
const playing = (user: SelfUser, count: number) => {
  const tier = songTierOf(user)
  const { songAutoplay, songMode = 'all' } = user
  return html`
    <small>🎵 Tier ${tier} — ${count}/${songCapOf(user)} tracks${tier < 5 ? ' (💎 Shop → Upgrades for more)' : ' (max)'}</small>
    <div class="line">
      <label class="choice"><input type="checkbox" class="switch" id="set-song-auto" .checked=${!!songAutoplay} ?disabled=${tier < 2} @change=${setAutoplay}><span>${tier < 2 ? 'Autoplay (T2)' : 'Autoplay'}</span></label>
      <select id="set-song-mode" aria-label="Play mode" title="Play mode" @change=${setMode}>
        ${MODES.map(([value, words, needs, from]) => html`<option value=${value} ?selected=${value === songMode} ?disabled=${tier < from}>${words}${tier < from ? needs : ''}</option>`)}
      </select>
    </div>`
}

const HINT =
  'Mini player on your profile — free for everyone (mp3/wav/ogg/m4a/mp4/flac play everywhere; short homemade music videos play with picture; MIDI lists but browsers cannot play it)'

export const songForm = (user: SelfUser) => {
  const tracks = songTracksOf(user)
  // The address input has no bound value, so a repaint, such as the one when an upload begins,
  // does not erase what is being typed.
  return html`
    <b>Profile song</b>
    <small>${HINT}</small>
    <div class="line">
      <input id="set-song-url" maxlength="500" autocomplete="off" aria-label="Address of a song" placeholder="paste audio/video URL (mp3/mp4…)">
      <button type="button" id="set-song-add" @click=${addTyped}>Add track</button>
      ${fileButton('set-song-file', 'Upload', upload, { accept: ACCEPT, drawing: 'music' })}
    </div>
    <div id="set-songlist">
      ${playing(user, tracks.length)}
      ${
        tracks.length || pending.length
          ? html`<ul class="tracks">${repeat(pending, ({ url }) => url, pendingRow)}${tracks.map(trackRow)}</ul>`
          : html`<p class="hint">No tracks — upload or paste a URL above.</p>`
      }
      ${tracks.length ? html`<button type="button" class="small" id="set-songs-clear" @click=${clear}>Clear all</button>` : nothing}
    </div>`
}
