/** A guild's own emojis: adding them, within what the guild and whoever adds them bring, and taking them out. */
import { emojiSlotsOf } from '../../common/capacities.ts'
import { limitsOf } from '../../common/levels.ts'
import type { Guild, GuildEmoji } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { fields, link, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild } from './channels.ts'
import { tellGuild } from './view.ts'

/** How many emojis a guild may hold when that person adds one. */
const effectiveEmojiSlots = (creator: User, guild: Guild) =>
  emojiSlotsOf(creator) + limitsOf(guild).emojis + (guild.boosts?.includes('boost_emoji') ? 250 : 0)

/** What stands between the colons when it is written. */
const nameOf = (value: unknown) =>
  raw(value, 1_000)
    .toLowerCase()
    .replace(/[^a-z0-9_+-]/g, '')
    .slice(0, 24) || 'emoji'

export function emojis(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/emojis', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    // Depends on who is asking as well as on the guild, so one person may be refused where another
    // can still add.
    const slots = effectiveEmojiSlots(me, guild)
    // Only keeps the vault from growing: a guild that holds more than these slots loses nothing.
    if (guild.emojis.length >= slots)
      refuse(422, `Emoji vault full (${slots}) — upgrade Emoji Vault tiers in the 💎 Shop`)
    const given = fields(body)
    // Cleaned before it is compared, so ' Big Frog! ' and 'BigFrog' both become bigfrog and the
    // second is refused. Names with nothing usable all become 'emoji' and clash in the same way.
    const name = nameOf(given.name)
    // The new name is already in lower case, so only the stored one has to be lowered.
    if (guild.emojis.some((own) => own.name.toLowerCase() === name))
      refuse(409, `name :${name}: is taken in this server — pick another`)
    // Whatever link doesn't accept, such as a javascript: address, becomes null and counts as no
    // image.
    const [url, glyph] = [link(given.url) || null, text(given.glyph, 8)]
    if (!url && !glyph) refuse(400, 'an image URL or a glyph is required')
    // An emoji with only an image still gets a glyph, so glyph is never empty here.
    const emoji: GuildEmoji = { id: uid('e'), name, glyph: glyph || '✨', url }
    guild.emojis = [...guild.emojis, emoji]
    world.save()
    tellGuild(world, guild)
    return { emoji }
  })

  http.delete('/api/guilds/:id/emojis/:eid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    // Checked first, so an unknown id answers 404 without a save or word to the guild.
    if (!guild.emojis.some(({ id }) => id === params.eid)) refuse(404, 'not found')
    guild.emojis = guild.emojis.filter(({ id }) => id !== params.eid)
    world.save()
    tellGuild(world, guild)
    return { ok: true }
  })
}
