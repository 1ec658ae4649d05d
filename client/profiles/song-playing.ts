/** Playing a profile's songs: each from the nearest copy that there is, and on to the next when there is none. */
import { html, render, type TemplateResult } from 'lit-html'
import { Captions } from 'lucide'
import { qualityLabel } from '../media/rungs.ts'
import { showQuality } from '../media/video-source.ts'
import { U } from '../page/address.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import type { KnownUser } from '../page/state.ts'
import { attemptsOf, isUpload, isVideoTrack, lighterThan } from './song-tracks.ts'
import { visualize } from './visualizer.ts'

declare module '../page/state.ts' {
  interface KnownUser {
    /** What their music tier lets others do here. */
    songTier?: number
  }
}

export type Mode = KnownUser['songMode'] & string

export interface Player {
  /** Shows how things are now. */
  paint: () => void
  element: HTMLElement
  tracks: readonly string[]
  tier: number
  mode: Mode
  at: number
  /** What the line above the player says. */
  title: string
  /** The element that plays, and what it stands in: a video has controls of its own around it. */
  media: HTMLMediaElement
  stage: HTMLElement
  canvas: HTMLCanvasElement
  attempts: string[]
  attempt: number
  audioOnly: boolean
  /** Tracks that could not be played at all, over the player's life. */
  failed: number
}

const STARVED = 4_000
const SKIP_AFTER = 1_200
const RESUME_AFTER = 3_000

const trackOf = ({ tracks, at }: Player) => tracks[at] ?? ''
const showsPicture = (player: Player) => isVideoTrack(trackOf(player)) && !player.audioOnly
export const play = (media: HTMLMediaElement) => void media.play().catch(() => {})

function say(player: Player, title: string) {
  player.title = title
  player.paint()
}

function tellTrack(player: Player) {
  const { tracks, at } = player
  const glyph = isVideoTrack(trackOf(player)) ? '🎬' : '🎵'
  say(player, tracks.length > 1 ? `${glyph} Track ${at + 1}/${tracks.length}` : `${glyph} Now playing`)
}

/** The chat's own video controls serve these buttons. */
function videoStage(track: string) {
  const stage = Object.assign(document.createElement('div'), { className: 'bmv' })
  stage.dataset.bmv = ''
  render(
    html`
      <video class="song-video" controls playsinline preload="metadata"></video>
      <div class="bmv-top">
        <button type="button" data-bmvq=${U(track)} data-tip="Quality — switch rendition inside this player" aria-label="Quality">${icon('settings')}<span data-bmvqcur></span></button>
        <button type="button" data-bmvcc data-tip="Subtitle settings" aria-label="Subtitle settings">${icon(Captions)}</button>
      </div>
      <div class="bmv-menu floating" data-bmvmenu hidden></div>`,
    stage,
  )
  return stage
}

/**
 * An element of the right kind for the track, listened to once. Files of a world may be read by the visualizer; for
 * others the browser would refuse to play them at all.
 */
function ensureMedia(player: Player) {
  const track = trackOf(player)
  const kind = `${showsPicture(player) ? 'video' : 'audio'} ${isUpload(track)}`
  if (player.stage.dataset.kind === kind) return
  player.media.pause()
  const stage = showsPicture(player) ? videoStage(track) : document.createElement('div')
  const media = stage.querySelector('video') ?? new Audio()
  if (media instanceof HTMLAudioElement) stage.append(Object.assign(media, { controls: true, preload: 'none' }))
  if (isUpload(track)) media.crossOrigin = 'anonymous'
  stage.dataset.kind = kind
  Object.assign(player, { stage, media })
  listen(player, media)
  player.canvas.hidden = player.tier < 5 || !isUpload(track)
  if (!player.canvas.hidden) visualize(media, player.canvas)
}

function listen(player: Player, media: HTMLMediaElement) {
  let starved = 0
  const eat = () => {
    clearTimeout(starved)
    starved = 0
  }
  const on = (event: string, run: () => void) => media.addEventListener(event, () => player.media === media && run())
  on('ended', () => goOn(player))
  on('error', () => onMediaError(player))
  on('waiting', () => {
    starved ||= window.setTimeout(() => {
      starved = 0
      if (player.media !== media || media.paused || media.readyState >= media.HAVE_FUTURE_DATA) return
      onMediaError(player)
    }, STARVED)
  })
  on('playing', () => {
    eat()
    tellTrack(player)
  })
  for (const event of ['play', 'pause']) on(event, player.paint)
}

