/** A profile in one's own style: pictures behind it and around the avatar, stickers to wear, and a style sheet. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { fieldsOf, written } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { saveSelf } from '../people/own.ts'
import { isAddress } from '../people/worn.ts'
import { lottieForm } from './lottie-form.ts'
import { stickerShelf } from './sticker-shelf.ts'
import { uploadButton } from './upload-button.ts'

const { area } = fieldsOf('set')

type Picture = 'banner' | 'frameUrl' | 'decoGif' | 'profileBg' | 'plate'

const mayWear = ({ entitlements }: SelfUser, ...families: string[]) =>
  entitlements.some((perk) => perk === 'upload_plus' || families.some((family) => perk.startsWith(family)))

/** The world keeps what was there when a picture needs a perk that they lack. */
const wear = (field: Picture) => async (url: string) => {
  const user = await saveSelf({ [field]: url })
  if (user) toast(user[field] === url ? '✅ Saved' : '⚠️ That needs a perk — see 💎 Shop')
}

const picture = (user: SelfUser, field: Picture, id: string, words: string) => {
  const now = user[field] ?? ''
  const own = isAddress(now) ? now : ''
  return html`
    <div class="picture">
      <span class="sample">${own ? html`<img src=${U(own)} alt="">` : nothing}</span>
      <b>${words}</b>
      ${uploadButton(id, own ? 'Change' : 'Upload', wear(field))}
      ${own ? iconButton('remove', `Remove: ${words}`, () => wear(field)('')) : nothing}
    </div>`
}

const studio = (user: SelfUser) => html`
  ${picture(user, 'profileBg', 'set-profilebg-file', 'Profile background')}
  ${picture(user, 'plate', 'set-plate-art', 'Nameplate art')}
  ${stickerShelf(user)}`

async function saveStyle({ currentTarget }: Event) {
  if (!(currentTarget instanceof HTMLButtonElement) || !currentTarget.form) return
  const profileCss = written(new FormData(currentTarget.form), 'profilecss')
  if (await saveSelf({ profileCss }, currentTarget)) toast('🎨 Style saved')
}

export const artForm = (user: SelfUser) => html`
  ${mayWear(user, 'banner_') ? picture(user, 'banner', 'set-banner-file', 'Custom banner image') : nothing}
  ${
    mayWear(user, 'banner_', 'frame_')
      ? html`
        ${picture(user, 'frameUrl', 'set-frameurl', 'Animated frame')}
        ${picture(user, 'decoGif', 'set-decogif-file', 'Avatar graffiti GIF')}`
      : nothing
  }
  ${lottieForm(user)}
  ${user.entitlements.includes('art_studio') ? studio(user) : nothing}
  ${area('profilecss', 'Profile CSS', S.users[user.id]?.profileCss, { most: 8_000, hint: '#prof-name { letter-spacing: 0.1em }' })}
  <p class="hint">It styles all of your profile, from #prof-banner to #prof-body. Pictures only as data: addresses.</p>
  <button type="button" id="save-profilecss" @click=${saveStyle}>Save style</button>`
