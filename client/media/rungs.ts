/** The copies of a video, best first, and which of them a player shows. */
import { isRendition, renditionOf } from '../../common/media.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'

declare global {
  /** What the browser tells of its link, where it does. */
  interface NetworkInformation {
    /** Mbit/s, estimated. */
    downlink?: number
    saveData?: boolean
    type?: string
  }
  interface Navigator {
    readonly connection?: NetworkInformation
  }
}
declare module '../page/state.ts' {
  interface ClientSettings {
    /** The copy that the person wants to see; `auto` when absent. */
    videoQ?: string
  }
}

const RENDITIONS = ['720p', '360p', '240p', '144p'] as const
/** A copy, or the uploaded file itself. */
export type Rung = (typeof RENDITIONS)[number] | 'orig'
export type Quality = Rung | 'auto'
export const QUALITIES: readonly Quality[] = ['auto', ...RENDITIONS, 'orig']

const COPY = /\.(720p|360p|240p|144p)(?=\.(?:mp4|webm)(?:[?#]|$))/i

/** Players start on a light copy, unless the person turned that off. */
export const videoBoostOn = () => lsGet('bm_videoboost') !== '0'

export const qualityOf = (given: string | undefined) => QUALITIES.find((own) => own === given)
export const videoQ = (): Quality => qualityOf(S.settings.videoQ) ?? 'auto'

/** What the link carries. */
export function boostQuality(): Rung {
  const { downlink = 0 } = globalThis.navigator?.connection ?? {}
  if (downlink > 0 && downlink <= 0.6) return '144p'
  return downlink > 0 && downlink <= 1.5 ? '240p' : '360p'
}

const resolved = (quality: Quality): Rung => (quality === 'auto' ? boostQuality() : quality)
export const effVideoQ = () => resolved(videoQ())
export const qualityLabel = (quality = videoQ(), rung = resolved(quality)) =>
  quality === 'auto' ? `auto·${rung}` : rung

/** Browsers keep the answer that a copy isn't there yet: under a new address they ask again. */
export function addBust(url: string) {
  if (url.startsWith('blob:') || !url.includes('/uploads/') || url.includes('bmv=2')) return url
  const [address = '', ...rest] = url.split('#')
  const fragment = rest.length ? `#${rest.join('#')}` : ''
  return `${address}${address.includes('?') ? '&' : '?'}bmv=2${fragment}`
}

/** An upload's address without its extension and what follows it. */
export const stemOf = (url: string) => renditionOf(url.replace(/[?#].*$/s, ''), '')

export const bmvUrl = (origUrl: string, rung: Rung) =>
  rung === 'orig' ? origUrl : addBust(`${stemOf(origUrl)}.${rung}.mp4`)

/** Links to other sites have no copies. */
const isUpload = (url: string) =>
  url.startsWith('/uploads/') || url.startsWith(`${S.apiBase || globalThis.location?.origin}/uploads/`)

/** What a player of that upload begins with. */
export function boostUrl(url: string) {
  const rung = effVideoQ()
  if (!videoBoostOn() || !isUpload(url) || isRendition(url) || rung === 'orig') return url
  return addBust(renditionOf(url, `.${rung}.mp4`))
}

/** The copies to try, in their order: the wanted one may not be made yet. */
export function bmvLadder(quality: Quality): readonly Rung[] {
  const rung = resolved(quality)
  return rung === 'orig' ? [rung] : [...RENDITIONS.slice(RENDITIONS.indexOf(rung)), 'orig']
}

/** The copy that an address names. */
export const rungOf = (url: string): Rung => RENDITIONS.find((own) => own === COPY.exec(url)?.[1]) ?? 'orig'

/** The next lighter copy of what a player shows; empty when there is none. */
export function boostStepSrc(src: string) {
  const rung = rungOf(src)
  const next = rung !== 'orig' && RENDITIONS[RENDITIONS.indexOf(rung) + 1]
  return next && isUpload(src) ? src.replace(COPY, `.${next}`) : ''
}
