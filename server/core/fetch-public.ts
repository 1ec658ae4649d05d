/** Fetches addresses that people choose, and never reaches the machine's own network for them. */
import { lookup } from 'node:dns/promises'
import { type IncomingMessage, request as plain } from 'node:http'
import { request as secure } from 'node:https'
import { BlockList } from 'node:net'
import type { World } from './world.ts'

/** Why there is no answer: no such address, one that isn't public, too long an answer, or none in time. */
type Cause = 'unknown' | 'private' | 'too big' | 'failed'

export class Unreached extends Error {
  readonly why: Cause

  constructor(why: Cause, cause?: unknown) {
    super(`the address was not reached: ${why}`, { cause })
    this.why = why
  }
}

interface Request {
  method?: 'GET' | 'HEAD' | 'POST' | 'DELETE'
  headers?: Record<string, string>
  body?: string | Buffer
  /** For the whole exchange, from the name's resolution to the answer's last byte. */
  ms?: number
  /** Bytes that the answer may have. */
  most?: number
}

/** Each holds for the same address written as IPv6 too. */
const PRIVATE = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  // Some clouds tell a machine its secrets there.
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['224.0.0.0', 3],
] as const
const PRIVATE_V6 = [
  ['::', 96],
  ['fc00::', 7],
  ['fe80::', 9],
  ['ff00::', 8],
] as const

const ownNetwork = new BlockList()
for (const [net, bits] of PRIVATE) {
  ownNetwork.addSubnet(net, bits)
  // Networks that speak IPv6 only reach all others by addresses that begin so.
  ownNetwork.addSubnet(`64:ff9b::${net}`, 96 + bits, 'ipv6')
}
for (const [net, bits] of PRIVATE_V6) ownNetwork.addSubnet(net, bits, 'ipv6')

function parsed(address: string) {
  const url = URL.canParse(address) ? new URL(address) : undefined
  if (!url || !/^https?:$/.test(url.protocol)) throw new Unreached('unknown')
  return url
}

const isTrusted = ({ settings }: World, { origin }: URL) =>
  settings.privateWorlds.some((world) => URL.canParse(world) && new URL(world).origin === origin)

/** All addresses of the host: one that isn't public condemns the others. */
export async function addressesOf(world: World, url: URL) {
  const found = await lookup(url.hostname.replace(/^\[|\]$/g, ''), { all: true }).catch((error) => {
    throw new Unreached('unknown', error)
  })
  const isOwn = found.some(({ address, family }) => ownNetwork.check(address, family === 6 ? 'ipv6' : 'ipv4'))
  if (isOwn && !isTrusted(world, url)) throw new Unreached('private')
  return found
}

/** Whether an address lies in the machine's own network and the owner didn't open it. */
export const isBarred = async (world: World, address: string) =>
  addressesOf(world, parsed(address)).then(
    () => false,
    (error) => error instanceof Unreached && error.why === 'private',
  )

async function read(answer: IncomingMessage, most: number) {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of answer) {
    size += part.length
    if (size > most) throw new Unreached('too big')
    parts.push(part)
  }
  const headers = Object.entries(answer.headers).map(([name, value]): [string, string] => [name, String(value)])
  return new Response(size ? Buffer.concat(parts) : null, { status: answer.statusCode, headers })
}

/**
 * The answer, whatever its status, or `Unreached`. A redirect is an answer like any other:
 * who wants to follow it asks again, and so has the next address tested as well.
 */
export async function fetchPublic(world: World, address: string, request: Request = {}) {
  const { method = 'GET', headers, body, ms = 15_000, most = 1_000_000 } = request
  const url = parsed(address)
  const signal = AbortSignal.timeout(ms)
  const late = new Promise<never>((_done, fail) => signal.addEventListener('abort', () => fail(signal.reason)))
  const exchange = async () => {
    const found = await addressesOf(world, url)
    const answer = await new Promise<IncomingMessage>((done, fail) => {
      // The connection goes to the addresses just tested: the name is not resolved again, nor an open one used.
      const send = url.protocol === 'https:' ? secure : plain
      send(url, { method, headers, signal, agent: false, lookup: (_host, _options, tell) => tell(null, found) })
        .on('response', done)
        .on('error', fail)
        .end(body)
    })
    return read(answer, most)
  }
  return Promise.race([exchange(), late]).catch((error) => {
    throw error instanceof Unreached ? error : new Unreached('failed', error)
  })
}
