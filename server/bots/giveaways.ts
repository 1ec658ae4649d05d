/** Giveaways: people enter with a reaction, and when the time is up one of them is drawn. */
import { randomInt } from 'node:crypto'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { guildById, memberOf, messageById, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { seenChannel } from '../guilds/channels.ts'
import { guildCan } from '../guilds/permissions.ts'
import { createMessage, HELPER, say } from '../messages/create.ts'
import { tell } from '../messages/tell.ts'

/**
 * Kept in the store from the announcement on. The entrants are not listed here: they are read from
 * the reactions of the message when the draw comes.
 */
interface Giveaway {
  id: string
  guildId: string
  channelId: string
  /** Where people enter. */
  messageId: string
  prize: string
  /** Epoch milliseconds. */
  endsAt: number
  /** The role that it takes; empty for everyone. */
  reqRole: string
  by: string
  /** Someone was drawn, or nobody could be. */
  done: boolean
}

declare module '../../common/records/store.ts' {
  interface Store {
    giveaways?: Giveaway[]
  }
}

const ENTRY = '🎉'
const WEEK = 7 * 24 * 60
const MONTH = 30 * 24 * 60

function draw(world: World, giveaway: Giveaway) {
  // Marked and saved before anything can fail, so that a draw which breaks off, or finds its guild
  // or message gone, is not tried again a minute later.
  giveaway.done = true
  world.save()
  const { guildId, channelId, messageId, prize, reqRole } = giveaway
  const [guild, message] = [guildById(world, guildId), messageById(world, messageId)]
  if (!guild || !message) return
  const entrants = message.reactions.find(({ emoji }) => emoji === ENTRY)?.userIds ?? []
  // Checked at the draw and not on entering: who has left the guild or lacks the role by now drops
  // out, and the helper that posted the message never wins.
  const eligible = entrants.filter((id) => {
    const member = id === HELPER ? undefined : memberOf(guild, id)
    return member && (!reqRole || member.roles.includes(reqRole))
  })
  // randomInt leaves out its upper end, so three entrants give 0, 1 or 2. It throws for 0, hence
  // the check of the length first.
  const winner = eligible.length ? userById(world, eligible[randomInt(eligible.length)] ?? '') : undefined
  const outcome = winner
    ? `**${winner.username}** wins **${prize}**! (mods: gift it with /gift or the Gift button)`
    : `no eligible entries for **${prize}**.`
  say(world, channelId, `🎉 Giveaway over — ${outcome}`)
}

export function giveaways(world: World) {
  world.every('giveaways', 60_000, () => {
    // Compares with the clock, so giveaways that ended while the server was down are drawn in the
    // first round after it. With a round each minute, a draw can come a little after the time
    // announced.
    const due = world.store.giveaways?.filter(({ done, endsAt }) => !done && endsAt <= Date.now()) ?? []
    for (const giveaway of due) attempt(world, 'giveaways', () => draw(world, giveaway))
  })

  world.http.post('/api/channels/:cid/giveaway', ({ me, params, body }) => {
    const { guild, channel } = seenChannel(world, me, params.cid)
    if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'mods only')
    const given = fields(body)
    const prize = text(given.prize, 120) || refuse(400, 'prize required')
    const reqRole = text(given.reqRole, 64)
    if (reqRole && !guild.roles.some(({ id }) => id === reqRole)) refuse(400, 'unknown role')
    const longest = me.entitlements.includes('give_plus') ? MONTH : WEEK
    // Without a usable number, or with 0, it runs 60 minutes; −1 ends up as 1. Longer wishes are
    // cut to the limit: 20,000 minutes become 10,080, a week, unless the person has give_plus.
    const minutes = Math.max(1, whole(given.minutes, -1, longest, 0) || 60)
    const endsAt = Date.now() + minutes * 60_000

    // The time mark takes whole seconds, while endsAt is in milliseconds.
    const words = `🎉 **GIVEAWAY:** ${prize}\nReact 🎉 to enter · ends <t:${Math.floor(endsAt / 1_000)}> · ${reqRole ? 'role required' : 'everyone welcome'}`
    const { message } = createMessage(world, HELPER, channel.id, { content: words })
    if (!message) return refuse(422, 'blocked by automod')
    // An entry that nobody has used yet gives people a reaction to join in. It is set before the
    // message is told, so they see it from the start.
    message.reactions = [{ emoji: ENTRY, userIds: [] }]
    const place = { guildId: guild.id, channelId: channel.id, messageId: message.id }
    const giveaway = { id: uid('gw'), ...place, prize, endsAt, reqRole, by: me.id, done: false }
    // Stored only once the message exists: a blocked announcement leaves no giveaway behind.
    world.store.giveaways = [...(world.store.giveaways ?? []), giveaway]
    world.save()
    tell(world, 'message_create', message)
    return { ok: true, endsAt }
  })
}
