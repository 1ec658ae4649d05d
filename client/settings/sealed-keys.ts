/** The keys of sealed conversations: whether this device has them, and making new ones. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { e2eeKeys, KeyStoreRefused, modulusOf, renewKeys } from '../messages/sealed-keys.ts'
import { keyCode } from '../messages/sealed-sending.ts'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'

const HERE =
  'Keys on this device ✅ — sealed DMs decrypt automatically. New device? Generate again (old sealed history stays locked to old keys).'
const NONE = 'No keys on this device yet — generate to enable sealed DMs.'
const ELSEWHERE =
  'Others seal for newer keys, which another device made: what they write now opens only there. New keys here bring it back to this device. If you made none elsewhere, someone may be listening in.'
const HIDDEN = 'This server hands out no key of yours, so that nobody can seal for you. New keys mend that.'
const LOST =
  'Your account has keys, but this browser doesn’t: they are on another device, or were cleared away here. Nobody can restore them. What was sealed for them opens only where they are.'

/**
 * Kept as finished words, since working them out is asynchronous and painting is not. An empty
 * more or code leaves its paragraph out.
 */
let status = { words: '', more: '', code: '' }

/** Finds out how things stand on this device. */
export async function e2eeStatus() {
  // Compares the modulus of the published key with the one kept here. The same on both sides needs
  // no further words; keys here but another one published gives ELSEWHERE; keys here and none
  // published gives HIDDEN; none here but one published gives LOST. With neither, NONE says
  // enough.
  const published = modulusOf(S.user?.e2eePub)
  const keys = await e2eeKeys()
  const isOurs = keys?.pubJwk.n === published
  // The code is worked out only when this device holds the very key that is published. In the
  // other cases friends would be comparing a code for a key that does not open messages here.
  status = {
    words: keys ? HERE : NONE,
    more: isOurs ? '' : keys ? (published ? ELSEWHERE : HIDDEN) : published && LOST,
    code: keys && isOurs ? await keyCode(S.user?.e2eePub) : '',
  }
  repaint()
}

/** New keys lock what was sealed for the old ones: for good, so that is asked first. */
const mayReplace = async () =>
  !modulusOf(S.user?.e2eePub) ||
  confirmModal(
    'Make new keys?',
    'Sealed messages that you got so far can’t be opened with them, here or anywhere. Nobody can bring the old keys back.',
    'Make new keys',
  )

/**
 * Both buttons take this same path; rotate changes nothing but the words of the toast. Whether to
 * ask first depends on a key being published already, not on which button was pressed.
 */
export async function e2eeSetupBtn(rotate: boolean) {
  // Browsers offer this interface in secure contexts only, so it can be missing even in a recent
  // browser.
  if (!globalThis.crypto?.subtle) return toast('This browser cannot do WebCrypto E2EE')
  if (!(await mayReplace())) return
  try {
    // The new public key goes to the server first and is noted for the own user after that, so a
    // refused request does not leave this page believing in a key that was never published.
    await renewKeys(async (e2eePub) => {
      await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { e2eePub })
      knowSelf({ e2eePub })
    })
    toast(
      rotate
        ? '🔐 Keys rotated — tell DM partners to re-fetch your profile'
        : '🔐 E2EE keys live — toggle 🔐 per DM to seal it',
    )
  } catch (error) {
    // A browser that will not store keys gets its own words, as trying again would not help there;
    // other errors are shown with their own message.
    const isStore = error instanceof KeyStoreRefused
    toast(isStore ? 'Key storage blocked by this browser' : `Key setup failed: ${wordsOf(error)}`)
  }
  // Runs after a failure too, so that the section describes what is really in place and not what
  // was attempted. The early returns above skip it, as they changed nothing.
  await e2eeStatus()
}

const button = (id: string, words: string, rotate: boolean) => html`
  <button type="button" id=${id} @click=${({ currentTarget }: Event) => attempt(() => e2eeSetupBtn(rotate), currentTarget)}>${words}</button>`

export const sealedSection = () => html`
  <section>
    <h3>${label('🔐 Sealed DMs')}</h3>
    <small>end-to-end encrypted: this server stores only gibberish</small>
    <p id="e2ee-status">${status.words}</p>
    ${status.more ? html`<p>${status.more}</p>` : nothing}
    ${status.code ? html`<p>Your code, for friends to compare: <code>${status.code}</code></p>` : nothing}
    <div class="line">
      ${button('e2ee-setup', 'Generate E2EE keys', false)} ${button('e2ee-rot', 'Rotate (new keys)', true)}
    </div>
  </section>`
