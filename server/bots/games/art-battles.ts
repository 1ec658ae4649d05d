/** Art battles: pictures answer a prompt, stars vote for them. */
import type { Message } from '../../../common/records/message.ts'
import { refuse } from '../../core/http.ts'
import { now } from '../../core/ids.ts'
import { guildChan, messageById, messagesIn } from '../../core/look-ups.ts'
import { fields, text } from '../../core/read.ts'
import type { World } from '../../core/world.ts'
import { seenChannel } from '../../guilds/channels.ts'
import { guildCan } from '../../guilds/permissions.ts'
import { createMessage, HELPER, say } from '../../messages/create.ts'
import { changed } from '../../messages/editing.ts'
import { tell } from '../../messages/tell.ts'

/**
 * Counts the people behind the star, so a message without that reaction scores 0.
 */
const scoreOf = ({ reactions }: Readonly<Message>) => reactions.find(({ emoji }) => emoji === '⭐')?.userIds.length ?? 0

/** The entry with the most stars, and of several the oldest. */
function bestEntry(world: World, { id, channelId }: Message) {
  // An entry has to be a direct reply to the battle's message and carry at least one image; other
  // files and loose pictures don't count.
  const hasPicture = ({ attachments }: Readonly<Message>) => attachments.some(({ mime }) => mime.startsWith('image/'))
  const entries = messagesIn(world, channelId).filter((own) => own.replyTo === id && hasPicture(own))
  // The sort keeps equal scores in the order of the channel's messages, which is what lets the
  // older entry win a tie. It works on a copy, so the stored order stays.
  const [best] = entries.toSorted((a, b) => scoreOf(b) - scoreOf(a))
  // Without a single star there is no winner, even if entries came in.
  return best && scoreOf(best) > 0 ? { authorId: best.authorId, score: scoreOf(best) } : undefined
}

export function artBattles(world: World) {
  const { http } = world

  http.post('/api/channels/:cid/battle', ({ me, params, body }) => {
    const { guild, channel } = seenChannel(world, me, params.cid)
    if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'mods only')
    const prompt = text(fields(body).prompt, 200) || 'Draw something epic'
    const content = `🎨 **ART BATTLE:** ${prompt}\nReply with an image entry, vote ⭐ on your favorite!`
    const { message } = createMessage(world, HELPER, channel.id, { content })
    // No message comes back when the text was held back, and then there is nothing to hang a
    // battle on.
    if (!message) return refuse(422, 'blocked')
    // Set before the message is told to others, so that they receive it as a battle from the
    // start.
    message.battle = { prompt, by: me.id, at: now(), done: false }
    world.save()
    tell(world, 'message_create', message)
    return { ok: true, id: message.id }
  })

  http.post('/api/messages/:mid/battle-end', ({ me, params }) => {
    const message = messageById(world, params.mid)
    const battle = message?.battle
    if (!battle || battle.done) return refuse(400, 'no live battle here')
    const guild = guildChan(world, message.channelId)?.guild
    // Within a guild, whoever started the battle may end it without being a moderator.
    const may = !guild || battle.by === me.id || guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
    if (!may) refuse(403, 'mods or battle starter only')

    const best = bestEntry(world, message)
    // From here on a second request is refused by the test above, so a winner is announced once.
    battle.done = true
    const words = best
      ? `🏆 **Art battle winner:** <@${best.authorId}> with ⭐${best.score} for **${battle.prompt}**!`
      : `🏆 Art battle over — no voted entries for **${battle.prompt}**.`
    say(world, message.channelId, words)
    // The battle's own message has changed too, as it is now done, and whoever shows it has to
    // learn that.
    changed(world, message)
    return { ok: true, winner: best?.authorId ?? null }
  })
}
