/** Searching messages, and the searches that are kept. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { keptFor } from '../page/kept.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, S } from '../page/state.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { chanNameOf, placeIds } from '../places/find.ts'
import { NARROW } from './field.ts'
import { togglePanel } from './panel.ts'
import { viewPersonalPins } from './personal-pins.ts'
import { hit, togglePins } from './pins.ts'

const MOST = 12

type Fits = (message: ClientMessage) => boolean

/** What is typed: operators such as `from:ann` or `has:links`, and the text that is left. */
export function asked(typed: string) {
  let text = typed
  const take = (sign: RegExp) => {
    const [found, value = found] = sign.exec(text) ?? []
    if (found) text = text.replace(found, ' ')
    return value?.toLowerCase() ?? ''
  }
  const from = take(/\bfrom:\s*@?(\S+)/i)
  const place = take(/\bin:\s*#?(\S+)/i)
  const has = take(/\bhas:(image|video|link|poll)s?\b/i)
  const pinned = take(/\bpinned:/i)
  return { from, place, has, pinned: !!pinned, text: text.replace(/\s+/g, ' ').trim() }
}

/** People are found by what they are called here, and by the name of their account. */
const namesOf = (userId: string) => `${nameOf(userId)} ${S.users[userId]?.username ?? ''}`

/** The one that is called so, or the only one whose name holds it. */
function named(ids: Iterable<string>, called: (id: string) => string, wanted: string) {
  // The wanted text has to be in lower case already; only the names are lowered here.
  const fitting = [...ids].filter((id) => called(id).toLowerCase().includes(wanted))
  // A name fits exactly when one of its parts, split at spaces and "#", equals the wanted text.
  // For "ann", both "Ann Lee" and "Joanna" hold it, but only the first has it as a part, so that
  // one is chosen.
  const exact = fitting.filter((id) => called(id).toLowerCase().split(/[ #]/).includes(wanted))
  // Several exact fits, or several loose ones without a single exact one, give undefined: the
  // callers then filter by name instead of picking one.
  return (exact.length === 1 ? exact : fitting.length === 1 ? fitting : [])[0]
}

/** The world looks through everything; what it can't know, such as how people are called here, is sorted out after. */
async function search(typed: string) {
  const { from, place, has, pinned, text } = asked(typed)
  // An empty operator stays an empty string and looks nobody up.
  const author = from && named(Object.keys(S.users), namesOf, from)
  const channel = place && named(placeIds(), chanNameOf, place)
  // A sender who couldn't be settled goes back into the query as an operator. "has:link" is left
  // out of it, because it is tested on the messages that come back.
  const operators = [from && !author && `from:${from}`, has && has !== 'link' && `has:${has}`].filter(Boolean)
  const query = [text, ...operators].join(' ')
  const { messages } = await api<{ messages: ClientMessage[] }>(
    'GET',
    path`/api/search?q=${query}&author=${author || ''}&channel=${channel || ''}`,
  ).catch(() => {
    throw new Error('Search failed — check connection.')
  })
  // Has to be finished before the tests below, which compare the senders' names.
  await ensureUsers(messages.map(({ authorId }) => authorId))
  // A test that isn't needed is false here and lets every message pass. The tests for sender and
  // place run only when no single id was found for them, and they match any name that holds the
  // text.
  const tests: readonly (Fits | false)[] = [
    !!from && !author && (({ authorId }) => namesOf(authorId).toLowerCase().includes(from)),
    !!place && !channel && (({ channelId }) => chanNameOf(channelId).toLowerCase().includes(place)),
    has === 'link' && (({ content }) => /https?:\/\//.test(content)),
    pinned && ((message) => message.pinned),
  ]
  return messages.filter((message) => tests.every((fits) => !fits || fits(message)))
}

const found = fetched(search)

/**
 * The last text that was run, trimmed. The field's default, the offer to save and the words for an
 * empty result all go by it, not by what is being typed at the moment.
 */
let typed = ''

function run(text: string) {
  typed = text.trim()
  found.load(typed)
}

const kept = keptFor<readonly string[]>('bm_savedsearch', [])
/**
 * What was stored may hold other things than strings, and those are dropped on each reading.
 */
const saved = () => kept.read().filter((text) => typeof text === 'string')

function keep() {
  // New searches go to the end and only the last twelve stay, so a thirteenth pushes out the
  // oldest. One that is there already isn't written twice.
  if (!saved().includes(typed)) kept.write([...saved(), typed].slice(-MOST))
  toast('⭐ Search saved')
}

function submit(event: SubmitEvent) {
  event.preventDefault()
  if (event.currentTarget instanceof HTMLFormElement) run(String(new FormData(event.currentTarget).get('q') ?? ''))
}

const again = (text: string) => () => {
  const field = document.querySelector<HTMLInputElement>('#search-input')
  // The value is set directly, because a new default no longer shows in a field that was typed in.
  if (field) field.value = text
  run(text)
}

const none = () => {
  const { from, place, has, pinned } = asked(typed)
  // The operators are read anew from the typed text, so the line names them as understood:
  // "has:links" is shown as "has:link".
  const active = [from && `from:${from}`, place && `in:${place}`, has && `has:${has}`, pinned && 'pinned:']
  const filters = active.filter(Boolean).join(' ')
  return html`<p class="nothing">No results${filters ? html` for <b>${filters}</b>` : nothing} — try the Welcome channel</p>`
}

/**
 * A function and not a finished template, so that each call reads the current results, the last
 * search and the saved ones.
 */
const content = () => html`
  <form id="search-bar" @submit=${submit}>
    <label class="with-icon">${icon('search')}<span class="spoken">Search messages…</span>
      <input type="search" id="search-input" name="q" placeholder="Search messages… (try: welcome)" autocomplete="off" .defaultValue=${typed}></label>
    <button id="search-go" class="main">Search</button>
    <button type="button" id="search-pins" data-tip="My pinned messages" @click=${viewPersonalPins}>${icon('pin')}Mine</button>
    ${NARROW.matches ? html`<button type="button" @click=${togglePins}>${icon('pin')}Pinned here</button>` : nothing}
  </form>
  <div class="found" id="search-results">
    ${found.show((messages) => messages.map((message) => hit(message, chanNameOf(message.channelId))), none())}
  </div>
  <div class="kept">
    ${typed && !saved().includes(typed) ? html`<button type="button" class="quiet small" @click=${keep}>${icon('star')}Save “${typed.slice(0, 30)}”</button>` : nothing}
    ${saved().map((text) => html`<button type="button" class="quiet small" title="Run saved search" @click=${again(text)}>${icon('search')}${text.slice(0, 30)}</button>`)}
  </div>`

export const toggleSearch = () => togglePanel({ title: 'Search', content })
