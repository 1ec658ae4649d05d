/** Hands a world's video or sound to the system's own player. */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Shell, updLog } from '../shell.ts'
import { MOST_BYTES, timeMark } from './packs.ts'
import { isPrivateHost } from './private-address.ts'

const MEDIA = /^\/uploads\/([\w.-]+\.(?:mp4|webm|mov|m4v|mp3|wav|ogg|opus|flac))$/i

/** The upload's name, when it is one of a known world. */
function nameOf({ settings }: Shell, given: string) {
  if (!URL.canParse(given)) return undefined
  const { protocol, hostname, pathname } = new URL(given)
  const isKnown = isPrivateHost(hostname) || settings.updateWorlds.some((world) => new URL(world).hostname === hostname)
  return isKnown && /^https?:$/.test(protocol) ? MEDIA.exec(pathname)?.[1] : undefined
}

export async function playExternal(shell: Shell, given: unknown) {
  const url = String(given ?? '')
  const name = nameOf(shell, url)
  if (!name) throw new Error('world media files only')
  const answer = await fetch(url)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  if (Number(answer.headers.get('content-length')) > MOST_BYTES) throw new Error('bad media download')
  const bytes = Buffer.from(await answer.arrayBuffer())
  if (!bytes.length || bytes.length > MOST_BYTES) throw new Error('bad media download')
  const file = join(shell.runtime.folders.temp, `brimlake-${timeMark()}-${name}`)
  await writeFile(file, bytes)
  const fault = await shell.runtime.openFile(file)
  if (fault) throw new Error(fault)
  updLog(shell, `media-external ${new URL(url).pathname.slice(0, 120)}`)
  return { ok: true } as const
}
