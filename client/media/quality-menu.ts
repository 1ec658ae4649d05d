/** Choosing which copy of a video plays, and how much of them this device keeps. */
import { html, nothing } from 'lit-html'
import { Play } from 'lucide'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fmtSize } from '../page/format.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { teleView } from './playback-report.ts'
import { closeBmvMenus, menuOf, openMenu, paintMenu, playerOf } from './player-menu.ts'
import { askFor } from './ranges.ts'
import { bmvLadder, bmvUrl, boostQuality, QUALITIES, type Quality, qualityLabel, qualityOf, videoQ } from './rungs.ts'
import { bmvCacheBytes, bmvCacheCap, bmvCacheClear, bmvCacheOn, bmvCachePut, swapToBlob } from './video-cache.ts'
import { changeSource, rendSizes, showQuality } from './video-source.ts'

/**
 * A refused copy is remembered as 0 until rendSizes is cleared, which takeLighter does when new
 * copies are made. A request that fails altogether also gives 0 but isn't remembered, so the next
 * menu asks again.
 */
async function rendSize(url: string) {
  const known = rendSizes.get(url)
  if (known !== undefined) return known
  const answer = await askFor(url).catch(() => undefined)
  const size = answer?.ok ? answer.size : 0
  // One that answers without a size is there all the same.
  if (size || answer?.ok === false) rendSizes.set(url, size)
  return size
}

const rungFor = (quality: Quality) => (quality === 'auto' ? boostQuality() : quality)

const nameOf = (quality: Quality) => {
  if (quality === 'auto') return `Auto ${boostQuality()}`
  return quality === 'orig' ? 'Original' : quality
}

/**
 * A size of 0 reads "not ready" for a made copy such as 720p, but "—" for the original, which
 * isn't something to wait for.
 */
async function measured(origUrl: string, quality: Quality) {
  const size = await rendSize(bmvUrl(origUrl, rungFor(quality)))
  return { quality, words: size ? fmtSize(size) : quality === 'orig' ? '—' : 'not ready' }
}

const header = () => html`
  <div class="bmv-head">
    <button type="button" class="small" data-bmvhd>${label('▶ HD', Play)}</button>
    <button type="button" class="small" data-bmvsd>${label('▶ SD', Play)}</button>
  </div>`

const choice = ({ quality, words }: Awaited<ReturnType<typeof measured>>) => {
  // Compares with the setting, not with what this player shows: after stepDown has moved it to a
  // lighter copy, the mark stays on the chosen row.
  const isCurrent = quality === videoQ()
  return html`
    <button type="button" class="bmv-row ${isCurrent ? 'cur' : ''}" data-bmvpick=${quality} aria-current=${isCurrent || nothing}>
      <span>${isCurrent ? '• ' : ''}${nameOf(quality)}</span><small>${words}</small>
    </button>`
}

/**
 * Needs data-orig on the menu, which bmvMenu sets. All sizes are asked for at once, and
 * Promise.all keeps the rows in the order of QUALITIES whichever answer comes first.
 */
async function paintQuality(menu: HTMLElement) {
  const { orig = '' } = menu.dataset
  const [used, ...rows] = await Promise.all([bmvCacheBytes(), ...QUALITIES.map((quality) => measured(orig, quality))])
  // Subtitles may have taken its place meanwhile.
  if (menu.dataset.mode !== 'q') return
  const budget = fmtSize(bmvCacheCap())
  paintMenu(
    menu,
    html`
      ${header()}
      ${rows.map(choice)}
      <hr>
      <button type="button" class="bmv-row" data-bmvctoggle><span>${label('💾 Keep-loading cache', 'download')}</span><small>${bmvCacheOn() ? 'on' : 'off'} ›</small></button>
      <div class="bmv-row"><span>Cache used</span><small>${used < 0 ? 'n/a here' : `${fmtSize(used)} / ${budget}`}</small></div>
      <button type="button" class="bmv-row" data-bmvccap><span>Cache budget</span><small>${budget} ›</small></button>
      <button type="button" class="bmv-row" data-bmvcclear><span>Clear video cache</span><small>↺</small></button>`,
  )
}

export async function bmvMenu(player: Element | null, origUrl: string) {
  // Nothing comes back when this press closed the menu, and then nothing is measured.
  const menu = openMenu(player, 'q')
  if (!menu) return
  // Kept on the menu because its rows carry only a quality: pickFromMenu and each later repaint
  // find the video's address here.
  menu.dataset.orig = origUrl
  // Painted before the sizes are known, so that HD and SD can be pressed while the requests still
  // run.
  paintMenu(menu, html`${header()}<p class="hint">Measuring…</p>`)
  await paintQuality(menu)
}

/** The first copy that is there, and its address. */
async function firstReady(origUrl: string, quality: Quality) {
  // One after another, not at once: the order of the ladder is the order of preference, and the
  // search ends at the first copy that answers. A failed request counts as a copy that isn't
  // there.
  for (const rung of bmvLadder(quality)) {
    const target = bmvUrl(origUrl, rung)
    const { ok } = await askFor(target).catch(() => ({ ok: false }))
    if (ok) return { rung, target }
  }
  return undefined
}

