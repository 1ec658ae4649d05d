/** The picture at the top of a profile. Several take turns. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { isStill } from '../page/settings.ts'
import { guildMember, type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { bannerLotUrl, lottieSlot } from '../people/lottie.ts'
import { perkOf } from '../people/perks.ts'
import { colorOf } from '../people/users.ts'
import { isAddress } from '../people/worn.ts'
import { bannerAttrs } from './worn-profile.ts'

/**
 * Milliseconds that each slide stays up before the next repaint.
 */
const TURN = 6_000
/**
 * Shared by every banner drawn. It only counts up, and profileBanner wraps it by the number of
 * slides.
 */
let turn = 0
let timer = 0

/** They take turns as long as someone looks. */
export function startSlides(isOpen: () => boolean) {
  turn = 0
  // There is one timer for the page, so the old one must go first, or two would both raise turn.
  clearInterval(timer)
  timer = window.setInterval(() => {
    if (!isOpen()) return clearInterval(timer)
    // The timer keeps running here, so the slides move on once motion is allowed again.
    if (isStill()) return
    turn++
    repaint()
  }, TURN)
}

export const bannerOf = ({ id, banner }: KnownUser) =>
  (S.guildId && guildMember(S.guildId, id)?.sbanner) || banner || ''

export const profileBanner = (user: KnownUser, bar: unknown) => {
  const slides = [bannerOf(user), ...(user.bannerSlides ?? [])].filter(Boolean)
  // With three slides, turn 4 shows index 1. With none, the remainder is NaN and the banner is ''.
  const own = slides[turn % slides.length] ?? ''
  const { cls, style } = bannerAttrs(own)
  return html`
    <div id="prof-banner" class="${cls} ${perkOf(user.banner)?.anim ? 'anim-banner' : ''}" style="--own: ${colorOf(user.id)}; ${style}">
      ${isAddress(own) ? html`<img src=${U(own)} alt="">` : nothing}
      ${lottieSlot(bannerLotUrl(user), 'behind')}
      ${bar}
    </div>`
}
