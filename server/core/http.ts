/** The world's HTTP door: routes with their needs, refusals, and how every answer is shaped. */
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import cors from '@fastify/cors'
import fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest } from 'fastify'
import type { User } from '../../common/records/user.ts'
import type { SrvErr } from './faults.ts'

/** Thrown to refuse a request: the text reaches the person who asked. */
export class Refusal extends Error {
  readonly status: number
  readonly more: object

  constructor(status: number, text: string, more: object = {}) {
    super(text)
    this.status = status
    this.more = more
  }
}

/** Ends the request with that status and text. Stands well after `??`. */
export function refuse(status: number, text: string, more?: object): never {
  throw new Refusal(status, text, more)
}

type Names<Path extends string> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | Names<More>
    : Rest
  : never

/** What a route asks of its caller, besides being signed in. */
export interface Needs {
  /** Anyone may call, signed in or not. */
  open?: true
  /** Spends the caller's diamonds: one such request at a time. */
  wallet?: true
  /** Makes or changes credentials: an application's token will not do. */
  session?: true
}

export interface Call<Path extends string = string> {
  /** Values of the path's `:names`. */
  params: Record<Names<Path>, string>
  query: Record<string, unknown>
  /** Unread: open it with `fields`. */
  body: unknown
  /** The caller's address. */
  ip: string
  /** The caller's browser, as it names itself; at most 200 characters. */
  agent: string
  request: FastifyRequest
  reply: FastifyReply
}

export interface SignedIn<Path extends string = string> extends Call<Path> {
  me: User
  /** The session that the caller's token belongs to; empty for an application's token. */
  session: string
}

interface Route {
  <Path extends string>(path: Path, handler: (call: SignedIn<Path>) => unknown): void
  <Path extends string>(path: Path, needs: { open: true }, handler: (call: Call<Path>) => unknown): void
  <Path extends string>(path: Path, needs: Omit<Needs, 'open'>, handler: (call: SignedIn<Path>) => unknown): void
}

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
/** Finds out who calls, or refuses. */
export type Guard = (call: Call, needs: Needs) => Pick<SignedIn, 'me' | 'session'>

/** Does the work while nothing else spends that person's diamonds. */
export type Lock = (userId: string, work: (me: User) => unknown) => Promise<unknown>

export interface Http {
  get: Route
  post: Route
  put: Route
  patch: Route
  delete: Route
  /** Sets who admits callers to every route that is not open. */
  guardWith(guard: Guard): void
  /** Sets who has a person's spending requests wait for one another. */
  lockWith(lock: Lock): void
  /** Every route there is, for tests that try them all. */
  readonly routes: readonly { method: Method; path: string; needs: Needs }[]
  /** The framework itself, for pages and files. */
  readonly app: FastifyInstance
}

const isLoopback = (address: string) => /^(::ffff:)?127\.|^::1$/.test(address)

/** At most one proxy stands in front, on this machine; nobody else's word on where a request comes from is taken. */
const trustProxy = (address: string, hop: number) => hop === 0 && isLoopback(address)

/** The address of whoever opened a connection, by the same rule for the gateway as for requests. */
export function clientAddress(socketAddress: string, forwardedFor: string | string[] | undefined) {
  const forwarded = String(forwardedFor ?? '')
    .split(',')
    .at(-1)
    ?.trim()
  return forwarded && isLoopback(socketAddress) ? forwarded : socketAddress
}

const compress = promisify(brotliCompress)
const COMPRESS_FROM = 8_000
const quick = { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }

async function compressed(request: FastifyRequest, reply: FastifyReply, payload: unknown) {
  if (typeof payload !== 'string' || payload.length < COMPRESS_FROM) return payload
  if (!/\bbr\b/.test(String(request.headers['accept-encoding']))) return payload
  reply.header('content-encoding', 'br').header('vary', 'accept-encoding').removeHeader('content-length')
  return compress(payload, quick)
}

function answerFaults(app: FastifyInstance, srvErr: SrvErr) {
  app.setErrorHandler((error: Error & { statusCode?: number }, request, reply) => {
    if (error instanceof Refusal) return reply.code(error.status).send({ error: error.message, ...error.more })
    // The framework refuses malformed and oversized requests by itself.
    if (error.statusCode && error.statusCode < 500) return reply.code(error.statusCode).send({ error: error.message })
    const id = srvErr('request', error, `${request.method} ${request.routeOptions.url ?? ''}`)
    return reply.code(500).send({ error: `Something broke on the server (#${id})` })
  })
}

function readJson(app: FastifyInstance) {
  const parse = app.getDefaultJsonParser('error', 'error')
  // The page names the type on every request, also on those without a body.
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body === '' ? done(null, {}) : parse(request, String(body), done),
  )
}

export function openHttp(srvErr: SrvErr): Http {
  const app = fastify({
    trustProxy,
    bodyLimit: 10 * 1024 * 1024,
    routerOptions: { maxParamLength: 2_000 },
    forceCloseConnections: true,
  })
  app.register(cors, {
    origin: '*',
    methods: ['GET', 'HEAD', 'PUT', 'PATCH', 'POST', 'DELETE'],
    exposedHeaders: ['accept-ranges'],
  })
  app.addHook('onSend', compressed)
  answerFaults(app, srvErr)
  readJson(app)

  const routes: Http['routes'][number][] = []
  let guard: Guard = () => refuse(503, 'not ready')
  let lock: Lock = () => refuse(503, 'not ready')

  const route =
    (method: Method): Route =>
    (path: string, ...rest: [Needs, (call: never) => unknown] | [(call: never) => unknown]) => {
      const [needs, handler] = rest.length === 2 ? rest : [{}, rest[0]]
      routes.push({ method, path, needs })
      // Which kind of call a handler takes follows from its needs: the overloads of `Route` see to it.
      const run = handler as (call: Call) => unknown
      app.route({
        method,
        url: path,
        handler: async (request, reply) => {
          const call: Call = {
            params: request.params as Call['params'],
            query: request.query as Call['query'],
            body: request.body,
            ip: request.ip,
            agent: String(request.headers['user-agent'] ?? '').slice(0, 200),
            request,
            reply,
          }
          if (needs.open) return run(call)
          const caller = guard(call, needs)
          if (!needs.wallet) return run({ ...call, ...caller })
          // The account may be another record, or gone, by the time its turn comes.
          return lock(caller.me.id, (me) => run(Object.assign(call, caller, { me })))
        },
      })
    }

  return {
    get: route('GET'),
    post: route('POST'),
    put: route('PUT'),
    patch: route('PATCH'),
    delete: route('DELETE'),
    guardWith(own) {
      guard = own
    },
    lockWith(own) {
      lock = own
    },
    routes,
    app,
  }
}
