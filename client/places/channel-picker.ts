/** Choosing a channel or a conversation to send something to. */
import { html } from 'lit-html'
import { closeButton, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'

const MOST = 20

interface Choice {
  id: string
  name: string
  of: string
}

const choices = (): Choice[] => [
  ...S.guilds.flatMap(({ name: of, channels }) =>
    channels.filter(({ type }) => type === 'text').map(({ id, name }) => ({ id, name: `#${name}`, of })),
  ),
  ...S.dms.flatMap(({ id, memberIds }) => {
    // A conversation goes by the first member who is not oneself; with nobody else in it, it is
    // left out.
    const other = memberIds.find((member) => member !== S.user?.id)
    return other ? [{ id, name: nameOf(other), of: '' }] : []
  }),
]

/** The id of the chosen place; null when nobody chose. */
export async function channelPicker(title = 'Pick a channel') {
  // Lives as long as one opening of the picker. The search handler changes it and repaints, and
  // content filters by it anew.
  let typed = ''
  const search = ({ target }: Event) => {
    typed = target instanceof HTMLInputElement ? target.value.trim().toLowerCase() : ''
    repaint()
  }
  // The button's name and value are what is read back as the place at the end.
  const row = ({ id, name, of }: Choice) => html`
    <button class="row" name="place" value=${id}><span>${name}</span><small>${of}</small></button>`
  const content = () => {
    // The name of the guild is searched too, and an empty search matches everything. The cut to
    // MOST comes after filtering, so typing reaches places further down.
    const found = choices().filter(({ name, of }) => `${name} ${of}`.toLowerCase().includes(typed))
    return html`
      <h2>${title}</h2>
      <label class="with-icon">${icon('search')}<span class="spoken">Search</span><input type="search" placeholder="Search" autocomplete="off" @input=${search}></label>
      <div class="pick">${found.length ? found.slice(0, MOST).map(row) : html`<p class="hint">No channels found</p>`}</div>
      <footer>${closeButton('place-modal')}</footer>`
  }
  const data = await dialog('place-modal', content)
  const place = data?.get('place')
  // A form value may also be a file, hence the check for a string; no data or an empty value means
  // null.
  return typeof place === 'string' && place ? place : null
}
