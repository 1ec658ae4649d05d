/** The guild's side of webhooks: making them, listing them, taking them back. */
import { randomBytes } from 'node:crypto'
import { limitsOf } from '../../common/levels.ts'
import type { Webhook } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { audit } from './audit.ts'
import { managedGuild } from './channels.ts'
import { shownWebhooks } from './view.ts'

export function guildWebhooks(world: World) {
  const { http } = world

  http.get('/api/guilds/:id/webhooks', ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    // Staff may read the list without having joined. Whether it holds the tokens is settled apart
    // from this, by MANAGE_CHANNELS in shownWebhooks.
    if (!memberOf(guild, me.id) && !isStaff(world, me.id)) refuse(403, 'not a member')
    return { webhooks: shownWebhooks(world, guild, me.id), bots: guild.bots, automod: guild.automod }
  })

  http.post('/api/guilds/:id/webhooks', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const limit = limitsOf(guild).webhooks
    // Counted before the new one is added: with a limit of 10, the tenth is still made and the
    // eleventh refused.
    if (guild.webhooks.length >= limit) refuse(422, `Webhook limit reached (${limit}) — raise Server Level for more`)
    const given = fields(body)
    const channelId = text(given.channelId, 64)
    // The id must be of a channel in this same guild, so a webhook can't be made for a channel of
    // another one.
    if (channelId && !guild.channels.some(({ id }) => id === channelId)) refuse(400, 'unknown channel')
    const webhook: Webhook = {
      id: uid('w'),
      channelId,
      name: text(given.name, 40) || 'Webhook',
      // Whoever has it can post: it can't be found by trying.
      token: `wh_${randomBytes(24).toString('hex')}`,
      createdAt: now(),
    }
    // The list is replaced and not pushed to, so whoever holds the old array does not see it grow.
    guild.webhooks = [...guild.webhooks, webhook]
    world.save()
    return { webhook }
  })

  http.delete('/api/guilds/:gid/webhooks/:wid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.gid)
    // An id that matches nothing leaves the list as it was, and the answer is still ok, so the
    // call can be repeated.
    guild.webhooks = guild.webhooks.filter(({ id }) => id !== params.wid)
    audit(world, guild.id, me.id, 'WEBHOOK_DELETE', params.wid, 'revoked')
    return { ok: true }
  })
}
