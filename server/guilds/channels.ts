/** Channels: making, changing, archiving and deleting them. */
import { limitsOf } from '../../common/levels.ts'
import type { Guild, GuildChannel, Override, Overrides, Scene } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { guildById, guildChan, memberOf } from '../core/look-ups.ts'
import { removeMessages } from '../core/messages.ts'
import { amongst, fields, flag, link, linkTo, text, texts, whole, word } from '../core/read.ts'
import { add, remove } from '../core/records.ts'
import { memory, type World } from '../core/world.ts'
import { audit } from './audit.ts'
import { canSeeChannel, channelsSeen, guildCan, guildFor } from './permissions.ts'
import { followChannel } from './rooms.ts'
import { shownChannel, tellChannel } from './view.ts'

/**
 * Serves the HTTP routes that create, edit, delete and archive guild channels and set a voice
 * status. An edit runs the request through a table of functions, one for each editable field,
 * which clean a value against the channel as it stands; the results are merged onto the live
 * record together. The routes change the record first, then write the audit entry and, except
 * after a deletion, tell clients about the channel, so both carry the new values. The exported
 * lookups pair finding a guild or channel with its permission check and throw through refuse when
 * either fails.
 */
const VIDEO = /\.(mp4|webm)$/i
/**
 * The v parameter may stand behind others, as in watch?list=x&v=, and the video id needs at least
 * six characters.
 */
const YOUTUBE = /^https?:\/\/(www\.|m\.)?(youtube\.com\/(watch\?(\S*&)?v=|embed\/|shorts\/)|youtu\.be\/)[\w-]{6,}/i
/**
 * Either an absolute address or a path under two local folders, without spaces, whose path ends in
 * .json; a query or fragment may follow.
 */
