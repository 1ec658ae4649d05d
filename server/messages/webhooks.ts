/** Incoming webhooks: programs post into a channel with a secret address instead of an account. */
import type { Webhook } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildChan } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { blankMessage, HELPER, storeMessage } from './create.ts'
import { unfurl } from './embeds.ts'
import { automodBlocked, linkCheck } from './filters.ts'
import { tell } from './tell.ts'

export function webhooks(world: World) {
  // The route is open to callers without an account, so the id and token in the path are all that
  // is asked of them.
  world.http.post('/api/webhooks/:wid/:token', { open: true }, ({ params, body }) => {
    const isMeant = ({ id, token }: Webhook) => id === params.wid && token === params.token
    const guild = world.store.guilds.find((own) => own.webhooks.some(isMeant))
    const webhook = guild?.webhooks.find(isMeant)
    // Its channel may be gone, and then it leads nowhere.
    if (!guild || !webhook || guildChan(world, webhook.channelId)?.guild !== guild) refuse(404, 'bad webhook')
    const given = fields(body)
    // Cut before the heading is put in front, so a stored message can be longer than 2,000
    // characters.
    const content = raw(given.content, 2_000)
    // An empty name counts as none because of `||`: first the caller's, then the webhook's own,
    // then a fixed word.
    const name = text(given.username, 40) || webhook.name.slice(0, 40) || 'webhook'
    // The link check runs only where the first filter finds nothing. Both come before storing, so
    // a blocked post leaves no message.
    const rule = automodBlocked(world, guild, content) ?? linkCheck(guild, content)
    if (rule) refuse(422, `Blocked by AutoMod: ${rule.name}`)
    const message = storeMessage(world, {
      ...blankMessage(HELPER, webhook.channelId, `**${name}** (webhook)\n${content}`),
      embeds: unfurl(content),
      webhook: true,
    })
    world.save()
    tell(world, 'message_create', message)
    return { ok: true, message }
  })
}
