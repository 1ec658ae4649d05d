/** Videos on this device: how they start, and how much of them is kept. */
import { html, nothing } from 'lit-html'
import { openVideoQuality } from '../media/quality-menu.ts'
import { videoQ } from '../media/rungs.ts'
import { applyCueCss } from '../media/subtitles.ts'
import { bmvCacheBytes, bmvCacheCap, bmvCacheClear, bmvCacheOn, capOf } from '../media/video-cache.ts'
import { rendSizes } from '../media/video-source.ts'
import { fmtSize } from '../page/format.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { press } from './admin/controls.ts'

/** What was last measured; -1 where nothing can be kept, and no room where the device tells nothing. */
let measured: { used: number; room: number } | undefined

/**
 * Each step falls back to nothing: a browser without the storage interface, an estimate that
 * rejects and a missing figure all count as 0. With a quota of 100 and a usage of 30 the answer is
 * 70; a usage above the quota is held at 0 and does not go negative. The status line and the quota
 * hint leave the room out when it is 0.
 */
async function deviceQuota() {
  const { quota = 0, usage = 0 } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {}
  return Math.max(0, quota - usage)
}

/**
 * Takes both measurements side by side and stores them together, so that no paint mixes a new
 * figure with an old one. The buttons of this pane end with it, which brings the status line up to
 * date.
 */
async function paintPerf() {
  const [used, room] = await Promise.all([bmvCacheBytes(), deviceQuota()])
  measured = { used, room }
  const budget = document.querySelector<HTMLInputElement>('#set-cachecap')
  // The field may be gone by the time the measuring ends, and one that has the focus is left
  // alone, or a late answer would overwrite a number being typed.
  if (budget && budget !== document.activeElement) budget.value = String(capOf(S.settings.cacheCapMB))
  repaint()
}
export const open = paintPerf

/**
 * Three states of the cache are told apart: not measured yet, a negative size for no cache at all,
 * and a real size, where 0 is a valid one.
 */
function status() {
  if (!measured) return 'Cache: measuring…'
  const { used, room } = measured
  const cache = used < 0 ? 'cache unavailable here' : `video cache ${fmtSize(used)} / ${fmtSize(bmvCacheCap())}`
  const free = room ? ` · your device allows ~${fmtSize(room)}` : ''
  return `Quality: ${videoQ()} · keep-loading ${bmvCacheOn() ? 'on' : 'off'} · ${cache}${free}`
}

async function speedMeUp() {
  changeSettings({ videoQ: 'auto', cacheVids: 'on', cacheCapMB: 1_024, prefetchWifi: 'on' })
  rendSizes.clear()
  applyCueCss()
  // Read after the settings have changed; a negative size drops the last part of the toast.
  const used = await bmvCacheBytes()
  const cached = used < 0 ? '' : `, ${fmtSize(used)} cached`
  toast(`⚡ Speed bundle applied — Auto quality, keep-loading on, 1GB budget${cached}`)
  await paintPerf()
}

async function freeSpace() {
  // The size is taken before the clearing, since afterwards there would be nothing left to report.
  // At 0 or below the toast names no amount.
  const used = await bmvCacheBytes()
  await bmvCacheClear()
  toast(`🧹 Freed ${used > 0 ? fmtSize(used) : 'cache'} of video cache`)
  await paintPerf()
}

async function chooseQuality() {
  await openVideoQuality()
  await paintPerf()
}

const isOn = ({ target }: Event) => target instanceof HTMLInputElement && target.checked

function choosePrefetch(event: Event) {
  const wifiOnly = isOn(event)
  changeSettings({ prefetchWifi: wifiOnly ? 'on' : 'off' })
  toast(wifiOnly ? '📶 Prefetch: WiFi only' : '📶 Prefetch: always (watch mobile data)')
}

function chooseBudget({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  // The value from capOf is what gets stored, and it is written back into the field, so that the
  // number on screen and the setting agree even when something else was typed.
  const cacheCapMB = capOf(target.value)
  target.value = String(cacheCapMB)
  changeSettings({ cacheCapMB })
  toast(html`💾 Cache budget → <b>${fmtSize(bmvCacheCap())}</b> of your device`)
}

/**
 * The prefetch switch is on unless the setting is 'off', so a setting never made counts as on. The
 * budget goes in as a default value, which the browser ignores once the field has been edited or
 * set by code; that is why paintPerf and chooseBudget write the live value themselves.
 */
export const pane = () => html`
  <section>
    <h3>${label('⚡ Performance')}</h3>
    <p class="hint">One-tap speed bundle + cache controls. Everything here is per-device — no account, role, or title needed.</p>
    <div class="line">
      ${press('⚡ Speed me up', speedMeUp, { id: 'perf-speed' })}
      ${press('🧹 Free space', freeSpace, { id: 'perf-free' })}
      ${press('🎬 Video quality', chooseQuality, { id: 'perf-quality' })}
    </div>
    <small id="perf-status">${status()}</small>
  </section>
  <section>
    <h3>Videos</h3>
    <label class="choice"><input type="checkbox" class="switch" id="set-prefetch-wifi" .checked=${S.settings.prefetchWifi !== 'off'} @change=${choosePrefetch}><span>Prefetch on WiFi only <small>(metered mobile data never prefetches)</small></span></label>
    <label class="choice"><input type="checkbox" class="switch" id="set-cachevids" .checked=${bmvCacheOn()} @change=${(event: Event) => changeSettings({ cacheVids: isOn(event) ? 'on' : 'off' })}><span>Keep-loading video cache <small>(pause-proof, instant replay)</small></span></label>
    <label class="field"><span>Cache budget (MB, your device)</span>
      <input type="number" id="set-cachecap" min="128" max="20480" step="128" .defaultValue=${String(capOf(S.settings.cacheCapMB))} @change=${chooseBudget}>
      <small id="perf-quota">${measured?.room ? `device allows ~${fmtSize(measured.room)} free` : nothing}</small>
    </label>
  </section>`
