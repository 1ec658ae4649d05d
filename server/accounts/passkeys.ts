/** Passkeys: logging in with a device instead of a password. */
import type { FastifyRequest } from 'fastify'
import type { Passkey, User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text, texts } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { handleOf } from '../people/user.ts'
import { peopleCalled } from './names.ts'
import { dropExpired } from './secrets.ts'
import { mintLoginFor } from './sign-in.ts'
import { checkLock, loginClear, loginFail } from './throttle.ts'
import { secondFactorPasses } from './two-factor.ts'

const MINUTE = 60_000

/** What the account's device still has to sign: one registration and one log-in at a time. */
const pkChallenges = memory(() => new Map<string, { challenge: string; exp: number }>())

function ask(world: World, key: string, challenge: string) {
  pkChallenges(world).set(key, { challenge, exp: Date.now() + 5 * MINUTE })
}

const asked = (world: World, key: string) =>
  pkChallenges(world).get(key) ?? refuse(400, 'no challenge — request options first')

/** Loaded at its first use: the world starts without waiting for it. */
const relyingParty = () =>
  import('@simplewebauthn/server').catch(() => refuse(501, 'passkeys not installed on this host'))

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address).hostname : '')

/** A passkey belongs to the host name at which the page that made it was opened. */
function pkRp({ headers, host }: FastifyRequest) {
  const own = `http://${host || 'localhost'}`
  const origin = headers.origin || own
  return { origin, id: hostOf(origin) || hostOf(own) || 'localhost' }
}

const TRANSPORTS = ['ble', 'cable', 'hybrid', 'internal', 'nfc', 'smart-card', 'usb'] as const
const transportsOf = (passkey: Passkey) => TRANSPORTS.filter((way) => passkey.transports.includes(way))

const offered = ({ passkeys = [] }: User) =>
  passkeys.map((passkey) => ({ id: passkey.credentialID, transports: transportsOf(passkey) }))

/** What browsers answer for a device, in the standard's own form. */
function credential(value: unknown) {
  const { id, rawId, response } = fields(value)
  const part = (name: string) => raw(fields(response)[name], 20_000)
  return {
    answer: { id: raw(id, 2_000), rawId: raw(rawId, 2_000), type: 'public-key', clientExtensionResults: {} } as const,
    clientDataJSON: part('clientDataJSON'),
    part,
    transports: texts(fields(response).transports, 10, 20),
  }
}

const unverified = (error: unknown) =>
  refuse(400, `verification failed: ${error instanceof Error ? error.message : error}`)

/** Holding the device is no licence to guess the codes. */
function checkSecondFactor(world: World, user: User, code: string, ip: string) {
  if (!user.totp) return
  const login = handleOf(user)
  checkLock(world, ip, login)
  if (code && secondFactorPasses(world, user, code)) return void loginClear(world, ip, login)
  if (code) loginFail(world, ip, login)
  refuse(401, '2FA code required — open your authenticator')
}

function registering(world: World) {
  const { http } = world

  http.get('/api/auth/passkey/register-options', { session: true }, async ({ me, request }) => {
    const { generateRegistrationOptions } = await relyingParty()
    const options = await generateRegistrationOptions({
      rpName: 'Brimlake',
      rpID: pkRp(request).id,
      userID: new TextEncoder().encode(me.id),
      userName: handleOf(me),
      attestationType: 'none',
      excludeCredentials: offered(me),
      authenticatorSelection: { residentKey: 'preferred', userVerification: 'preferred' },
    })
    ask(world, `reg:${me.id}`, options.challenge)
    return options
  })

  http.post('/api/auth/passkey/register-verify', { session: true }, async ({ me: { id }, body, request }) => {
    const { verifyRegistrationResponse } = await relyingParty()
    const given = fields(body)
    const pending = asked(world, `reg:${id}`)
    const { answer, clientDataJSON, part, transports } = credential(given.attResp)
    const rp = pkRp(request)
    const { verified, registrationInfo } = await verifyRegistrationResponse({
      response: { ...answer, response: { clientDataJSON, attestationObject: part('attestationObject') } },
      expectedChallenge: pending.challenge,
      expectedOrigin: rp.origin,
      expectedRPID: rp.id,
      requireUserVerification: false,
    }).catch(unverified)
    if (!verified) refuse(400, 'verification failed')

    const me = userById(world, id) ?? refuse(401, 'bad token')
    // The same answer may have come twice at once.
    if (asked(world, `reg:${id}`) !== pending) refuse(400, 'no challenge — request options first')
    pkChallenges(world).delete(`reg:${id}`)
    const passkey = {
      credentialID: registrationInfo.credential.id,
      credentialPublicKey: Buffer.from(registrationInfo.credential.publicKey).toString('base64url'),
      counter: registrationInfo.credential.counter,
      transports,
      name: text(given.name, 40) || 'Passkey',
      addedAt: now(),
    }
    me.passkeys = [...(me.passkeys ?? []), passkey]
    world.save()
    return { ok: true, count: me.passkeys.length }
  })
}

