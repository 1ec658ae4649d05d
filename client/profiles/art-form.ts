/** Art of one's own on the profile: moving frames, pictures around the avatar and behind the page, a style sheet. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { fieldsOf, fill } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { saveSelf } from '../people/own.ts'
import { isAddress } from '../people/worn.ts'
import { bringsBanners, bringsFrames } from './art-rights.ts'
import { lottieForm } from './lottie-form.ts'
import { stickerShelf } from './sticker-shelf.ts'
import { uploadButton } from './upload-button.ts'

/**
 * Builds three parts of the profile form and handles their uploads. Changes take one of two paths:
 * put only fills a field, which then waits for the form to be saved, while the functions made by
 * wear, and dropBackground, send theirs at once through saveSelf. Perks decide which fields are
 * enabled or drawn, but the upload buttons for banner and background are always offered, and a
 * refusal shows only in the answer.
 */
const { area, flag, line } = fieldsOf('set')

/**
 * The name is the one given to artLine, without its prefix: 'decogif-url' fills the field
 * 'set-decogif-url'. Nothing is sent from here.
 */
function put(name: string, url: string, words: string) {
  fill(`set-${name}`, url)
  toast(words)
}

/** A field for what a perk unlocks. Without the perk it says which one. */
const artLine = (name: string, words: string, now: string | undefined, may: boolean, needs: string) =>
  line(name, words, isAddress(now ?? '') ? now : '', { most: 500, disabled: !may, hint: may ? 'https://…gif' : needs })

/**
 * Says in words what bringsFrames checks by prefix (frame_, banner_, upload_plus), so the two have
 * to change together.
 */
const FRAMES = 'Needs any shop frame or banner, or Big Uploads'
const STUDIO = 'Needs the Art Studio — see 💎 Shop → Upgrades'

/**
 * A missing showBirthday counts as on, since only false turns it off, whereas showVisitors is
 * passed on as it is. Wallets become one chain:address per line, so chain btc with address abc
 * reads btc:abc. The style sheet comes from the entry in S.users, not from the user passed in, and
 * stays undefined without such an entry.
 */
export const framesForm = (user: SelfUser) => {
  const may = bringsFrames()
  const { showBirthday, showVisitors, wallets = [] } = user
  return html`
    ${artLine('frameurl', 'Animated frame URL', user.frameUrl, may, FRAMES)}
    ${artLine('decogif-url', 'Avatar graffiti GIF', user.decoGif, may, FRAMES)}
    ${
      may
        ? html`<div class="line">
            ${uploadButton('set-decogif-file', 'Upload', (url) => put('decogif-url', url, '✅ Graffiti uploaded — hit Save profile to wear it'), { accept: 'image/gif,image/webp,image/png,image/jpeg' })}
            <button type="button" class="quiet" id="set-decogif-clear" @click=${() => put('decogif-url', '', 'Graffiti cleared — hit Save profile')}>Clear</button>
          </div>`
        : nothing
    }
    ${lottieForm(user)}
    ${flag('showbirthday', 'Show birthday', showBirthday !== false)}
    ${flag('showvisitors', 'Show recent visitors', showVisitors)}
    ${area('wallets', 'Link wallets (one per line)', wallets.map(({ chain, address }) => `${chain}:${address}`).join('\n'), { most: 600, hint: 'btc:address' })}
    ${area('profilecss', 'Profile CSS', S.users[user.id]?.profileCss, { most: 8_000, hint: '#prof-name { letter-spacing: 0.1em }' })}
    <p class="hint">It styles all of your profile, from #prof-banner to #prof-body. Pictures only as data: addresses.</p>`
}

/** The world keeps what was there when a picture needs a perk that they lack. */
const wear = (field: 'banner' | 'profileBg', done: string, refused: string) => async (url: string) => {
  // Gives nothing when saving failed, and then neither message below appears.
  const user = await saveSelf({ [field]: url })
  // A successful answer is not proof that the picture was taken, so the returned field is compared
  // with what was sent: asking for /new.png and getting /old.png back means refused.
  if (user) toast(user[field] === url ? done : `⚠️ ${refused}`)
}

const sample = (now: string) =>
  html`<span class="sample">${isAddress(now) ? html`<img src=${U(now)} alt="">` : nothing}</span>`

/**
 * wear runs once, when the module loads; the function it returns is what the upload button calls
 * with each new address.
 */
const takeBanner = wear(
  'banner',
  '✅ Custom banner set',
  'Custom banners need any shop banner or Big Uploads — see 💎 Shop',
)
const BG_REFUSED = 'Art Studio unlocks custom profile backgrounds — see 💎 Shop → Upgrades'
const takeBackground = wear('profileBg', '✅ Profile background set', BG_REFUSED)

export const bannerForm = (user: SelfUser) => html`
  <div class="picture">
    ${sample(user.banner)}
    <div><b>Custom banner image</b><small>Needs any shop banner or Big Uploads</small></div>
    ${uploadButton('set-banner-file', 'Upload', takeBanner)}
  </div>
  ${
    bringsBanners()
      ? area('bannerslides', 'Banner slideshow (one per line, max 5)', user.bannerSlides?.join('\n'), {
          most: 2_500,
          hint: 'https://…png',
        })
      : nothing
  }`

/**
 * Saves first and empties the field after that, so a failed save leaves the pasted address where
 * it was. The button is taken from the event before the first await, because currentTarget is
 * reset once the event has been handled.
 */
async function dropBackground({ currentTarget }: Event) {
  if (!(await saveSelf({ profileBg: '' }, currentTarget))) return
  put('profilebg-url', '', 'Background cleared')
}

/**
 * Unlike the prefix checks for frames and banners, this wants the exact entitlement. Clearing
 * needs no perk, only a background to clear. The paste field shows just backgrounds that start
 * with http; another one, such as /bg.png, leaves it empty though it is still set.
 */
export const studioForm = (user: SelfUser) => {
  const may = user.entitlements.includes('art_studio')
  const { profileBg, plate } = user
  return html`
    ${may ? stickerShelf(user) : nothing}
    <div class="picture">
      ${sample(profileBg)}<b>Profile background</b>
      ${uploadButton('set-profilebg-file', 'Upload', takeBackground)}
      <button type="button" class="quiet" id="set-profilebg-clear" ?disabled=${!profileBg} @click=${dropBackground}>Clear</button>
    </div>
    ${artLine('profilebg-url', 'or paste image/GIF URL', profileBg.startsWith('http') ? profileBg : '', may, STUDIO)}
    ${artLine('plate-art', 'Nameplate art', plate, may, STUDIO)}`
}
