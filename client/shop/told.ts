/** Lines that the world has shown for a moment. Of their markup only bold words count: all else stands as it was written. */
import { html, type TemplateResult } from 'lit-html'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'

const SIGNS: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" }
const plain = (text: string) => text.replace(/&(amp|lt|gt|quot|#39);/g, (sign, name: string) => SIGNS[name] ?? sign)

function marked(text: string): TemplateResult {
  const [, before, bold = '', after = ''] = /^(.*?)<b>(.*?)<\/b>(.*)$/s.exec(text) ?? []
  if (before === undefined) return html`${plain(text)}`
  return html`${plain(before)}<b>${plain(bold)}</b>${after ? marked(after) : ''}`
}

export const followTold = () => hear('toast', ({ text }) => toast(marked(String(text).slice(0, 1_000))))
