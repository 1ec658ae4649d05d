/** What a message says, in the small window: plain, or with some emphasis, emoji and pictures. */
import { html, type TemplateResult } from 'lit-html'

type Piece = string | TemplateResult

const LONGEST = 800
const PICTURE = /^https?:\/\/[^\s#]*?\.(png|jpe?g|gif|webp|avif|bmp)(?=[?#]|$)/i

const picture = (address: string, words: string) =>
  html`<br><img class="shown" src=${address} alt=${words} loading="lazy">`

/** Splits a text at each match, and has the matches drawn. */
function drawn(text: string, pattern: RegExp, draw: (match: RegExpExecArray) => Piece | readonly Piece[]) {
  const pieces: Piece[] = []
  let at = 0
  for (const match of text.matchAll(pattern)) {
    pieces.push(text.slice(at, match.index), ...[draw(match)].flat())
    at = match.index + match[0].length
  }
  return [...pieces, text.slice(at)].filter((piece) => piece !== '')
}

/** `![words](address)`, or an address that stands by itself or in parentheses. */
const PICTURES = /!\[([^\]]*)\]\s*\(\s*([^\s)]+)\s*\)|(?<=^|[\s(])https?:\/\/[^\s)]+/g

const withPictures = (text: string) =>
  drawn(text, PICTURES, ([whole, words = 'image', address = whole]) =>
    PICTURE.test(address) ? picture(address, words) : whole,
  )

const EMPHASIS = /\*\*([^*]+)\*\*|\*([^*]+)\*|`([^`]+)`|:([\w+-]+):/g

function emphasised(text: string, emojis: ReadonlyMap<string, string>): Piece[] {
  return drawn(text, EMPHASIS, ([whole, bold, slanted, code, emoji]) => {
    if (bold) return html`<b>${emphasised(bold, emojis)}</b>`
    if (slanted) return html`<i>${emphasised(slanted, emojis)}</i>`
    if (code) return html`<code>${code}</code>`
    const address = emojis.get(emoji?.toLowerCase() ?? '')
    return address ? html`<img class="emoji" src=${address} alt=${whole} title=${whole}>` : whole
  })
}

/** `emojis` of the guild, by their names; none in simple mode, which has no emphasis either. */
export function textOf(content: string, emojis?: ReadonlyMap<string, string>) {
  const pieces = withPictures(content.slice(0, LONGEST))
  return emojis ? pieces.flatMap((piece) => (typeof piece === 'string' ? emphasised(piece, emojis) : [piece])) : pieces
}
