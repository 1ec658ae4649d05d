/** A stream's moving picture: one element for each, which every paint puts back. Its sound plays elsewhere. */
const pictures = new WeakMap<MediaStream, HTMLVideoElement>()

function elementFor(stream: MediaStream) {
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, srcObject: stream })
  // The media server's library would have it heard.
  video.addEventListener('volumechange', () => {
    if (!video.muted) video.muted = true
  })
  pictures.set(stream, video)
  return video
}

export function picture(stream: MediaStream) {
  const video = pictures.get(stream) ?? elementFor(stream)
  if (video.srcObject !== stream) video.srcObject = stream
  // It stops whenever it leaves the page.
  if (video.paused) video.play().catch(() => {})
  return video
}
