/**
 * Bridges join a channel with chats elsewhere: what is written in it is sent on to the addresses that its managers
 * gave, and programs that hold a bridge's token write into it.
 */
import { randomBytes } from 'node:crypto'
import type { Message } from '../../common/records/message.ts'
import type { User } from '../../common/records/user.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { guildChan, userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildCan } from '../guilds/permissions.ts'
import { createMessage, HELPER } from './create.ts'
import { tell } from './tell.ts'

/**
 * How many bridges one channel may have.
 */
const MOST = 5

/** Marks of what came over a bridge: it is never sent back. */
const ECHO = /^(🔗|🌐)/u

/**
 * An empty address fails this too, so a bridge without one is passed over when messages are sent
 * on.
 */
const isSecure = (url: string) => /^https:\/\//i.test(url)

/**
 * Runs for each message that `createMessage` announces. Only the words and the author's name go
 * out, not attachments.
 */
function sendOn(world: World, { authorId, channelId, content, quar }: Message) {
  const bridges = guildChan(world, channelId)?.channel.bridges ?? []
  // What a bridge brings in is written by the helper and starts with 🔗, so it stops here.
  // Otherwise two channels bridged to each other would pass one message back and forth without
  // end. Quarantined messages stay inside as well.
  if (!bridges.length || quar || authorId === HELPER || ECHO.test(content)) return
  const username = (userById(world, authorId)?.username ?? 'someone').slice(0, 40)
  const body = JSON.stringify({ content: content.slice(0, 1_900), username })
  // The requests aren't awaited, so a slow address holds up neither the other bridges nor the
  // person who wrote.
  for (const { outUrl = '' } of bridges) {
    if (!isSecure(outUrl)) continue
    const headers = { 'content-type': 'application/json' }
    // Whether it arrives is the other side's affair.
    fetchPublic(world, outUrl, { method: 'POST', headers, body, ms: 5_000 }).catch(() => {})
  }
}

/** The channel that a bridge's token opens. */
function channelBehind(world: World, token: string) {
  // Tokens have no index: this walks the channels of all guilds until one has a bridge with the
  // token.
  for (const guild of world.store.guilds)
    for (const channel of guild.channels) if (channel.bridges?.some((bridge) => bridge.token === token)) return channel
  return refuse(404, 'unknown bridge')
}

/**
 * An unknown channel is refused before permissions are looked at. The guild comes back with the
 * channel because the audit entries need it.
 */
function managedChannel(world: World, me: User, id: string) {
  const place = guildChan(world, id) ?? refuse(404, 'not found')
  return guildCan(world, place.guild, me.id, 'MANAGE_CHANNELS') ? place : refuse(403, 'mods only')
}

export function bridges(world: World) {
  const { http } = world
  world.when('messageCreated', ({ message }) => sendOn(world, message))

  http.get('/api/channels/:cid/bridges', ({ me, params }) => {
    const { channel } = managedChannel(world, me, params.cid)
    // Picks the fields to show by name, so the token and the address can't slip into the list.
    const shown = (channel.bridges ?? []).map(({ id, name = 'bridge', outUrl, createdAt = '' }) => ({
      ...{ id, name, hasOut: !!outUrl, createdAt },
    }))
    return { bridges: shown }
  })

  http.post('/api/channels/:cid/bridges', ({ me, params, body }) => {
    const { guild, channel } = managedChannel(world, me, params.cid)
    const given = fields(body)
    const outUrl = text(given.outUrl, 500)
    // The address may be left out: such a bridge only takes messages in.
    if (outUrl && !isSecure(outUrl)) refuse(400, 'outUrl must be https')
    const before = channel.bridges ?? []
    if (before.length >= MOST) refuse(422, '5 bridges max per channel')
    // 20 random bytes become 40 hex digits. Whoever holds them can write into the channel without
    // an account.
    const token = randomBytes(20).toString('hex')
    const bridge = { id: uid('br'), token, name: text(given.name, 40) || 'bridge', outUrl, createdAt: now() }
    channel.bridges = [...before, bridge]
    audit(world, guild.id, me.id, 'BRIDGE_ADD', channel.id, bridge.name)
    const note = `The token is shown only now. Post {content, username} to /api/bridge/${token}/in`
    return { ok: true, bridge, note }
  })

  http.delete('/api/channels/:cid/bridges/:bid', ({ me, params }) => {
    const { guild, channel } = managedChannel(world, me, params.cid)
    // An id that fits no bridge leaves the list as it was.
    channel.bridges = (channel.bridges ?? []).filter(({ id }) => id !== params.bid)
    audit(world, guild.id, me.id, 'BRIDGE_DEL', channel.id, params.bid)
    return { ok: true }
  })

  // Open to callers who aren't logged in: the token in the path alone decides which channel they
  // write to.
  http.post('/api/bridge/:token/in', { open: true }, ({ params, body }) => {
    const channel = channelBehind(world, params.token)
    const given = fields(body)
    const words = text(raw(given.content) || raw(given.text), 2_000) || refuse(400, 'content required')
    const name = text(given.username, 40) || text(given.name, 40) || 'Bridge'
    // The mark has to come first, as `ECHO` looks for it only at the start.
    const content = `🔗 **${name}** (bridge)\n${words}`
    // Written as the helper, so it passes the filters but earns no diamonds.
    const { message, rule } = createMessage(world, HELPER, channel.id, { content })
    if (!message) refuse(422, `blocked: ${rule.name}`)
    // `createMessage` only stores and announces; without this, open pages wouldn't show the
    // message.
    tell(world, 'message_create', message)
    return { ok: true, id: message.id }
  })
}
