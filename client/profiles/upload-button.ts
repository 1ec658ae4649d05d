/** Buttons that let someone pick a file: for what is made of it, or for its address once it is uploaded. */
import { html } from 'lit-html'
import { uploadFetch } from '../media/upload.ts'
import { type IconName, icon } from '../page/icons.ts'
import { attempt } from '../page/notices.ts'

declare module '../../common/records/message.ts' {
  interface Attachment {
    /** The world made something of it that browsers can play. */
    converted?: boolean
  }
}

interface More {
  look?: string
  accept?: string
  drawing?: IconName
}

export const fileButton = (
  id: string,
  words: string,
  take: (file: File) => unknown,
  { look = '', accept = 'image/*', drawing = 'image' }: More = {},
) => {
  function pick({ target }: Event) {
    if (!(target instanceof HTMLInputElement)) return
    const [file] = target.files ?? []
    // The same file can be picked again.
    target.value = ''
    if (file) take(file)
  }
  return html`
    <button type="button" class=${look} @click=${() => document.getElementById(id)?.click()}>${icon(drawing)}${words}</button>
    <input type="file" id=${id} accept=${accept} hidden @change=${pick}>`
}

export const uploadButton = (id: string, words: string, take: (url: string) => unknown, more?: More) => {
  async function send(file: File) {
    const sent = await attempt(() => uploadFetch(file))
    if (sent) take(sent.url)
  }
  return fileButton(id, words, send, more)
}
