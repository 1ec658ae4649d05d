/** Asking for what is on the person's screen. */

/** As good as it may be. */
export interface ScreenQuality {
  width: number
  height: number
  frameRate: number
}

export type Surface = 'window' | 'monitor'

/** How the desktop application is asked for one of the sources that it listed. */
interface DesktopTrack extends MediaTrackConstraints {
  mandatory: Readonly<Record<string, string | number>>
}

export function desktopStream(id: string, { width, height, frameRate }: ScreenQuality) {
  const source = { chromeMediaSource: 'desktop', chromeMediaSourceId: id }
  const limits = { minWidth: 640, maxWidth: width, maxHeight: height, maxFrameRate: frameRate }
  const audio: DesktopTrack = { mandatory: { chromeMediaSource: 'desktop' } }
  const limited: DesktopTrack = { mandatory: { ...source, ...limits } }
  const plain: DesktopTrack = { mandatory: source }
  const { mediaDevices } = navigator
  return mediaDevices
    .getUserMedia({ audio, video: limited })
    .catch(() => mediaDevices.getUserMedia({ audio: false, video: plain }))
}

/** The browser asks what to share. Where it can't prefer that kind, any will do. */
export async function pickedStream(displaySurface: Surface, { width, height, frameRate }: ScreenQuality) {
  const video = { width: { ideal: width }, height: { ideal: height }, frameRate: { ideal: frameRate } }
  const { mediaDevices } = navigator
  try {
    return await mediaDevices.getDisplayMedia({ audio: true, video: { ...video, displaySurface } })
  } catch (error) {
    if (!(error instanceof Error) || error.name !== 'OverconstrainedError') throw error
    return mediaDevices.getDisplayMedia({ audio: true, video })
  }
}

/** What a player shows at this moment. */
export async function pictureOf(player: HTMLVideoElement) {
  const { videoWidth: width, videoHeight: height } = player
  const canvas = Object.assign(document.createElement('canvas'), { width: width || 1280, height: height || 720 })
  canvas.getContext('2d')?.drawImage(player, 0, 0, canvas.width, canvas.height)
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  if (!picture) throw new Error('nothing to see there')
  return picture
}
