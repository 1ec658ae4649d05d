/** Searching messages, and the searches that are kept. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { jparse, lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { togglePanel } from './panel.ts'
import { hit } from './pins.ts'

const KEPT = 'bm_savedsearch'
const MOST = 12

const found = fetched(async (typed: string) => {
  const pinned = /\bpinned:/i.test(typed)
  const links = /\bhas:links?\b/i.test(typed)
  const query = typed.replace(/\bpinned:|\bhas:links?\b/gi, '').trim()
  const { messages } = await api<{ messages: ClientMessage[] }>('GET', path`/api/search?q=${query}`)
  await ensureUsers(messages.map(({ authorId }) => authorId))
  return messages.filter((message) => (!pinned || message.pinned) && (!links || /https?:\/\//.test(message.content)))
})

let typed = ''

function search(text: string) {
  typed = text.trim()
  found.load(typed)
}

const whereOf = (id: string) => {
  for (const { name, channels } of S.guilds) {
    const channel = channels.find((own) => own.id === id)
    if (channel) return `#${channel.name} · ${name}`
  }
  const dm = S.dms.find((own) => own.id === id)
  return (
    dm?.memberIds
      .filter((own) => own !== S.user?.id)
      .map((own) => nameOf(own))
      .join(', ') ?? ''
  )
}

/** Several accounts may use this browser: each has its own. Those kept before that go to whoever looks first. */
function saved() {
  const own = `${KEPT}:${S.user?.id}`
  const shared = lsGet(KEPT)
  if (shared && lsSet(own, lsGet(own) ?? shared)) lsDrop(KEPT)
  return jparse<string[]>(lsGet(own), []).filter((text) => typeof text === 'string')
}

function keep() {
  if (!saved().includes(typed)) lsSet(`${KEPT}:${S.user?.id}`, JSON.stringify([...saved(), typed].slice(-MOST)))
  toast('⭐ Search saved')
  repaint()
}

function submit(event: SubmitEvent) {
  event.preventDefault()
  if (event.currentTarget instanceof HTMLFormElement) search(String(new FormData(event.currentTarget).get('q') ?? ''))
}

const again = (text: string) => () => {
  const field = document.querySelector<HTMLInputElement>('#search-input')
  if (field) field.value = text
  search(text)
}

const content = () => html`
  <form id="search-bar" @submit=${submit}>
    <label class="with-icon">${icon('search')}<span class="spoken">Search messages…</span>
      <input type="search" id="search-input" name="q" placeholder="Search messages… (try: from:ann has:image)" autocomplete="off" .defaultValue=${typed}></label>
  </form>
  <div class="found" id="search-results">
    ${found.show((messages) => messages.map((message) => hit(message, whereOf(message.channelId))), 'No results')}
  </div>
  <div class="kept">
    ${typed && !saved().includes(typed) ? html`<button type="button" class="quiet small" @click=${keep}>${icon('star')}Save “${typed.slice(0, 30)}”</button>` : nothing}
    ${saved().map((text) => html`<button type="button" class="quiet small" title="Run saved search" @click=${again(text)}>${icon('search')}${text.slice(0, 30)}</button>`)}
  </div>`

export const toggleSearch = () => togglePanel({ title: 'Search', content })
