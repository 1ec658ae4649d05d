/** The jukebox of a channel: everyone there hears the same, and sees what comes next. */
import './jukebox.css'
import { html, nothing } from 'lit-html'
import { ChevronUp, ListMusic, Play, SkipForward, Vote } from 'lucide'
import type { JukeboxTrack } from '../../common/records/guild.ts'
import { checkMediaMinutes } from '../media/video-length.ts'
import { ytId } from '../media/youtube.ts'
import { U } from '../page/address.ts'
import { when } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { desktopAlerts } from '../page/desktop.ts'
import { confirmModal } from '../page/dialogs.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { hear, tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint, view } from '../page/views.ts'
import { label } from '../page/words.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { call } from './call.ts'
import { followTrack, watchBeaconKick, watchFollow } from './watch-together.ts'

/**
 * Plays the open channel's jukebox and lets people queue, move, remove and skip tracks. The
 * server's queue is what counts: every change is sent there and then read back by renderJukebox,
 * which also runs on socket events, when a place opens or closes, and on a timer. It hands the
 * current track to load, which replaces the player's content only for a different track. The
 * player element is made once and kept outside the templates, so that repaints do not interrupt
 * the sound.
 */
interface Queue {
  now: (JukeboxTrack & { startedAt?: number }) | null
  queue: readonly JukeboxTrack[]
}

const REFRESH_EVERY = 15_000
/** Files hold ten minutes at most; nothing begins at its very end. */
const LATEST_START = 590
const LONGEST = 10
/**
 * Not bound to the end of the address, so a query after the file name does no harm.
 */
const MEDIA = /\.(mp4|webm|mp3|ogg|wav|m4a|opus)/i
const FILM = /\.(mp4|webm)/i

let shown: (Queue & { channelId: string }) | undefined
let isListOpen = false
let timer = 0
/** What others see this person listen to: the track's id and the channel's. */
let listening = ''

/** The one player: painting leaves it running. */
const player = Object.assign(document.createElement('div'), { id: 'juke-player' })

/**
 * Reads the open channel at the moment of the call. What is passed as rest is appended as it
 * stands, so ids in it must go through path first, as remove does.
 */
const where = (rest = '') => path`/api/channels/${S.channelId}/` + rest

function tellListening(activity: string) {
  // The status and its words are sent along with the activity, taken from what is already set.
  const status = S.settings.presence ?? S.user?.status ?? 'online'
  tell('presence', { status, customStatus: S.user?.customStatus ?? '', activity })
}

function listenAlong(key: string, title = '') {
  // The key joins track and channel, so the regular refresh tells nothing new, while the same
  // track in another channel does.
  if (key === listening) return
  listening = key
  // With E2EE on, a new track is not told to others. Stopping is told even then, so that an
  // earlier activity does not linger.
  if (!call.e2ee || !key) tellListening(key && `🎧 ${title || 'music'}`.slice(0, 60))
}

/**
 * Names the track that ended, because each listener's player reports the end for itself. A failed
 * request is passed over, and the queue is read anew in either case.
 */
const advance = async (currentId: string) => {
  await api('POST', where('advance'), { currentId }).catch(() => {})
  await renderJukebox()
}

function fileOf({ id, url }: JukeboxTrack, at: number) {
  const kind = FILM.test(url) ? 'video' : 'audio'
  const media = Object.assign(document.createElement(kind), { src: U(url), controls: true, autoplay: true })
  media.setAttribute('playsinline', '')
  // The position is set once the length is known. A track that began 700 seconds ago starts at
  // 590.
  media.addEventListener('loadedmetadata', () => (media.currentTime = Math.min(at, LATEST_START)), { once: true })
  media.addEventListener('ended', () => advance(id))
  return media
}

function frameOf(video: string, at: number) {
  // The player's script interface has to be switched on in the address, and origin names the page
  // that may talk to it.
  const how = `autoplay=1&start=${at}&enablejsapi=1&rel=0&origin=${encodeURIComponent(location.origin)}`
  const frame = document.createElement('iframe')
  Object.assign(frame, { src: `https://www.youtube.com/embed/${video}?${how}`, title: 'Jukebox' })
  Object.assign(frame, { allow: 'autoplay; encrypted-media; fullscreen', allowFullscreen: true })
  return frame
}

