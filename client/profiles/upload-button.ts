/** A button that lets someone pick a picture, and hands over its address once it is uploaded. */
import { html } from 'lit-html'
import { uploadFetch } from '../media/upload.ts'
import { icon } from '../page/icons.ts'
import { attempt } from '../page/notices.ts'

export const uploadButton = (id: string, words: string, take: (url: string) => unknown, look = '') => {
  async function send({ target }: Event) {
    if (!(target instanceof HTMLInputElement)) return
    const [file] = target.files ?? []
    target.value = ''
    const sent = file && (await attempt(() => uploadFetch(file)))
    if (sent) take(sent.url)
  }
  return html`
    <button type="button" class=${look} @click=${() => document.getElementById(id)?.click()}>${icon('image')}${words}</button>
    <input type="file" id=${id} accept="image/*" hidden @change=${send}>`
}
