/** Tokens with which programs use the world's interface for a staff member, within their scopes and pace. */
import { randomBytes } from 'node:crypto'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { fields, text, texts, whole } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { APP, hashOfApp } from '../people/sessions.ts'
import { staffOnly } from './discipline.ts'

/**
 * Whatever an app asks for beyond these words is dropped, so a stored app holds no other scope.
 */
const SCOPES = ['read', 'write', 'admin'] as const

export function apps(world: World) {
  const { http } = world
  const refusal = 'founder + co-owners only'

  // An erased account takes its apps along, so no token's record outlives its owner.
  world.when('accountErased', ({ userId }) => void remove(world.store.apiApps, ({ ownerId }) => ownerId === userId))

  http.get('/api/admin/apps', ({ me }) => {
    staffOnly(world, me, refusal)
    return {
      apps: world.store.apiApps.map(({ id, name, scopes, rpm, createdAt, prefix }) => ({
        ...{ id, name, scopes, rpm, createdAt, prefix },
      })),
    }
  })

  http.post('/api/admin/apps', { session: true }, ({ me, body }) => {
    staffOnly(world, me, refusal)
    const given = fields(body)
    const wanted = new Set(texts(given.scopes, 50, 10))
    // Unknown words vanish here instead of failing the request, and the Set has dropped repeats:
    // 'write', 'write', 'owner' leaves just 'write'. If nothing is left, the app gets 'read'.
    const scopes = [...wanted].flatMap((word) => SCOPES.find((scope) => scope === word) ?? [])
    // The store gets the hash and the first eight characters, so the answer to this request is the
    // one place that shows the token whole.
    const token = APP + randomBytes(24).toString('base64url')
    // A pace that reads as 0 becomes 120, and a small one is raised: 3 becomes 10.
    const app = add(world.store.apiApps, {
      id: uid('app'),
      name: text(given.name, 40) || 'Unnamed app',
      scopes: scopes.length ? scopes : ['read'],
      rpm: Math.max(10, whole(given.rpm, -1, 1_000, 0) || 120),
      ownerId: me.id,
      tokenHash: hashOfApp(token),
      prefix: `${token.slice(0, 8)}…`,
      hits: [],
      createdAt: now(),
    })
    world.save()
    const { id, name, rpm } = app
    return { token, app: { id, name, scopes: app.scopes, rpm } }
  })

  http.delete('/api/admin/apps/:id', ({ me, params }) => {
    staffOnly(world, me, refusal)
    // An empty result from remove means that no app had this id, and the request ends before
    // anything is saved.
    if (!remove(world.store.apiApps, ({ id }) => id === params.id).length) refuse(404, 'not found')
    world.save()
    return { ok: true }
  })
}