const LOTTIE = /^(https?:\/\/|\/uploads\/|\/lottie\/)\S+\.json([?#]\S*)?$/i
const LAYERS = ['behind', 'video', 'image'] as const
/**
 * In milliseconds, and counted for a person across all channels, not for a single channel.
 */
const STATUS_PAUSE = 10_000

/** The guild, for someone who manages its channels. */
export const managedGuild = (world: World, me: User, id: string) => guildFor(world, me, id, 'MANAGE_CHANNELS')

/**
 * A missing guild or channel answers 404 before permissions are looked at. The channel handed back
 * is the record inside guild.channels, so what a route assigns to it changes the guild itself.
 */
export function managedChannel(world: World, me: User, guildId: string, channelId: string) {
  const guild = guildById(world, guildId) ?? refuse(404, 'not found')
  const channel = guild.channels.find(({ id }) => id === channelId) ?? refuse(404, 'not found')
  if (!guildCan(world, guild, me.id, 'MANAGE_CHANNELS')) refuse(403, 'mods only')
  return { guild, channel }
}

/** A guild channel that the caller may see. */
export function seenChannel(world: World, me: User, channelId: string) {
  const place = guildChan(world, channelId.slice(0, 64)) ?? refuse(404, 'not found')
  if (!canSeeChannel(world, place.guild, me.id, place.channel)) refuse(403, 'no access')
  return place
}

/** What belongs to a guild's channels, as far as someone sees those. Whoever manages channels looks after all of it. */
export function inSeenChannels<Own extends { channelId: string }>(
  world: World,
  me: User,
  guild: Guild,
  all: readonly Own[] = [],
) {
  // A manager gets the same array back, not a copy, including entries whose channelId matches no
  // channel.
  if (guildCan(world, guild, me.id, 'MANAGE_CHANNELS')) return all
  const seen = new Set(channelsSeen(world, guild, me.id).map(({ id }) => id))
  return all.filter(({ channelId }) => seen.has(channelId))
}

/** A video, a page that plays one, or an animation. */
function ambience(value: unknown) {
  const address = text(value, 500)
  if (YOUTUBE.test(address) || LOTTIE.test(address)) return address
  // Callers put their own fallback behind this with ??: a new scene falls back to an empty string,
  // an edit to the value it had.
  return linkTo(address, VIDEO)
}

/**
 * A scene is replaced whole, not merged. The earlier one isn't passed in, so a field that the
 * request omits can't keep its old value.
 */
function sceneOf(value: unknown): Scene | null {
  if (value === null) return null
  const { bg, bgv, bgLayer, jukebox } = fields(value)
  return {
    bg: link(bg) ?? '',
    bgv: ambience(bgv) ?? '',
    bgLayer: word(bgLayer, LAYERS, 'behind'),
    jukebox: flag(jukebox),
  }
}

const KEYS = ['VIEW', 'SEND', 'VOICE_CONNECT'] as const
/**
 * typeof answers 'object' for null and arrays too, so both are ruled out by hand.
 */
const isMap = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)

/** What each of the guild's roles is allowed or denied here, and nothing else. */
function overridesOf(guild: Guild, value: unknown): Overrides {
  const given = fields(value)
  const own = (role: string): Override => {
    const entry = fields(given[role])
    // A key without a plain allow or deny is left out altogether: { VIEW: 'deny', SEND: 'maybe' }
    // becomes { VIEW: 'deny' }.
    const words = KEYS.filter((key) => entry[key] === 'allow' || entry[key] === 'deny')
    return Object.fromEntries(words.map((key) => [key, entry[key]]))
  }
  // Goes by the guild's roles and not by the keys in the request, so ids of unknown roles are
  // dropped.
  const roles = guild.roles.map(({ id }) => id).filter((id) => Object.hasOwn(given, id))
  return Object.fromEntries(roles.map((id) => [id, own(id)]))
}

type Draft = Partial<GuildChannel>
/** How each field of an edit is taken over; undefined leaves it as it was. */
const takes: Readonly<Record<string, (value: unknown, channel: GuildChannel, guild: Guild) => Draft>> = {
  // "Movie Night" becomes "movie-night"; a name that comes out empty keeps the old one.
  name: (value, { name }) => ({ name: text(value, 30).toLowerCase().replace(/\s+/g, '-') || name }),
  topic: (value) => ({ topic: text(value, 300) }),
  category: (value) => ({ category: text(value, 20).toUpperCase() || 'CHAT' }),
  userLimit: (value) => ({ userLimit: whole(value, 0, 99, 0) }),
  pinned: (value) => ({ pinned: flag(value) }),
  // Number.isFinite doesn't convert, so the string '3' gives 0, not 3.
  position: (value) => ({ position: Number.isFinite(value) ? Number(value) : 0 }),
  bg: (value, { bg }) => ({ bg: link(value) ?? bg }),
  bgFit: (value) => ({ bgFit: word(value, ['cover', 'contain'], 'cover') }),
  jukebox: (value) => ({ jukebox: flag(value) }),
  bgv: (value, { bgv }) => ({ bgv: ambience(value) ?? bgv }),
  bgLayer: (value, { bgLayer = 'behind' }) => ({ bgLayer: word(value, LAYERS, bgLayer) }),
  announce: (value) => ({ announce: flag(value) }),
  suggest: (value) => ({ suggest: flag(value) }),
  tempLobby: (value) => ({ tempLobby: flag(value) }),
  // Switching the dungeon off also sets dungeonAt back to 0; switching it on leaves that value
  // alone.
  dungeon: (value, { dungeonAt }) => ({ dungeon: flag(value), dungeonAt: flag(value) ? dungeonAt : 0 }),
  // null counts as an object here and so reaches sceneOf, which clears the scene. A string or
  // number keeps the present one.
  scene: (value, { scene }) => ({ scene: typeof value === 'object' ? sceneOf(value) : scene }),
  intro: (value, { intro }) => ({ intro: linkTo(value, VIDEO) ?? intro }),
  lobby: (value) => ({ lobby: flag(value) }),
  // 0 is falsy and turns into the usual 8, while -1 is lifted to 1 by Math.max; 12 stays 12.
  stageSlots: (value) => ({ stageSlots: Math.max(1, whole(value, -1, 50, 0) || 8) }),
  banner: (value, { banner }) => ({ banner: link(value) ?? banner }),
  // Ids of people outside the guild are dropped before the cut to 25, so they use up none of the
  // places.
  slowExempt: (value, { slowExempt }, guild) => ({
    slowExempt: Array.isArray(value)
      ? texts(value, 500, 64)
          .filter((id) => memberOf(guild, id))
          .slice(0, 25)
      : slowExempt,
  }),
  // Something odd in its place must not open a private channel.
  overrides: (value, { overrides }, guild) => ({ overrides: isMap(value) ? overridesOf(guild, value) : overrides }),
  rssOut: (value) => ({ rssOut: flag(value) }),
  // The default in the parameter covers a channel without a bitrate: a value off the list then
  // gives 64, otherwise the current setting.
  bitrate: (value, { bitrate = 64 }) => ({ bitrate: amongst(value, [8, 16, 32, 64, 96, 128, 256, 384, 512], bitrate) }),
  videoQ: (value, { videoQ = 'auto' }) => ({ videoQ: word(value, ['auto', '720p'], videoQ) }),
  region: (value, { region = 'auto' }) => ({ region: word(value, ['auto', 'us', 'eu', 'asia'], region) }),
  contentVis: (value, { contentVis = 'default' }) => ({
    contentVis: word(value, ['default', 'spoiler', 'age'], contentVis),
  }),
  slowmode: (value, { slowmode = 0 }) => ({ slowmode: amongst(value, [0, 5, 10, 60, 300, 900, 3_600], slowmode) }),
  // Only 2 to 25 are kept. Values outside that, such as 1 or 30, give 0 and aren't moved to the
  // nearest bound.
  autothreadAfter: (value) => {
    const after = whole(value, 0, 1_000, 0)
    return { autothreadAfter: after >= 2 && after <= 25 ? after : 0 }
  },
}

/** Swaps a channel's place with its neighbour's in the same category. Answers the others that moved with it. */
function move(guild: Guild, channel: GuildChannel, up: boolean) {
  // filter makes a new array, so sorting it leaves the order of guild.channels untouched. A
  // channel without a category counts as being in CHAT.
  const together = guild.channels
    .filter(({ category }) => (category || 'CHAT') === (channel.category || 'CHAT'))
    .sort((a, b) => a.position - b.position)
  // Going up from the top reads index -1 and going down from the bottom reads past the end: both
  // give undefined, and nothing moves.
  const neighbour = together[together.indexOf(channel) + (up ? -1 : 1)]
  if (!neighbour) return []
  // Channels that came after others were deleted can share a position: then all are counted anew.
  const tied = neighbour.position === channel.position
  // Swapping equal numbers would change nothing. With positions 0, 2, 2 and the last channel
  // moving up, the category becomes 0, 1, 2 and the swap then gives that channel 1 and its
  // neighbour 2.
  if (tied) for (const [position, own] of together.entries()) own.position = position
  ;[channel.position, neighbour.position] = [neighbour.position, channel.position]
  return tied ? together.filter((own) => own !== channel) : [neighbour]
}

/** Takes a channel out of its guild, with everything that was said in it. */
export function removeChannel(world: World, guild: Guild, channelId: string) {
  const [gone] = remove(guild.channels, ({ id }) => id === channelId)
  // An id that isn't in this guild ends here, so messages in another guild's channel can't be
  // removed by naming it.
  if (!gone) return
  removeMessages(world, 'channel deleted', (message) => message.channelId === channelId)
  world.save()
  followChannel(world, guild, channelId, () => false)
}

const statusSetAt = memory(() => new Map<string, number>())

export function channels(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/channels', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const most = limitsOf(guild).channels
    if (guild.channels.length >= most) refuse(422, `Channel limit reached (${most}) — raise Server Level for more`)
    const given = fields(body)
    // The record is built before add runs, so position is the number of channels there were: the
    // first one gets 0.
    const channel = add(guild.channels, {
      id: uid('c'),
      guildId: guild.id,
      name: text(given.name, 30) || 'new-channel',
      type: word(given.type, ['text', 'voice', 'forum', 'stage'], 'text'),
      topic: text(given.topic, 300),
      position: guild.channels.length,
      category: text(given.category, 20) || 'CHAT',
      userLimit: 25,
      announce: flag(given.announce),
      bg: link(given.bg) ?? '',
      bgFit: word(given.bgFit, ['cover', 'contain'], 'cover'),
      // A channel that is made private is never open for a moment.
      ...(given.overrides !== undefined && { overrides: overridesOf(guild, given.overrides) }),
    })
    audit(world, guild.id, me.id, 'CHANNEL_CREATE', channel.id, channel.name)
    tellChannel(world, guild, channel, 'channel_create')
    return { channel: shownChannel(channel) }
  })

  http.patch('/api/guilds/:gid/channels/:cid', ({ me, params, body }) => {
    const { guild, channel } = managedChannel(world, me, params.gid, params.cid)
    const given = fields(body)
    const moderates = guildCan(world, guild, me.id, 'MANAGE_MESSAGES')
    // The exempt list needs MANAGE_MESSAGES on top of MANAGE_CHANNELS. Refusing here, before
    // anything is assigned, keeps the other fields of the request from being half applied.
    if (Array.isArray(given.slowExempt) && !moderates) refuse(403, 'mods only')
    // All values are worked out before the merge, so each function sees the channel as it was
    // before the edit. null counts as given; only undefined is skipped.
    const draft = Object.entries(takes)
      .filter(([field]) => given[field] !== undefined)
      .map(([field, take]) => take(given[field], channel, guild))
    Object.assign(channel, ...draft)
    // Runs after the merge, so a category changed in the same request decides which neighbours
    // count.
    const moved = given.move === 'up' || given.move === 'down' ? move(guild, channel, given.move === 'up') : []
    audit(world, guild.id, me.id, 'CHANNEL_UPDATE', channel.id, channel.name)
    for (const own of [channel, ...moved]) tellChannel(world, guild, own, 'channel_update')
    return { channel: shownChannel(channel) }
  })

  http.delete('/api/guilds/:gid/channels/:cid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.gid)
    removeChannel(world, guild, params.cid)
    audit(world, guild.id, me.id, 'CHANNEL_DELETE', params.cid)
    return { ok: true }
  })

  http.post('/api/guilds/:id/channels/:cid/archive', ({ me, params }) => {
    const { guild, channel } = managedChannel(world, me, params.id, params.cid)
    channel.archived = !channel.archived
    audit(world, guild.id, me.id, channel.archived ? 'CHANNEL_ARCHIVE' : 'CHANNEL_UNARCHIVE', channel.id, channel.name)
    tellChannel(world, guild, channel, 'channel_update')
    return { ok: true, archived: channel.archived }
  })

  http.post('/api/channels/:cid/voice-status', ({ me, params, body }) => {
    const { guild } = guildChan(world, params.cid.slice(0, 64)) ?? refuse(404, 'not found')
    // Checked ahead of seenChannel, so somebody outside the guild gets 'members only' and a member
    // without access gets 'no access'.
    if (!memberOf(guild, me.id)) refuse(403, 'members only')
    const { channel } = seenChannel(world, me, params.cid)
    const last = statusSetAt(world).get(me.id) ?? 0
    // A refused try doesn't renew the wait: after a status at 0 s, a try at 4 s fails and one at
    // 10 s passes.
    if (Date.now() - last < STATUS_PAUSE) refuse(429, 'slow down')
    statusSetAt(world).set(me.id, Date.now())
    const status = text(fields(body).status, 100)
    Object.assign(channel, { voiceStatus: status, voiceStatusBy: me.id, voiceStatusAt: Date.now() })
    audit(world, guild.id, me.id, 'VOICE_STATUS', channel.id, status || '(cleared)')
    tellChannel(world, guild, channel, 'channel_update')
    return { ok: true, status }
  })
}
