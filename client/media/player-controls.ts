/** What the controls around a video do, once they are pressed. */
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { fmtSize } from '../page/format.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { playExternal } from './external.ts'
import { teleView } from './playback-report.ts'
import { playerOf } from './player-menu.ts'
import { bmvMenu, clearCache, nextBudget, openVideoQuality, pickFromMenu, toggleCache } from './quality-menu.ts'
import { fetchParallel } from './ranges.ts'
import { bmvCc, bmvCcCycle, resetCc } from './subtitles.ts'
import { showQuality } from './video-source.ts'

/** Puts a player on a copy that lies in memory: from then on nothing else changes what it shows. */
function playFrom(video: HTMLVideoElement, film: Blob) {
  // Read first: a new src resets the element, so the position and whether it was playing would be
  // lost.
  const { currentTime, paused } = video
  // Without this mark player.ts leaves the video alone: it sets no stall timer, swaps in no
  // lighter copy and doesn't hand it to the cache. It also tells goAway that the object URL
  // belongs to this player and is to be revoked.
  delete video.dataset.orig
  video.src = URL.createObjectURL(film)
  video.load()
  if (paused) return
  video.currentTime = currentTime
  video.play().catch(() => {})
}

/**
 * Shows its progress in the button's data-done. After success the button stays disabled, so one
 * player loads its file once; after a failure it can be pressed again.
 */
async function offlineVideo(button: HTMLElement) {
  const { offline = '' } = button.dataset
  if (!(button instanceof HTMLButtonElement) || !offline) return
  const begun = Date.now()
  const tell = (words: string) => button.setAttribute('data-done', words)
  button.disabled = true
  tell('⏳')
  try {
    // With 3 of 12 MB done the button reads ⏳25%. A file fetched in one piece reports no progress,
    // and the bare ⏳ stays until the end.
    const film = await fetchParallel(offline, 4, (done, size) => tell(`⏳${Math.round((done / size) * 100)}%`))
    const offlineMs = Date.now() - begun
    const video = playerOf(button)?.querySelector('video')
    if (video) {
      // Has to come before playFrom: teleView begins a record only for uploaded or http addresses,
      // and the video's address is a blob: one afterwards.
      teleView(video, { offlineMs, offlineBytes: film.size })
      playFrom(video, film)
      showQuality(playerOf(button), 'orig')
    }
    tell('✅')
    toast(`⬇ Fully loaded (${fmtSize(film.size)} in ${(offlineMs / 1_000).toFixed(1)}s) — plays from memory now`)
  } catch (error) {
    button.disabled = false
    button.removeAttribute('data-done')
    toast(`⚠️ ${wordsOf(error)}`)
  }
}

async function bmvExpand(player: Element | null) {
  // Whatever fills the screen is closed first, so a second press leaves fullscreen instead of
  // asking for it again.
  if (document.fullscreenElement) return document.exitFullscreen()
  // Phones that show nothing else over their whole screen do so with videos.
  const shown = player?.requestFullscreen ? player : player?.querySelector('video')
  if (!shown?.requestFullscreen) return toast('⚠️ Fullscreen not available here')
  return shown.requestFullscreen().catch(() => toast('⚠️ Fullscreen blocked here'))
}

/** Darkens everything but one player. */
function toggleLights(player: Element | null) {
  // The answer of toggle is the new state: true means that the page has just gone dark. The loop
  // below clears older marks either way, so at most one player is lit.
  const isOff = document.body.classList.toggle('lights-off')
  for (const lit of document.querySelectorAll('.bmv.lit')) lit.classList.remove('lit')
  if (isOff) player?.classList.add('lit')
  else toast('💡 Lights on')
}

/** A press on the dark brings the light back. */
addEventListener('click', ({ target }) => {
  // Only a press on the body itself counts; one on an element within it has that element as its
  // target.
  if (target === document.body && document.body.classList.contains('lights-off')) toggleLights(null)
})

async function reportVideo(messageId: string) {
  const { authorId } = S.messages.find(({ id }) => id === messageId) ?? {}
  if (!authorId) return toast('⚠️ Message not found')
  if (authorId === S.user?.id) return toast('⚠️ That is your own video')
  const reason = (await inputModal('Report video', 'What is wrong with this video?'))?.trim()
  if (!reason) return undefined
  // The route names the author alone, so the message id goes into the reason to tell which video
  // is meant.
  const answer = await attempt(() =>
    api<{ action?: string }>('POST', path`/api/users/${authorId}/report`, { reason: `[video ${messageId}] ${reason}` }),
  )
  if (answer) toast(answer.action ? `🚩 Reported — ${answer.action}` : '🚩 Reported. Mods can see it.')
  return undefined
}

type Run = (control: HTMLElement, value: string) => unknown

/** By the mark that a control carries. */
const ACTIONS: Readonly<Record<string, Run>> = {
  offline: offlineVideo,
  sysplay: (_, url) => playExternal(url),
  bmvq: (control, url) => bmvMenu(playerOf(control), url),
  bmvpick: pickFromMenu,
  bmvhd: (control) => pickFromMenu(control, '720p'),
  bmvsd: (control) => pickFromMenu(control, '360p'),
  bmvcc: (control) => bmvCc(playerOf(control)),
  bmvccrow: bmvCcCycle,
  bmvccreset: resetCc,
  bmvctoggle: toggleCache,
  bmvccap: nextBudget,
  bmvcclear: clearCache,
  bmvexpand: (control) => bmvExpand(playerOf(control)),
  bmvlights: (control) => toggleLights(playerOf(control)),
  bmvrpt: (_, messageId) => reportVideo(messageId),
  vq: (control, url) => (playerOf(control) ? bmvMenu(playerOf(control), url) : openVideoQuality(url)),
}

/**
 * Runs the first action, in the order of ACTIONS, whose mark the control carries. A mark without a
 * value, such as data-bmvcc, reads as an empty string, which is why only undefined counts as
 * absent.
 */
export function pressControl(control: HTMLElement) {
  for (const [mark, run] of Object.entries(ACTIONS)) {
    const value = control.dataset[mark]
    if (value !== undefined) return run(control, value)
  }
  return undefined
}
