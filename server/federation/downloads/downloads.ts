/** Links to the installers: counted, sent on to a good copy, and summed up for the staff. */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { dayKey } from '../../../common/calendar.ts'
import { refuse } from '../../core/http.ts'
import { now } from '../../core/ids.ts'
import { bareUrl, fedPeers, fedSelfUrl, isSameWorld } from '../../core/peers.ts'
import { fields, text } from '../../core/read.ts'
import { add, removeFirst } from '../../core/records.ts'
import { attempt, type World } from '../../core/world.ts'
import { dlHashIp } from '../../people/address-hash.ts'
import { isStaff } from '../../people/staff.ts'
import { fleetBoxes } from '../fleet/boxes.ts'
import { type Alias, APPS, type App, DL_ALIAS, dlManifest, dlManifestVer, downloadsIn, entryOf } from './manifest.ts'

interface DownloadEvent {
  at: string
  file: string
  ver: string
  plat: string
  /** The caller's address, hashed so that it means something on that day only. */
  iph: string
}

/**
 * One entry per account, replaced at every ping, so these are accounts by their latest client and
 * not devices.
 */
interface ClientSeen {
  plat: string
  ver: string
  at: string
}

declare module '../../../common/records/store.ts' {
  interface Store {
    /** Oldest first. */
    dlEvents?: readonly DownloadEvent[]
    /** The app that each account opened last. */
    clientSeen?: Record<string, ClientSeen>
  }
}

const MOST_EVENTS = 5_000
const WEEK = 7 * 24 * 60 * 60_000

/**
 * The first match wins, so the order matters: the app's own agent also contains "android", Android
 * browsers also say "Linux", and iPhones say "like Mac OS X".
 */
const DEVICES: readonly (readonly [pattern: RegExp, name: string])[] = [
  [/brimlakeandroid/i, 'android-app'],
  [/android/i, 'android-web'],
  [/iphone|ipad/i, 'ios'],
  [/windows nt/i, 'windows'],
  [/mac os/i, 'mac'],
  [/linux/i, 'linux'],
]
const dlPlatform = (agent: string) => DEVICES.find(([pattern]) => pattern.test(agent))?.[1] ?? 'other'
/**
 * From `BrimlakeAndroid/1.4.2+57` this takes `1.4.2+57`; for any other client it is undefined.
 */
const dlAppVer = (agent: string) => /brimlakeandroid\/(\d+(?:\.\d+)*(?:\+\d+)?)/i.exec(agent)?.[1]

/**
 * Own keys only, or inherited names such as `constructor` would pass as links.
 */
const isAlias = (name: string): name is Alias => Object.hasOwn(DL_ALIAS, name)

/**
 * Returns the stored list itself, not a copy, because `dlRecord` adds to it and trims it in place.
 */
function dlEvents({ store }: World) {
  store.dlEvents ??= []
  return store.dlEvents
}

/**
 * The version is looked up at the time of the click and kept with the event, so a later release
 * doesn't relabel older downloads.
 */
async function dlRecord(world: World, alias: Alias, ip: string, agent: string) {
  const file = DL_ALIAS[alias]
  const ver = await dlManifestVer(world, file)
  add(dlEvents(world), { at: now(), file, ver, plat: dlPlatform(agent), iph: dlHashIp(ip) })
  // With 5,001 events the oldest one goes; below the limit the difference is negative and
  // `Math.max` makes it 0.
  removeFirst(dlEvents(world), Math.max(0, dlEvents(world).length - MOST_EVENTS))
  world.save()
}

/** The healthiest lent machine that hands out this very release. */
async function mirrorOf(world: World, alias: Alias) {
  const { file, sha256 } = entryOf(await dlManifest(world), alias)
  // Without a file name and a hash in the manifest there is nothing to hold a mirror's claim
  // against, and mirrors report hashes for the two apps only.
  if (!file || !sha256 || (alias !== 'android' && alias !== 'windows')) return undefined
  // `mirrorOk` comes from the last audit, and the manifest may have changed since. Comparing the
  // claimed hash again here keeps a box with the previous release from being chosen in between.
  // Boxes on probation are audited too but get no downloads; among the rest, the one with the
  // fewest fails wins.
  const [best] = fleetBoxes(world)
    .filter(({ status, indef, mirrorOk, mirrorBase }) => status === 'live' && !indef && mirrorOk && mirrorBase)
    .filter(({ mirror }) => mirror?.[alias].toLowerCase() === sha256)
    .sort((a, b) => a.fails - b.fails)
  return best?.mirrorBase && `${bareUrl(best.mirrorBase)}/downloads/${encodeURIComponent(file)}`
}

const isApp = (alias: string): alias is App => alias === 'android' || alias === 'windows'

/** Another world's copy, when this one's is not sound. */
function peerCopy(world: World, alias: Alias) {
  // Only a recorded failure sends people away. Before the first audit there is no verdict, and the
  // world's own copy is used.
  if (!isApp(alias) || world.store.dlHealth?.[alias]?.ok !== false) return undefined
  const peer = fedPeers(world).find(({ url }) => !isSameWorld(url, fedSelfUrl(world)))
  // Two worlds without a sound copy must not send people back and forth.
  return peer && `${bareUrl(peer.url)}/dl/${alias}?rerouted=1`
}

