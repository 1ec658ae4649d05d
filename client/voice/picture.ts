/** A stream's moving picture: one element for each, which every paint puts back. Its sound plays elsewhere. */
const pictures = new WeakMap<MediaStream, HTMLVideoElement>()

export function picture(stream: MediaStream) {
  const known = pictures.get(stream)
  const video =
    known ?? Object.assign(document.createElement('video'), { muted: true, playsInline: true, srcObject: stream })
  pictures.set(stream, video)
  // It stops whenever it leaves the page.
  if (video.paused) video.play().catch(() => {})
  return video
}
