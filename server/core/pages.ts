/** What the world serves from disk: the page, its files, and the uploads. */
import { readFile } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import files from '@fastify/static'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { World } from './world.ts'

/** Uploads that a browser may show in place; all others are downloads. */
const INLINE_EXTS = new Set(
  (
    'jpg jpeg png gif webp avif apng bmp ico mp4 webm ogv ogg mp3 wav oga opus m4a flac mid midi pdf txt md markdown ' +
    'json csv log vtt srt'
  ).split(' '),
)

const ENTRIES = ['/', '/index.html', '/landing.html', '/help.html', '/mobile.html'] as const

/** Has the browser keep what it gets under that name, which may be written in any letters. */
export const asDownload = (name: string) => {
  const plain = name.replaceAll('"', '')
  const latin = plain.replace(/[^\x20-\x7e]|\\/g, '_')
  const whole = encodeURIComponent(plain).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`)
  return `attachment; filename="${latin}"${latin === plain ? '' : `; filename*=UTF-8''${whole}`}`
}

/** Files whose names change with their content. */
const HASHED = /[\\/](chunks|assets)[\\/][^\\/]+$/

const extensionOf = (path: string) => extname(path).slice(1).toLowerCase()

/** A file that isn't there may come to be, so its absence is never remembered. */
const missing = (reply: FastifyReply) => reply.code(404).header('cache-control', 'no-store').send()

function entryPages({ http, settings }: World) {
  for (const address of ENTRIES) {
    const file = join(settings.publicDir, address === '/' ? 'index.html' : address)
    http.app.get(address, async (_request, reply) => {
      const page = await readFile(file, 'utf8').catch(() => undefined)
      if (page === undefined) return missing(reply)
      // The page asks for its script and style by build, so that a reload after an update fetches the new ones.
      const stamped = page.replace(/\?v=[\w.-]+/g, `?v=${settings.clientBuild}`)
      return reply.type('text/html; charset=utf-8').header('cache-control', 'no-store').send(stamped)
    })
  }
}

export function pages(world: World) {
  const { http, settings } = world
  const { app } = http

  app.get<{ Params: { code: string } }>('/invite/:code', ({ params }, reply) =>
    reply.redirect(`/?invite=${encodeURIComponent(params.code)}`, 302),
  )
  // The game has another name now; old links still find it.
  app.get('/roms/maxpirate.gb', (_request, reply) => reply.sendFile('roms/maxbrew.gb'))
  entryPages(world)

  app.register(files, {
    root: settings.uploadDir,
    prefix: '/uploads/',
    decorateReply: false,
    dotfiles: 'ignore',
    index: false,
    setHeaders(response, path) {
      // What someone uploaded never runs as a page of this world.
      response.setHeader('x-content-type-options', 'nosniff')
      if (!INLINE_EXTS.has(extensionOf(path))) response.setHeader('content-disposition', asDownload(basename(path)))
    },
  })
  app.register(files, {
    root: settings.publicDir,
    dotfiles: 'ignore',
    index: false,
    preCompressed: true,
    cacheControl: false,
    setHeaders(response, path) {
      response.setHeader('vary', 'accept-encoding')
      response.setHeader('cache-control', HASHED.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache')
    },
  })
  app.setNotFoundHandler((request: FastifyRequest, reply) => {
    if (request.url.startsWith('/api/')) return reply.code(404).send({ error: 'not found' })
    return missing(reply)
  })
}
