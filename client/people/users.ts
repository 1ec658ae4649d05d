/** People as the page knows them: their names, and records that may come from several places. */
import { api, path } from '../page/api.ts'
import { keptFor } from '../page/kept.ts'
import { guildMember, type KnownUser, S } from '../page/state.ts'

const keptAliases = keptFor<Readonly<Record<string, string>>>('bm_aliases', {})
/** Private names that the person gave to others. They are read for every row of a list, so they are at hand. */
export let aliases: Readonly<Record<string, string>> = {}
export const readAliases = () => {
  aliases = keptAliases.read()
}
export function keepAliases(names: typeof aliases) {
  aliases = names
  keptAliases.write(names)
}

export const unknownLabel = (id: string) => `user-${id.slice(-6)}`

/** How someone is called, within a guild if one is given. */
export function nameOf(id: string, guildId?: string) {
  const isSelf = id === S.user?.id
  const member = guildId ? guildMember(guildId, id) : null
  return (
    (!isSelf && aliases[id]) ||
    member?.nick ||
    member?.snick ||
    S.users[id]?.username ||
    (isSelf && S.user?.username) ||
    unknownLabel(id)
  )
}

/** Someone whom this page has met, by the name before the number. */
export function userNamed(typed: string) {
  const name = typed.split('#')[0]?.trim().toLowerCase()
  return name ? Object.values(S.users).find(({ username }) => username?.toLowerCase() === name) : undefined
}

export const isFriend = (id: string) =>
  S.friends.some(({ status, userId, friendId }) => status === 'accepted' && [userId, friendId].includes(id))

export const colorOf = (id: string) => S.users[id]?.avatarColor ?? '#5865F2'
export const avatarOf = (id: string, guildId?: string) => {
  const member = guildId ? guildMember(guildId, id) : null
  return member?.avatar || member?.savatar || S.users[id]?.avatar || ''
}

/** Parts of a profile that carry the time of their last change. */
const PF_SECTIONS = {
  songs: ['profileSongs', 'profileSong', 'songMode', 'songAutoplay'],
  bio: ['bio', 'customStatus', 'status', 'statusEmoji', 'pronouns', 'mood', 'location', 'learning', 'languages'],
  look: [
    ...['avatar', 'avatarColor', 'banner', 'glow', 'frame', 'deco', 'deco2', 'plate', 'effect', 'layout'],
    ...['profileCss', 'profileBg', 'bannerLottie', 'title'],
  ],
} as const
type Section = keyof typeof PF_SECTIONS
const SECTIONS = Object.keys(PF_SECTIONS) as Section[]

/** A fresh record over a known one. Sections that the known one has newer stay: other worlds may lag behind. */
export function mergeUser(old: KnownUser | undefined, fetched: KnownUser): KnownUser {
  if (!old) return fetched
  const changed = (user: KnownUser, section: Section) => Number(user.pfUpd?.[section]) || 0
  const newer = SECTIONS.filter((section) => changed(old, section) > changed(fetched, section)).flatMap((section) =>
    Object.entries(old).filter(([key]) => PF_SECTIONS[section].some((own) => own === key)),
  )
  const pfUpd = Object.fromEntries(
    SECTIONS.map((section) => [section, Math.max(changed(old, section), changed(fetched, section))]),
  )
  return { ...old, ...fetched, ...Object.fromEntries(newer), pfUpd }
}

/** Who is known is a new record each time, so that lists of many people see whether they have to be drawn anew. */
export function remember(users: readonly KnownUser[]) {
  S.users = { ...S.users, ...Object.fromEntries(users.map((user) => [user.id, mergeUser(S.users[user.id], user)])) }
}

const RETRY = 300_000
const tried = new Map<string, number>()
/** Who could not be fetched while the connection was lost is asked for again. */
export const tryAgain = () => tried.clear()

/** Fetches people whom the page does not know yet. True when it asked for any: then paint once more. */
export async function ensureUsers(ids: readonly string[]) {
  const missing = [...new Set(ids)]
    .filter((id) => id && !S.users[id]?.username && Date.now() - (tried.get(id) ?? 0) > RETRY)
    .slice(0, 50)
  for (const id of missing) tried.set(id, Date.now())
  for (const id of missing) {
    const { user } = await api<{ user?: KnownUser }>('GET', path`/api/users/${id}`).catch(() => ({ user: undefined }))
    if (user?.username) remember([user])
  }
  return missing.length > 0
}
