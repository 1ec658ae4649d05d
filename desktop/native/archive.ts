/** Unpacks a zip archive into a folder, and nothing of it beside that folder. */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, isAbsolute, join, relative } from 'node:path'
import { promisify } from 'node:util'
import { inflateRaw } from 'node:zlib'

const inflate = promisify(inflateRaw)

const END = 0x06054b50
const ENTRY = 0x02014b50
const PACKED = 8

/** The list of what it holds stands at its end, behind which may follow a comment. */
function endOf(archive: Buffer) {
  for (let at = archive.length - 22; at >= Math.max(0, archive.length - 22 - 0xffff); at--)
    if (archive.readUInt32LE(at) === END) return at
  throw new Error('no archive')
}

export async function unpack(archive: Buffer, folder: string) {
  const end = endOf(archive)
  let at = archive.readUInt32LE(end + 16)
  for (let left = archive.readUInt16LE(end + 10); left > 0; left--) {
    if (archive.readUInt32LE(at) !== ENTRY) throw new Error('broken archive')
    const [packed, size] = [archive.readUInt32LE(at + 20), archive.readUInt32LE(at + 24)]
    const nameLength = archive.readUInt16LE(at + 28)
    const name = archive.toString('utf8', at + 46, at + 46 + nameLength).replaceAll('\\', '/')
    const place = join(folder, name)
    const way = relative(folder, place)
    if (way.startsWith('..') || isAbsolute(way) || name.includes(':')) throw new Error('entry outside of the folder')
    const header = archive.readUInt32LE(at + 42)
    const start = header + 30 + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28)
    const bytes = archive.subarray(start, start + packed)
    if (name.endsWith('/')) await mkdir(place, { recursive: true })
    else {
      await mkdir(dirname(place), { recursive: true })
      const isPacked = archive.readUInt16LE(at + 10) === PACKED
      const whole = isPacked ? await inflate(bytes, { maxOutputLength: Math.max(1, size) }) : bytes
      if (whole.length !== size) throw new Error('broken archive')
      await writeFile(place, whole)
    }
    at += 46 + nameLength + archive.readUInt16LE(at + 30) + archive.readUInt16LE(at + 32)
  }
}
