/** What a world passes on to others that trust it: the program and the page, signed with the token that both know. */
import { createHash, createHmac, timingSafeEqual } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { clientUpdateOk } from '../../../common/client-files.ts'
import { fields, raw, text } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { clientBundleFiles, placeOf } from './client-files.ts'

export const UPDATE_FILES: readonly string[] = [
  'server.js',
  'package.json',
  'version.json',
  'public/index.html',
  'public/app.js',
  'public/styles.css',
  'host-tunnel.ps1',
  'host-network.ps1',
  'Brimlake-Background.ps1',
  'install-autostart.ps1',
  'stop-background.ps1',
  'run-background.bat',
  'README.md',
  '.env.example',
]

/** In base64. */
const LONGEST = 24 * 2 ** 20

/** What hosts choose for themselves, or install apart. */
const OWN = /^public\/(roms|love|vendor\/emulator)\//

/** The page is made of many files that name one another: without the rest, its script would find nothing. */
const isUpdate = (path: string) => UPDATE_FILES.includes(path) || (clientUpdateOk(path) && !OWN.test(path))

/** Where a file of an update belongs, or undefined for one that no update may touch. */
export const safeUpdatePath = (world: World, path: string) => (isUpdate(path) ? placeOf(world, path) : undefined)

export interface BundledFile {
  path: string
  /** The file's bytes in base64. */
  content: string
  /** Of that text, not of the bytes. */
  sha256: string
}

const hashOf = (content: string) => createHash('sha256').update(content).digest('hex')

function signatureOf(token: string, version: string, files: readonly BundledFile[]) {
  const list = files.map(({ path, sha256 }) => `${path}:${sha256}`).join('|')
  return createHmac('sha256', token).update(`${version}|${list}`).digest('hex')
}

export async function makeBundle(world: World) {
  const { version, updateToken } = world.settings
  const paths = new Set([...UPDATE_FILES, ...(await clientBundleFiles(world)).filter(isUpdate)])
  const files: BundledFile[] = []
  for (const path of paths) {
    const content = await readFile(placeOf(world, path), 'base64').catch(() => undefined)
    if (content !== undefined && content.length <= LONGEST) files.push({ path, content, sha256: hashOf(content) })
  }
  return { app: 'Brimlake', version, files, sig: signatureOf(updateToken, version, files) }
}

/** The files of a bundle that its source signed just so; undefined for any other. Nobody signs without a token. */
export function signedFiles(token: string, bundle: unknown): readonly BundledFile[] | undefined {
  const { version, files, sig } = fields(bundle)
  if (!token || !Array.isArray(files)) return undefined
  const read = files.map((file) => {
    const { path, content, sha256 } = fields(file)
    return { path: text(path, 500), content: raw(content), sha256: raw(sha256) }
  })
  if (read.some(({ content, sha256 }) => hashOf(content) !== sha256)) return undefined
  const [given, right] = [raw(sig), signatureOf(token, raw(version), read)].map((words) => Buffer.from(words))
  return given && right && given.length === right.length && timingSafeEqual(given, right) ? read : undefined
}

/** Whether a file is one that this world lets updates replace. */
export const isTaken = ({ path, content }: BundledFile) => isUpdate(path) && content.length <= LONGEST
