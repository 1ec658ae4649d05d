/** A picture of one's own behind the page. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { uploadButton } from '../profiles/upload-button.ts'

/**
 * Puts a picture of the user's own behind the page, from an upload or from a typed address. Both
 * ways end in show(), which saves the address and switches to the 'custom' theme in a single
 * change.
 */
const PICTURE = /\.(png|jpe?g|gif|webp|avif)([?#]|$)/i

function show(bgCustom: string, words: string) {
  changeSettings({ bgCustom, theme: 'custom' })
  toast(words)
}

const uploaded = (url: string) => show(url, '✅ Custom background set — animated GIFs play live behind the app')

function takeAddress() {
  const address = document.querySelector<HTMLInputElement>('#set-bg-url')?.value.trim().slice(0, 500)
  if (!address) return toast('Paste an image URL first')
  // Takes a web address or a path under /uploads/. The ending must be followed by '?', '#' or
  // nothing: '/uploads/cat.gif?v=2' passes, '/uploads/cat.gifs' does not.
  if (!/^(https?:\/\/|\/uploads\/)/.test(address) || !PICTURE.test(address))
    return toast('⚠️ That must be a direct image/GIF link')
  return show(address, '✅ Custom background set from URL')
}

/**
 * Only the 'custom' theme falls back to 'dark', as it has no picture left. Another theme chosen
 * since then is kept.
 */
const clear = () =>
  changeSettings({ bgCustom: '', theme: S.settings.theme === 'custom' ? 'dark' : (S.settings.theme ?? 'dark') })

export const backgroundFields = () => html`
  <h3>${label('🖼️ Custom background')}</h3>
  <div class="line">
    ${uploadButton('set-bg-file', 'Upload a picture', uploaded)}
    <input id="set-bg-url" maxlength="500" inputmode="url" autocomplete="off" aria-label="Image URL" placeholder="https://… .gif">
    <button type="button" id="set-bg-url-go" @click=${takeAddress}>Use URL</button>
    <button type="button" id="set-bg-clear" class="quiet" @click=${clear}>Clear</button>
  </div>`
