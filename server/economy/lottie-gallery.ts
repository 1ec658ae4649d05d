/** The animations that everyone may look through: drawn when a page asks for one. */
import { galleryFile, galleryIndex } from '../../common/lottie-gallery.ts'
import type { World } from '../core/world.ts'

/** They change with the program only. */
const KEPT = 'public, max-age=3600'

export function lottieGallery({ http }: World) {
  http.app.get('/lottie/index.json', (_request, reply) =>
    reply.header('cache-control', 'no-cache').send(galleryIndex()),
  )
  http.app.get<{ Params: { group: string; file: string } }>('/lottie/:group/:file', ({ params }, reply) => {
    const drawn = galleryFile(`${params.group}/${params.file}`)
    if (!drawn) return reply.code(404).header('cache-control', 'no-store').send()
    return reply.header('cache-control', KEPT).type('application/json').send(drawn)
  })
}
