/** What keeps a message out of a channel, in the order in which it is asked. Each answers the rule's name. */
import { readFileSync } from 'node:fs'
import { createContext, Script } from 'node:vm'
import { mentionMaxOf } from '../../common/capacities.ts'
import type { Guild, GuildChannel } from '../../common/records/guild.ts'
import type { Attachment, Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { memberOf, messageById, messagesIn } from '../core/look-ups.ts'
import { memory, type World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildCan } from '../guilds/permissions.ts'
import { hostOf, LONGEST, linksIn } from './embeds.ts'
import { hashFile } from './media/files.ts'

/** A message on its way. In a direct conversation there is no guild. */
interface Draft {
  author: User
  content: string
  attachments: readonly Attachment[]
  threadParent: string | null
  guild?: Guild
  channel?: GuildChannel
  /** Moderators are spared most of this. */
  moderates: boolean
}

interface GuildDraft extends Draft {
  guild: Guild
  channel: GuildChannel
}

/**
 * What a filter answers when it stops a message. Answering undefined lets the message go on to the
 * next filter.
 */
type Rule = { name: string }
type Filter = (world: World, draft: GuildDraft) => Rule | undefined

/**
 * In milliseconds, for the whole batch of expressions in one call and not for each of them.
 */
const PATIENCE = 25

/**
 * Runs a guild's own expressions apart, and for a moment only: any of them may take for ever.
 * Answers what became of each, up to the first that matched; nothing for those that are none or had no time.
 */
const matcher = memory(() => {
  // One scope serves every call of the matcher built here, and its three values are replaced
  // before each run.
  const scope = createContext({ patterns: [] as string[], text: '', matched: [] as boolean[] })
  // The assignment is also the value that some() looks at, so the run ends at the first true. An
  // expression that cannot be compiled throws before the assignment and leaves its place in
  // matched empty, which differs from false.
  const test = new Script(`patterns.some((pattern, i) => {
    try { return matched[i] = new RegExp(pattern, 'i').test(text) } catch {}
  })`)
  return (patterns: readonly string[], text: string) => {
    // The script writes into this very array, so the results gathered before a timeout are still
    // here after runInContext has thrown.
    const matched: (boolean | undefined)[] = []
    Object.assign(scope, { patterns, text, matched })
    try {
      if (patterns.length) test.runInContext(scope, { timeout: PATIENCE })
    } catch {}
    return matched
  }
})

/** Whether a text is just what a pattern says, where a star stands for anything within a line. */
export function fitsStars(text: string, pattern: string) {
  // 'a*b*c' gives the start 'a', the end 'c' and the piece 'b' between them. Without a star
  // nothing is left to pop, and the text must equal the pattern.
  const [start = '', ...pieces] = pattern.split('*')
  const end = pieces.pop()
  if (end === undefined) return text === pattern
  if (/[\n\r\u2028\u2029]/.test(text) || !text.startsWith(start) || !text.endsWith(end)) return false
  // Each piece is taken at its earliest place after the one before, which leaves the most room for
  // those that follow.
  let at = start.length
  for (const piece of pieces) {
    const found = text.indexOf(piece, at)
    if (found < 0) return false
    at = found + piece.length
  }
  // The end must not share characters with what was already used. 'aba' starts with 'ab' and ends
  // with 'ba', yet it does not fit 'ab*ba': at is 2, and the end would begin at 1.
  return at <= text.length - end.length
}

/** Whether a text holds a keyword, or what its stars stand for. */
const holds = (text: string, keyword: string) =>
  text.includes(keyword.replaceAll('*', '')) || (keyword.includes('*') && fitsStars(text, keyword))

/** The first rule with a word that the text holds. */
export function automodBlocked(world: World, guild: Guild, content: string) {
  const text = content.slice(0, LONGEST)
  const lower = text.toLowerCase()
  // Pairs each keyword with its rule, in the guild's order, which decides the rule that is named
  // when several would match. Empty keywords are dropped, because includes('') is true for any
  // text.
  const words = guild.automod
    .filter(({ enabled }) => enabled)
    .flatMap((rule) => rule.keywords.filter(Boolean).map((keyword) => ({ rule, keyword })))
  const expressions = words.filter(({ rule }) => rule.match === 'regex')
  const patterns = expressions.map(({ keyword }) => keyword)
  // Expressions get the text as it was written, since they ignore case themselves. Plain keywords
  // are compared in lower case on both sides.
  const matched = matcher(world)(patterns, text)
  const hit = words.find((word) => {
    const keyword = word.keyword.toLowerCase()
    if (word.rule.match !== 'regex') return holds(lower, keyword)
    // indexOf goes by identity, so the same keyword in two rules keeps two places. An expression
    // without a result, because it is invalid or time ran out, is looked for as plain text: 'c++'
    // does not compile, but is still found in 'I like C++'. Places after the first match are empty
    // too, but find() has stopped by then.
    return matched[expressions.indexOf(word)] ?? lower.includes(keyword)
  })
  return hit?.rule
}

/** Names that phishing sites like to have. */
const PHISH_HOSTS = [
  ...['steamcommunlty', 'verify-wallet', 'airdrop-claim', 'steam-gifts', 'login-secure'],
  ...['free-premium', 'claim-reward', 'gift-login'],
]

/**
 * The first link that breaks a rule decides. Suspicious hosts are refused whatever the link mode
 * is, even when the guild lists them. An entry matches when it is part of the host, so
 * 'example.org' covers 'cdn.example.org'.
 */
export function linkCheck(guild: Guild, content: string): Rule | undefined {
  const list = (guild.links ?? []).filter(Boolean)
  for (const link of linksIn(content)) {
    const host = hostOf(link)
    if (!host) continue
    const listed = list.some((part) => host.includes(part))
    if (PHISH_HOSTS.some((part) => host.includes(part))) return { name: 'Link filter: suspected phishing link 🪝' }
    if (guild.linkmode === 'blocklist' && listed) return { name: 'Link filter: blocked domain ⛔' }
    if (guild.linkmode === 'allowlist' && !listed) return { name: 'Link filter: only approved domains here 📋' }
  }
  return undefined
}

/**
 * An entry is either a part of the address or 'sha256:' with a digest. The digest is read from
 * disk only for uploads, and only if the list has such an entry at all. If it cannot be read, the
 * image counts as not blocked.
 */
function isBlockedImage(world: World, blocked: readonly string[], url: string) {
  if (blocked.some((part) => url.includes(part))) return true
  if (!url.startsWith('/uploads/') || !blocked.some((part) => part.startsWith('sha256:'))) return false
  try {
    return blocked.includes(`sha256:${readFileSync(hashFile(world, url), 'utf8')}`)
  } catch {
    return false
  }
}

const imgBlockCheck: Filter = (world, { guild, attachments }) => {
  const blocked = (guild.imgblock ?? []).filter(Boolean)
  if (!blocked.length || !attachments.some(({ url }) => isBlockedImage(world, blocked, url))) return undefined
  return { name: 'Image filter: blocked upload 🚫' }
}

const SPAM_WITHIN = 5 * 60_000
const isRecent = ({ at }: { at: number }) => Date.now() - at <= SPAM_WITHIN

/** What each person wrote lately; whoever wrote last comes last. */
const macroRing = memory(() => new Map<string, { at: number; text: string }[]>())

/**
 * Notes the message and tells whether it is one too many. The current message counts: ten within
 * five minutes, five of them alike in their first 120 characters, are enough, while nine identical
 * ones are not.
 */
function isMacro(world: World, { author, content, guild }: GuildDraft) {
  const rings = macroRing(world)
  const text = content.slice(0, 120)
  const ring = [...(rings.get(author.id) ?? []).filter(isRecent), { at: Date.now(), text }]
  // A Map keeps a key in its old place when it is set again. Deleting it first moves the writer to
  // the end, and the clean-up below relies on that order.
  rings.delete(author.id)
  rings.set(author.id, ring)
  // Forgets people who have been silent for five minutes. The longest silent come first, so the
  // loop can end at the first recent one, at the latest at the ring just set.
  for (const [id, own] of rings) {
    if (own.some(isRecent)) break
    rings.delete(id)
  }
  const same = ring.filter((one) => one.text === text).length
  if (ring.length < 10 || same < 5) return false
  audit(world, guild.id, author.id, 'MACRO_WATCH', author.id, `identical spam x${same}`)
  return true
}

/** The guild's moderation bot, where one is on duty. */
const modBot: Filter = (world, draft) => {
  const { guild, author, content } = draft
  // A bot without an enabled field counts as on duty; only an explicit false turns it off.
  if (author.bot || !guild.bots.some(({ kind, enabled }) => kind === 'mod' && enabled !== false)) return undefined
  const text = content.slice(0, LONGEST)
  const letters = text.replace(/[^A-Za-z]/g, '')
  const capitals = letters.replace(/[a-z]/g, '').length
  // Only the letters A to Z count. Ten capitals among 13 letters are about 0.77 and are stopped; a
  // text of 12 letters or fewer passes whatever its case.
  if (letters.length > 12 && capitals / letters.length > 0.7) return { name: 'ModBot: no ALL-CAPS shouting' }
  if ((text.match(/@\S+/g)?.length ?? 0) > mentionMaxOf(author)) return { name: 'ModBot: mass mentions' }
  // Asked last, so a message stopped for capitals or mentions is not noted in the ring.
  return isMacro(world, draft) ? { name: 'ModBot: macro spam — vary your messages' } : undefined
}

const RUSH = 10
const RUSH_WITHIN = 10_000
const BOOST_LASTS = 60_000

/** Tightens slow mode for a minute when ten messages came within ten seconds. */
function boostOf(world: World, { guild, channel, moderates }: GuildDraft, written: readonly Message[]) {
  const boost = channel.slowBoost
  // A running boost is neither renewed nor lengthened by further messages.
  if (boost && boost.until > Date.now()) return boost.secs
  if (boost) channel.slowBoost = null
  // Fewer than ten messages give undefined and no boost. This counts on messages being ordered
  // from oldest to newest, as does the findLast in slowMode.
  const tenth = written.at(-RUSH)
  if (!guild.slowEsc || moderates || !tenth || Date.now() - Date.parse(tenth.createdAt) > RUSH_WITHIN) return 0
  // Four times the guild's delay, with 5 standing in for none, and two minutes at most: 5 gives 20
  // seconds, 40 gives 120 instead of 160.
  const secs = Math.min(120, 4 * (guild.slowmode?.secs || 5))
  channel.slowBoost = { secs, until: Date.now() + BOOST_LASTS }
  audit(world, guild.id, 'auto', 'SLOW_ESCALATE', channel.id, `spike → ${secs}s for 60s`)
  return secs
}

const slowMode: Filter = (world, draft) => {
  const { guild, channel, author, moderates } = draft
  if (author.bot || channel.slowExempt?.includes(author.id)) return undefined
  // Leaves before the channel's messages are gathered when no delay can apply. A leftover boost
  // still goes on, so that boostOf can honour or clear it.
  if (!guild.slowEsc && !channel.slowmode && !guild.slowmode?.secs && !channel.slowBoost) return undefined
  const written = messagesIn(world, channel.id)
  // The channel's own delay goes before the guild's, and a boost can only lengthen it. boostOf
  // runs before the exemptions below, so messages of people with a bypass can still start a boost
  // for the others.
  const delay = Math.max(channel.slowmode || guild.slowmode?.secs || 0, boostOf(world, draft, written))
  if (!delay || moderates || author.entitlements.includes('slowmode_bypass')) return undefined
  const last = written.findLast(({ authorId }) => authorId === author.id)
  // With a delay of 20 seconds and a last message 12.5 seconds ago, 7.5 remain, shown as 8.
  const left = last ? Math.ceil(delay - (Date.now() - Date.parse(last.createdAt)) / 1_000) : 0
  return left > 0 ? { name: `Slowmode: wait ${left}s (spike surge 🐢)` } : undefined
}

const timedMute: Filter = (_world, { guild, author, moderates }) => {
  // Someone without a mute counts as muted until 0, which leaves a negative rest. Minutes are
  // rounded up, so 90 seconds read as 2m.
  const left = (memberOf(guild, author.id)?.mutedUntil ?? 0) - Date.now()
  return left > 0 && !moderates ? { name: `Muted: wait ${Math.ceil(left / 60_000)}m` } : undefined
}

const DAY = 24 * 60 * 60 * 1_000

/**
 * Levels add up: 1 asks for an email, 2 also for a day of age, 3 also for seven. At level 3, an
 * account five hours old hears of the 24 hours first.
 */
const verification: Filter = (_world, { guild, author, moderates }) => {
  const level = guild.verification ?? 0
  const age = Date.now() - Date.parse(author.createdAt)
  if (moderates || !level) return undefined
  if (!author.email) return { name: 'Verification: verify an email in Settings first' }
  if (level >= 2 && age < DAY) return { name: 'Verification: accounts must be 24h old here' }
  if (level >= 3 && age < 7 * DAY) return { name: 'Verification: verified email + 7-day-old account required' }
  return undefined
}

/** A locked thread takes replies from moderators only; in a conversation there are none. */
function archivedThread(world: World, { threadParent, moderates }: Draft) {
  const root = threadParent ? messageById(world, threadParent) : undefined
  return root?.threadArchived && !moderates ? { name: 'Thread archived 🔒 — start a new thread' } : undefined
}

/**
 * What the message contains is judged before the state of its thread.
 */
const BEFORE: readonly Filter[] = [
  (world, { guild, content }) => automodBlocked(world, guild, content),
  (_world, { guild, content }) => linkCheck(guild, content),
  imgBlockCheck,
]
/**
 * The order matters, because modBot notes the message and slowMode may start a boost. A message
 * stopped earlier does neither.
 */
const AFTER: readonly Filter[] = [modBot, slowMode, timedMute, verification]

const isInGuild = (draft: Draft): draft is GuildDraft => !!draft.guild && !!draft.channel

/** The rule that stops a message, if any. */
export function stoppedBy(world: World, draft: Draft): Rule | undefined {
  // Outside a guild, the archived thread is the only thing asked about.
  if (!isInGuild(draft)) return archivedThread(world, draft)
  const first = (filters: readonly Filter[]) => {
    for (const filter of filters) {
      const rule = filter(world, draft)
      if (rule) return rule
    }
    return undefined
  }
  // Each part runs only if the one before found nothing.
  return first(BEFORE) ?? archivedThread(world, draft) ?? first(AFTER)
}

/** Whether someone's messages are shown to moderators only. */
export const quarOf = (world: World, guild: Guild | undefined, authorId: string) =>
  !!guild?.quarantine?.includes(authorId) && !guildCan(world, guild, authorId, 'MANAGE_MESSAGES')
