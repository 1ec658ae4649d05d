/** Labels as they are given, with their leading emoji drawn as the line icon that means the same. */
import { html, type TemplateResult } from 'lit-html'
import { type IconName, icon } from './icons.ts'

const MEANS: Readonly<Record<string, IconName>> = {
  '📷': 'qr',
  '🔑': 'key',
  '🌍': 'copyAccount',
  '📋': 'copy',
  '👤': 'user',
  '✏️': 'edit',
  '🎬': 'clips',
  '🥷': 'incognito',
  '➕': 'add',
  '🆔': 'id',
  '🚪': 'logOut',
  '📱': 'device',
  '🆘': 'back',
  '🔒': 'lock',
  '📥': 'download',
  '⚡': 'go',
}

const LEADING = /^(\p{Extended_Pictographic}\u{fe0f}?(?:\u{200d}\p{Extended_Pictographic}\u{fe0f}?)*)\s*/u

/** The emoji that a text begins with, and the words after it. */
export function splitEmoji(text: string): [emoji: string, words: string] {
  const emoji = LEADING.exec(text)
  return emoji?.[1] ? [emoji[1], text.slice(emoji[0].length)] : ['', text]
}

/** An emoji as a line icon where there is one, else as it is. */
export const glyph = (emoji: string): TemplateResult | string => {
  const name = MEANS[emoji]
  return name ? icon(name) : emoji
}

export function label(text: string) {
  const [emoji, words] = splitEmoji(text)
  return emoji ? html`${glyph(emoji)}<span>${words}</span>` : text
}
