/** A room of one's own: a wallpaper with decorations on it, for others to visit. */
import './room.css'
import { html, nothing } from 'lit-html'
import { cssUrl, U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { confirmModal, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { ent, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { perkOf } from '../people/perks.ts'
import { stock } from './stock.ts'

interface Item {
  decoId: string
  /** Where it hangs, in percent of the room's width and height. */
  x: number
  y: number
}

interface Room {
  room: { bg: string; items: Item[]; visitors: number }
  owner: string
}

/**
 * The room on show. `ask` reads it at the moment of the call, so it must be set before anything is
 * loaded.
 */
let roomUid = ''

/**
 * Goes to the server each time. Edits start from this answer and not from the drawn room, so that
 * items added since then aren't lost when the list is sent back.
 */
const ask = () => api<Room>('GET', path`/api/users/${roomUid}/room`)
/**
 * The id that `load` hands over isn't used for the request, which goes by `roomUid`; `renderRoom`
 * passes the same value.
 */
const room = fetched((_userId: string) => ask())
const renderRoom = () => room.load(roomUid)

/**
 * `work` makes the body of the request and runs inside `attempt`, so a failure while reading the
 * room is handled like one while saving. Callers send just the field they touch, `items` or `bg`.
 * After success the room is loaded anew rather than patched here.
 */
async function change(work: () => Promise<object> | object, button: EventTarget | null, told = '') {
  const done = await attempt(async () => api('POST', '/api/auth/room', await work()), button)
  if (!done) return
  renderRoom()
  if (told) toast(told)
}

/**
 * `||` and not `??`, so that an empty glyph gets the picture frame as well.
 */
const glyphOf = (id: string) => perkOf(id)?.glyph || '🖼️'
const nameOfDeco = (id: string) => perkOf(id)?.name ?? id

/**
 * Picks by position and not by id, because the same deco may hang more than once and only the
 * pressed one should go.
 */
async function takeDown(at: number, { decoId }: Item) {
  if (!(await confirmModal('Remove deco?', html`Take down <b>${nameOfDeco(decoId)}</b>?`, 'Remove'))) return
  await change(async () => ({ items: (await ask()).room.items.toSpliced(at, 1) }), null)
}

/**
 * Any number from `from` up to, but not including, `to`: with 10 and 90, a random 0.5 gives 50.
 */
const between = (from: number, to: number) => from + Math.random() * (to - from)

/**
 * Reads the form that the pressed button belongs to. Without one the data is empty, `get` gives
 * null, and the callers turn that into an empty string.
 */
const formOf = ({ currentTarget }: Event) =>
  currentTarget instanceof HTMLButtonElement && currentTarget.form ? new FormData(currentTarget.form) : new FormData()

function place(event: Event) {
  // Made before the first wait, as an event loses its `currentTarget` once it has been handled.
  // The ranges keep the spot away from the edges, which `shown` uses as `left` and `top`.
  const item: Item = { decoId: String(formOf(event).get('deco') ?? ''), x: between(10, 90), y: between(20, 80) }
  return change(async () => ({ items: [...(await ask()).room.items, item] }), event.currentTarget, '🖼️ Placed')
}

/**
 * Needs no fresh read first, since the empty list replaces whatever hangs there.
 */
async function clear() {
  if (await confirmModal('Clear room?', 'Take down every deco?', 'Clear')) await change(() => ({ items: [] }), null)
}

/**
 * A blank field sends an empty string, and `shown` then draws the room without a background.
 */
const paper = (event: Event) =>
  change(() => ({ bg: String(formOf(event).get('bg') ?? '').trim() }), event.currentTarget, '🏠 Wallpaper set')

const editing = (bg: string) => {
  // Decorations that the stock knows and the user owns. Until the stock has loaded the list is
  // empty, and the select shows its single option without a value.
  const decos = stock.value?.perks.filter(({ id, kind }) => kind === 'deco' && ent().includes(id)) ?? []
  return html`
    <div class="line">
      <select id="room-deco" name="deco" aria-label="Decoration">
        ${decos.length ? decos.map(({ id, glyph, name }) => html`<option value=${id}>${glyph || '🖼️'} ${name}</option>`) : html`<option value="">No decos — visit the 💎 Shop</option>`}
      </select>
      <button type="button" id="room-place" @click=${place}>＋ Place</button>
      <button type="button" id="room-clear-dec" class="quiet" @click=${clear}>Clear</button>
    </div>
    <div class="line">
      <input id="room-bg" name="bg" maxlength="500" autocomplete="off" aria-label="Room wallpaper URL" placeholder="Room wallpaper URL" .defaultValue=${bg}>
      <button type="button" id="room-bg-save" @click=${paper}>Set</button>
    </div>`
}

const shown = ({ room: { bg, items, visitors } }: Room) => {
  const isOwn = roomUid === S.user?.id
  const hung = (item: Item, at: number) => {
    // What can't be read as a number becomes 0, so a broken position puts the deco at the left or
    // top edge instead of spoiling the style.
    const where = `left: ${Number(item.x) || 0}%; top: ${Number(item.y) || 0}%`
    const name = nameOfDeco(item.decoId)
    return isOwn
      ? html`<button type="button" title=${name} style=${where} @click=${() => takeDown(at, item)}>${glyphOf(item.decoId)}</button>`
      : html`<span title=${name} style=${where}>${glyphOf(item.decoId)}</span>`
  }
  return html`
    <div id="room-view" style=${bg ? `background-image: ${cssUrl(U(bg))}` : ''}>${items.map(hung)}</div>
    ${isOwn ? editing(bg) : nothing}
    <p class="hint" id="room-hint">${icon('visible')}${visitors} visits${isOwn ? ' · click a deco to take it down' : ''}</p>`
}

const content = () => html`
  <header>
    <h2 id="room-title">${label(`🏠 ${room.value?.owner ?? S.users[roomUid]?.username ?? ''}'s room`)}</h2>
    <button type="button" class="icon-button" data-close="room-modal" aria-label="Close">${icon('close')}</button>
  </header>
  ${room.show(shown)}`

/**
 * The id has to be set first, because loading and drawing both read it. The stock is loaded for
 * one's own room alone, where `editing` lists decos from it.
 */
export function openRoom(userId: string) {
  roomUid = userId
  renderRoom()
  if (userId === S.user?.id) stock.load()
  return dialog('room-modal', content)
}