export function load(player: Player, plays: boolean) {
  const track = trackOf(player)
  player.attempts = attemptsOf(track, player.audioOnly)
  player.attempt = 0
  ensureMedia(player)
  const { media, stage } = player
  media.src = player.attempts[0] ?? ''
  if (media instanceof HTMLVideoElement) {
    media.dataset.orig = U(track)
    const gear = stage.querySelector<HTMLElement>('[data-bmvq]')
    if (gear) gear.dataset.bmvq = U(track)
    showQuality(stage, qualityLabel())
  }
  tellTrack(player)
  if (plays) play(media)
}

/** What nobody has started yet stays silent, wherever it is found. */
function tryNext(player: Player, title: string) {
  const { media, attempts, attempt } = player
  const plays = !media.paused
  say(player, title)
  media.src = attempts[attempt] ?? ''
  media.load()
  if (plays) play(media)
}

/** A lighter copy first, then the whole file, then other worlds; then the next track. */
function onMediaError(player: Player) {
  const { attempts, attempt, at, tracks, media } = player
  const lighter = lighterThan(attempts[attempt] ?? '')
  if (lighter) {
    attempts[attempt] = lighter.url
    return tryNext(player, `🔄 Track ${at + 1} — trying lighter ${lighter.rung}…`)
  }
  if (attempt + 1 < attempts.length) {
    player.attempt++
    const where = player.attempt === 1 && attempts.length > 2 ? 'lighter copy' : 'another world'
    return tryNext(player, `🔄 Track ${at + 1} missed here — trying ${where}…`)
  }
  player.failed++
  const plays = !media.paused
  if (player.failed >= tracks.length) {
    say(player, '⚠️ No playable tracks — re-save with direct audio/video links')
    if (plays) toast('⚠️ None of these profile tracks play — ask the owner to re-save with direct audio/video links')
    return
  }
  say(player, `⚠️ Track ${at + 1} won't play — skipping…`)
  if (plays && player.failed === 1)
    toast('⚠️ A profile track would not play — skipped (direct mp3/wav/ogg/mp4 links only)')
  setTimeout(() => player.at === at && player.element.isConnected && step(player, 1, plays), SKIP_AFTER)
}

export function step(player: Player, by: number, plays = true) {
  const { length } = player.tracks
  player.at = (player.at + by + length) % length
  load(player, plays)
}

function goOn(player: Player) {
  const { mode, media, tracks } = player
  if (mode === 'one') {
    media.currentTime = 0
    play(media)
  } else if (mode === 'shuffle') {
    player.at = Math.floor(Math.random() * tracks.length)
    load(player, true)
  } else if (tracks.length > 1) step(player, 1)
}

/** Plays the same moment again from elsewhere. One that never tells its length is resumed all the same. */
export function reloadSameSpot(player: Player, words: TemplateResult) {
  const { currentTime, paused } = player.media
  load(player, false)
  const { media } = player
  const resume = () => {
    if (player.media !== media) return
    if (currentTime && media.currentTime < currentTime) media.currentTime = currentTime
    if (!paused) play(media)
  }
  media.addEventListener('loadedmetadata', resume, { once: true })
  if (!paused) media.load()
  setTimeout(() => media.readyState || resume(), RESUME_AFTER)
  toast(words)
}

export function makePlayer(user: KnownUser, tracks: readonly string[], paint: (player: Player) => void): Player {
  const { songTier: tier = 0, songMode: mode = 'all' } = user
  const element = Object.assign(document.createElement('div'), { className: 'prof-song' })
  element.dataset.tier = String(tier)
  const canvas = Object.assign(document.createElement('canvas'), { className: 'song-viz', width: 320, height: 64 })
  const stage = document.createElement('div')
  const player: Player = {
    ...{ element, tracks, tier, mode, at: 0, title: '', media: new Audio(), stage, canvas },
    ...{ attempts: [], attempt: 0, audioOnly: false, failed: 0 },
    paint: () => paint(player),
  }
  return player
}