/** Changes one player; those that begin later follow the choice. */
export async function bmvPick(player: Element | null, origUrl: string, quality: Quality) {
  const video = player?.querySelector('video')
  if (!video) return
  const found = await firstReady(origUrl, quality)
  if (!found) {
    toast('⚠️ No playable copy found — the upload may still be processing')
    return
  }
  const { rung, target } = found
  delete video.dataset.blobbed
  // Goes back a quarter of a second, but not before the start: 10 s becomes 9.75 s, and 0.1 s
  // becomes 0.
  changeSource(video, target, Math.max(0, video.currentTime - 0.25))
  // Saved only once a copy was found, so a pick that fails leaves the earlier choice in place.
  changeSettings({ videoQ: quality })
  const words = qualityLabel(quality, rung)
  showQuality(player, words)
  closeBmvMenus()
  teleView(video)
  // The top of the ladder is what was asked for; where firstReady had to go further down, the
  // toast names both.
  const [wanted] = bmvLadder(quality)
  toast(
    rung === wanted
      ? html`📶 Quality → <b>${words}</b>`
      : html`📶 <b>${wanted}</b> not ready — playing <b>${rung}</b> instead`,
  )
  // Comes last, so the new copy already plays while it is being kept. If keeping it fails, the
  // video goes on from its address.
  await bmvCachePut(target)
    .then((kept) => kept && swapToBlob(video))
    .catch(() => {})
}

/** From inside a player's menu. */
export function pickFromMenu(control: HTMLElement, given: string) {
  const { orig } = menuOf(control)?.dataset ?? {}
  const quality = qualityOf(given)
  if (orig && quality) return bmvPick(playerOf(control), orig, quality)
  return undefined
}

const NAMES: Partial<Record<Quality, string>> = { auto: 'Auto (link-aware)', orig: 'Original' }

/** For all players that begin from now on. With a video at hand, its copies show their sizes. */
export async function openVideoQuality(origUrl = '') {
  // Gives nothing without a video, "varies" for auto, which stands for no single file, and
  // otherwise the measured size or a dash.
  const sizeWords = async (quality: Quality) => {
    if (!origUrl) return ''
    const size = quality === 'auto' ? 'varies' : await rendSize(bmvUrl(origUrl, quality))
    return ` · ${typeof size === 'string' ? size : size ? fmtSize(size) : '—'}`
  }
  const sizes = await Promise.all(QUALITIES.map(sizeWords))
  const row = (quality: Quality, i: number) => html`
    <li><span>${NAMES[quality] ?? quality}${sizes[i]}${quality === videoQ() ? ' ✅' : ''}</span><button class="small" name="quality" value=${quality}>Use</button></li>`
  const chosen = await dialog(
    'video-quality',
    () => html`
      <h2>${label('📶 Video quality', 'clip')}</h2>
      <p class="hint">${origUrl ? 'Sizes measured live from your world. ' : ''}Auto follows your link.</p>
      <ul class="bmv-choices">${QUALITIES.map(row)}</ul>
      <footer>${closeButton('video-quality', 'Close')}</footer>`,
  )
  // String turns a missing answer into the word "undefined", so qualityOf gets text in every case.
  const quality = qualityOf(String(chosen?.get('quality')))
  if (!quality) return
  // Unlike bmvPick this touches no player; what already plays keeps its copy.
  changeSettings({ videoQ: quality })
  toast(html`📶 Quality → <b>${quality}</b>`)
}

/**
 * Paints into the open menu directly. Going through bmvMenu would close it, since openMenu takes a
 * second call in the same mode as a wish to close.
 */
const repaintMenu = (control: HTMLElement) => {
  const menu = menuOf(control)
  return menu && paintQuality(menu)
}

export function toggleCache(control: HTMLElement) {
  changeSettings({ cacheVids: bmvCacheOn() ? 'off' : 'on' })
  // Asks again after the change, so the toast tells the new state.
  toast(`💾 Keep-loading cache ${bmvCacheOn() ? 'on' : 'off'}`)
  return repaintMenu(control)
}

const STEPS = [256, 512, 1_024, 2_048, 4_096, 8_192, 10_240, 20_480]

/**
 * Moves to the next step and from the last back to the first: 1024 leads to 2048, and 20480 to
 * 256. For a value that isn't in STEPS indexOf gives -1, so it goes on with 256 too.
 */
export function nextBudget(control: HTMLElement) {
  const cacheCapMB = STEPS[(STEPS.indexOf(S.settings.cacheCapMB ?? 1_024) + 1) % STEPS.length]
  changeSettings({ cacheCapMB })
  toast(html`💾 Cache budget → <b>${fmtSize(bmvCacheCap())}</b> of your device`)
  return repaintMenu(control)
}

export function clearCache() {
  closeBmvMenus()
  return bmvCacheClear()
}
