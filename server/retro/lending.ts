/** Paired worlds lend each other room: a full one has its files kept by the first peer that has some left. */
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import {
  dropHere,
  elsewhere,
  FOLDERS,
  keepHere,
  type Managed,
  managedName,
  STORE_CAP,
  storeBytes,
} from '../core/managed-storage.ts'
import { bareUrl, type FedPeer, fedPeerByUrl, fedPeers, fedSelfUrl, provenPeer } from '../core/peers.ts'
import { fields, raw } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'

declare module '../core/peers.ts' {
  interface FedPeer {
    /** Times of its calls of the last minute that brought or deleted files. */
    storeHits?: number[]
  }
}

const PER_MINUTE = 30
/** Of a file as text: 64 MB of bytes, and some more. */
const MOST_TEXT = 90 * 1_024 ** 2
const MOST_BODY = MOST_TEXT + 10_000
/** Such bodies are held whole before it is known who sent them: only so many at a time, and none for long. */
const MOST_AT_ONCE = 3
const LONGEST = 100_000

const arriving = memory(() => ({ count: 0 }))

const PUT = '/api/store/put'
const DEL = '/api/store/del'

/** Where in a world's uploads an address leads. */
const PLACE = /\/uploads\/((?:roms|saves|lottie)\/[\w.-]+)$/
const kindOf = (word: unknown): Managed | undefined => FOLDERS.find((own) => own === word)

/** The peer that a caller proves to be, as long as it doesn't call too often. */
function storePeerAuth(world: World, body: unknown) {
  const { from, secret } = fields(body)
  const peer = provenPeer(world, bareUrl(raw(from)).slice(0, 300), raw(secret)) ?? refuse(403, 'unknown peer')
  const recent = (peer.storeHits ?? []).filter((hit) => Date.now() - hit < 60_000)
  peer.storeHits = recent
  if (recent.length >= PER_MINUTE) refuse(403, 'unknown peer')
  recent.push(Date.now())
}

const hintOf = (name: string) => name.replace(/[^\w.-]/g, '').slice(0, 40) || 'file'

function forPeers(world: World) {
  const { app } = world.http

  app.post(
    PUT,
    {
      bodyLimit: MOST_BODY,
      async onRequest(request, reply) {
        const places = arriving(world)
        if (!fedPeers(world).length) refuse(403, 'unknown peer')
        if (places.count >= MOST_AT_ONCE) refuse(503, 'busy')
        places.count++
        const late = setTimeout(() => request.raw.destroy(), LONGEST).unref()
        reply.raw.once('close', () => {
          places.count--
          clearTimeout(late)
        })
      },
    },
    async ({ body }) => {
      storePeerAuth(world, body)
      const given = fields(body)
      const kind = kindOf(given.kind) ?? refuse(400, 'kind must be roms/saves/lottie')
      const data = raw(given.data)
      if (data.length < 10 || data.length > MOST_TEXT || /[^A-Za-z\d+/=]/.test(data)) refuse(400, 'bad data (64MB max)')
      const content = Buffer.from(data, 'base64')
      if (storeBytes(world) + content.length > STORE_CAP) refuse(507, 'no room')
      const name = `${managedName('sh')}_${hintOf(raw(given.name)).slice(-20)}`
      const { url } = await keepHere(world, kind, content, name).catch((error) => {
        world.srvErr('keep a file for a peer', error)
        return refuse(500, 'store failed')
      })
      world.save()
      return { ok: true, url: fedSelfUrl(world) + url }
    },
  )

  world.http.delete(DEL, { open: true }, async ({ body }) => {
    storePeerAuth(world, body)
    // Everything else in these folders is this world's own.
    const [, folder, name = ''] = /^(\w+)\/(sh_[\w.-]+)$/.exec(raw(fields(body).file)) ?? []
    const kind = kindOf(folder) ?? refuse(400, 'bad file')
    if (!(await dropHere(world, kind, name))) refuse(404, 'gone')
    world.save()
    return { ok: true }
  })
}

function ask(world: World, { url, secret }: FedPeer, method: 'POST' | 'DELETE', what: object, ms: number) {
  const body = JSON.stringify({ from: fedSelfUrl(world), secret, ...what })
  const headers = { 'content-type': 'application/json', 'content-length': String(Buffer.byteLength(body)) }
  return fetchPublic(world, bareUrl(url) + (method === 'POST' ? PUT : DEL), { method, headers, body, ms })
}

/** Offers a file to one peer, and answers its address there if it was taken. */
async function offer(world: World, peer: FedPeer, kind: Managed, content: Buffer, name: string) {
  const answer = await ask(world, peer, 'POST', { kind, name, data: content.toString('base64') }, 90_000)
  if (!answer.ok) return undefined
  const [place, file] = PLACE.exec(raw(fields(await answer.json()).url, 500)) ?? []
  if (!file?.startsWith(kind)) return undefined
  const known = fedPeers(world).find(({ id }) => id === peer.id)
  if (known) known.lastOk = Date.now()
  // Its address is the one that it was paired by, whatever it takes itself for.
  return bareUrl(peer.url) + place
}

async function storeForward(world: World, kind: Managed, content: Buffer, name: string) {
  for (const peer of fedPeers(world).filter(({ secret }) => secret)) {
    const address = await offer(world, peer, kind, content, name).catch(() => undefined)
    if (address) return address
  }
  return undefined
}

/** Nobody waits for more than the attempt: the file may stay there. */
async function storeDelRemote(world: World, address: string) {
  const [place = '', file] = PLACE.exec(address) ?? []
  const peer = file ? fedPeerByUrl(world, address.slice(0, -place.length)) : undefined
  if (peer?.secret) await ask(world, peer, 'DELETE', { file }, 15_000).catch(() => {})
}

export function lending(world: World) {
  Object.assign(elsewhere(world), {
    storeForward: (kind: Managed, content: Buffer, name: string) => storeForward(world, kind, content, name),
    storeDelRemote: (address: string) => storeDelRemote(world, address),
  })
  forPeers(world)
}
