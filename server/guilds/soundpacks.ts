/** A guild's own sounds, which its members play in calls. */
import { limitsOf } from '../../common/levels.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { fields, link, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild } from './channels.ts'
import { joinedGuild } from './permissions.ts'
import { tellGuild } from './view.ts'

/**
 * The three routes read, add to and trim the packs kept on the guild record. Reading needs
 * membership, while both changes go through managedGuild, and each change is saved before the
 * guild is told.
 */
export function soundpacks(world: World) {
  const { http } = world

  http.get('/api/guilds/:id/soundpacks', ({ me, params }) => ({
    packs: joinedGuild(world, me, params.id).soundpacks ?? [],
  }))

  http.post('/api/guilds/:id/soundpacks', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    const [name, url] = [text(given.name, 30), link(given.sound)]
    if (!name || !url) return refuse(400, 'name + audio URL required')
    const { soundpacks: packs = [] } = guild
    const slots = limitsOf(guild).sounds
    // The limit counts the sounds of all packs together: with packs of 3 and 5 sounds and 8 slots,
    // a ninth is refused.
    if (packs.flatMap(({ sounds }) => sounds).length >= slots)
      refuse(422, `sound pack full (${slots} sounds at this server level)`)
    const sound = { id: uid('ss'), name, url, glyph: text(given.glyph, 8) || '🔊' }
    // A new sound goes into the first pack and the others stay as they are. A guild with no pack
    // gets one here, named after itself.
    const [pack = { id: uid('sp'), name: `${guild.name} pack`, sounds: [] }, ...others] = packs
    guild.soundpacks = [{ ...pack, sounds: [...pack.sounds, sound] }, ...others]
    world.save()
    tellGuild(world, guild)
    return { ok: true, sound }
  })

  http.delete('/api/guilds/:id/soundpacks/:sid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    // Each pack is searched, so the caller needs no pack id. An unknown sound id changes nothing
    // and still answers ok.
    guild.soundpacks = guild.soundpacks?.map((pack) => ({
      ...pack,
      sounds: pack.sounds.filter(({ id }) => id !== params.sid),
    }))
    world.save()
    tellGuild(world, guild)
    return { ok: true }
  })
}
