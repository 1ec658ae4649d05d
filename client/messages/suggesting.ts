/** Names suggested while one types: stickers, and after an @ the people who read along. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { autosizeComposer, field } from './field.ts'

interface Suggestion {
  name: string
  picture: unknown
  /** What takes the place of the typed word. */
  text: string
}

const MOST = 5

/** The person's own, then the open guild's. */
const stickerPool = (): Suggestion[] => {
  const own = (S.user?.stickers ?? []) as { name?: string; url?: string }[]
  const all = [...own, ...(S.activeGuild?.stickers ?? [])]
  return all.flatMap(({ name = 'sticker', url }) => {
    if (!url) return []
    const picture = html`<img src=${U(url)} alt="" width="24" height="24" loading="lazy">`
    return [{ name, picture, text: `![${name.replaceAll(']', '')}](${url})` }]
  })
}

/** A name of several words is called by its owner's id. */
const call = (id: string, username: string) => (/^[\p{L}\p{N}_.-]+$/u.test(username) ? `@${username}` : `<@${id}>`)

function peopleCalled(start: string): Suggestion[] {
  const here = S.activeGuild?.members.map(({ userId }) => userId) ?? S.activeDM?.memberIds ?? []
  return here.flatMap((id) => {
    const { username = '' } = S.users[id] ?? {}
    const name = nameOf(id, S.guildId)
    const fits = [name, username].some((own) => own.toLowerCase().startsWith(start))
    return username && fits && id !== S.user?.id
      ? [{ name, picture: avatar(id, S.guildId), text: call(id, username) }]
      : []
  })
}

let found: Suggestion[] = []

/** The last word becomes what was suggested; what stands before it stays as it is. */
function take({ text }: Suggestion) {
  const own = field()
  if (!own) return
  own.value = own.value.replace(/\S*$/, () => `${text} `)
  autosizeComposer()
  own.focus()
  found = []
  paint()
}

/** By key: true when there was something to take. */
export function takeFirst() {
  const [first] = found
  if (first) take(first)
  return !!first
}

const paint = view('#sticker-suggest', () =>
  found.length
    ? found.map(
        (suggestion) => html`<button type="button" class="quiet small" @click=${() => take(suggestion)}>
          ${suggestion.picture}${suggestion.name}
        </button>`,
      )
    : nothing,
)

function suggestionsFor(word: string) {
  if (word.startsWith('@')) return peopleCalled(word.slice(1))
  const name = word.replace(/^:/, '')
  return name.length < 2 ? [] : stickerPool().filter((sticker) => sticker.name.toLowerCase().includes(name))
}

export function suggestNames() {
  const before = found.length
  found = suggestionsFor(field()?.value.split(/\s+/).at(-1)?.toLowerCase() ?? '').slice(0, MOST)
  if (found.length || before) paint()
}
