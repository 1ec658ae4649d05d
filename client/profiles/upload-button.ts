/** Buttons that let someone pick a picture: for what is made of it, or for its address once it is uploaded. */
import { html } from 'lit-html'
import { uploadFetch } from '../media/upload.ts'
import { icon } from '../page/icons.ts'
import { attempt } from '../page/notices.ts'

export const pictureButton = (id: string, words: string, take: (file: File) => unknown, look = '') => {
  function pick({ target }: Event) {
    if (!(target instanceof HTMLInputElement)) return
    const [file] = target.files ?? []
    target.value = ''
    if (file) take(file)
  }
  return html`
    <button type="button" class=${look} @click=${() => document.getElementById(id)?.click()}>${icon('image')}${words}</button>
    <input type="file" id=${id} accept="image/*" hidden @change=${pick}>`
}

export const uploadButton = (id: string, words: string, take: (url: string) => unknown, look = '') => {
  async function send(file: File) {
    const sent = await attempt(() => uploadFetch(file))
    if (sent) take(sent.url)
  }
  return pictureButton(id, words, send, look)
}
