/** Where drawn animations play: each only while it can be seen. */
import { html, noChange, nothing } from 'lit-html'
import { Directive, directive, type ElementPart } from 'lit-html/directive.js'
import type { KnownUser } from '../page/state.ts'
import { perkOf } from './perks.ts'

const LOTTIE = /^(https?:\/\/|\/uploads\/|\/lottie\/).*\.json([?#].*)?$/i
export const isLottie = (url = '') => (LOTTIE.test(url) ? url : '')

/** Someone's own animation around their avatar. */
export const lottieUrl = ({ lottie }: Partial<KnownUser>) => isLottie(lottie)

/** A banner that people of this world made may be an animation. */
const inBanner = (id = '') => /^url\("([^"]+)"\)/.exec(perkOf(id)?.css ?? '')?.[1]
/** What plays behind their banner. */
export const bannerLotUrl = ({ bannerLottie, banner }: Partial<KnownUser>) =>
  isLottie(bannerLottie) || isLottie(inBanner(banner))

/** What plays over a decoration: a file that comes with the world, or that its shop keeps. */
export function decoLotUrl(perkId: string | undefined) {
  const { kind, lot = '' } = perkOf(perkId) ?? {}
  return kind === 'deco' && /^\/(uploads\/)?lottie\/.*\.json$/i.test(lot) ? lot : ''
}

/** The file of an animation that is sold by itself. */
export const lotFile = (perkId: string) => perkId.replace(/^lot_([a-z]+)_([a-z]+)_(.+)$/, '/lottie/$1/$2-$3.json')

/** What each place is to play, and how to end what plays there. */
const slots = new WeakMap<Element, { url: string; end?: () => void }>()

async function start(element: HTMLElement) {
  const slot = slots.get(element)
  if (!slot || slot.end) return
  let isOver = false
  slot.end = () => {
    isOver = true
  }
  const { playLottie } = await import('./lottie-player.ts')
  const end = isOver ? undefined : await playLottie(element, slot.url)
  if (isOver) end?.()
  else if (end) slot.end = end
  // What lies beneath it shows instead.
  else element.dataset.failed = ''
}

function stop(element: Element) {
  const slot = slots.get(element)
  slot?.end?.()
  if (slot) slot.end = undefined
}

const seen = new IntersectionObserver(
  (changes) => {
    for (const { target, isIntersecting } of changes) {
      if (!isIntersecting) stop(target)
      else if (target instanceof HTMLElement) start(target).catch(() => stop(target))
    }
  },
  { rootMargin: '200px' },
)

class Played extends Directive {
  override render(_url: string) {
    return noChange
  }

  override update({ element }: ElementPart, [url]: [string]) {
    if (slots.get(element)?.url === url) return noChange
    stop(element)
    slots.set(element, { url })
    if (element instanceof HTMLElement) delete element.dataset.failed
    // Observed anew, it is looked at once more, also when it did not move.
    seen.unobserve(element)
    seen.observe(element)
    return noChange
  }
}
const played = directive(Played)

/** A place for an animation. It takes no clicks, and those who can't see it miss nothing. */
export const lottieSlot = (url: string, look = '') =>
  url ? html`<i class="lottie ${look}" aria-hidden="true" ${played(url)}></i>` : nothing

/** An animation flies over the page once. */
export async function playLottieBurst(url: string, ms?: number) {
  const { flyOver } = await import('./lottie-player.ts')
  return flyOver(url, ms)
}
