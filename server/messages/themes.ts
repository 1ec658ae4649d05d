/** Themes that members share: everyone may hand one in, and what the staff approve everyone may wear. */
import { sanitizeThemeCss } from '../accounts/style-sheets.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { fields, text, word } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { isStaff } from '../people/staff.ts'

const KINDS = ['theme', 'layout'] as const

interface CommunityTheme {
  id: string
  name: string
  author: string
  authorId: string
  css: string
  approved: boolean
  at: string
  /** A theme when absent. */
  kind?: (typeof KINDS)[number]
}

declare module '../../common/records/store.ts' {
  interface Store {
    themes?: readonly CommunityTheme[]
  }
}

export function themes(world: World) {
  const { http } = world
  // The list is put into the store on first use, so that what add and remove change is also what
  // gets saved.
  const all = () => (world.store.themes ??= [])
  const found = (id: string) => all().find((theme) => theme.id === id)

  http.post('/api/themes/submit', ({ me, body }) => {
    const given = fields(body)
    const screened = sanitizeThemeCss(typeof given.css === 'string' ? given.css : '')
    // A sheet that fails the screening is refused with the reason given. Otherwise the screened
    // text is stored, not the text that was sent.
    if ('error' in screened) return refuse(400, screened.error)
    const theme = {
      id: uid('th'),
      name: text(given.name, 40) || 'Untitled theme',
      ...{ author: me.username, authorId: me.id, css: screened.css, approved: false, at: now() },
      kind: word(given.kind, KINDS, 'theme'),
    }
    add(all(), theme)
    world.save()
    return { ok: true, id: theme.id, note: 'submitted — a host admin approves it in Admin → Themes' }
  })

  // A record without a kind counts as a theme in the filter as well as in the answer: ?kind=theme
  // finds it, ?kind=layout does not. The sheets are left out here and fetched one by one.
  http.get('/api/themes', ({ query }) => ({
    themes: all()
      .filter(({ approved, kind = 'theme' }) => approved && (!query.kind || query.kind === kind))
      .map(({ id, name, author, at, kind = 'theme' }) => ({ id, name, author, at, kind })),
  }))

  http.get('/api/themes/:id/css', ({ params }) => {
    // A theme that still waits for approval is answered like one that does not exist.
    const theme = found(params.id)
    return theme?.approved ? { css: theme.css } : refuse(404, 'not found')
  })

  // It works by ending the request, and its result goes unused, so an admin route has to call it
  // before it does anything else.
  const staffOnly = (userId: string) => isStaff(world, userId) || refuse(403, 'founder + co-owners only')

  http.get('/api/admin/themes', ({ me }) => {
    staffOnly(me.id)
    return { themes: all() }
  })

  http.post('/api/admin/themes/:id', ({ me, params, body }) => {
    staffOnly(me.id)
    const theme = found(params.id) ?? refuse(404, 'not found')
    // A body without a truthy reject approves, even an empty one. Rejecting keeps the record, so a
    // later call can still approve it, and rejecting an approved theme takes it out of the public
    // list.
    theme.approved = !fields(body).reject
    audit(world, 'instance', me.id, theme.approved ? 'THEME_APPROVE' : 'THEME_REJECT', theme.id, theme.name)
    world.save()
    return { ok: true, approved: theme.approved }
  })

  http.delete('/api/admin/themes/:id', ({ me, params }) => {
    staffOnly(me.id)
    // Unlike a rejection, this takes the record itself away. An unknown id is answered with ok as
    // well.
    remove(all(), ({ id }) => id === params.id)
    world.save()
    return { ok: true }
  })
}
