/** Tells installed applications which version the world runs, and sends them the page's files that they lack. */
import { networkInterfaces } from 'node:os'
import { Readable } from 'node:stream'
import { type Call, refuse } from '../../core/http.ts'
import { memory, type World } from '../../core/world.ts'
import { isBanned } from '../../people/bans.ts'
import { admit } from '../../people/sessions.ts'
import { isStaff } from '../../people/staff.ts'
import { bytesOf, type ClientFile, clientBundleFiles, describedAll, wantedFiles } from './client-files.ts'

/**
 * Milliseconds. An older list is still given out while a new one is being made, so a caller may
 * see changed files one request late.
 */
const FRESH = 60_000
/** Programs of the desktop application: it needs its installer to replace them. */
const SHELL = ['desktop/main.js', 'desktop/preload.js']
/** Older applications know a pack by it. */
const MAGIC = 'RAVADEZO1'

interface VersionIndex {
  app: 'Brimlake'
  version: string
  clientBuild: string
  files: readonly { path: string; sha256: string }[]
  shell: readonly { path: string; sha256: string }[]
}

/**
 * Until the first list is done, `index` is missing and `at` is 0. `building` is there just while a
 * list is being made.
 */
const cache = memory((): { index?: VersionIndex; at: number; building?: Promise<void> } => ({ at: 0 }))

/**
 * Files that can't be read are left out by `describedAll`, so a world without the desktop programs
 * has an empty `shell` rather than an error.
 */
async function makeIndex(world: World): Promise<VersionIndex> {
  const { version, clientBuild } = world.settings
  const hashes = async (paths: readonly string[]) =>
    (await describedAll(world, paths)).map(({ path, sha256 }) => ({ path, sha256 }))
  const files = await hashes(await clientBundleFiles(world))
  return { app: 'Brimlake', version, clientBuild, files, shell: await hashes(SHELL) }
}

/** Starts making the list of all files anew, unless that is being done. */
function buildClientVersion(world: World) {
  const own = cache(world)
  // Calls that come while a list is being made share its promise instead of hashing everything
  // again. A failure is reported and leaves `index` and `at` alone, so the next request after it
  // tries anew.
  own.building ??= makeIndex(world)
    .then(
      (index) => void Object.assign(own, { index, at: Date.now() }),
      (error) => void world.srvErr('client version', error),
    )
    .finally(() => delete own.building)
  return own.building
}

/**
 * Also takes IPv4 written as IPv6, such as ::ffff:127.0.0.1.
 */
const isLoopback = (address: string) => /^(::ffff:)?127\.|^::1$/.test(address)

/**
 * The route is open to all, so the token is read from the header here. A ban counts even for
 * staff.
 */
function isStaffCall(world: World, { request }: Call) {
  const token = /^Bearer (.+)/.exec(request.headers.authorization ?? '')?.[1]
  const who = token ? admit(world, token) : { refused: 'no token' }
  return 'userId' in who && isStaff(world, who.userId) && !isBanned(world, who.userId)
}

/** Where the world is found in its own network. */
function lanAddresses({ settings }: World) {
  const all = Object.values(networkInterfaces()).flatMap((own) => own ?? [])
  // Addresses starting with 169.254 are link-local, which a machine gives itself when it was
  // assigned none.
  const near = all.filter(({ family, internal, address }) => {
    return family === 'IPv4' && !internal && !/^(169\.254|100)\./.test(address)
  })
  return [...new Set(near.map(({ address }) => `http://${address}:${settings.port}`))]
}

/**
 * Reads a file when the stream asks for it, so they don't all lie in memory at once. If one
 * changed its size since, `bytesOf` throws and the answer breaks off.
 */
async function* packed(world: World, head: Buffer, files: readonly ClientFile[]) {
  yield head
  for (const file of files) yield await bytesOf(world, file)
}

/**
 * Writes the JSON piece by piece, for the same reason. The comma comes before each file but the
 * first, and no files at all still give a valid empty list.
 */
async function* bundled(world: World, files: readonly ClientFile[]) {
  yield `{"app":"Brimlake","version":${JSON.stringify(world.settings.version)},"files":[`
  for (const [i, file] of files.entries()) {
    const { path, sha256 } = file
    const content = (await bytesOf(world, file)).toString('base64')
    yield (i ? ',' : '') + JSON.stringify({ path, sha256, content })
  }
  yield ']}'
}

export function clientPacks(world: World) {
  const { http, settings } = world

  http.get('/api/version', { open: true }, (call) => ({
    ...{ app: 'Brimlake', version: settings.version, build: settings.clientBuild },
    // Nobody else learns of the network at home.
    lan: isLoopback(call.ip) || isStaffCall(world, call) ? lanAddresses(world) : [],
  }))

  http.get('/api/client/version', { open: true }, () => {
    const { index, at } = cache(world)
    // Not awaited: the caller gets the list at hand, or 503 if there is none yet.
    if (!index || Date.now() - at > FRESH) buildClientVersion(world)
    return index ?? refuse(503, 'version index building — retry in a few seconds')
  })

  http.get('/api/client/bundle', { open: true }, async ({ query, reply }) => {
    const files = await wantedFiles(world, query.only)
    reply.type('application/json; charset=utf-8')
    return Readable.from(bundled(world, files))
  })

  http.get('/api/client/pack', { open: true }, async ({ query, reply }) => {
    const files = await wantedFiles(world, query.only)
    if (!files.length) refuse(400, 'empty update')
    const { version, clientBuild } = settings
    // The files' bytes follow in this order with nothing between them, so a reader cuts them apart
    // by the sizes given here.
    const manifest = Buffer.from(JSON.stringify({ app: 'Brimlake', version, clientBuild, files }))
    // The length is counted in bytes, not characters: an é in a path counts as two.
    const head = Buffer.concat([Buffer.from(`${MAGIC}\n${manifest.length}\n`), manifest])
    // With a head of 300 bytes and files of 10 and 20, this is 330. It must match what `packed`
    // yields, which is why that checks sizes again.
    const length = files.reduce((sum, { size }) => sum + size, head.length)
    reply.type('application/octet-stream').header('content-length', length).header('cache-control', 'no-store')
    // `Readable.from` makes a stream of objects by default; this one carries bytes.
    return Readable.from(packed(world, head, files), { objectMode: false })
  })

  // Spares the first callers the 503.
  world.after('client version', 5_000, () => buildClientVersion(world))
}
