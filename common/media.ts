/** Which media play in browsers as they are, and how lighter copies are named. */

export const SONG_SAFE_VIDEO: readonly string[] = ['h264', 'vp8', 'vp9', 'av1']
export const SONG_SAFE_CONTAINER: readonly string[] = ['mp4', 'webm', 'mov', 'm4v']
export const SONG_SAFE_CODECS: readonly string[] = [
  ...['mp3', 'aac', 'vorbis', 'opus', 'flac', 'alac', 'adpcm_ima_wav'],
  ...['pcm_s16le', 'pcm_s16be', 'pcm_s24le', 'pcm_s32le', 'pcm_f32le'],
]

/** Codec names as the probe reports them. */
export interface Codecs {
  audio?: string
  video?: string
}

const plays = (codec: string | undefined) => !codec || SONG_SAFE_CODECS.includes(codec.toLowerCase())

/** `extension` of the container, without its dot. */
export const isSafeVideo = ({ audio, video = '' }: Codecs, extension: string) =>
  SONG_SAFE_CONTAINER.includes(extension.toLowerCase()) && SONG_SAFE_VIDEO.includes(video.toLowerCase()) && plays(audio)

export const isSafeAudio = ({ audio }: Codecs) => plays(audio)

/** Pages that show a player instead of handing out the song. */
const PLAYER_PAGES = /youtube\.com|youtu\.be|soundcloud\.com\/|open\.spotify\.com/i
const PLAYABLE = /\.(mp3|wav|ogg|oga|m4a|mp4|webm|mov|m4v|flac|opus)([?#]|$)/i

/** Whether a link can be a profile's song. */
export const songPlayable = (link: string) =>
  /^(https?:\/\/|\/uploads\/)/.test(link) && !PLAYER_PAGES.test(link) && PLAYABLE.test(link)

const RENDITION = /\.(144p|240p|360p|720p)\.[a-z0-9]+$/i

/** A lighter copy is never made into further ones. */
export const isRendition = (url: string) => RENDITION.test(url.replace(/[?#].*$/s, ''))

/** The address of an upload's lighter copy: its extension makes way for the copy's. */
export function renditionOf(url: string, ending: string) {
  const [, path = url, rest = ''] = /^([^?#]*)(.*)$/s.exec(url) ?? []
  return path.replace(/\.[a-z0-9]+$/i, '') + ending + rest
}
