/** Reaches people who are not in the app: their browsers, their own text-message relay, and their phones. */
import { createSign } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { generateRequestDetails, generateVAPIDKeys, getVapidHeaders } from 'web-push'
import { dayKey } from '../../common/calendar.ts'
import type { PushSubscription, Store } from '../../common/records/store.ts'
import { fetchPublic, Unreached } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { add, index, remove } from '../core/records.ts'
import { attempt, memory, type World } from '../core/world.ts'

/**
 * What a notice is about. Only the text-message relay looks at it, to compare it with the kinds
 * its owner chose.
 */
export type Occasion = 'mention' | 'dm'

const TEXTS_A_DAY = 10
const MOST_PHONES = 10
/** As many as an account has sessions. */
const MOST_BROWSERS = 25
const CONTACT = 'mailto:owner@brimlake.invalid'

const browsersByPerson = index<PushSubscription>(({ userId }) => [userId])
const phonesByPerson = index<Store['fcmTokens'][number]>(({ userId }) => [userId])

interface Keys {
  publicKey: string
  privateKey: string
}

/** The kept pair, or a new one. */
function keyPair({ settings }: World): Keys {
  // A file that is missing, cannot be parsed or lacks one half leads to a new pair. One whose
  // halves are filled but useless is returned as it is, and vapidKeys turns it down.
  const file = join(settings.serverFolder, 'data', '.vapid.json')
  try {
    const { publicKey, privateKey } = JSON.parse(readFileSync(file, 'utf8'))
    if (publicKey && privateKey) return { publicKey, privateKey }
  } catch {}
  const keys = generateVAPIDKeys()
  try {
    mkdirSync(join(settings.serverFolder, 'data'), { recursive: true })
    // When the pair cannot be written it still serves until the world stops. Browsers subscribe to
    // one public key, so a pair that is lost takes their subscriptions with it.
    writeFileSync(file, JSON.stringify(keys), { mode: 0o600 })
  } catch {}
  return keys
}

/** The world's own key pair, made once: browsers take notices from nobody else. Null when the kept one is no good. */
const vapidKeys = memory((world): Keys | null => {
  const keys = keyPair(world)
  try {
    // A trial signature for an address that is never contacted: it throws on a bad pair, so the
    // fault shows here and not at each delivery, where it would look like a browser that has gone.
    getVapidHeaders('https://push.invalid', CONTACT, keys.publicKey, keys.privateKey, 'aes128gcm')
    return keys
  } catch (error) {
    console.error('vapid setup failed', error instanceof Error ? error.message : error)
    return null
  }
})

/** Browsers name the address of their push service themselves, so it is reached like any that people choose. */
async function pushToBrowser(world: World, keys: Keys, own: PushSubscription, payload: string) {
  // Throws when the browser's keys cannot be used. As the function is async, that becomes a
  // rejection, and pushToBrowsers forgets the subscription.
  const { endpoint, headers, body } = generateRequestDetails(own.sub, payload, {
    vapidDetails: { subject: CONTACT, ...keys },
  })
  const { status } = await fetchPublic(world, endpoint, { method: 'POST', headers, body, ms: 10_000 })
  // A service that is overloaded or failing says nothing about the subscription: 429 and 503 end
  // quietly, without another try, while 404 or 410 throws.
  const isBusy = status === 429 || status >= 500
  if (status >= 300 && !isBusy) throw new Error(`HTTP ${status}`)
}

/** An outage on the way says nothing of the browser. */
const isOutage = (error: unknown) => error instanceof Unreached && (error.why === 'failed' || !!error.cause)

function pushToBrowsers(world: World, userId: string, title: string, body: string) {
  const subscriptions = browsersByPerson(world.store.pushSubs, userId)
  // The key pair is asked for only when there is a browser to reach, so a person without one never
  // causes it to be read or made.
  const keys = subscriptions.length ? vapidKeys(world) : null
  if (!keys) return
  for (const own of subscriptions) {
    // Not awaited: each delivery runs on its own, and a slow service does not hold up the others.
    pushToBrowser(world, keys, own, JSON.stringify({ title, body })).catch((error) => {
      if (isOutage(error)) return
      // A browser that its service refuses has gone.
      remove(world.store.pushSubs, (sub) => sub === own)
      world.save()
    })
  }
}

/**
 * Sends one text to the relay that the person named, if they chose this kind of occasion and have
 * texts left today.
 */
