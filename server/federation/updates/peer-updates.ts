/** Updates from world to world: this one passes its files on to who has its token, and takes those of sources it trusts. */
import { createHash, timingSafeEqual } from 'node:crypto'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { User } from '../../../common/records/user.ts'
import { fetchPublic } from '../../core/fetch-public.ts'
import { refuse } from '../../core/http.ts'
import { fields, raw, text } from '../../core/read.ts'
import { memory, type World } from '../../core/world.ts'
import { isStaff } from '../../people/staff.ts'
import { isTaken, makeBundle, signedFiles, UPDATE_FILES } from './bundle.ts'
import { replaceFiles } from './replacing.ts'
import {
  addSource,
  cmpVersions,
  dropSource,
  isNear,
  pollUpdateSources,
  shownSources,
  updateSources,
} from './sources.ts'

/**
 * For the whole answer. `isTaken` limits the single file.
 */
const MOST_BYTES = 200 * 2 ** 20

/**
 * `timingSafeEqual` throws on inputs of different length. Digests are 32 bytes each, whatever the
 * token's length.
 */
const digest = (token: string) => createHash('sha256').update(token).digest()

/** Where others reach this world: as configured, else as the caller reached it from outside. */
function publicUrl({ settings }: World, host = '') {
  if (settings.publicUrl) return settings.publicUrl
  const name = host.replace(/:\d+$/, '')
  return name && !isNear(name) ? `https://${name}` : ''
}

/**
 * Tells a source that can't be reached from one that answers with a refusal.
 */
async function fetchBundle(world: World, { url, token }: { url: string; token: string }) {
  const answer = await fetchPublic(world, `${url}/api/update/bundle`, {
    ...{ headers: { 'x-update-token': token }, ms: 60_000, most: MOST_BYTES },
  }).catch(() => refuse(502, 'source unreachable'))
  // Read before the status is looked at, because a refusal carries its reason in the body: "bad
  // update token" reaches the admin this way. A body that isn't JSON leaves the general words
  // below.
  const bundle = fields(await answer.json().catch(() => undefined))
  if (!answer.ok) refuse(502, text(bundle.error, 300) || 'source refused the bundle (check token)')
  return bundle
}

/** Nothing on the disk is touched before the whole bundle has proved to be its source's own. */
async function applyUpdate(world: World, url: unknown) {
  // The caller names a source but can't bring one along: address and token both come from the
  // store.
  const source = updateSources(world).find((own) => own.url === url) ?? refuse(404, 'unknown source — add it first')
  const bundle = await fetchBundle(world, source)
  const version = raw(bundle.version, 40)
  // Compared by number, so 1.1.10 is newer than 1.1.9. An installed 2.0.0 refuses 2.0.0-beta,
  // which counts as the same release.
  if (!version || cmpVersions(version, world.settings.version) <= 0) refuse(400, 'already on the newest version')
  // An empty list can be signed correctly too, so the signature wouldn't catch it.
  if (!Array.isArray(bundle.files) || !bundle.files.length) refuse(502, 'empty bundle')
  const files =
    signedFiles(source.token, bundle) ??
    refuse(502, 'bundle signature mismatch — source may be tampered, update refused')
  // Sorted out after the signature is checked, as that covers the full list. Files that this world
  // doesn't let updates replace are dropped without refusing the others: `server.js` next to
  // `data/db.json` leaves one file.
  const taken = files.filter(isTaken)
  if (!taken.length) refuse(502, 'nothing applied')
  // When this fails, `replaceFiles` has already tried to put the old files back. The cause goes to
  // the world's own error report, and the caller gets the short answer.
  const backup = await replaceFiles(world, taken).catch((error) => {
    world.srvErr('update', error)
    return refuse(502, 'nothing applied')
  })
  // `files` counts what was taken, not what the bundle held. The running process still has the old
  // program loaded, hence the restart.
  return { ok: true, version, files: taken.length, backup, needsRestart: true }
}

