/** Whom one keeps away, and the way to let them back. */
import { html } from 'lit-html'
import { api, path } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { avatar } from '../people/avatar.ts'
import { ensureUsers, nameOf } from '../people/users.ts'
import { setBlocked } from '../profiles/contact.ts'
import { renderHousehold } from './wishlist.ts'

/** Their names may not be known yet. */
export async function knowKeptAway() {
  // Both lists are asked for together, and the repaint is spared when ensureUsers reports nothing
  // new.
  if (await ensureUsers([...S.blocks, ...S.mutes])) repaint()
}

const unblock = async (id: string) => {
  if (await setBlocked(id, false)) toast(`Unblocked ${nameOf(id)}`)
}

/**
 * The server is told first: if that call fails, the list stays as it was and no toast claims
 * otherwise. The list is then replaced by a filtered copy.
 */
const unmute = async (id: string) => {
  await api('DELETE', path`/api/mutes/${id}`)
  S.mutes = S.mutes.filter((own) => own !== id)
  repaint()
  toast('Unmuted')
}

/**
 * One row for both lists: the caller hands in the words of the button and the function that undoes
 * the block or the mute. The call is wrapped in attempt, together with the button that was
 * pressed.
 */
const person = (id: string, note: string | undefined, words: string, undo: (id: string) => Promise<void>) => html`
  <li>
    ${avatar(id)}
    <div><b>${nameOf(id)}</b>${note ? html`<small>📝 ${note}</small>` : ''}</div>
    <button type="button" @click=${(event: Event) => attempt(() => undo(id), event.currentTarget)}>${words}</button>
  </li>`

/**
 * The id sits on the list or on the hint, whichever is drawn, so it can be found in both cases.
 */
const people = (id: string, words: string, rows: readonly unknown[], nobody: string) =>
  rows.length ? html`<ul id=${id} aria-label=${words}>${rows}</ul>` : html`<p id=${id} class="hint">${nobody}</p>`

/**
 * Notes are looked up by the id of the blocked person and may be missing; muted people get none,
 * hence the undefined in their rows.
 */
export const privacySection = () => html`
    <div><button type="button" id="open-wizard" @click=${() => openScreen('privacy-checkup')}>${label('🔒 Privacy checkup')}</button></div>
    <p id="set-household" class="hint">${renderHousehold()}</p>
    ${people(
      'set-blocks',
      'Blocked',
      S.blocks.map((id) => person(id, S.user?.blockNotes?.[id], 'Unblock', unblock)),
      'Nobody blocked. Block someone from their profile or the member menu — their messages vanish and they stay blocked until YOU unblock them here.',
    )}
    ${people(
      'set-mutes',
      'Muted',
      S.mutes.map((id) => person(id, undefined, 'Unmute', unmute)),
      'Nobody muted. Muted people still show — they just never notify you.',
    )}`
