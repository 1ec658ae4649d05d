/** Drawn animations of one's own: brought from the web, made in the studio, picked from the gallery, offered to the shop. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { fieldAt, fieldsOf, fill, typedAt, written } from '../page/fields.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'
import { boughtAnimation, bringsBanners, bringsFrames } from './art-rights.ts'

/**
 * Builds the part of the profile form that holds the two animation addresses and the buttons that
 * fill them. Import, studio, gallery and ready backgrounds all end in putting an address into a
 * field, and it is saving the profile that applies it; a studio piece that is worn at once is the
 * exception. On saving, lottieIn reads the fields from the form, and checkLottie compares what was
 * asked with the user's record. Which fields exist depends on what the user may bring or has
 * bought, so the reading side copes with absent ones.
 */
const { line } = fieldsOf('set')

/** Each kind with its field, as the form and as the record have it. */
const FIELDS = { avatar: 'lottie-url', banner: 'bannerlot-url' } as const
type Place = keyof typeof FIELDS

/**
 * The avatar's field becomes set-lottie-url. Filling, reading and finding a field all go by this
 * id, so its prefix must stay the one given to fieldsOf above.
 */
const fieldId = (place: Place) => `set-${FIELDS[place]}`
const fillLottie = (place: Place, url: string) => fill(fieldId(place), url)

/** What the form says of animations; nothing where it has no such fields. */
export const lottieIn = (data: FormData): Pick<SelfUser, 'lottie' | 'bannerLottie'> => ({
  ...(data.has(FIELDS.avatar) && { lottie: written(data, FIELDS.avatar) }),
  ...(data.has(FIELDS.banner) && { bannerLottie: written(data, FIELDS.banner) }),
})

/** The world keeps what was there before an animation that they may not wear. */
export function checkLottie({ lottie = '', bannerLottie = '' }: SelfUser, asked: ReturnType<typeof lottieIn>) {
  // A field that the form did not have is undefined in what was asked, falls back to the record's
  // value and so never counts as refused. A record without an animation counts as blank, which
  // equals a field left blank.
  if ((asked.lottie ?? lottie) !== lottie || (asked.bannerLottie ?? bannerLottie) !== bannerLottie)
    toast('⚠️ That animation was not taken: it must be a .json file, and needs a perk — see 💎 Shop')
}

/**
 * The failure of the work is caught inside, so it is told once, with its own beginning such as
 * "Import failed: …", and attempt sees a call that ended well.
 */
async function waiting(button: EventTarget | null, failed: string, work: () => Promise<void>) {
  await attempt(() => work().catch((error) => toast(`${failed}: ${wordsOf(error)}`)), button)
}

/**
 * The button is taken from the event at once, because the browser empties currentTarget when the
 * event has been handled, which is before the answer comes.
 */
