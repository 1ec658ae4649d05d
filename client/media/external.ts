/** Hands a video or a sound to the device's own player. */
import { desktopAlerts } from '../page/desktop.ts'
import { fmtSize } from '../page/format.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { askFor } from './ranges.ts'

declare global {
  /** Offered by the phone application. */
  var BrimlakeMedia:
    | {
        /** Answers `opened`, `queued`, `error:` and why, or anything else when it can't. */
        playSaved?(url: string, name: string): string
      }
    | undefined
}

const MOST = 500 * 2 ** 20

const whole = (url: string) =>
  url.startsWith('/uploads/') ? (S.apiBase || location.origin).replace(/\/$/, '') + url : url

/** Whether the phone took it, or said why not. */
function playOnPhone(url: string) {
  const { BrimlakeMedia: phone } = globalThis
  if (!phone?.playSaved) return false
  try {
    const answer = phone.playSaved(url, url.split('/').at(-1)?.slice(0, 80) || 'brimlake-media')
    if (answer === 'opened') toast('▶️ Playing saved copy')
    else if (answer === 'queued') toast('⬇️ Saving to device — opens when ready, instant next time')
    else if (answer?.startsWith('error:')) toast(`⚠️ ${answer.slice('error:'.length)}`)
    else return false
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  }
  return true
}

export async function playExternal(given: string) {
  const url = whole(given)
  if (playOnPhone(url)) return
  const desktop = desktopAlerts()
  if (!desktop?.playExternal) {
    open(url, '_blank', 'noopener')
    return
  }
  toast('⬇️ Fetching for system player…')
  const { size } = await askFor(url).catch(() => ({ size: 0 }))
  if (size > MOST) {
    toast(`⚠️ ${fmtSize(size)} — too big to hand to the system player. It keeps playing here instead.`)
    return
  }
  try {
    await desktop.playExternal(url)
    toast('▶️ Opened in system player')
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  }
}
