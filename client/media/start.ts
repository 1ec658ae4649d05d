/** Media: their panels load when they are first needed. */
import { when } from '../page/announce.ts'
import { desktopAlerts } from '../page/desktop.ts'
import { toast } from '../page/notices.ts'
import { openScreen, screen } from '../page/screens.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { followVideos } from './player.ts'
import { videoBoostOn } from './rungs.ts'

const PICTURE = /\.(png|jpe?g|gif|webp|avif|bmp|svg)(\?.*)?$/i

/** A picture inside a link to itself opens here instead of in another tab. */
function intercept(event: MouseEvent) {
  const link = event.target instanceof Element ? event.target.closest('a[href]') : null
  const address = link?.getAttribute('href')?.replace(/#.*$/s, '') ?? ''
  const picture = link?.querySelector('img')
  if (!picture || event.ctrlKey || event.metaKey || !PICTURE.test(address)) return
  event.preventDefault()
  event.stopPropagation()
  openScreen('lightbox', address, picture.alt || 'image')
}

/** The desktop application's tray shows whether videos start light, and turns it. */
function followBoost() {
  const desktop = desktopAlerts()
  when('entered', () => desktop?.vboost?.(videoBoostOn()))
  desktop?.onBoost?.(() => {
    lsSet('bm_videoboost', videoBoostOn() ? '0' : '1')
    const isOn = videoBoostOn()
    desktop.vboost?.(isOn)
    repaint()
    toast(
      isOn
        ? '⚡ Video boost ON — chat videos start at fast 360p'
        : '🎬 Video boost OFF — full originals (slow links will buffer)',
    )
  })
}

export function startMedia() {
  screen('lightbox', async () => (await import('./lightbox.ts')).openLightbox)
  addEventListener('click', intercept, true)
  followVideos()
  followBoost()
}
