/** Sticker packs: pictures that someone shares under a short code, for others to put on their own shelf. */
import { randomBytes } from 'node:crypto'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { fields, raw } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'

interface StickerPack {
  id: string
  code: string
  name: string
  urls: readonly string[]
  by: string
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    stickerpacks?: readonly StickerPack[]
  }
}

/** Without signs that look alike. */
const SIGNS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'
const MOST_IN_PACK = 12
const MOST_ON_SHELF = 60

/**
 * A byte picks one of the 31 signs by its remainder: 40 % 31 is 9, which gives K. Four signs make
 * 923 521 codes, few enough that the caller has to check for one already taken.
 */
const freshCode = () => Array.from(randomBytes(4), (byte) => SIGNS[byte % SIGNS.length]).join('')

export function stickerPacks(world: World) {
  const { http } = world
  const all = () => (world.store.stickerpacks ??= [])
  const withCode = (code: string) => all().find((pack) => pack.code === code)

  http.post('/api/stickerpacks', ({ me, body }) => {
    const given = fields(body)
    const name = raw(given.name, 40)
    // Addresses are filtered before the list is cut, so unusable ones take up none of the twelve
    // places.
    const urls = (Array.isArray(given.urls) ? given.urls : [])
      .map((url) => raw(url, 500))
      .filter((url) => /^(https?:\/\/|\/uploads\/)/.test(url))
      .slice(0, MOST_IN_PACK)
    if (!name.trim() || !urls.length) refuse(400, 'name + at least one image URL required')
    let code = freshCode()
    // withCode returns the first match, so a second pack under the same code could never be
    // redeemed.
    while (withCode(code)) code = freshCode()
    add(all(), { id: uid('sp'), code, name, urls, by: me.id, at: now() })
    world.save()
    return { ok: true, code }
  })

  http.post('/api/stickerpacks/redeem', ({ me, body }) => {
    const pack = withCode(raw(fields(body).code).trim().toUpperCase()) ?? refuse(404, 'unknown pack code')
    const before = me.stickers.length
    // A shelf of 58 takes two new pictures from a pack of twelve, and the answer says added: 2. A
    // picture that is there already is passed over and takes no place.
    for (const url of pack.urls) {
      if (me.stickers.length >= MOST_ON_SHELF) break
      if (me.stickers.some((own) => own.url === url)) continue
      // The random part can come out short: 0.5 is "0.i" in base 36, which is padded to i0000000.
      me.stickers.push({ id: Math.random().toString(36).slice(2, 10).padEnd(8, '0'), url, name: pack.name })
    }
    world.save()
    return { ok: true, added: me.stickers.length - before }
  })
}
