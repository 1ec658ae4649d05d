/** Server levels: how many a guild has bought, one after another. */
import type { Guild } from './records/guild.ts'

/** Levels are boosts of their own kind, numbered with two digits in older worlds. */
export const isTierId = (boost: string) => /^boost_tier_\d{2,3}$/.test(boost)

export const guildLevel = (guild: Pick<Guild, 'boosts'> | undefined) => guild?.boosts?.filter(isTierId).length ?? 0
