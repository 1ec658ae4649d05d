/** Sessions: the tokens that let people in, and the guard that asks for them. */
import { createHash } from 'node:crypto'
import { createSigner, createVerifier } from 'fast-jwt'
import { type Call, type Needs, refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { sessionsOf, userById } from '../core/look-ups.ts'
import { add, remove } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { banOf } from './bans.ts'
import { selfUser } from './self.ts'

const MOST = 25
const MONTH = 30 * 24 * 60 * 60 * 1_000
/** How an application's token begins. */
export const APP = 'bma_'

const signer = memory(({ settings }) => createSigner({ key: settings.secret, algorithm: 'HS256', expiresIn: MONTH }))
const verifier = memory(({ settings }) => createVerifier({ key: settings.secret, algorithms: ['HS256'] }))

/** Where someone signs in from. */
export interface From {
  ip: string
  agent: string
}

/** Starts a session and answers its token. The account's oldest sessions go when there are too many. */
export function sign(world: World, userId: string, { ip, agent }: From) {
  const session = add(world.store.sessions, {
    id: uid('s'),
    userId,
    ip: ip.slice(0, 64),
    ua: agent.slice(0, 200),
    at: now(),
  })
  const surplus = sessionsOf(world, userId).slice(0, -MOST)
  if (surplus.length) endSessions(world, userId, ({ id }) => surplus.some((old) => old.id === id))
  world.save()
  return signer(world)({ sub: userId, jti: session.id })
}

/** Ends those of an account's sessions that the test picks, with their open connections. Answers how many. */
export function endSessions(world: World, userId: string, test: (session: { id: string }) => boolean = () => true) {
  const gone = remove(world.store.sessions, (session) => session.userId === userId && test(session))
  const ids = new Set(gone.map(({ id }) => id))
  for (const connection of world.gateway.connectionsOf(userId)) if (ids.has(connection.session)) connection.close()
  if (gone.length) world.save()
  return gone.length
}

/** Closes every live connection of an account. */
export function killSockets(world: World, userId: string) {
  for (const connection of world.gateway.connectionsOf(userId)) connection.close()
}

/** Why a session does not hold; nothing when it does. */
function refusalOf(world: World, userId: string, session: string) {
  // Tokens from before there were sessions name none.
  if (session && !sessionsOf(world, userId).some(({ id }) => id === session)) return 'session revoked — log in again'
  return userById(world, userId) ? undefined : 'account gone — log in again'
}

/** Whose session token this is, or why it is refused. */
export function admit(world: World, token: string): { userId: string; session: string } | { refused: string } {
  let claims: { sub?: unknown; jti?: unknown }
  try {
    claims = verifier(world)(token)
  } catch {
    return { refused: 'bad token' }
  }
  const userId = String(claims.sub ?? '')
  const session = String(claims.jti ?? '')
  const refused = refusalOf(world, userId, session)
  return refused ? { refused } : { userId, session }
}

/** What the world keeps of an application's token. */
export const hashOfApp = (token: string) => createHash('sha256').update(token).digest('hex')

const SATISFIES = { admin: ['admin'], write: ['admin', 'write'], read: ['admin', 'write', 'read'] }

/** An application acts for its owner, within its scopes and its pace. */
function admitApp(world: World, token: string, { request }: Call, needs: Needs) {
  const hash = hashOfApp(token)
  const app = world.store.apiApps.find(({ tokenHash }) => tokenHash === hash) ?? refuse(401, 'unknown app token')
  const time = Date.now()
  app.hits = app.hits.filter((hit) => time - hit < 60_000)
  if (app.hits.length >= (app.rpm ?? 120)) refuse(429, 'app rate limited (120/min)')
  app.hits.push(time)

  const { url = '' } = request.routeOptions
  const scope = url.startsWith('/api/admin') ? 'admin' : /^(GET|HEAD)$/.test(request.method) ? 'read' : 'write'
  const held = app.scopes ?? ['read']
  if (!held.some((own) => SATISFIES[scope].includes(own))) refuse(403, `app lacks ${scope} scope`)
  if (needs.session) refuse(403, 'log in yourself for this')
  if (banOf(world, app.ownerId)) refuse(403, 'owner banned')
  return { me: userById(world, app.ownerId) ?? refuse(401, 'account gone — log in again'), session: '' }
}

function guard(world: World, call: Call, needs: Needs) {
  const token = /^Bearer (.+)/.exec(call.request.headers.authorization ?? '')?.[1] ?? refuse(401, 'no token')
  if (token.startsWith(APP)) return admitApp(world, token, call, needs)
  const who = admit(world, token)
  if ('refused' in who) refuse(401, who.refused)
  const ban = banOf(world, who.userId)
  const appeals = call.request.method === 'POST' && call.request.routeOptions.url === '/api/appeals'
  if (ban && !appeals) refuse(403, ban.reason ? `banned: ${ban.reason}` : 'banned')
  return { me: userById(world, who.userId) ?? refuse(401, 'account gone — log in again'), session: who.session }
}

/** The routes with which people see and end their sessions. */
export function sessions(world: World) {
  const { http } = world
  http.guardWith((call, needs) => guard(world, call, needs))
  // A backup that was put back may know neither the session nor the account.
  world.when('loaded', () => {
    for (const userId of [...world.gateway.userSockets.keys()]) {
      for (const connection of world.gateway.connectionsOf(userId))
        if (refusalOf(world, userId, connection.session)) connection.close()
    }
  })

  http.get('/api/auth/me', ({ me }) => ({ user: selfUser(world, me) }))

  http.get('/api/auth/sessions', ({ me, session }) => ({
    sessions: sessionsOf(world, me.id).map(({ id, ip = '', ua = '', at }) => ({
      id,
      ip,
      ua,
      at,
      current: id === session,
    })),
  }))

  http.delete('/api/auth/sessions/others', ({ me, session }) => ({
    ok: true,
    killed: endSessions(world, me.id, ({ id }) => id !== session),
  }))

  http.delete('/api/auth/sessions/:id', ({ me, params }) => {
    endSessions(world, me.id, ({ id }) => id === params.id)
    return { ok: true }
  })

  http.post('/api/auth/logout', ({ me, session }) => {
    endSessions(world, me.id, ({ id }) => id === session)
    killSockets(world, me.id)
    return { ok: true }
  })
}
