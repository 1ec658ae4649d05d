/** Stickers by their names, suggested while one types. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { autosizeComposer, field } from './field.ts'

interface Sticker {
  name: string
  url: string
}

const MOST = 5

/** The person's own, then the open guild's. */
const stickerPool = (): Sticker[] => {
  const own = (S.user?.stickers ?? []) as { name?: string; url?: string }[]
  const all = [...own, ...(S.activeGuild?.stickers ?? [])]
  // An entry without an address is dropped, and a missing or empty name becomes 'sticker'.
  return all.flatMap(({ name, url }) => (url ? [{ name: name || 'sticker', url }] : []))
}

/**
 * Shared state: suggestStickers fills it, paint draws it, and take empties it.
 */
let found: Sticker[] = []

/** The last word becomes the sticker; what stands before it stays as it is. */
function take({ name, url }: Sticker) {
  const own = field()
  if (!own) return
  // 'hi :ca' becomes 'hi ![cat](…) '. A ] in the name would end the label early, so it is left
  // out; the space at the end starts a new word.
  own.value = own.value.replace(/\S*$/, `![${name.replaceAll(']', '')}](${url}) `)
  autosizeComposer()
  own.focus()
  found = []
  paint()
}

const paint = view('#sticker-suggest', () =>
  found.length
    ? found.map(
        (sticker) => html`<button type="button" class="quiet small" @click=${() => take(sticker)}>
          <img src=${U(sticker.url)} alt="" width="24" height="24" loading="lazy">${sticker.name}
        </button>`,
      )
    : nothing,
)

/**
 * ':Ca' is looked up as 'ca', anywhere in a name. A single letter suggests nothing.
 */
export function suggestStickers() {
  const word = field()?.value.split(/\s+/).at(-1)?.replace(/^:/, '').toLowerCase() ?? ''
  const before = found.length
  found =
    word.length < 2
      ? []
      : stickerPool()
          .filter(({ name }) => name.toLowerCase().includes(word))
          .slice(0, MOST)
  // Painting after a list that was not empty clears it; otherwise typing without matches paints
  // nothing.
  if (found.length || before) paint()
}
