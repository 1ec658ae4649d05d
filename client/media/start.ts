/** Media: their panels load when they are first needed. */
import { openScreen, screen } from '../page/screens.ts'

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

export function startMedia() {
  screen('lightbox', async () => (await import('./lightbox.ts')).openLightbox)
  addEventListener('click', intercept, true)
}