async function importLottieUrl({ currentTarget }: Event) {
  const url = typedAt(fieldId('avatar'))
  // Only https counts, and .json must end the address or stand right before a query or fragment,
  // in upper or lower case: x.json?v=2 passes, x.json.zip does not.
  if (!/^https:\/\/.+\.json([?#].*)?$/i.test(url)) return toast('Paste an https://…json URL in the Lottie field first')
  toast('Importing Lottie — fetching + safety-checking…')
  await waiting(currentTarget, 'Import failed', async () => {
    // The path from the answer replaces the typed address in the field, so a later save sends the
    // imported copy and not the address on the web.
    const { path, stripped } = await api<{ path: string; stripped: number }>('POST', '/api/lottie/import', { url })
    fillLottie('avatar', path)
    // Nothing is said for 0, "(1 expression stripped)" for 1, and the plural from 2 on.
    const cleaned = stripped ? ` (${stripped} expression${stripped === 1 ? '' : 's'} stripped)` : ''
    toast(`Imported first-party${cleaned} — save the profile to wear it`)
  })
}

/**
 * A worn of null means that the animation was made but not put on. Its text is not used, only
 * whether there is one; the address comes from path.
 */
interface Made {
  path: string
  builder: string
  palette: string
  worn: string | null
}

/**
 * Takes the place first and gives back the click handler, so one function serves both the avatar's
 * and the banner's button.
 */
const studioMake =
  (wear: Place) =>
  async ({ currentTarget }: Event) => {
    const prompt = typedAt('set-studio-prompt')
    if (!prompt) return toast('Describe the deco first (e.g. "pink sakura storm")')
    toast('✨ Studio composing…')
    await waiting(currentTarget, 'Studio failed', async () => {
      const { path, builder, palette, worn } = await api<Made>('POST', '/api/lottie/studio', { prompt, wear })
      // When the world has already put it on, the field and the known record must both follow.
      // With the old address left in the field, the next save of the profile would send that one
      // again. When it is not worn, the message still names the path.
      if (worn) {
        fillLottie(wear, path)
        knowSelf(wear === 'banner' ? { bannerLottie: path } : { lottie: path })
      }
      toast(`✨ Made ${builder} in ${palette}${worn ? ' — worn now, check your profile' : ''} (${path})`)
    })
  }

/**
 * Ties the kind that a proposal is sent under to the field that its address is read from, and to
 * what is said when that field holds no imported file.
 */
const KINDS = {
  deco: { place: 'avatar', missing: 'Put an imported Lottie in the Lottie field first (Import URL or Studio)' },
  banner: {
    place: 'banner',
    missing: 'Put an imported background in the Animated profile background field first (Import URL or Studio)',
  },
} as const

const proposeToShop =
  (kind: keyof typeof KINDS) =>
  async ({ currentTarget }: Event) => {
    const { place, missing } = KINDS[kind]
    const path = typedAt(fieldId(place))
    // Only files under /uploads/lottie/ can be proposed. An outside address, or a ready background
    // from /lottie/curated/, gets the hint instead.
    if (!/^\/uploads\/lottie\/.+\.json([?#].*)?$/i.test(path)) return toast(missing)
    const asked = `Name this ${kind} (3-40 chars, your @name is credited)`
    // Cancelling and a name of nothing but spaces both end here without a message, and nothing is
    // sent.
    const name = (await inputModal('Propose shop item', asked))?.trim()
    if (!name) return
    const sent = await attempt(() => api('POST', '/api/shop/proposals', { kind, path, name }), currentTarget)
    if (sent) toast('🧩 Proposed — staff review it in the shop. You keep wearing it meanwhile.')
  }

/**
 * The gallery's code is loaded on the first click, so the form does without it until then. What is
 * picked goes to the avatar's field, never to the banner's.
 */
const openGallery = async () =>
  (await import('./lottie-gallery.ts')).openLottieGallery((url) => fillLottie('avatar', url))

/**
 * A blank id leaves the attribute out altogether, so the background buttons, which have none, do
 * not share one.
 */
const button = (id: string, words: string, run: (event: Event) => unknown) =>
  html`<button type="button" class="small" id=${id || nothing} @click=${run}>${label(words)}</button>`

/**
 * The first of each pair is a file name without folder and ending: snowcation becomes
 * /lottie/curated/snowcation.json when its button is drawn.
 */
const BACKGROUNDS = [
  ['lf_confetti', '🎉 Confetti BG'],
  ['snowcation', '❄ Snow BG'],
  ['lf_rainbow', '🌈 Rainbow BG'],
] as const

/** The profile's preview follows what is typed, and what is put there. */
const put = (place: Place, url: string, words: string) => () => {
  fillLottie(place, url)
  // Setting a value from code fires no input event, so one is sent by hand. It has to bubble to
  // reach listeners further up, and to come after the filling so that they read the new value.
  fieldAt(fieldId(place))?.dispatchEvent(new Event('input', { bubbles: true }))
  toast(words)
}

/**
 * Whoever may not bring frames and has bought no animation gets nothing at all, even with the
 * right to banners. A bought animation alone gives the avatar's field with the gallery and Clear;
 * bringing frames adds import, proposal and studio. The studio's banner button needs both rights.
 */
export function lottieForm(user: SelfUser) {
  const mayBring = bringsFrames()
  const mayBack = bringsBanners()
  if (!mayBring && !boughtAnimation()) return nothing
  return html`
    ${line(FIELDS.avatar, 'Lottie vector deco', user.lottie, { most: 500, hint: 'https://…json' })}
    <div class="line">
      ${button('set-lottie-browse', '🎬 Browse 200 animations', openGallery)}
      ${
        mayBring
          ? html`${button('set-lottie-import', '⬇ Import URL (no rot)', importLottieUrl)}${button('set-lottie-propose', '📤 Propose to shop', proposeToShop('deco'))}`
          : nothing
      }
      ${button('set-lottie-clear', 'Clear', put('avatar', '', 'Lottie cleared — save the profile to apply'))}
    </div>
    ${
      mayBack
        ? html`
          ${line(FIELDS.banner, 'Animated profile background', user.bannerLottie, { most: 500, hint: 'https://…json' })}
          <div class="line">
            ${BACKGROUNDS.map(([file, words]) => button('', words, put('banner', `/lottie/curated/${file}.json`, 'Background picked — save the profile to wear it')))}
            ${button('set-bannerlot-propose', '📤 Propose to shop', proposeToShop('banner'))}
            ${button('set-bannerlot-clear', 'Clear', put('banner', '', 'Background cleared — save the profile to apply'))}
          </div>`
        : nothing
    }
    ${
      mayBring
        ? html`
          ${line('studio-prompt', 'Animation studio', '', { most: 140, hint: 'pink sakura storm' })}
          <div class="line">
            ${button('set-studio-make', '✨ Make avatar deco', studioMake('avatar'))}
            ${mayBack ? button('set-studio-makebg', '✨ Make profile BG', studioMake('banner')) : nothing}
          </div>`
        : nothing
    }
    <p class="hint">Save profile applies both fields.</p>`
}
