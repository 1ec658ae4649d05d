/** Choosing people by their names. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { avatar } from './avatar.ts'
import { remember } from './users.ts'

const MOST = 20

/**
 * Belongs to the module, so every opening of the picker uses the same search.
 */
const found = fetched(async (typed: string) => {
  const { users } = await api<{ users: KnownUser[] }>('GET', path`/api/users/search?q=${typed}`)
  remember(users)
  const others = users.filter(({ id }) => id !== S.user?.id)
  // People come before bots. The sort is stable, so within each group the server's order stays,
  // and as the cut comes after it, bots are the first to drop out. The filter above made a new
  // array, so sorting in place leaves the answer as it was.
  return others.sort((a, b) => Number(!!a.bot) - Number(!!b.bot)).slice(0, MOST)
})

/** The ids of those who were chosen, in that order; none when it was cancelled. */
export async function userPicker(title = 'Pick users') {
  // Only ids are held, apart from the results: someone chosen stays chosen, and counted on the
  // button, when a later search no longer lists them.
  let chosen: string[] = []
  const toggle = (id: string) => () => {
    // A second click takes the id out; chosen again, it goes to the end. The repaint is needed
    // because a plain variable tells nobody that it changed.
    chosen = chosen.includes(id) ? chosen.filter((own) => own !== id) : [...chosen, id]
    repaint()
  }
  const row = ({ id, username, bot }: KnownUser) => html`
    <button type="button" class="row member" aria-pressed=${chosen.includes(id)} @click=${toggle(id)}>
      ${avatar(id, undefined, true)}<span><b>${username}</b></span>${bot ? html`<span class="tag">✓ APP</span>` : nothing}
      ${chosen.includes(id) ? icon('check') : nothing}
    </button>`
  const search = ({ target }: Event) => target instanceof HTMLInputElement && found.load(target.value.trim())
  const content = () => html`
    <h2>${title}</h2>
    <label class="with-icon">${icon('search')}<span class="spoken">Search</span><input type="search" placeholder="Search by name" autocomplete="off" @input=${search}></label>
    <div class="pick">${found.show((users) => users.map(row), 'No users found')}</div>
    <footer>${closeButton('picker-modal')}<button class="main">Done${chosen.length ? ` (${chosen.length})` : ''}</button></footer>`
  // Asks before the dialog opens, so that there is a list without typing first.
  found.load('')
  const done = await dialog('picker-modal', content)
  return done ? chosen : []
}
