/** Games as files: how they come in, and what is known of each. The bytes are nobody's business here. */

import type { User } from '../../common/records/user.ts'
import { isSysId, ROM_SYS, type SysId } from '../../common/retro.ts'
import { refuse, type SignedIn } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { dropFile, type Kept, keepFile, managedName } from '../core/managed-storage.ts'
import { raw } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'

export interface SharedRom {
  id: string
  userId: string
  /** The uploader's name then. */
  by: string
  name: string
  sys: SysId
  /** The file's own ending, in lower case. */
  ext: string
  /** Its path below the uploads, or its address in the world that keeps it. */
  file: string
  url: string
  size: number
  at: string
  /** On what trust it was shared: by a member, or by staff. */
  rights: 'community' | true
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Games that members share, oldest first. */
    roms?: readonly SharedRom[]
  }
}

const MOST_BYTES = 64 * 1_024 ** 2
const BLOCKED = new Set('exe msi bat cmd ps1 sh dll sys com scr'.split(' '))

export function romsDb({ store }: World): readonly SharedRom[] {
  store.roms ??= []
  return store.roms
}

export const addressOf = ({ url, file }: SharedRom) => url || `/uploads/${file}`

/** What comes after a name's last dot. Systems pass over dots and blanks at the end, and so does this. */
function endingOf(name: string) {
  const plain = name.slice(-200).replace(/[\s.\p{C}]+$/u, '')
  return (/\.([^.]*)$/.exec(plain)?.[1] ?? '').toLowerCase()
}

interface Upload {
  /** As the uploader calls it. */
  fileName: string
  content: Buffer
}

/**
 * Reads a form whose file is named `rom`. Files that systems run are passed over, as if none had come.
 * Of a file that will be refused anyway nothing is kept: only its length counts.
 */
export async function romUpload({ request }: SignedIn, isWelcome = true) {
  const given = new Map<string, string>()
  let upload: Upload | undefined
  try {
    for await (const part of request.isMultipart() ? request.parts({ limits: { fileSize: MOST_BYTES } }) : []) {
      if (part.type === 'field') given.set(part.fieldname, raw(part.value))
      else {
        const content: Buffer[] = []
        for await (const bytes of part.file) if (isWelcome) content.push(bytes)
        if (part.file.truncated || part.fieldname !== 'rom') throw new Error('not a game')
        const isSafe = part.filename && !BLOCKED.has(endingOf(part.filename))
        if (isSafe) upload = { fileName: part.filename, content: Buffer.concat(content) }
      }
    }
  } catch {
    // The caller may still be sending, and reads no answer before they are through.
    request.raw.unpipe().resume()
    refuse(413, 'ROM must be under 64MB')
  }
  return { given, upload }
}

/** What a game is: as its form says, or else as its file does. */
export function describe(given: ReadonlyMap<string, string>, { fileName }: Upload, longest: number) {
  const ext = endingOf(fileName).slice(0, 20) || 'rom'
  const sys = given.get('sys') ?? ''
  const name = (given.get('name') || fileName || 'rom').replace(/[<>"'`\\]/g, '').trim()
  return {
    ext,
    sys: isSysId(sys) ? sys : (ROM_SYS.get(ext) ?? 'mgba-gb'),
    name: name.slice(0, longest).trim(),
  }
}

type Described = ReturnType<typeof describe>

export const keepRom = (world: World, content: Buffer, { name, ext }: Described) =>
  keepFile(
    world,
    'roms',
    content,
    `${managedName('rom')}.${ext.replace(/[^a-z\d]/g, '').slice(0, 5) || 'rom'}`,
    `${name.slice(0, 30)}.${ext}`,
  )

export const dropRom = (world: World, { file }: Pick<SharedRom, 'file'>) => dropFile(world, 'roms', file)

export function addRom(
  world: World,
  { id, username }: User,
  what: Described & Kept & Pick<SharedRom, 'size' | 'rights'>,
): SharedRom {
  const { name, sys, ext, file, url, size, rights } = what
  const rom = { id: uid('rom'), userId: id, by: username, name, sys, ext, file, url, size, at: now(), rights }
  return add(romsDb(world), rom)
}