export function smsTo(world: World, userId: string, title: string, body: string, kind: Occasion) {
  const user = userById(world, userId)
  if (!user || user.bot || !user.smsUrl || !user.smsEvents?.includes(kind)) return
  // The count belongs to a day: a record from yesterday with a total of 10 is replaced by one for
  // today that starts at 0.
  const day = user.smsDay?.d === dayKey() ? user.smsDay : { d: dayKey(), total: 0 }
  if (day.total >= TEXTS_A_DAY) return
  // Counted before it is sent, so a relay that fails or cannot be reached uses up the ten as well.
  user.smsDay = { ...day, total: day.total + 1 }
  world.save()
  const relay = {
    text: `${title.slice(0, 60)}: ${body.slice(0, 140)}`,
    title: title.slice(0, 80),
    body: body.slice(0, 300),
    kind,
  }
  const headers = { 'content-type': 'application/json' }
  // The relay's address is chosen by its owner, hence fetchPublic and not a plain fetch. A failure
  // is dropped, and the text is not sent again.
  fetchPublic(world, user.smsUrl, { method: 'POST', headers, body: JSON.stringify(relay), ms: 5_000 }).catch(() => {})
}

interface PhoneService {
  client_email: string
  private_key: string
  project_id: string
}

const soon = () => AbortSignal.timeout(10_000)
const GOOGLE_TOKEN = 'https://oauth2.googleapis.com/token'
/**
 * For each world, the service account once it has been read, and the last access token with the
 * time in milliseconds at which it runs out.
 */
const phonePush = memory(() => ({ service: undefined as PhoneService | undefined, token: '', until: 0 }))

function phoneService(world: World) {
  const state = phonePush(world)
  // Only an account that was read whole is kept. After a failure the file is read again at the
  // next notice, so one put right later works without a restart.
  if (state.service || !world.settings.fcmServiceJson) return state.service
  try {
    const given = JSON.parse(readFileSync(world.settings.fcmServiceJson, 'utf8'))
    if (given.client_email && given.private_key && given.project_id) state.service = given
  } catch {}
  return state.service
}

const base64url = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')

/**
 * Trades a statement signed with the service account's key for a short-lived access token, and
 * keeps that token for the notices that follow.
 */
async function fcmAccessToken(world: World, { client_email, private_key }: PhoneService) {
  const state = phonePush(world)
  // A token is given up a minute before it runs out, so that it does not expire on the way: one
  // for 3,600 seconds is used for 59 minutes.
  if (state.token && Date.now() < state.until - 60_000) return state.token
  // JWT times are whole seconds, while Date.now counts milliseconds.
  const iat = Math.floor(Date.now() / 1_000)
  const scope = 'https://www.googleapis.com/auth/firebase.messaging'
  const claims = { iss: client_email, scope, aud: GOOGLE_TOKEN, iat, exp: iat + 3_600 }
  const unsigned = `${base64url({ alg: 'RS256', typ: 'JWT' })}.${base64url(claims)}`
  const signature = createSign('RSA-SHA256').update(unsigned).sign(private_key, 'base64url')
  const grant = { grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion: `${unsigned}.${signature}` }
  const answer = await fetch(GOOGLE_TOKEN, { method: 'POST', body: new URLSearchParams(grant), signal: soon() })
  const { access_token, expires_in } = fields(await answer.json())
  // If the answer names no usable lifetime, an hour is assumed, the same as was asked for in exp.
  Object.assign(state, { token: text(access_token, 5_000), until: Date.now() + (Number(expires_in) || 3_600) * 1_000 })
  return state.token
}

/**
 * Sends to the person's phones one after another. It rejects when no access token can be fetched,
 * so callers have to catch that.
 */
export async function pushFcm(world: World, userId: string, title: string, body: string) {
  const phones = phonesByPerson(world.store.fcmTokens, userId)
  // Someone without a phone costs neither a look at the file nor a request for a token.
  const service = phones.length ? phoneService(world) : undefined
  const access = service && (await fcmAccessToken(world, service))
  if (!access) return
  const data = {
    title: (title || 'Brimlake').slice(0, 120),
    body: body.slice(0, 300),
    url: `${world.settings.publicUrl}/mobile.html`,
  }
  const headers = { authorization: `Bearer ${access}`, 'content-type': 'application/json' }
  for (const own of phones) {
    const answer = await fetch(`https://fcm.googleapis.com/v1/projects/${service.project_id}/messages:send`, {
      ...{ method: 'POST', headers, signal: soon() },
      body: JSON.stringify({ message: { token: own.token, data } }),
    }).catch(() => undefined)
    // Only 400 and 404 count against the token. With no network the answer is undefined, and the
    // phone is kept, as it is after a 500.
    if (answer?.status !== 400 && answer?.status !== 404) continue
    remove(world.store.fcmTokens, (phone) => phone === own)
    world.save()
  }
}

