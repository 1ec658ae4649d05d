/** Labels and texts: given words stay as they are, and a label's leading emoji is drawn as a line icon. */
import { html, type TemplateResult } from 'lit-html'
import { type Drawing, type IconName, icon } from './icons.ts'
import { S } from './state.ts'

declare module './state.ts' {
  interface ClientSettings {
    /** The language of the page's fixed texts; English when absent. */
    lang?: string
  }
}

const MEANS: Readonly<Record<string, IconName>> = {
  '⚠': 'warning',
  '✅': 'done',
  '🎨': 'look',
  '✨': 'sparkles',
  '📤': 'share',
  '🔒': 'lock',
  '🔐': 'lock',
  '🔓': 'unlock',
  '📋': 'copy',
  '⚡': 'bolt',
  '💎': 'diamond',
  '🎮': 'game',
  '🕹': 'game',
  '🔊': 'sound',
  '🔇': 'silent',
  '🎁': 'gift',
  '🤖': 'bot',
  '🌐': 'world',
  '🌍': 'world',
  '📌': 'pin',
  '👑': 'crown',
  '🖼': 'image',
  '🔄': 'retry',
  '📨': 'mail',
  '✉': 'mail',
  '🏠': 'home',
  '🧭': 'discover',
  '🔗': 'link',
  '📷': 'camera',
  '⏰': 'timer',
  '⏳': 'timer',
  '📥': 'download',
  '⬇': 'download',
  '⬆': 'upload',
  '🎬': 'clip',
  '🔎': 'search',
  '🔍': 'search',
  '💤': 'night',
  '🌙': 'night',
  '😴': 'night',
  '📊': 'poll',
  '🚩': 'flag',
  '🗑': 'remove',
  '🛡': 'shield',
  '🎙': 'mic',
  '🎤': 'mic',
  '💬': 'chat',
  '⭐': 'star',
  '📁': 'folder',
  '📞': 'phoneCall',
  '📱': 'phone',
  '🖥': 'device',
  '🔑': 'key',
  '👁': 'visible',
  '🙈': 'hidden',
  '🎵': 'music',
  '👋': 'smile',
  '😀': 'smile',
  '🔔': 'notify',
  '🔕': 'muted',
  '👤': 'user',
  '👥': 'accounts',
  '📅': 'calendar',
  '⚙': 'settings',
  '✏': 'edit',
  '📝': 'edit',
  '➕': 'add',
  '🚪': 'logOut',
  '🏷': 'tag',
  '🎧': 'headphones',
  '🔨': 'ban',
  '🥷': 'incognito',
  '🆔': 'id',
  '🆘': 'back',
  ℹ: 'info',
}

const LEADING = /^(\p{Extended_Pictographic}\u{fe0f}?(?:\u{200d}\p{Extended_Pictographic}\u{fe0f}?)*|🆔|🆘)\s*/u

/** The emoji that a text begins with, and the words after it. */
export function splitEmoji(text: string): [emoji: string, words: string] {
  const emoji = LEADING.exec(text)
  return emoji?.[1] ? [emoji[1], text.slice(emoji[0].length)] : ['', text]
}

/** An emoji as the line icon that means the same, where there is one. */
export const glyph = (emoji: string): TemplateResult | string => {
  const name = MEANS[emoji.replace('\u{fe0f}', '')]
  return name ? icon(name) : emoji
}

/** A label as it is given. `drawing` stands in where its emoji means something else here. */
export function label(text: string, drawing?: Drawing) {
  const [emoji, words] = splitEmoji(text)
  return emoji || drawing ? html`${drawing ? icon(drawing) : glyph(emoji)}<span>${words}</span>` : text
}

/** Fixed texts by language and key. English is what every look-up falls back to. */
export const packs: Record<string, Readonly<Record<string, string>>> = {}

export const t = (key: string) => packs[S.settings.lang ?? 'en']?.[key] ?? packs.en?.[key] ?? key
