/** Server levels: how many a guild has bought, one after another, and what they add up to. */
import type { Guild } from './records/guild.ts'

/** Levels are boosts of their own kind, numbered with two digits in older worlds. */
export const isTierId = (boost: string) => /^boost_tier_\d{2,3}$/.test(boost)

type Boosted = Pick<Guild, 'boosts'> | undefined

export const guildLevel = (guild: Boosted) => guild?.boosts?.filter(isTierId).length ?? 0

/** What a server of that level holds, before what its members' own tiers and its other boosts add. */
export function levelLimits(level: number) {
  const from = (least: number, more: number) => (level >= least ? more : 0)
  return {
    /** On top of what the person who adds one brings. */
    emojis: 10 * level + from(30, 500) + from(80, 1_000),
    /** Megabytes of an upload on top of what its sender may send anywhere. */
    uploadMb: 2 * level + from(40, 250) + from(90, 500),
    channels: 30 + level,
    roles: 10 + level + from(70, 10),
    webhooks: 5 + Math.floor(level / 2),
    automod: 5 + Math.floor(level / 5),
    events: 10 + Math.floor(level / 2) + from(15, 5) + from(60, 10),
    sounds: 30 + level,
    /** Diamonds for a chat message. */
    gain: 1 + Math.min(5, Math.floor(level / 10)),
    audit: 300 + 5 * level,
  }
}

export const limitsOf = (guild: Boosted) => levelLimits(guildLevel(guild))