/** Puts another track in. The one that plays is never begun anew. */
function load(track: Queue['now']) {
  if ((track?.id ?? '') === (player.dataset.tid ?? '')) return
  player.dataset.tid = track?.id ?? ''
  if (!track) return player.replaceChildren('Queue something below 🎵')
  // A track begun 95.4 seconds ago starts at 95, so a latecomer hears what the others hear.
  // Without a start time, or with a clock that lags behind, it starts at 0.
  const at = Math.max(0, Math.floor((Date.now() - (track.startedAt || Date.now())) / 1_000))
  // A YouTube link needs that site's own frame; anything else is played as a file.
  const video = ytId(track.url)
  const element = video ? frameOf(video, at) : fileOf(track, at)
  player.replaceChildren(element)
  followTrack(player, advance)
}

function hide() {
  shown = undefined
  // It must not play on where nobody can stop it.
  player.replaceChildren()
  delete player.dataset.tid
  listenAlong('')
  repaint()
}

/** Shows how things stand in the open channel, or nothing where there is no jukebox. */
export async function renderJukebox() {
  // Many events lead here. Dropping the pending timer first keeps them from piling up refreshes.
  clearTimeout(timer)
  const { channelId } = S
  if (!S.activeChannel?.jukebox) return hide()
  const answer = await api<Queue>('GET', where('queue')).catch(() => undefined)
  // A failed answer, or one for a channel that is no longer open, must not touch what is shown
  // now.
  if (!answer || S.channelId !== channelId) return
  const { now, queue } = answer
  if (shown?.channelId !== channelId) delete player.dataset.tid
  shown = { channelId, now, queue }
  load(now)
  listenAlong(now ? now.id + channelId : '', now?.title)
  timer = window.setTimeout(renderJukebox, REFRESH_EVERY)
  repaint()
  // An empty list stands in where nothing plays, and flatMap drops it. The second painting is only
  // for names that were not known yet.
  if (await ensureUsers([now, ...queue].flatMap((track) => track?.by ?? []))) repaint()
}

/** Asks the world to change something, and shows what came of it. */
async function change<Answer>(event: Event, work: () => Promise<Answer>) {
  const answer = await attempt(work, event.currentTarget)
  // Only a change that went through is worth reading the queue again.
  if (answer) await renderJukebox()
  return answer
}

/**
 * Makes a handler for a button: the body is fixed when the list is drawn, the request is built
 * when the button is pressed.
 */
const ask = (verb: string, body: object) => (event: Event) => change(event, () => api('POST', where(verb), body))
const remove = (id: string) => (event: Event) => change(event, () => api('DELETE', where(path`queue/${id}`)))

async function voteSkip(event: Event) {
  type Votes = { skipped?: boolean; votes: number; need: number }
  const answer = await change(event, () => api<Votes>('POST', where('voteskip'), {}))
  if (!answer) return
  const { skipped, votes, need } = answer
  // By now change has already shown the new queue, so the notice speaks of what is on screen.
  toast(skipped ? '⏭️ Skipped by vote' : `🗳️ Vote recorded (${votes}/${need})`)
}

async function clear(event: Event) {
  const words = 'Stop playback and remove every queued track for everyone here?'
  if (await confirmModal('Clear queue?', words, 'Clear all')) await ask('queue/clear', {})(event)
}

async function add(event: SubmitEvent) {
  event.preventDefault()
  const form = event.currentTarget
  if (!(form instanceof HTMLFormElement)) return
  const url = String(new FormData(form).get('url') ?? '').trim()
  if (!url) return
  const done = await attempt(async () => {
    // Only links to media files are measured here. YouTube links, and those without a known
    // ending, go to the server unmeasured.
    if (!ytId(url) && MEDIA.test(url) && !(await checkMediaMinutes(url, LONGEST)))
      throw new Error('Over 10 minutes — trim it first')
    return api('POST', where('queue'), { url })
  }, event.submitter)
  // The link stays in the field when it was refused, ready to be corrected.
  if (!done) return
  form.reset()
  await renderJukebox()
}

/**
 * An empty id and an absent pressed both leave their attribute out. The rows of the list pass no
 * id, as ids must be unique in the page.
 */
const tool = (id: string, drawing: Drawing, words: string, run: (event: Event) => unknown, pressed?: boolean) => html`
  <button type="button" id=${id || nothing} class="icon-button" aria-label=${words} data-tip=${words} aria-pressed=${pressed ?? nothing} @click=${run}>${icon(drawing)}</button>`