/** Counts by some word, most first. */
function counted(words: readonly string[]) {
  // For `a, b, b` this gives b with 2, then a with 1. Equal counts keep the order in which the
  // words first appeared.
  const counts = new Map<string, number>()
  for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1)
  return [...counts].map(([k, n]) => ({ k, n })).sort((a, b) => b.n - a.n)
}

const isAndroid = ({ file }: DownloadEvent) => /android/i.test(file)
const isWindows = ({ file }: DownloadEvent) => /setup/i.test(file)

const totals = (events: readonly DownloadEvent[]) => ({
  android: events.filter(isAndroid).length,
  windows: events.filter(isWindows).length,
})

/** The latest two weeks' worth of days on which anything was fetched. */
function daysOf(events: readonly DownloadEvent[]) {
  // The first ten characters of a time are its date, so sorting them as text sorts them by day.
  // Days without downloads take up no place among the fourteen.
  const days = [...new Set(events.map(({ at }) => at.slice(0, 10)))].sort().reverse().slice(0, 14)
  return days.map((day) => {
    // `total` also counts files that are neither app, so it can exceed android and windows
    // together: one app and one gamecube pack give 1, 0 and 2.
    const own = events.filter(({ at }) => at.startsWith(day))
    return { day, ...totals(own), total: own.length }
  })
}

function installs({ store }: World) {
  const seen = Object.values(store.clientSeen ?? {})
  const sums = (words: readonly string[]) => Object.fromEntries(counted(words).map(({ k, n }) => [k, n]))
  return {
    total: seen.length,
    active7d: seen.filter(({ at }) => Date.now() - Date.parse(at) <= WEEK).length,
    byVersion: sums(seen.map(({ ver }) => ver || '?')),
    byPlatform: sums(seen.map(({ plat }) => plat || '?')),
  }
}

export function downloads(world: World) {
  const { http } = world

  http.get('/dl/:alias', { open: true }, async ({ params, query, ip, agent, reply }) => {
    const alias = params.alias.toLowerCase()
    if (!isAlias(alias)) {
      reply.code(404).type('text/plain; charset=utf-8')
      return 'unknown download (try /dl/android, /dl/windows, /dl/gamecube or /dl/dolphin)'
    }
    // Counting never stands between someone and their download.
    await dlRecord(world, alias, ip, agent).catch((error) => void world.srvErr('downloads', error))
    // A proven mirror comes first, even for rerouted callers, since it hands out the file itself.
    // Only the step to a peer, which would choose anew, is barred for them.
    const elsewhere = (await mirrorOf(world, alias)) ?? (query.rerouted ? undefined : peerCopy(world, alias))
    // A temporary redirect, because the best source can change with any audit or heartbeat and the
    // next click has to be counted here again.
    return reply.redirect(elsewhere ?? `/downloads/${DL_ALIAS[alias]}`, 302)
  })

  http.get('/api/dl/public', { open: true }, async () => {
    // An app is offered when its file is here, or else when a peer or a mirror can stand in. The
    // cheap checks come first, and the manifest is read only if both fail.
    const isHere = async (app: App) =>
      existsSync(join(downloadsIn(world), DL_ALIAS[app])) || !!peerCopy(world, app) || !!(await mirrorOf(world, app))
    const here = await Promise.all(APPS.map(isHere))
    // `here` has the order of `APPS`, so the same index belongs to the same app.
    return { ...totals(dlEvents(world)), offered: APPS.filter((_app, i) => here[i]) }
  })

  http.get('/api/admin/dl/stats', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founder/co-owners only')
    const events = dlEvents(world)
    // Uniques are pairs of day and hashed address: someone who clicks twice in a day counts once,
    // and on two days twice.
    return {
      clicks: events.length,
      uniques: new Set(events.map(({ at, iph }) => `${dayKey(Date.parse(at))} ${iph}`)).size,
      byVersion: counted(events.map(({ ver, file }) => `${ver || '?'} ${file || '?'}`)),
      byPlatform: counted(events.map(({ plat }) => plat || '?')),
      days: daysOf(events),
      installs: installs(world),
    }
  })

  http.post('/api/client/ping', ({ me, body, agent }) => {
    const { ver, appVersion, plat, platform } = fields(body)
    attempt(world, 'client ping', () => {
      // What the client says of itself goes before its agent, under either of two names for each
      // field. A client that gives no version at all is put down as `browser`.
      const seen = {
        plat: text(plat, 24) || text(platform, 24) || dlPlatform(agent),
        ver: text(ver, 40) || text(appVersion, 40) || dlAppVer(agent)?.slice(0, 40) || 'browser',
        at: now(),
      }
      world.store.clientSeen ??= {}
      world.store.clientSeen[me.id] = seen
      world.save()
    })
    return { ok: true }
  })

  // Entries are kept by account id, so this one has to go with the account. Download events carry
  // no account id.
  world.when('accountErased', ({ userId }) => {
    delete world.store.clientSeen?.[userId]
  })
}
