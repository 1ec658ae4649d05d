/** Plays drawn animations. Its library is large: it is fetched when the first one comes into sight. */
import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light.js'
import { lottieHazard } from '../../common/lottie-safety.ts'
import { U } from '../page/address.ts'
import { when } from '../page/announce.ts'
import { isStill } from '../page/settings.ts'

/** Files as they came, the newest last: many people wear the same one. */
const files = new Map<string, Promise<string>>()
const MOST_FILES = 60
const MOST_BYTES = 2_000_000

async function load(address: string) {
  const answer = await fetch(address)
  if (!answer.ok || Number(answer.headers.get('content-length')) > MOST_BYTES) throw new Error('no animation')
  return answer.text()
}

function fileAt(url: string) {
  const address = U(url)
  const file = files.get(address) ?? load(address)
  files.delete(address)
  files.set(address, file)
  file.catch(() => files.delete(address))
  for (const oldest of [...files.keys()].slice(0, Math.max(0, files.size - MOST_FILES))) files.delete(oldest)
  return file
}

/** Some files have a keyframe's single value bare, which the player would pass over. */
function listed(this: { t?: unknown }, key: string, value: unknown) {
  return key === 's' && typeof value === 'number' && typeof this.t === 'number' ? [value] : value
}

const playing = new Set<AnimationItem>()

async function open(element: Element, url: string, loop: boolean) {
  // Each player works on its own copy.
  const animationData: unknown = JSON.parse(await fileAt(url), listed)
  const hazard = lottieHazard(animationData)
  if (hazard) throw new Error(hazard)
  const player = lottie.loadAnimation({
    container: element,
    renderer: 'svg',
    loop,
    autoplay: !isStill(),
    animationData,
  })
  // Drawn as often as its maker drew it, not as often as the screen is.
  player.setSubframe(false)
  if (isStill()) player.goToAndStop(player.totalFrames / 3, true)
  return player
}

/** Plays an animation in an element until told to end it. Answers how; nothing when it can't be played. */
export async function playLottie(element: Element, url: string, loop = true) {
  try {
    const player = await open(element, url, loop)
    playing.add(player)
    return () => {
      playing.delete(player)
      player.destroy()
    }
  } catch (error) {
    console.warn('[brimlake:lottie]', url, error)
    return undefined
  }
}

/** Those who want no motion see each as it is at that moment. */
function follow() {
  for (const player of playing) isStill() ? player.pause() : player.play()
}
when('settingsChanged', follow)
matchMedia('(prefers-reduced-motion: reduce)').addEventListener('change', follow)

const USUAL = 2_600

export async function flyOver(url: string, ms = USUAL) {
  if (!url || isStill()) return false
  const layer = Object.assign(document.createElement('div'), { className: 'fly-by', ariaHidden: 'true' })
  const box = document.createElement('i')
  layer.append(box)
  const player = await open(box, url, false).catch(() => undefined)
  if (!player) return false
  document.body.append(layer)
  const duration = ms || USUAL
  const easing = 'cubic-bezier(.3, .6, .4, 1)'
  box.animate({ translate: ['0', '150vw'] }, { duration, easing, fill: 'forwards' })
  const end = () => {
    clearTimeout(timer)
    layer.remove()
    player.destroy()
  }
  const timer = setTimeout(end, duration + 600)
  player.addEventListener('complete', end)
  return true
}
