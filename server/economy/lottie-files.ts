/** Animations that members keep in this world: the ten newest of each, and those that the shop needs. */
import { basename, join } from 'node:path'
import { dayKey } from '../../common/calendar.ts'
import type { ShopProposal } from '../../common/forge.ts'
import type { User } from '../../common/records/user.ts'
import { Refusal, refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { dropFile, keepFile } from '../core/managed-storage.ts'
import type { World } from '../core/world.ts'

interface Counted {
  d: string
  n: number
}

declare module '../../common/records/user.ts' {
  interface Extras {
    /** Oldest first: names of files here, or addresses of those that another world keeps. */
    lottieFiles?: { f: string; at: string }[]
    /** Animations imported and made in the studio on one day. */
    lotDay?: Counted
    studioDay?: Counted
  }
}
declare module '../../common/records/store.ts' {
  interface Store {
    shopProps?: ShopProposal[]
  }
}

const MOST_FILES = 10
const MOST_DAILY = 5
export const LOTTIES = '/uploads/lottie/'

const owns = ({ entitlements }: User, ...starts: string[]) =>
  entitlements.some((perk) => perk === 'upload_plus' || starts.some((start) => perk.startsWith(start)))
/** Who may have animations of their own, and who may have one behind their banner. */
export const mayAnimate = (user: User) => owns(user, 'frame_', 'banner_')
export const mayAnimateBanner = (user: User) => owns(user, 'banner_')

export const animationFile = ({ settings }: World, name: string) => join(settings.uploadDir, 'lottie', basename(name))

/** The part of a file's name that tells whose it is. */
export const ownerPart = ({ id }: User) => id.replace(/[^a-z\d]/gi, '').slice(0, 12)

type Day = 'lotDay' | 'studioDay'
const today = (user: User, day: Day) => (user[day]?.d === dayKey() ? user[day].n : 0)

export function checkDay(user: User, day: Day, what: string) {
  if (today(user, day) >= MOST_DAILY) refuse(429, `${MOST_DAILY} ${what}/day — back tomorrow`)
}

const isInShop = ({ store }: World, name: string) =>
  !!store.shopProps?.some(({ path, status }) => status !== 'rejected' && path === LOTTIES + name)

/** Deletes one that nobody keeps any more. What the shop sells, or may come to sell, stays. */
export async function dropAnimation(world: World, name: string) {
  if (!isInShop(world, name)) await dropFile(world, 'lottie', name)
}

/** Keeps an animation of someone's, as one of today's, and answers its address. Their oldest make way. */
export async function storeLottie(
  world: World,
  userId: string,
  { json, name, day, what, failed }: { json: string; name: string; day: Day; what: string; failed: string },
) {
  const me = userById(world, userId) ?? refuse(401, 'unauthorized')
  checkDay(me, day, what)
  // It counts before it is written, so that several at once are not more than there may be.
  me[day] = { d: dayKey(), n: today(me, day) + 1 }
  const { url } = await keepFile(world, 'lottie', Buffer.from(json), name).catch((error: unknown) => {
    const counted = userById(world, userId)?.[day]
    if (counted?.n) counted.n--
    if (error instanceof Refusal) throw error
    world.srvErr('store an animation', error)
    return refuse(500, failed)
  })
  const file = url.startsWith(LOTTIES) ? url.slice(LOTTIES.length) : url
  const owner = userById(world, userId)
  if (!owner) {
    await dropAnimation(world, file)
    return refuse(401, 'unauthorized')
  }
  const files = [...(owner.lottieFiles ?? []), { f: file, at: now() }]
  const old = files.splice(0, Math.max(0, files.length - MOST_FILES))
  owner.lottieFiles = files
  world.save()
  for (const { f } of old) await dropAnimation(world, f).catch((error) => world.srvErr('drop an animation', error))
  return url
}
