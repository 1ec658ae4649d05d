/** One's own profile: how one looks here, and what one says of oneself. */
import './profile-form.css'
import { html } from 'lit-html'
import { avaTierOf, statusMaxOf } from '../../common/capacities.ts'
import { AVAFX_TIER, AVATAR_FX, AVATAR_SHAPES, AVATAR_SIZES } from '../../common/looks.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { api } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { avatar } from '../people/avatar.ts'
import { remember } from '../people/users.ts'

async function save(change: object, button?: EventTarget | null) {
  const answer = await attempt(() => api<{ user: SelfUser }>('PATCH', '/api/auth/me', change), button)
  if (!answer) return false
  S.user = answer.user
  remember([answer.user])
  repaint()
  return true
}

async function takePicture({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  const [file] = target.files ?? []
  target.value = ''
  if (!file) return
  const sent = await attempt(() => uploadFetch(file))
  if (sent && (await save({ avatar: sent.url }))) toast('🖼️ Avatar updated')
}

const pick = () => document.querySelector<HTMLInputElement>('#set-avatar-file')?.click()

const field = (id: string, words: string, value: string | undefined, most: number) => html`
  <label class="field"><span>${words}</span><input id="set-${id}" name=${id} maxlength=${most} autocomplete="off" .defaultValue=${value ?? ''}></label>`

const select = (
  id: string,
  words: string,
  options: readonly (readonly [string, string])[],
  chosen: string | undefined,
) => html`
  <label class="field"><span>${words}</span><select id="set-${id}" name=${id}>
    ${options.map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
  </select></label>`

const named = (value: string) => [value, (value[0]?.toUpperCase() ?? '') + value.slice(1)] as const

/** Motions that everyone has, and those of their tiers. */
const motionsOf = (user: SelfUser) => [
  ...AVATAR_FX,
  ...Object.entries(AVAFX_TIER).flatMap(([motion, tier]) => (tier <= avaTierOf(user) ? [motion] : [])),
]

const DMS = [
  ['public', 'Anyone'],
  ['servers', 'Same servers only'],
  ['friends', 'Friends only'],
  ['verified', 'Verified email only'],
  ['nobody', 'Nobody'],
] as const
const REQUESTS = DMS.filter(([level]) => level !== 'friends' && level !== 'verified')

async function submit({ target }: Event) {
  if (!(target instanceof HTMLButtonElement) || !target.form) return
  const data = new FormData(target.form)
  const given = (name: string) => String(data.get(name) ?? '')
  const saved = await save(
    {
      avatarColor: given('color'),
      avatarShape: given('shape'),
      avatarSize: given('size'),
      avatarFx: given('avafx'),
      customStatus: given('status').trim(),
      statusEmoji: given('statusemoji').trim(),
      pronouns: given('pronouns').trim(),
      bio: given('bio'),
      privacy: { dms: given('dms'), friends: given('friends') },
      privateProfile: data.has('private'),
    },
    target,
  )
  if (saved) toast('✅ Profile saved')
}

export const profilePane = () => {
  const { user } = S
  if (!user) return ''
  return html`
    <div class="own-face">
      ${avatar(user.id)}
      <div class="line">
        <button type="button" class="main" @click=${pick}>${icon('image')}Upload a picture</button>
        <button type="button" ?disabled=${!user.avatar} @click=${({ target }: Event) => save({ avatar: '' }, target)}>Remove image</button>
        <input type="file" id="set-avatar-file" accept="image/*" hidden @change=${takePicture}>
      </div>
    </div>
    <div class="two">
      ${field('status', 'Custom status', user.customStatus, statusMaxOf(user))}
      ${field('statusemoji', 'Status emoji', user.statusEmoji, 12)}
      ${field('pronouns', 'Pronouns', user.pronouns, 40)}
      <label class="field"><span>Display color</span><input type="color" id="set-color" name="color" .defaultValue=${user.avatarColor}></label>
      ${select('shape', 'Avatar shape', AVATAR_SHAPES.map(named), user.avatarShape)}
      ${select(
        'size',
        'Profile avatar size',
        AVATAR_SIZES.map((size) => [size, size]),
        user.avatarSize,
      )}
      ${select('avafx', 'Avatar motion', [['', 'None'], ...motionsOf(user).map(named)], user.avatarFx)}
    </div>
    <label class="field"><span>Bio (Markdown)</span><textarea id="set-bio" name="bio" rows="4" maxlength="5000" dir="auto" .defaultValue=${user.bio}></textarea></label>
    <div class="two">
      ${select('dms', 'Direct messages', DMS, user.privacy.dms ?? 'public')}
      ${select('friends', 'Friend requests', REQUESTS, user.privacy.friends ?? 'public')}
    </div>
    <label class="choice"><input type="checkbox" class="switch" id="set-private" name="private" ?checked=${user.privateProfile}>Private profile (friends only)</label>
    <button type="button" class="main" id="save-profile" @click=${submit}>Save profile</button>`
}
