/** What an account's owner can do with all of it: take it along, bring its texts back, and delete it for good. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { dmsOf, guildsOf, memberOf } from '../core/look-ups.ts'
import { fields, raw, text, texts, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { eraseUser } from '../guilds/erasing.ts'
import { killSockets } from '../people/sessions.ts'
import { ensureUserFields } from '../people/user.ts'
import { confirmPassword } from './two-factor.ts'

/**
 * The cap holds for each list of messages by itself. It is taken from the end, so of 6,000
 * messages the first 1,000 in the store are left out.
 */
const MOST = 5_000
const NOTE = `Secrets (password hash, TOTP, backup codes, API keys) are never exported. Capped at ${MOST} messages per bucket.`

/** The record without its secrets, and without what staff wrote for one another. */
function ownRecord(user: User) {
  // This names what stays behind, and everything else goes out. A new secret field on `User` must
  // be added here, or the takeout will contain it.
  const { totp, totpBackup, steamApiKey, steamChallenge, linkChallenge, passkeys, modNotes, ...own } = user
  return own
}

/**
 * Builds the whole answer from the store without changing a message or a friendship. A message
 * that the owner wrote in a direct conversation appears in both lists, since one goes by author
 * and the other by channel.
 */
function takeoutOf(world: World, user: User) {
  const { store, settings } = world
  const conversations = new Set(dmsOf(world, user.id).map(({ id }) => id))
  return {
    exportedAt: now(),
    app: `Brimlake ${settings.version}`,
    profile: ownRecord(ensureUserFields(world, user)),
    messagesAuthored: store.messages.filter(({ authorId }) => authorId === user.id).slice(-MOST),
    dmMessages: store.messages.filter(({ channelId }) => conversations.has(channelId)).slice(-MOST),
    friends: store.friends.filter(({ userId, friendId }) => userId === user.id || friendId === user.id),
    memberships: guildsOf(world, user.id).map((guild) => {
      // Without an entry in the guild, the roles are an empty list and `joinedAt` is left
      // undefined.
      const { roles = [], joinedAt } = memberOf(guild, user.id) ?? {}
      return { guildId: guild.id, name: guild.name, roles, joinedAt }
    }),
    passkeys: (user.passkeys ?? []).map(({ name, addedAt }) => ({ name, addedAt })),
    note: NOTE,
  }
}

/** No text that the profile has grown beyond these is cut to them. */
const LENGTHS = { bio: 500, customStatus: 100, statusEmoji: 12, pronouns: 30, location: 60, mood: 40, learning: 120 }
/**
 * The order here is also the order in which restored texts are reported.
 */
const TEXTS = ['bio', 'customStatus', 'statusEmoji', 'pronouns', 'location', 'mood', 'learning'] as const

/** What a takeout's profile brings back: only fields that it has. */
function restoredFrom(profile: unknown, user: User): Partial<User> {
  const given = fields(profile)
  // `text` with a length of 1 only asks whether anything but blanks is there, so an empty field
  // never wipes a present one. The limit is the larger of the field's own and what the profile
  // holds now: a bio of 2,000 letters allows 2,000, a short one 500.
  const words = TEXTS.filter((field) => typeof given[field] === 'string' && text(given[field], 1)).map((field) => [
    field,
    raw(given[field], Math.max(LENGTHS[field], user[field]?.length ?? 0)),
  ])
  const { timezone, langs, countdowns } = given
  const { name, offsetMin } = fields(timezone)
  // `fields` gives back the same object only if it was given one, so a missing or null timezone
  // fails here and stays untouched.
  const isMap = fields(timezone) === timezone
  return {
    ...Object.fromEntries(words),
    ...(isMap && { timezone: { name: raw(name, 40), offsetMin: whole(offsetMin, -720, 840, 0) } }),
    ...(Array.isArray(langs) && { langs: texts(langs, 10, 20) }),
    ...(Array.isArray(countdowns) && {
      countdowns: countdowns
        .slice(0, 10)
        .map(fields)
        .map(({ label, at }) => ({ label: raw(label, 60), at: raw(at, 40) }))
        .filter(({ at }) => Date.parse(at) > Date.now()),
    }),
  }
}

export function takeout(world: World) {
  const { http } = world

  http.get('/api/auth/takeout', ({ me }) => takeoutOf(world, me))

  http.post('/api/auth/takeout/import', ({ me, body }) => {
    const changes = restoredFrom(fields(fields(body).takeout).profile, me)
    // A field that was left out has no key, so the keys are exactly what gets written and
    // reported.
    const restored = Object.keys(changes)
    if (restored.length) {
      // Both stamps move, whichever field was restored, and other stamps in `pfUpd` are kept.
      Object.assign(me, changes, { pfUpd: { ...me.pfUpd, bio: Date.now(), card: Date.now() } })
      world.save()
    }
    return { ok: true, restored }
  })

  http.delete('/api/auth/me', { session: true }, async (call) => {
    if (call.me.bot) refuse(403, 'bots cannot self-delete')
    // A wrong password is refused here, before anything is erased. Only the id is carried on,
    // because the next step removes the record.
    const { id } = await confirmPassword(world, call, 'wrong password — account NOT deleted')
    const messagesDeleted = eraseUser(world, id)
    killSockets(world, id)
    return { ok: true, messagesDeleted }
  })
}
