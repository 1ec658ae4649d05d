/** The app's frame: who you are, who is here, and the place for the conversation. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { api } from '../page/api.ts'
import { emptyPlace } from '../page/fetched.ts'
import { icon, iconButton, mark } from '../page/icons.ts'
import { hear } from '../page/socket.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint, view } from '../page/views.ts'
import { avatar, statusOf } from '../people/avatar.ts'
import { ensureUsers, nameOf, remember } from '../people/users.ts'

/** Names for everyone who is here: most come at once, the rest one by one. */
async function loadPeople() {
  const { users = [] } = await api<{ users?: KnownUser[] }>('GET', '/api/users/search?q=').catch(() => ({ users: [] }))
  remember(users)
  repaint()
  if (await ensureUsers(Object.keys(S.presence))) repaint()
}

const here = () =>
  Object.keys(S.presence)
    .filter((id) => statusOf(id) !== 'offline')
    .sort((a, b) => nameOf(a).localeCompare(nameOf(b)))

const person = (id: string) => html`
  <li>
    ${avatar(id, undefined, true)}
    <span>${nameOf(id)}<small>${S.presence[id]?.customStatus || nothing}</small></span>
  </li>`

const roster = () => {
  const people = here()
  return html`
    <h2>Online <span>${people.length}</span></h2>
    <ul id="presence-list">${repeat(people, (id) => id, person)}</ul>`
}

const drawer = (side: 'mnav-open' | 'mright-open') => () => document.body.classList.toggle(side)

const conversation = () => html`
  <header id="chat-head">
    ${iconButton('menu', 'Channels', drawer('mnav-open'))}
    <h1 id="chan-name">Brimlake</h1>
    ${iconButton('accounts', 'Members', drawer('mright-open'))}
  </header>
  <div id="messages">
    ${emptyPlace(icon('chat'), 'No conversation open', 'Everyone who is here stands in the list beside this sheet.')}
  </div>`

export function startFrame() {
  view('#guild-rail', () => mark())
  view('#main', conversation)
  view('#right', roster)

  hear('ready', ({ presence }) => {
    S.presence = presence
    repaint()
    loadPeople()
  })
  hear('presence', async ({ userId, ...entry }) => {
    if (entry.status === 'offline') delete S.presence[userId]
    else S.presence[userId] = entry
    repaint()
    if (await ensureUsers([userId])) repaint()
  })

  document.addEventListener('click', ({ target }) => {
    const body = document.body.classList
    if (target instanceof Element && !target.closest('#side, #guild-rail, #right, #chat-head'))
      body.remove('mnav-open', 'mright-open')
  })
}