/** What another host needs. Scripts that this installation lacks are not spoken of. */
function hostPack({ settings }: World) {
  const archive = 'dist-portable/Brimlake-Portable-<version>.zip'
  // Gives a list of one or none, so that spreading it adds no gap for a missing script.
  const script = (name: string, words: string) => (existsSync(join(settings.appRoot, name)) ? [words] : [])
  return {
    ...{ ok: true, version: settings.version, files: UPDATE_FILES },
    bundle: `${archive} — mkdir -p dist-portable && zip -r ${archive} world -x "world/data/*" "world/uploads/*"`,
    quickHost: [
      'Start: node server.js (Node.js 20.19 or newer), then open http://localhost:2828',
      ...script('Brimlake-Background.ps1', 'Hidden: .\\Brimlake-Background.ps1'),
      ...script('host-tunnel.ps1', 'Worldwide: .\\host-tunnel.ps1  → share the https URL it prints'),
    ],
    env: [
      'PORT (default 2828)',
      'HOST (default 0.0.0.0; home lockdown: 127.0.0.1)',
      'PUBLIC_URL (this world’s address, such as https://chat.example.org)',
      'UPDATE_TOKEN (peer updates)',
      'LIVEKIT_URL + LIVEKIT_KEY + LIVEKIT_SECRET (optional SFU voice)',
    ],
  }
}

/**
 * Two updates at once would write the same `.next` files.
 */
const applying = memory(() => ({ now: false }))

export function peerUpdates(world: World) {
  const { http, settings } = world
  // `refuse` throws, so a handler that calls this first goes no further for others.
  const staffOnly = (me: User, words = 'admins only') => isStaff(world, me.id) || refuse(403, words)

  // Open, because the caller is another world without an account here. The token in the header is
  // what lets it in.
  http.get('/api/update/bundle', { open: true }, ({ request }) => {
    const { updateToken } = settings
    if (!updateToken) refuse(403, 'this server does not publish updates (no UPDATE_TOKEN set)')
    const given = raw(request.headers['x-update-token'])
    if (!timingSafeEqual(digest(given), digest(updateToken))) refuse(403, 'bad update token')
    return makeBundle(world)
  })

  // An application's token neither learns the secret nor decides whose program runs here.
  http.get('/api/admin/update/publish', { session: true }, ({ me, request }) => {
    staffOnly(me)
    const { version, updateToken: token } = settings
    // Staff see the token in order to hand it to other hosts. `publishing` tells whether the
    // bundle route answers at all.
    return { version, publicUrl: publicUrl(world, request.headers.host), publishing: !!token, token }
  })

  http.get('/api/admin/update/sources', async ({ me }) => {
    staffOnly(me)
    return { sources: await shownSources(world) }
  })

  http.post('/api/admin/update/sources', { session: true }, ({ me, body }) => {
    staffOnly(me)
    // An address that is already known gets the new token and keeps its entry.
    addSource(world, me.id, body)
    return { ok: true }
  })

  http.delete('/api/admin/update/sources', { session: true }, ({ me, body }) => {
    staffOnly(me)
    dropSource(world, fields(body).url)
    return { ok: true }
  })

  http.get('/api/admin/update/check', ({ me }) => {
    staffOnly(me)
    // Asks the sources one after another, so slow ones add up.
    return pollUpdateSources(world)
  })

  http.post('/api/admin/update/apply', { session: true }, async ({ me, body }) => {
    staffOnly(me)
    const own = applying(world)
    if (own.now) refuse(409, 'an update is being applied already')
    // Set before the first `await`, so no second call can slip in between the check and this line.
    own.now = true
    try {
      // Without `await` here, `finally` would clear the flag while files are still being replaced.
      return await applyUpdate(world, fields(body).url)
    } finally {
      own.now = false
    }
  })

  http.get('/api/admin/hostpack', ({ me }) => {
    staffOnly(me, 'founder/co-owners only')
    return hostPack(world)
  })

  world.after('look for updates', 12_000, async () => {
    const { sources, current, latest, updateAvailable } = await pollUpdateSources(world)
    // With no sources, or none that answered, nothing is known about newer versions, so nothing is
    // printed.
    if (!sources.some(({ ok }) => ok)) return
    console.log(
      updateAvailable
        ? `   updates: v${latest} available (you run v${current}) — see Settings → Admin → Updates`
        : `   updates: you run the newest version (v${current})`,
    )
  })
}
