/** Stickers of one's own: to wear as badges, and to send. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { fill, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { saveSelf } from '../people/own.ts'
import { uploadButton } from './upload-button.ts'

type Sticker = SelfUser['stickers'][number]

/**
 * Read afresh at each call, so a save builds on the stickers held at that moment; without a user
 * it is empty.
 */
const shelf = () => S.user?.stickers ?? []

/** The world names it, and keeps as many as they may have. */
async function add(url: string, name = '', button?: EventTarget | null) {
  // Counted before the save, because a save can succeed without the sticker being taken: 3 before
  // and 3 after means that it was turned down.
  const before = shelf().length
  // The whole shelf is sent with the new sticker at its end, not the new one alone.
  const user = await saveSelf({ stickers: [...shelf(), { id: '', url, name: name || 'sticker' }] }, button)
  if (!user) return false
  const isThere = user.stickers.length > before
  toast(isThere ? 'Sticker added 🎨' : '⚠️ Not added: your shelf is full, or that is no address of a picture')
  return isThere
}

async function addTyped({ currentTarget }: Event) {
  const url = typedAt('stk-url')
  // The fields are emptied only after a sticker was really added, so a refused address stays there
  // to be corrected.
  if (!url || !(await add(url, typedAt('stk-name'), currentTarget))) return
  fill('stk-url')
  fill('stk-name')
}

async function remove({ id }: Sticker, button: EventTarget | null) {
  if (await saveSelf({ stickers: shelf().filter((own) => own.id !== id) }, button)) toast('Sticker removed')
}

const row = (sticker: Sticker) => {
  const { id, url, name } = sticker
  // Among the badges a sticker goes by its id with a prefix: sticker 7 is worn as stk_7.
  const isWorn = !!S.user?.badges.includes(`stk_${id}`)
  const toggle = () => {
    // Its own badge is taken out in both cases, so putting it on can't list it twice. The badges
    // are read at the click, while isWorn dates from when the row was drawn.
    const others = (S.user?.badges ?? []).filter((own) => own !== `stk_${id}`)
    return saveSelf({ badges: isWorn ? others : [...others, `stk_${id}`] })
  }
  return html`
    <div class="picture">
      <span class="sample"><img src=${U(url)} alt="" loading="lazy"></span><b>${name}</b>
      ${iconButton('star', isWorn ? 'Worn as a badge' : 'Wear as a badge', toggle, isWorn)}
      <button type="button" class="small quiet" @click=${({ currentTarget }: Event) => remove(sticker, currentTarget)}>Remove</button>
    </div>`
}

export const stickerShelf = ({ stickers }: SelfUser) => html`
  <b>Stickers</b>
  <div class="line">
    <input id="stk-url" maxlength="500" autocomplete="off" aria-label="Sticker image/GIF URL" placeholder="sticker image/GIF URL">
    <input id="stk-name" maxlength="24" autocomplete="off" aria-label="Name" placeholder="name">
    <button type="button" id="stk-add" @click=${addTyped}>Add sticker</button>
    ${uploadButton('set-sticker-file', 'Upload', (url) => add(url))}
  </div>
  <div id="stk-list">${stickers.length ? stickers.map(row) : html`<p class="hint">No stickers yet — paste an image/GIF URL above.</p>`}</div>`
