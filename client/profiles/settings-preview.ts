/** The profile as its form stands, before it is saved. */
import { html, nothing } from 'lit-html'
import { md } from '../messages/markdown.ts'
import { U } from '../page/address.ts'
import { written } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { face } from '../people/avatar.ts'
import { bannerLotUrl, lottieSlot } from '../people/lottie.ts'
import { badge, glowing, onPlate } from '../people/wearing.ts'
import { ashapeClass, isAddress, worn } from '../people/worn.ts'
import { bannerAttrs, layoutAttrs } from './worn-profile.ts'

/**
 * Laid over the saved user in settingsPreview; empty means that the preview shows no typed
 * changes. forgetDraft does not repaint, so the old preview stands until the next paint.
 */
let draft: Partial<KnownUser> = {}
export const forgetDraft = () => {
  draft = {}
}

/**
 * Maps each property of the user to the name of its form field: avatarColor, for example, is read
 * from the field called color.
 */
const SHOWN = {
  ...{ avatarColor: 'color', customStatus: 'status', statusEmoji: 'statusemoji', bio: 'bio', pronouns: 'pronouns' },
  ...{ title: 'title', bannerLottie: 'bannerlot-url', frameUrl: 'frameurl', decoGif: 'decogif-url' },
} as const

/** Follows everything that is typed into the form. */
export function followDraft({ target }: Event) {
  // Events from other elements, a select among them, do not start a new draft. Once an input or
  // textarea does, its whole form is read again and the draft replaced, so nothing from an earlier
  // draft lingers.
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || !target.form) return
  const data = new FormData(target.form)
  // A field that is not in the form is left out of the draft. Reading it anyway would cover the
  // saved value with an empty one.
  const typed = Object.entries(SHOWN).filter(([, name]) => data.has(name))
  const plate = written(data, 'plate-art')
  // Emptied text fields stay in the draft as empty strings, so clearing the bio previews as "No
  // bio yet". The plate differs: when empty it is left out, and the tried or saved plate shows
  // through.
  draft = { ...Object.fromEntries(typed.map(([field, name]) => [field, written(data, name)])), ...(plate && { plate }) }
  repaint()
}

export const settingsPreview = () => {
  const { user } = S
  if (!user) return nothing
  // Later spreads win: saved values first, then the look being tried on, then what is typed. With
  // a saved title A, a tried title B and a typed C, the preview shows C.
  const shown: KnownUser = { ...user, ...S.tried.look, ...draft }
  const { banner = '', username = '', avatarColor = '', avatar, bio, title, pronouns, glow, plate, plateSize } = shown
  const { cls, style } = bannerAttrs(banner)
  const layout = layoutAttrs(shown.layout)
  // Built with the same layoutAttrs helper as the profile window. The discriminator comes from the
  // saved user, not from the merged one.
  return html`
    <div id="settings-preview" class="card ${layout.cls}" style=${layout.style}>
      <div class="strip ${cls}" style="--own: ${avatarColor}; ${style}">
        ${isAddress(banner) ? html`<img src=${U(banner)} alt="">` : nothing}${lottieSlot(bannerLotUrl(shown), 'behind')}
      </div>
      <div class="who">
        <span class="person">${face(username, avatarColor, avatar, `${ashapeClass(shown)} ${shown.frame ? `frame-${shown.frame}` : ''}`)}${worn(shown)}</span>
        <div>
          <b>${onPlate(plate, glowing(glow, username), plateSize)}</b>
          ${title ? html`<span class="title">${icon('crown')}${title}</span>` : nothing}
          <small>@${username}#${user.discriminator}${pronouns ? html` · <i>${pronouns}</i>` : nothing} ${shown.badges?.map((own) => badge(shown, own))}</small>
        </div>
      </div>
      <p>${shown.customStatus ? `${shown.statusEmoji ?? ''} ${shown.customStatus}` : html`<i>No status</i>`}</p>
      <div class="text" id="bio-preview">${bio ? md(bio) : 'No bio yet'}</div>
    </div>`
}
