/** The order of a guild's categories, which all members share. */
import { catOrderOf } from '../../common/categories.ts'
import { refuse } from '../core/http.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from './audit.ts'
import { managedGuild } from './channels.ts'
import { tellGuild } from './view.ts'

export function categories(world: World) {
  world.http.post('/api/guilds/:id/categories/move', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    // Names are compared in capitals, so 'voice' finds VOICE.
    const category = text(given.category, 20).toUpperCase()
    const order = catOrderOf(guild)
    const from = order.indexOf(category)
    if (from < 0) refuse(404, 'category not found')

    // Arrays and objects count as 0, since Number([-1]) would be -1. Whatever is not below zero
    // moves the category down, a missing direction included.
    const up = Number(typeof given.dir === 'object' ? 0 : given.dir) < 0
    const dropped = Number.isInteger(given.to)
    const last = order.length - 1
    const to = dropped ? whole(given.to, 0, last, from) : Math.min(last, Math.max(0, from + (up ? -1 : 1)))
    // Nothing moved, so nothing is stored, logged or told.
    if (to === from) return { catOrder: guild.catOrder ?? order }
    // The target counts in the list without the category: VOICE to 0 in CHAT, INFO, PLAY, VOICE
    // gives VOICE, CHAT, INFO, PLAY. It must be set before the audit, which saves the world.
    guild.catOrder = order.toSpliced(from, 1).toSpliced(to, 0, category)
    audit(world, guild.id, me.id, 'CATEGORY_MOVE', category, `${category} ${dropped ? 'moved' : up ? 'up' : 'down'}`)
    tellGuild(world, guild)
    return { catOrder: guild.catOrder }
  })
}
