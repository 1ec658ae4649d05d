/** Texts that leave at a time of their author's choice, whether or not the author is here then. */
import { Refusal, refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { dmById, guildChan, userById } from '../core/look-ups.ts'
import { fields, raw } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import { attempt, type World } from '../core/world.ts'
import { canSeeChannel, guildCan } from '../guilds/permissions.ts'
import { isBanned } from '../people/bans.ts'
import { hasBlocked } from '../people/contact.ts'
import { pushTo } from '../people/push.ts'
import { questTick } from '../wallet/quests.ts'
import { createMessage } from './create.ts'
import { isLockedDown, writablePlace } from './places.ts'
import { tell } from './tell.ts'

/**
 * One of dmId and channelId is set, in step with the queue that holds the entry.
 */
interface ScheduledSend {
  id: string
  fromId: string
  /** Where to: a conversation or a guild's channel. */
  dmId?: string
  channelId?: string
  text: string
  /** Epoch milliseconds. */
  sendAt: number
  createdAt: string
}

/**
 * Adds the two queues to the shared Store type from here. They are optional because a store has
 * neither until `queue` first asks for it.
 */
declare module '../../common/records/store.ts' {
  interface Store {
    /** What waits for its time, for conversations and for channels. */
    schedDMs?: readonly ScheduledSend[]
    schedCh?: readonly ScheduledSend[]
  }
}

/**
 * The wait must lie strictly between these two, so exactly 30 seconds is refused.
 */
const SOONEST = 30_000
const LATEST = 30 * 24 * 60 * 60 * 1_000
/**
 * Counted per author and per kind: 20 for conversations and another 20 for channels.
 */
const MOST = 20
const LONGEST = 2_000
/**
 * The sweep's interval, so a text can leave up to about 20 seconds after its time.
 */
const EVERY = 20_000

type Kind = 'schedDMs' | 'schedCh'
const KINDS: readonly Kind[] = ['schedDMs', 'schedCh']

/**
 * Callers pass the result straight to add and remove and never write it back, so it has to be the
 * very list that the store holds. A missing one is therefore stored before it is returned.
 */
function queue({ store }: World, kind: Kind): readonly ScheduledSend[] {
  const known = store[kind]
  if (Array.isArray(known)) return known
  store[kind] = []
  return store[kind]
}

const placeOf = ({ dmId, channelId }: ScheduledSend) => dmId ?? channelId ?? ''

/** Someone's own for one place, the next one first. */
const waiting = (world: World, kind: Kind, userId: string, placeId: string) => ({
  scheduled: queue(world, kind)
    .filter((own) => own.fromId === userId && placeOf(own) === placeId)
    .sort((a, b) => a.sendAt - b.sendAt),
})

/**
 * The routes check the place before calling this. The checks here run in the order text, time,
 * room, and nothing is queued unless all three pass.
 */
function schedule(world: World, fromId: string, body: unknown, place: { dmId: string } | { channelId: string }) {
  const given = fields(body)
  const text = raw(given.text, LONGEST).trim() || refuse(400, 'text required')
  const sendAt = Number(raw(given.sendAt))
  const wait = sendAt - Date.now()
  // Written as a negated condition so that a time that is not a number is refused as well, since
  // every comparison with NaN is false.
  if (!(wait > SOONEST && wait < LATEST)) refuse(422, 'pick a time 1 min – 30 days out')
  const own = queue(world, 'dmId' in place ? 'schedDMs' : 'schedCh')
  if (own.filter((other) => other.fromId === fromId).length >= MOST) refuse(422, `scheduled outbox full (${MOST})`)
  const scheduled = add(own, { id: uid('sched'), fromId, ...place, text, sendAt, createdAt: now() })
  world.save()
  return { ok: true, scheduled }
}

/**
 * Id, author and place must all match. Someone else's text therefore gets the same 404 as one that
 * does not exist.
 */
function cancel(world: World, kind: Kind, userId: string, placeId: string, id: string) {
  const isIt = (own: ScheduledSend) => own.id === id && own.fromId === userId && placeOf(own) === placeId
  if (!remove(queue(world, kind), isIt).length) refuse(404, 'not found')
  world.save()
  return { ok: true }
}

/** The others hear of it as they do of any message there, and see the conversation again if they had closed it. */
function tellOthers(
  world: World,
  { fromId, text }: ScheduledSend,
  { id, memberIds }: { id: string; memberIds: string[] },
) {
  // Clears the hiding for everyone in the conversation, the author included.
  remove(world.store.dmHides, ({ dmId }) => dmId === id)
  const name = userById(world, fromId)?.username ?? 'someone'
  for (const member of memberIds)
    if (member !== fromId && !hasBlocked(world, member, fromId))
      attempt(world, 'notify', () => pushTo(world, member, name, text.slice(0, 120), 'dm'))
  attempt(world, 'quests', () => questTick(world, fromId, 'chat'))
}

/** Posts it if its author may write there by now. Otherwise it is dropped without a word. */
function post(world: World, send: ScheduledSend) {
  // Between planning and posting the author may have gone or been banned, so this is looked up
  // anew.
  const author = userById(world, send.fromId)
  if (!author || isBanned(world, author.id)) return
  // Throws a Refusal where the author may not write, before any message is created. The sweep
  // catches it, and the text is dropped.
  const { dm } = writablePlace(world, author, placeOf(send))
  const { message } = createMessage(world, author.id, placeOf(send), { content: send.text })
  if (!message) return
  tell(world, 'message_create', message)
  if (dm) tellOthers(world, send, dm)
}

/** During a lockdown it waits until moderators let people write again. */
function isHeld(world: World, { fromId, channelId }: ScheduledSend) {
  // Conversations have no guild and are never held.
  const guild = channelId ? guildChan(world, channelId)?.guild : undefined
  // Those who may manage messages write during a lockdown too, so their texts are not held back.
  return !!guild && isLockedDown(guild) && !guildCan(world, guild, fromId, 'MANAGE_MESSAGES')
}

function sweep(world: World, kind: Kind) {
  const time = Date.now()
  // Each leaves the queue before it is posted, and so is posted once.
  const due = remove(queue(world, kind), (send) => send.sendAt <= time && !isHeld(world, send))
  for (const send of due) {
    // Each text has its own try, so one that fails does not stop the rest. A Refusal is an
    // expected outcome and stays silent, while other errors are reported.
    try {
      post(world, send)
    } catch (error) {
      if (!(error instanceof Refusal)) world.srvErr('scheduled', error)
    }
  }
  // Saved once after the whole batch, and not at all when nothing was due.
  if (due.length) world.save()
}

export function scheduled(world: World) {
  const { http } = world
  // Passes quietly for those in the conversation. An unknown conversation and one the caller is
  // not part of give the same 404.
  const checkDm = (userId: string, id: string) =>
    dmById(world, id)?.memberIds.includes(userId) || refuse(404, 'not found')

  http.get('/api/dms/:id/scheduled', ({ me, params }) => {
    checkDm(me.id, params.id)
    return waiting(world, 'schedDMs', me.id, params.id)
  })

  http.post('/api/dms/:id/schedule', ({ me, params, body }) => {
    checkDm(me.id, params.id)
    return schedule(world, me.id, body, { dmId: params.id })
  })

  http.delete('/api/dms/:id/schedule/:sid', ({ me, params }) => cancel(world, 'schedDMs', me.id, params.id, params.sid))

  http.get('/api/channels/:cid/scheduled', ({ me, params }) => {
    if (!guildChan(world, params.cid)) refuse(404, 'not found')
    return waiting(world, 'schedCh', me.id, params.cid)
  })

  http.post('/api/channels/:cid/schedule', ({ me, params, body }) => {
    // These checks answer the author at once. They do not settle the matter, because `post` asks
    // again whether the author may write when the time comes.
    const { guild, channel } =
      guildChan(world, params.cid) ?? refuse(422, 'guild channels only — DMs use their own schedule')
    if (!canSeeChannel(world, guild, me.id, channel)) refuse(403, 'private channel')
    if (channel.type === 'voice' || channel.type === 'stage') refuse(422, 'text channels only')
    if (channel.announce && !guildCan(world, guild, me.id, 'MANAGE_MESSAGES'))
      refuse(403, 'announcement channel — mods post, everyone reads 📢')
    return schedule(world, me.id, body, { channelId: params.cid })
  })

  http.delete('/api/channels/:cid/schedule/:sid', ({ me, params }) =>
    cancel(world, 'schedCh', me.id, params.cid, params.sid),
  )

  // Two sweeps under one name, so running 'scheduled sends' by name covers both queues.
  for (const kind of KINDS) world.every('scheduled sends', EVERY, () => sweep(world, kind))

  world.when('accountErased', ({ userId }) => {
    for (const kind of KINDS) remove(queue(world, kind), ({ fromId }) => fromId === userId)
  })
}