const about = ({ title, by }: JukeboxTrack) => html`<span><b dir="auto">${title}</b> — ${nameOf(by, S.guildId)}</span>`

/**
 * Numbers start at 1 for the first track after the current one. A dir of -1 moves a track towards
 * the front.
 */
const waiting = (track: JukeboxTrack, i: number) => html`
  <li><i>${i + 1}.</i>${about(track)}
    ${tool('', ChevronUp, 'Move up', ask('queue/move', { id: track.id, dir: -1 }))}
    ${tool('', 'down', 'Move down', ask('queue/move', { id: track.id, dir: 1 }))}
    ${tool('', 'close', 'Remove', remove(track.id))}</li>`

/**
 * The current track has a Remove button as well, which uses the same request as those that wait.
 */
const list = ({ now, queue }: Queue) => html`
  <ol id="juke-queue">
    ${now ? html`<li><i>${icon(Play)}</i>${about(now)}<small>(now)</small>${tool('', 'close', 'Remove', remove(now.id))}</li>` : nothing}
    ${queue.map(waiting)}
    <li>${now || queue.length ? html`<button type="button" class="small" @click=${clear}>${label('🗑 Clear queue')}</button>` : 'Queue empty.'}</li>
  </ol>`

function toggleList() {
  isListOpen = !isListOpen
  repaint()
}

const bar = () => {
  // After a change of channel, the old queue is hidden until the new one has been read.
  if (!shown || shown.channelId !== S.channelId) return nothing
  const { now } = shown
  return html`
    <section class="card" aria-label="Jukebox">
      ${player}
      <p><b id="juke-title" dir="auto">${now?.title ?? 'Nothing playing'}</b><small id="juke-by">${now ? `queued by ${nameOf(now.by, S.guildId)}` : nothing}</small></p>
      <div class="tools">
        ${tool('juke-skip', SkipForward, 'Skip', ask('skip', {}))}
        ${tool('juke-voteskip', Vote, 'Vote skip', voteSkip)}
        ${tool('juke-list-btn', ListMusic, 'Queue', toggleList, isListOpen)}
      </div>
      ${isListOpen ? list(shown) : nothing}
      <form @submit=${add}>
        <input id="juke-url" name="url" maxlength="500" autocomplete="off" placeholder="mp3 / mp4 / YouTube link (under 10 min)" aria-label="mp3 / mp4 / YouTube link (under 10 min)">
        <button id="juke-add">＋ Queue</button>
      </form>
    </section>`
}

/** The keyboard's own keys for music work on it, too. */
function followMediaKeys() {
  // Looked up at every key press, since load exchanges the element. A YouTube frame holds neither
  // tag, so play, pause and restart do nothing there.
  const media = () => player.querySelector<HTMLMediaElement>('video, audio')
  // Presses the "Vote skip" button, so the key casts a vote like anyone else's instead of skipping
  // outright. Without a jukebox on the page nothing happens.
  const next = () => document.querySelector<HTMLElement>('#juke-voteskip')?.click()
  const restart = () => {
    const own = media()
    if (own) own.currentTime = 0
  }
  const keys = { play: () => media()?.play(), pause: () => media()?.pause(), nexttrack: next, previoustrack: restart }
  for (const key of ['play', 'pause', 'nexttrack', 'previoustrack'] as const)
    navigator.mediaSession?.setActionHandler(key, keys[key])
  desktopAlerts()?.onMedia?.((key) => {
    // One key serves both ways, so the player's present state decides. Without a file to play,
    // paused is undefined and the pause that follows has no effect.
    if (key === 'playpause') keys[media()?.paused ? 'play' : 'pause']()
    if (key === 'next') next()
    if (key === 'prev') restart()
  })
}

/** From the first jukebox on that the person comes to. */
export function followJukebox() {
  view('#jukebox-bar', bar)
  hear('queue_update', ({ channelId }) => channelId === S.channelId && renderJukebox())
  hear('channel_update', ({ channel }) => channel.id === S.channelId && renderJukebox())
  hear('voice_state', () => watchFollow(player))
  when('placeOpened', () => void renderJukebox())
  when('placeClosed', () => void renderJukebox())
  followMediaKeys()
  watchBeaconKick(player)
  // The place that is open already needs a reading of its own, besides those that the events
  // bring.
  renderJukebox()
}
