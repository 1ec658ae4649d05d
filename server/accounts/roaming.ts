/** Bringing an account over from another world: its owner logs in there, and gets a copy of it here. */

import { fetchPublic } from '../core/fetch-public.ts'
import { type Call, Refusal, refuse } from '../core/http.ts'
import { humansNamed } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { hashPassword } from '../people/passwords.ts'
import { freeNumber, isRetired } from './names.ts'
import { addAccount, isEmail, isEmailFree } from './new-account.ts'
import { mintLoginFor } from './sign-in.ts'

const HOUR = 60 * 60 * 1_000
const TRIES_PER_HOUR = 5

const roamHits = memory((): readonly { ip: string; at: number }[] => [])

/** Every try counts, whatever comes of it: this route asks other worlds whether a password is right. */
function countTry(world: World, ip: string) {
  const hits = roamHits(world)
  remove(hits, ({ at }) => at <= Date.now() - HOUR)
  if (hits.filter((hit) => hit.ip === ip).length >= TRIES_PER_HOUR) refuse(429, 'Too many imports - wait an hour')
  add(hits, { ip, at: Date.now() })
}

const bare = (address: string) => address.replace(/\/$/, '')

/** The owner's own choice of worlds, and those that staff take updates from. */
function knownWorlds({ settings, store }: World) {
  const sources: unknown = Reflect.get(store, 'updateSources')
  const peers = Array.isArray(sources) ? sources.map((source) => raw(fields(source).url) || raw(source)) : []
  return [...settings.defaultWorlds, ...settings.privateWorlds, ...peers].map(bare)
}

/** The account as its own world shows it to its owner. */
async function logInThere(world: World, origin: string, username: string, password: string) {
  const answer = await fetchPublic(world, `${origin}/api/auth/login`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ username, password }),
    most: 5_000_000,
  }).catch(() => refuse(502, 'origin world unreachable - try again'))
  const reply: unknown = answer.ok ? await answer.json().catch(() => ({})) : {}
  const user = fields(fields(reply).user)
  const isTheirs = raw(user.id) && raw(user.username).toLowerCase() === username.toLowerCase()
  return isTheirs ? user : refuse(401, 'origin rejected those credentials')
}

/** The number that the account has on its own world, unless a namesake here has it. */
function numberHere(world: World, username: string, number: string) {
  const isFree = /^\d{4}$/.test(number) && !humansNamed(world, username).some((user) => user.discriminator === number)
  return isFree ? number : freeNumber(world, username)
}

async function bringOver(world: World, call: Call) {
  countTry(world, call.ip)
  const given = fields(call.body)
  const origin = bare(raw(given.origin, 300))
  if (!origin || !knownWorlds(world).includes(origin)) refuse(400, 'unknown origin world')
  if (origin === world.settings.publicUrl) refuse(400, 'that IS this world - just log in')
  const username = text(raw(given.username, 200).split('#')[0], 24)
  const password = raw(given.password, 1_000)
  if (!username || !password) refuse(400, 'origin username + password required')
  const newPassword = raw(given.newPassword, 1_000)
  if (newPassword.length < 4) refuse(400, 'new password (4+) required')

  const theirs = await logInThere(world, origin, username, password)
  const hash = await hashPassword(newPassword)

  // What follows happens in one turn: two people asking at once can't both get the address or the number.
  if (isRetired(world, username)) refuse(403, 'that name is permanently retired')
  const discriminator =
    numberHere(world, username, raw(theirs.discriminator)) ?? refuse(409, 'name is full here (all numbers taken)')
  const email = text(theirs.email, 120)
  if (email && !isEmail(email)) refuse(400, 'origin email invalid')
  if (email && !isEmailFree(world, email)) refuse(409, 'that email already holds an account here')
  const colour = raw(theirs.avatarColor)
  const copy = {
    ...{ username, discriminator, email },
    ...(/^#[\da-f]{6}$/i.test(colour) && { avatarColor: colour }),
    bio: raw(theirs.bio, 500),
    roamedFrom: origin,
  }
  return { ...mintLoginFor(world, addAccount(world, copy, hash, call), call), roamed: true, discriminator }
}

export function roaming(world: World) {
  world.http.post('/api/auth/roam-start', { open: true }, (call) =>
    bringOver(world, call).catch((error) => {
      if (error instanceof Refusal) throw error
      world.srvErr('roaming', error)
      refuse(500, 'import failed')
    }),
  )
}
