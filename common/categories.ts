/** Categories: the headings under which a guild's channels stand. */
import type { Guild } from './records/guild.ts'

export const categoryOf = ({ category }: { category?: string }) => (category || 'CHAT').toUpperCase()

/** The guild's own order, then the categories that it does not name, as their channels come. */
export function catOrderOf({ channels, catOrder }: Pick<Guild, 'channels' | 'catOrder'>) {
  const used = [...new Set(channels.map(categoryOf))]
  const named = (catOrder ?? []).filter((category) => used.includes(category))
  return [...new Set([...named, ...used])]
}
