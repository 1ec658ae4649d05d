/** Songs and intros are made playable while they are uploaded: their owner hears them at once. */
import { rename } from 'node:fs/promises'
import { isSafeAudio, isSafeVideo, renditionOf } from '../../../common/media.ts'
import type { World } from '../../core/world.ts'
import { clear, discard, fileOf, sizeOf, together } from './files.ts'
import { probeMedia } from './probe.ts'
import { ffmpeg } from './programs.ts'
import { toLines } from './renditions.ts'

const BIGGEST = 100 * 1_048_576
const LONGEST = 600

const converting = together<string | undefined>()

/** Whether anything but a profile's tracks, which follow the copy, leads to the upload. Anyone may play anyone's. */
const isUsed = ({ store }: World, url: string) =>
  store.messages.some(
    ({ attachments, content }) => content.includes(url) || attachments.some((own) => own.url === url),
  ) ||
  store.users.some(({ pronun }) => pronun === url) ||
  store.guilds.some(
    ({ soundpacks = [], channels }) =>
      soundpacks.some(({ sounds }) => sounds.some((own) => own.url === url)) ||
      channels.some(({ nowPlaying, queue = [] }) => [nowPlaying, ...queue].some((own) => own?.url === url)),
  )

/** Makes the copy that takes the upload's place. Whatever else shows or plays the upload itself keeps it. */
async function convert(world: World, url: string, ending: string, how: readonly string[], timeout?: number) {
  const file = fileOf(world, url)
  const final = renditionOf(file, ending)
  const part = `${final}.part`
  try {
    await ffmpeg(world, file, how, part, timeout)
    if (!(await sizeOf(part))) throw new Error('empty encode')
    await rename(part, final)
  } catch {
    await clear(part)
    return undefined
  }
  if (!isUsed(world, url)) await discard(world, url)
  return renditionOf(url, ending)
}

async function toConvert(world: World, url: string) {
  const file = fileOf(world, url)
  const size = await sizeOf(file)
  return size && size <= BIGGEST ? probeMedia(world, file) : undefined
}

const extensionOf = (url: string) => /\.([a-z0-9]+)$/i.exec(url)?.[1] ?? ''

/** The converted video's address; nothing when it played already or can't be converted. */
export const normalizeSongVideo = (world: World, url: string) =>
  converting(world, fileOf(world, url), async () => {
    const probe = await toConvert(world, url)
    if (!probe || isSafeVideo(probe, extensionOf(url)) || probe.duration > LONGEST) return undefined
    const how = [...toLines(720), '-c:a', 'aac', '-b:a', '128k', '-movflags', '+faststart', '-f', 'mp4']
    return convert(world, url, '.norm.mp4', how)
  })

/** The same for a song. */
export const normalizeSongAudio = (world: World, url: string) =>
  converting(world, fileOf(world, url), async () => {
    const probe = await toConvert(world, url)
    if (!probe?.audio || isSafeAudio(probe)) return undefined
    const how = ['-vn', '-c:a', 'libmp3lame', '-b:a', '128k', '-f', 'mp3']
    return convert(world, url, '.norm.mp3', how, 90_000)
  })
