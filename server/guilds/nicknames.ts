/** What members are called in a guild by its moderators, and how they show themselves there. */
import type { GuildMember } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { fields, linkTo, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { audit } from './audit.ts'
import { guildCan } from './permissions.ts'
import { tellMember } from './view.ts'

/**
 * Anchored at the end and blind to case: "cat.PNG" matches, "cat.png.html" does not.
 */
const PICTURE = /\.(png|jpe?g|gif|webp|avif)$/i

const picture = (value: unknown, what: string) => linkTo(value, PICTURE) ?? refuse(400, `${what} must be an image URL`)

export function nicknames(world: World) {
  const { http } = world

  // The nickname that moderators give is stored as `nick`, apart from the `snick` that members
  // choose for themselves below, so neither route overwrites the other's.
  http.post('/api/guilds/:id/members/:uid/nick', ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const member = memberOf(guild, params.uid) ?? refuse(404, 'not a member')
    // Either permission is enough, and guildCan also lets the owner and staff through without a
    // role.
    const may = (['MANAGE_NICKNAMES', 'MANAGE_MESSAGES'] as const).some((own) => guildCan(world, guild, me.id, own))
    if (!may) refuse(403, 'mods only')
    // This binds the guild's owner too: unless they are staff themselves, they can't rename a
    // staff member.
    if (isStaff(world, member.userId) && !isStaff(world, me.id)) refuse(403, 'legends only 👑')
    const nick = text(fields(body).nick, 32)
    member.nick = nick
    audit(world, guild.id, me.id, 'NICK_SET', member.userId, nick || '(cleared)')
    tellMember(world, guild, member)
    return { ok: true, nick }
  })

  http.post('/api/guilds/:id/members/me/profile', ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const member = memberOf(guild, me.id) ?? refuse(403, 'join this server first')
    const { nick, avatar, banner, bio } = fields(body)
    // A field that wasn't sent spreads `false`, which adds no key, so its old value stays. The
    // draft is complete before the member is touched: a refused banner leaves the new avatar
    // unsaved as well.
    const draft: Partial<GuildMember> = {
      ...(nick !== undefined && { snick: text(nick, 32) }),
      ...(avatar !== undefined && { savatar: picture(avatar, 'avatar') }),
      ...(banner !== undefined && { sbanner: picture(banner, 'banner') }),
      ...(bio !== undefined && { sbio: text(bio, 200) }),
    }
    Object.assign(member, draft)
    world.save()
    tellMember(world, guild, member)
    return { ok: true, member }
  })
}
