/** The installers that a world hands out, and what its release process says of them. */
import { readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { fields, raw } from '../../core/read.ts'
import { memory, type World } from '../../core/world.ts'

/** What is linked, and the file behind it. */
export const DL_ALIAS = {
  android: 'brimlake-android-latest.apk',
  windows: 'brimlake-setup-latest.exe',
  gamecube: 'whinecube-pack.zip',
  dolphin: 'dolphin-pack.zip',
}
export type Alias = keyof typeof DL_ALIAS
export const APPS = ['android', 'windows'] as const
export type App = (typeof APPS)[number]

type Manifest = Readonly<Record<string, unknown>>

const lastGood = memory((): { manifest: Manifest } => ({ manifest: {} }))

export const downloadsIn = ({ settings }: World) => join(settings.publicDir, 'downloads')

async function read(world: World): Promise<Manifest | undefined> {
  try {
    return fields(JSON.parse(await readFile(join(downloadsIn(world), 'manifest.json'), 'utf8')))
  } catch {
    return undefined
  }
}

/** While the file is being replaced, what it said before counts. */
export async function dlManifest(world: World) {
  const own = lastGood(world)
  own.manifest = (await read(world)) ?? own.manifest
  return own.manifest
}

/** What it says of one download: bare file names, and the hash in small letters. */
export function entryOf(manifest: Manifest, alias: string) {
  const { file, versioned, sha256 } = fields(Object.hasOwn(manifest, alias) ? manifest[alias] : undefined)
  return {
    file: basename(raw(file, 200)),
    versioned: basename(raw(versioned, 200)),
    sha256: raw(sha256, 64).toLowerCase(),
  }
}

/** How the version of a file is called in the statistics. */
export async function dlManifestVer(world: World, file: string) {
  const manifest = (await read(world)) ?? {}
  const { version, versionCode } = fields(manifest[/android/i.test(file) ? 'android' : 'windows'])
  if (/android/i.test(file)) return versionCode ? `v${raw(versionCode, 20)}` : raw(version, 40)
  return manifest.windows ? `v${raw(version, 40)}` : ''
}
