/** Code as it is shown: comments, texts, numbers and calls stand out, whatever the language. */
import { html } from 'lit-html'

const PIECE =
  /(?<comment>(?:#|\/\/|--)\s.*|\/\*[\s\S]*?\*\/)|(?<words>"[^"\n]*"|'[^'\n]*'|`[^`]*`)|(?<number>\b\d[\d._]*\b)|(?<call>\b[a-z_]\w*(?=\())/gi
/** Longer code is shown plainly. */
const MOST = 8_000

export function shownCode(text: string) {
  if (text.length > MOST) return text
  const shown: unknown[] = []
  let at = 0
  for (const match of text.matchAll(PIECE)) {
    const kind = Object.entries(match.groups ?? {}).find(([, found]) => found !== undefined)?.[0]
    shown.push(text.slice(at, match.index), html`<span class=${kind}>${match[0]}</span>`)
    at = match.index + match[0].length
  }
  return [...shown, text.slice(at)]
}
