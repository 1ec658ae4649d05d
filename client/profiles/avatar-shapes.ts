/** The avatar's shape, how large it and the profile are, and what the profile says: each counts at once. */
import './avatar-shapes.css'
import { html } from 'lit-html'
import { AVATAR_SHAPES, AVATAR_SIZES, PROFILE_SIZES } from '../../common/looks.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { toast } from '../page/notices.ts'
import { face } from '../people/avatar.ts'
import { saveSelf } from '../people/own.ts'

/**
 * Draws the controls for shape, sizes and the two switches, each of which saves its own field
 * through saveSelf as soon as it is used. The shape buttons take their pressed state from the user
 * at drawing time, while selects and switches change in the browser before the answer is known.
 * These two therefore put the old value back themselves when saving fails.
 */
const shapeButton = (user: SelfUser) => (shape: (typeof AVATAR_SHAPES)[number]) =>
  html`
  <button type="button" title=${shape} aria-pressed=${shape === user.avatarShape} @click=${({ currentTarget }: Event) => saveSelf({ avatarShape: shape }, currentTarget)}>
    ${face(user.username, user.avatarColor, '', `ashape-${shape}`)}<small>${shape}</small>
  </button>`

interface Size {
  id: string
  /**
   * Used both to read the present value from the user and as the key that is saved, so it must be
   * the same name in both.
   */
  field: 'avatarSize' | 'profileSize'
  words: string
  sizes: readonly string[]
}

/** A size that is refused goes back to what it was. */
const sizeSelect = (user: SelfUser, { id, field, words, sizes }: Size) => {
  async function choose({ target }: Event) {
    if (!(target instanceof HTMLSelectElement)) return
    // Read before the await, so the message names the size that was sent even if another is picked
    // meanwhile.
    const { value } = target
    if (await saveSelf({ [field]: value })) toast(`${words} → ${value}`)
    else target.value = user[field]
  }
  return html`
    <label class="field"><span>${words}</span><select id=${id} @change=${choose}>
      ${sizes.map((size) => html`<option value=${size} ?selected=${size === user[field]}>${size}</option>`)}
    </select></label>`
}

/**
 * A flag that was never set counts as on; only false turns it off. After a failed save the box has
 * to be set back by hand: lit-html compares with the value it last rendered, not with the box, so
 * drawing the same isOn again would leave the wrong tick.
 */
const sayFlag = (user: SelfUser, id: string, field: 'showName' | 'showPlate', words: string) => {
  const isOn = user[field] !== false
  async function choose({ target }: Event) {
    if (target instanceof HTMLInputElement && !(await saveSelf({ [field]: target.checked }))) target.checked = isOn
  }
  return html`<label class="choice"><input type="checkbox" class="switch" id=${id} .checked=${isOn} @change=${choose}><span>${words}</span></label>`
}

const AVATAR: Size = { id: 'avatar-size', field: 'avatarSize', words: 'Profile avatar size', sizes: AVATAR_SIZES }
const PROFILE: Size = { id: 'profile-size', field: 'profileSize', words: 'Profile page size', sizes: PROFILE_SIZES }

export const avatarShapes = (user: SelfUser) => html`
  <div id="avatar-shapes" role="group" aria-label="Avatar shape">${AVATAR_SHAPES.map(shapeButton(user))}</div>
  <div class="two">${sizeSelect(user, AVATAR)}${sizeSelect(user, PROFILE)}</div>
  ${sayFlag(user, 'show-name', 'showName', 'Show my name on my profile')}
  ${sayFlag(user, 'show-plate', 'showPlate', 'Show my nameplate on my profile')}`