/** Tells someone outside the app, unless they are in it. Never fails and never waits. */
export function pushTo(world: World, userId: string, title: string, body: string, kind: Occasion = 'mention') {
  // Only the status online counts as being in the app; someone connected with another status, such
  // as dnd, is still told.
  if (world.gateway.presence.get(userId)?.status === 'online') return
  attempt(world, 'push', () => pushToBrowsers(world, userId, title, body))
  attempt(world, 'sms', () => smsTo(world, userId, title, body, kind))
  // This one is async, so its failures come as a rejection, which has to be caught here or it
  // would go unhandled.
  pushFcm(world, userId, title, body).catch(() => {})
}

/**
 * Makes room after one place was added; it removes one at most, so it has to run after each
 * addition. The list must be in order of age, as the first match is taken for the oldest.
 */
function keepNewest<Place extends { userId: string }>(places: readonly Place[], userId: string, most: number) {
  const [oldest, ...others] = places.filter((own) => own.userId === userId)
  // The oldest is not among the others: with a limit of 25, a 26th place leaves 25 others, and the
  // oldest goes.
  if (others.length >= most) remove(places, (own) => own === oldest)
}

/**
 * Picks the three fields that are needed out of whatever was sent, each cut to a length, so
 * nothing else from the request reaches the store.
 */
function subscriptionOf(value: unknown) {
  const { endpoint, keys } = fields(value)
  const { p256dh, auth } = fields(keys)
  return { endpoint: text(endpoint, 2_000), keys: { p256dh: text(p256dh, 200), auth: text(auth, 100) } }
}

export function push(world: World) {
  const { http } = world

  http.get('/api/push/key', () => {
    // A refusal ends the request here, so the key is never read from null.
    const { publicKey } = vapidKeys(world) ?? refuse(503, 'push unavailable on this host')
    return { publicKey }
  })

  http.post('/api/push/subscribe', ({ me, body }) => {
    const sub = subscriptionOf(fields(body).sub)
    if (!sub.endpoint) refuse(400, 'bad subscription')
    // Removing the old entry first keeps one per endpoint, and the new one goes to the end of the
    // list, where keepNewest takes it for the youngest.
    remove(world.store.pushSubs, (own) => own.userId === me.id && own.sub.endpoint === sub.endpoint)
    add(world.store.pushSubs, { userId: me.id, sub, at: now() })
    keepNewest(world.store.pushSubs, me.id, MOST_BROWSERS)
    world.save()
    return { ok: true }
  })

  http.post('/api/push/unsubscribe', ({ me, body }) => {
    const given = fields(body)
    // The endpoint may come inside a whole subscription or by itself. If neither is given, the
    // filter below matches every subscription of this person, and nobody else's.
    const endpoint = subscriptionOf(given.sub).endpoint || text(given.endpoint, 2_000)
    remove(world.store.pushSubs, (own) => own.userId === me.id && (!endpoint || own.sub.endpoint === endpoint))
    world.save()
    return { ok: true }
  })

  http.post('/api/push/fcm', ({ me, body }) => {
    const given = fields(body)
    const token = text(given.token, 256)
    if (token.length < 10) refuse(400, 'token required')
    const { fcmTokens } = world.store
    // A phone that registers again moves to the end with its new time, and so is not the next to
    // be dropped.
    remove(fcmTokens, (own) => own.userId === me.id && own.token === token)
    add(fcmTokens, { userId: me.id, token, platform: text(given.platform, 16) || 'android', at: now() })
    keepNewest(fcmTokens, me.id, MOST_PHONES)
    world.save()
    return { ok: true }
  })

  http.delete('/api/push/fcm', ({ me, body }) => {
    const token = text(fields(body).token, 256)
    // The user id is compared even when a token is given, so nobody can sign off another person's
    // phone.
    remove(world.store.fcmTokens, (own) => own.userId === me.id && (!token || own.token === token))
    world.save()
    return { ok: true }
  })
}
