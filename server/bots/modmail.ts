/** Tickets: members write to a guild's moderators, who answer there and by direct message. */
import type { Guild } from '../../common/records/guild.ts'
import type { ModTicket } from '../../common/records/store.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { guildById, userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { remove } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { guildCan, joinedGuild } from '../guilds/permissions.ts'
import { HELPER, say } from '../messages/create.ts'
import { ensureDm } from '../messages/dms.ts'

/**
 * Counted for one person in one guild; closed tickets do not count.
 */
const MOST_OPEN = 3
/**
 * Past this number a ticket loses its oldest messages: the 51st pushes out the first.
 */
const MOST_MESSAGES = 50
const SHOWN = 30
const LONGEST = 500

/**
 * Without a guild nobody moderates, so a ticket whose guild is gone can still be used by its
 * writer alone.
 */
const moderates = (world: World, guild: Guild | undefined, userId: string) =>
  !!guild && guildCan(world, guild, userId, 'MANAGE_MESSAGES')

/**
 * Stops the request when no words are left, so callers always hold a text that is not empty.
 */
const wordsIn = (body: unknown) => text(fields(body).text, LONGEST) || refuse(400, 'text required')

/** Brings the answer to the person, who may have closed their conversation with the helper. */
function bring(world: World, { userId }: ModTicket, by: string, words: string) {
  // The account may be gone while its ticket remains.
  if (!userById(world, userId)) return
  const dm = ensureDm(world, userId, HELPER)
  // Lifts the hiding before the message is written, so the conversation is listed again when the
  // answer arrives.
  remove(world.store.dmHides, ({ dmId }) => dmId === dm.id)
  say(world, dm.id, `✉️ **Staff reply (${userById(world, by)?.username ?? 'mod'}):** ${words}`)
}

export function modmail(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/tickets', ({ me, params, body }) => {
    const guild = joinedGuild(world, me, params.id)
    const words = wordsIn(body)
    const { tickets = [] } = world.store
    const mine = tickets.filter(({ open, userId, guildId }) => open && userId === me.id && guildId === guild.id)
    if (mine.length >= MOST_OPEN) refuse(422, `${MOST_OPEN} open tickets max — wait for staff`)
    const messages = [{ by: me.id, text: words, at: now() }]
    const ticket: ModTicket = { id: uid('tk'), guildId: guild.id, userId: me.id, open: true, at: now(), messages }
    // The list is optional in the store and comes into being with the first ticket.
    world.store.tickets = [...tickets, ticket]
    world.save()
    return { ok: true, ticket: { id: ticket.id } }
  })

  http.get('/api/guilds/:id/tickets', ({ me, params }) => {
    // Looks for the guild without asking for membership, so people who left can still read their
    // own tickets.
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const mod = moderates(world, guild, me.id)
    // Moderators see everyone's tickets, others just their own. The cut comes after the filter, so
    // the 30 are the latest of those the reader may see.
    const tickets = (world.store.tickets ?? [])
      .filter(({ guildId, userId }) => guildId === guild.id && (mod || userId === me.id))
      .slice(-SHOWN)
    // The name is added to a copy and does not get into the store; a deleted account shows as '?'.
    return { tickets: tickets.map((own) => ({ ...own, name: userById(world, own.userId)?.username ?? '?' })), mod }
  })

  http.post('/api/tickets/:tid/reply', ({ me, params, body }) => {
    const ticket = world.store.tickets?.find(({ id }) => id === params.tid) ?? refuse(404, 'not found')
    const mod = moderates(world, guildById(world, ticket.guildId), me.id)
    const isMine = ticket.userId === me.id
    if (!ticket.open) refuse(410, 'ticket closed')
    if (!isMine && !mod) refuse(403, 'not yours')
    // Read before anything changes, so a reply without words cannot close the ticket.
    const words = wordsIn(body)
    if (fields(body).close) ticket.open = false
    ticket.messages = [...ticket.messages, { by: me.id, text: words, at: now() }].slice(-MOST_MESSAGES)
    world.save()
    // The reply is already saved by now. Writers get no direct message about their own words, even
    // when they moderate the guild.
    if (!isMine) attempt(world, 'staff reply', () => bring(world, ticket, me.id, words))
    return { ok: true, open: ticket.open }
  })
}