function loggingIn(world: World) {
  const { http } = world

  http.post('/api/auth/passkey/login-options', { open: true }, async ({ body, request }) => {
    const { generateAuthenticationOptions } = await relyingParty()
    const [user] = peopleCalled(world, raw(fields(body).username, 200))
    if (!user?.passkeys?.length) refuse(404, 'no passkeys on this account')
    const options = await generateAuthenticationOptions({
      rpID: pkRp(request).id,
      userVerification: 'preferred',
      allowCredentials: offered(user),
    })
    ask(world, `log:${user.id}`, options.challenge)
    return { ...options, userId: user.id }
  })

  http.post('/api/auth/passkey/login-verify', { open: true }, async (call) => {
    const { verifyAuthenticationResponse } = await relyingParty()
    const given = fields(call.body)
    const userId = raw(given.userId, 100)
    const { answer, clientDataJSON, part } = credential(given.authResp)
    const credentialID = Buffer.from(answer.id, 'base64url').toString('base64url')
    /** Looked up anew after the wait, in which the account or its passkey may have gone. */
    const find = () => {
      const user = userById(world, userId) ?? refuse(404, 'unknown account')
      const pending = asked(world, `log:${userId}`)
      const passkey = user.passkeys?.find((own) => own.credentialID === credentialID) ?? refuse(400, 'unknown passkey')
      return { user, pending, passkey }
    }
    const { pending, passkey: known } = find()
    const rp = pkRp(call.request)
    const { verified, authenticationInfo } = await verifyAuthenticationResponse({
      response: {
        ...answer,
        response: { clientDataJSON, authenticatorData: part('authenticatorData'), signature: part('signature') },
      },
      expectedChallenge: pending.challenge,
      expectedOrigin: rp.origin,
      expectedRPID: rp.id,
      credential: {
        id: credentialID,
        publicKey: new Uint8Array(Buffer.from(known.credentialPublicKey, 'base64url')),
        counter: known.counter,
        transports: transportsOf(known),
      },
      requireUserVerification: false,
    }).catch(unverified)
    if (!verified) refuse(400, 'verification failed')

    const { user, passkey, pending: still } = find()
    if (still !== pending) refuse(400, 'no challenge — request options first')
    checkSecondFactor(world, user, raw(given.code, 40), call.ip)
    passkey.counter = authenticationInfo.newCounter
    pkChallenges(world).delete(`log:${userId}`)
    return mintLoginFor(world, user, call)
  })
}

export function passkeys(world: World) {
  const { http } = world
  registering(world)
  loggingIn(world)

  http.get('/api/auth/passkeys', { session: true }, ({ me }) => ({
    passkeys: (me.passkeys ?? []).map(({ credentialID, name, addedAt }) => ({ id: credentialID, name, addedAt })),
  }))

  http.delete('/api/auth/passkeys/:id', { session: true }, ({ me, params }) => {
    if (me.passkeys) me.passkeys = me.passkeys.filter(({ credentialID }) => credentialID !== params.id)
    world.save()
    return { ok: true }
  })

  world.every('passkey challenges', MINUTE, () => {
    dropExpired(pkChallenges(world))
  })
}
