/** Games that no page can play: an emulator that a world brings along runs on this computer. */
import { existsSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { basename, join, win32 } from 'node:path'
import { mayBridge } from '../guard.ts'
import { type Shell, updLog, wordsOf } from '../shell.ts'
import { sha256 } from '../updates/files.ts'
import { download, report, rest } from '../updates/progress.ts'
import { bare, getJson } from '../updates/sources.ts'
import { unpack } from './archive.ts'
import { isSafeWay } from './private-address.ts'

interface NativePack {
  executable: string
  words: (rom: string) => string[]
}

/** Each lies in the folder that is called like it, and in the world's list under the same name. */
export const NATIVE_PACKS: Readonly<Record<string, NativePack>> = {
  gamecube: { executable: 'WhineCube.exe', words: (rom) => [rom] },
  dolphin: { executable: 'Dolphin.exe', words: (rom) => ['/b', '/e', rom] },
}

export const MOST_BYTES = 500 * 2 ** 20
const ROM = /\.(iso|gcm|dol|elf|ciso)$/i
const ROM_URL = /\.(iso|gcm|dol|elf|ciso)($|[?#])/i
const WRONG_ROM = 'GameCube ROMs only (.iso/.gcm/.dol/.elf)'

export const timeMark = () => Date.now().toString(36)

function packOf(pack: unknown) {
  const name = String(pack)
  const known = Object.hasOwn(NATIVE_PACKS, name) ? NATIVE_PACKS[name] : undefined
  if (!known) throw new Error('unknown native pack')
  return { ...known, name }
}

/**
 * The world that offers a program also says what its hash is, so someone has to vouch for the world: the default worlds
 * and this computer's own are known, any other one is the person's choice.
 */
async function isTrusted(shell: Shell, world: string, executable: string) {
  if (shell.settings.updateWorlds.includes(world) || mayBridge(shell, world)) return true
  const { host } = new URL(world)
  const text = `${host} offers the program ${executable} for this game. It will run on this computer: go on only if you trust whoever runs that world.`
  return shell.runtime.ask('Brimlake', text, 'Run it')
}

/** An installed one is used as it is. */
export async function ensureNativePack(shell: Shell, given: unknown, pack: unknown) {
  const { executable, name } = packOf(pack)
  const dir = join(shell.runtime.folders.userData, 'native', name)
  const exe = join(dir, executable)
  if (existsSync(exe)) return { dir, exe }
  const world = bare(String(given ?? ''))
  if (!/^https?:\/\/.{4,}/i.test(world) || !isSafeWay(world)) throw new Error('world must be https (or local LAN)')
  if (!(await isTrusted(shell, world, executable))) throw new Error('not installed — you declined the program')
  report(shell, { phase: 'downloading', done: 0, total: 1, from: world })
  try {
    const entry: unknown = Reflect.get(await getJson(`${world}/downloads/manifest.json`), name)
    const { sha256: told }: { sha256?: unknown } = Object(entry)
    if (!told) throw new Error('world has no emulator pack')
    const archive = await download(shell, world, `${world}/dl/${name}`, 0, MOST_BYTES)
    if (!archive.length) throw new Error('empty pack')
    if (sha256(archive) !== String(told).toLowerCase()) throw new Error('pack hash mismatch — refused')
    await mkdir(dir, { recursive: true })
    await unpack(archive, dir).catch((error) => {
      throw new Error('unpack failed', { cause: error })
    })
    if (!existsSync(exe)) throw new Error('pack unpacked but exe missing')
  } catch (error) {
    rest(shell)
    throw error
  }
  report(shell, { phase: 'done', done: 1, total: 1 })
  return { dir, exe }
}

/** What someone picked, without the signs that paths can't hold. */
async function stagePicked(dir: string, given: object) {
  const { name, data }: { name?: unknown; data?: unknown } = given
  const plain =
    String(name || '')
      .replace(/[\\/:*?"<>|\0]/g, '')
      .slice(0, 80) || 'game.iso'
  if (!ROM.test(plain)) throw new Error(WRONG_ROM)
  const bytes = ArrayBuffer.isView(data) || data instanceof ArrayBuffer ? bytesOf(data) : Buffer.alloc(0)
  if (!bytes.length || bytes.length > MOST_BYTES) throw new Error('bad ROM bytes')
  const file = join(dir, `rom-${timeMark()}-${plain}`)
  await writeFile(file, bytes)
  return file
}

const bytesOf = (data: ArrayBufferView | ArrayBuffer) =>
  data instanceof ArrayBuffer ? Buffer.from(data) : Buffer.from(data.buffer, data.byteOffset, data.byteLength)

async function stageDownloaded(dir: string, url: string) {
  if (!isSafeWay(url)) throw new Error('ROM URLs must be https (or local LAN)')
  if (!ROM_URL.test(url)) throw new Error(WRONG_ROM)
  const answer = await fetch(url)
  if (!answer.ok) throw new Error(`ROM download HTTP ${answer.status}`)
  if (Number(answer.headers.get('content-length')) > MOST_BYTES) throw new Error('bad ROM download')
  const bytes = Buffer.from(await answer.arrayBuffer())
  if (!bytes.length || bytes.length > MOST_BYTES) throw new Error('bad ROM download')
  const file = join(dir, `rom-${timeMark()}.iso`)
  await writeFile(file, bytes)
  return file
}

/** The game's file on this computer. */
async function romFile(dir: string, rom: unknown) {
  if (!rom) throw new Error('no ROM given')
  if (typeof rom === 'object') return stagePicked(dir, rom)
  const text = String(rom)
  if (/^([a-z]:\\|\\\\)/i.test(text) && existsSync(text)) return text
  if (/^https?:\/\//i.test(text)) return stageDownloaded(dir, text)
  throw new Error('pick a local ROM file or paste a URL')
}

export async function launchNative(shell: Shell, world: unknown, pack: unknown, rom: unknown) {
  const { name, words } = packOf(pack)
  const { dir, exe } = await ensureNativePack(shell, world, pack)
  const file = await romFile(dir, rom)
  try {
    await shell.runtime.start(exe, words(file), dir)
  } catch (error) {
    throw new Error(`launch failed: ${wordsOf(error)}`)
  }
  updLog(shell, `native launch ${name} rom=${basename(win32.basename(file))}`)
  return { ok: true, launched: true } as const
}
