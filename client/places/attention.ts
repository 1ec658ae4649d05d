/** What may ask for the person's attention: levels and mutes by place, snoozes by author, quiet hours, watch words. */
import type { Message } from '../../common/records/message.ts'
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { channelOf, guildOf } from './find.ts'

export type Level = 'all' | 'mentions' | 'nothing'
type OwnLevel = Level | 'default'

export const LEVEL_NAMES: Readonly<Record<Level, string>> = {
  all: 'All Messages',
  mentions: 'Only @mentions',
  nothing: 'Nothing',
}

/** A map that this device keeps under a key. */
function kept<Value>(key: string) {
  // Storage is read and parsed on each call, so nothing here is held in memory that could differ
  // from what was stored.
  const read = () => jparse<Record<string, Value>>(lsGet(key), {})
  return {
    get: (id: string) => read()[id],
    set(id: string, value: Value | undefined) {
      // The old entry is taken out first; with undefined nothing is put back, so the key
      // disappears instead of holding an empty value.
      const { [id]: _old, ...rest } = read()
      lsSet(key, JSON.stringify(value === undefined ? rest : { ...rest, [id]: value }))
      repaint()
    },
  }
}

const sounds = kept<string>('bm_guild_sound')
/** The sound that a guild's messages make; empty for the usual ones. */
export const guildSound = (guildId: string) => sounds.get(guildId) ?? ''
/**
 * The empty string becomes undefined and so removes the entry, which guildSound then reads as
 * empty again.
 */
export const setGuildSound = (guildId: string, sound: string) => sounds.set(guildId, sound || undefined)

const mutes = kept<number>('bm_mute')
const levels = kept<OwnLevel>('bm_notif')
const snoozes = kept<number>('bm_snooze')
const FOREVER = -1

/**
 * FOREVER is negative and would count as past in the comparison with the clock, so it is tested
 * first. A missing entry counts as 0, which is past.
 */
const isComing = (until: number | undefined) => until === FOREVER || (until ?? 0) > Date.now()

/**
 * No timer ends a mute: the stored moment is compared with the clock whenever someone asks.
 */
export const isMuted = (id: string) => isComing(mutes.get(id))

/** Mutes a place for so long; for good when negative, no longer when 0. */
export const setMute = (id: string, ms: number) => mutes.set(id, ms ? (ms < 0 ? FOREVER : Date.now() + ms) : undefined)

export function muteLabel(id: string) {
  const until = mutes.get(id)
  if (!until || !isComing(until)) return ''
  if (until === FOREVER) return 'Muted · until you turn it back on'
  return `Muted · until ${new Date(until).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })}`
}

/**
 * Categories share one map with channels, and the prefix keeps their keys apart from channel ids.
 * An unnamed category is kept as CHAT.
 */
const categoryKey = (guildId: string, category: string | undefined) => `cat:${guildId}:${category || 'CHAT'}`

/**
 * Gives a real level even if default is stored, so effNotif can return the answer as it is.
 */
export function catNotif(guildId: string, category: string | undefined): Level {
  const level = levels.get(categoryKey(guildId, category))
  return level && level !== 'default' ? level : 'mentions'
}
export const setCatNotif = (guildId: string, category: string | undefined, level: Level) =>
  levels.set(categoryKey(guildId, category), level)

export const setNotif = (id: string, level: OwnLevel) => levels.set(id, level)

/** The level that counts: a channel's own, or its category's when it was told to follow it. */
export function effNotif(id: string): Level {
  // A channel without an entry counts as mentions and does not look at its category; only a stored
  // default leads there.
  const own = levels.get(id) ?? 'mentions'
  if (own !== 'default') return own
  const guild = guildOf(id)
  // Without a guild around it, as for a direct conversation, there is no category to follow.
  return guild ? catNotif(guild.id, channelOf(id)?.category) : 'mentions'
}

export const notifLabel = (id: string) =>
  levels.get(id) === 'default' ? `Category Default (${LEVEL_NAMES[effNotif(id)]})` : LEVEL_NAMES[effNotif(id)]

/**
 * Gives 0 once the snooze is over, so the result serves both as a time and as a yes or no. Unlike
 * a mute, a snooze cannot last for good.
 */
export const snoozedUntil = (userId: string) => {
  const until = snoozes.get(userId) ?? 0
  return until > Date.now() ? until : 0
}
export const setSnooze = (userId: string, ms: number) => snoozes.set(userId, ms > 0 ? Date.now() + ms : undefined)

interface QuietHours {
  start?: number
  end?: number
  off?: boolean
}
const QUIET = 'bm_quiet'

export const quietHours = (): QuietHours | undefined => {
  const own = jparse<QuietHours>(lsGet(QUIET), {})
  // Nothing stored gives undefined, which lets a caller tell hours never chosen from hours that
  // were.
  return Object.keys(own).length ? own : undefined
}
export const setQuietHours = (hours: QuietHours) => lsSet(QUIET, JSON.stringify(hours))

export function inQuietHours(now = new Date()) {
  const own = quietHours()
  if (!own || own.off) return false
  const { start = 22, end = 7 } = own
  // Minutes become a fraction of the hour: 6:59 is about 6.98 and still lies before an end of 7.
  const hour = now.getHours() + now.getMinutes() / 60
  // The end itself is no longer quiet. With a start after the end the span crosses midnight: for
  // 22 to 7, 23 passes by the first half and 6.98 by the second, while 12 passes by neither. Equal
  // hours make an empty span.
  return start <= end ? hour >= start && hour < end : hour >= start || hour < end
}

const WORDS = 'bm_watchwords'
/**
 * Used for saving and for reading, so both obey the same rules: " Aurora , x, pier" gives aurora
 * and pier.
 */
const wordsIn = (text: string) =>
  text
    .split(',')
    .map((word) => word.trim().toLowerCase())
    .filter((word) => word.length > 1)
export const getWatchwords = () => wordsIn(lsGet(WORDS) ?? '')
export const setWatchwords = (typed: string) => lsSet(WORDS, wordsIn(typed).slice(0, 30).join(','))

/** The first watch word that stands in a message by itself. */
export function wordHit({ content }: Pick<Message, 'content'>) {
  const words = getWatchwords()
  if (!words.length) return ''
  // Splits at everything but a to z and digits, so "AURORA-watch" yields aurora and watch, while
  // "auroras" stays one token and does not match aurora.
  const tokens = new Set(content.toLowerCase().split(/[^a-z0-9]+/))
  return words.find((word) => tokens.has(word)) ?? ''
}

const PRIORITY = 'bm_priority'
const priority = () => jparse<string[]>(lsGet(PRIORITY), [])
export const isPriority = (userId: string) => priority().includes(userId)
export const setPriority = (userId: string, on: boolean) => {
  // Taking the id out before adding it keeps it from standing in the list twice.
  const others = priority().filter((id) => id !== userId)
  lsSet(PRIORITY, JSON.stringify(on ? [...others, userId] : others))
}

/** Whether the person wants to hear of a message at all. */
export function isWelcome({ authorId, channelId }: Pick<Message, 'authorId' | 'channelId'>) {
  // These refusals come before priority and cannot be overruled by it: one's own messages, blocked
  // authors and places set to nothing.
  if (authorId === S.user?.id || S.blocks.includes(authorId) || effNotif(channelId) === 'nothing') return false
  // Priority does get past the rest: a muted author, a snooze or a muted channel.
  return isPriority(authorId) || !(S.mutes.includes(authorId) || snoozedUntil(authorId) || isMuted(channelId))
}
