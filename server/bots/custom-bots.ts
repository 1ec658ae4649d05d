/** Bots that a guild makes itself: whoever writes one of their words gets the answer that belongs to it. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { fields, flag, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild } from '../guilds/channels.ts'
import { joinedGuild } from '../guilds/permissions.ts'
import { HELPER } from '../messages/create.ts'
import { isStaff } from '../people/staff.ts'
import { filled } from './custom-commands.ts'
import { botCode, type Trigger } from './directory.ts'
import { isWithin, scopeOf } from './installing.ts'
import { postAsBot, type Written } from './speaking.ts'

/**
 * Kept inside the guild's own record. A bot installed from a share code is a full record too, with
 * its own id and its own pairs.
 */
interface CustomBot {
  id: string
  name: string
  /** The match of each is in lower case. */
  triggers: Trigger[]
  /**
   * False silences the bot but keeps its place in the list, so it still counts toward the guild's
   * cap.
   */
  enabled: boolean
  /** Only for those who run the world. */
  staffOnly: boolean
  by: string
  /** Where it answers; everywhere when empty. */
  channels?: string[]
  /** The code under which another guild shared it. */
  fromCode?: string
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    customBots?: CustomBot[]
  }
}

/**
 * Per guild, and counted alike for bots made here and bots installed by code.
 */
const MOST = 20
const MOST_TRIGGERS = 20
const MOST_SHARED = 200

/** One bot at most answers a message: the first that knows one of its words. */
export function runCustomBots({ world, guild, message, author, text: typed }: Written) {
  // Messages written by bots are passed over, so that one bot's answer can't set off another.
  if (author.bot) return false
  const words = typed.toLowerCase()
  // Bots that are switched off, out of their channels or closed to this author drop out before
  // their words are looked at. A later bot that knows the same word can then still answer.
  const answers = ({ enabled, staffOnly, channels }: CustomBot) =>
    enabled && (!staffOnly || isStaff(world, author.id)) && isWithin(channels, message.channelId)
  for (const { name, triggers } of guild.customBots?.filter(answers) ?? []) {
    // A match counts anywhere in the text, even inside a word: 'hi' is found in 'This'. An empty
    // match is skipped, since each text would contain it.
    const hit = triggers.find(({ match }) => match && words.includes(match))
    if (!hit) continue
    postAsBot(world, HELPER, message.channelId, filled(guild, author, hit.reply), message.id, name)
    return true
  }
  return false
}

/**
 * Takes the pairs from a request and drops unusable ones instead of refusing them. The cut at 100
 * bounds the work on a long list; the cut at 20 comes after the filter, so blank pairs use up no
 * places. Of 30 pairs with 15 blank ones, the other 15 are kept. Anything but an array gives an
 * empty list.
 */
const triggersOf = (value: unknown) =>
  (Array.isArray(value) ? value.slice(0, 100) : [])
    .map((entry): Trigger => {
      const { match, reply } = fields(entry)
      return { match: raw(match, 60).toLowerCase(), reply: raw(reply, 500) }
    })
    .filter(({ match, reply }) => match.trim() && reply.trim())
    .slice(0, MOST_TRIGGERS)

/**
 * Tests the right to manage first, then the count: with 19 bots the guild is returned and one more
 * fits, with 20 the request ends in a 422.
 */
function withRoom(world: World, me: User, guildId: string) {
  const guild = managedGuild(world, me, guildId)
  return (guild.customBots?.length ?? 0) < MOST ? guild : refuse(422, `custom bot cap reached (${MOST})`)
}

/**
 * Trusts its caller to have tested the right and the cap. New bots go to the end of the list, so
 * older ones get the first chance to answer.
 */
function addBot(world: World, guild: Guild, own: Omit<CustomBot, 'id' | 'enabled'>) {
  const bot: CustomBot = { id: uid('cb'), ...own, enabled: true }
  guild.customBots = [...(guild.customBots ?? []), bot]
  world.save()
  return bot
}

/**
 * Hands out the stored bot itself, not a copy, so a caller changes it in place and then has to
 * save.
 */
function managedBot(world: World, me: User, guildId: string, botId: string) {
  const guild = managedGuild(world, me, guildId)
  return { guild, bot: guild.customBots?.find(({ id }) => id === botId) ?? refuse(404, 'not found') }
}

const sharedBot = ({ store }: World, code: string) => store.botCodes?.find((shared) => shared.code === code)

/**
 * Draws again while the code is taken. Six places of 31 signs give about 887 million codes against
 * at most 200 kept, so a second draw is rare.
 */
function freeCode(world: World): string {
  const code = botCode()
  return sharedBot(world, code) ? freeCode(world) : code
}

export function customBots(world: World) {
  const { http } = world

  http.get('/api/guilds/:id/custombots', ({ me, params }) => ({
    bots: (joinedGuild(world, me, params.id).customBots ?? []).map(
      ({ id, name, enabled, staffOnly, channels = [], triggers }) => ({
        ...{ id, name, enabled, staffOnly, channels, triggers: triggers.length },
      }),
    ),
  }))

  // The right and the cap are tested before the body is read. A request whose pairs were all
  // dropped as blank is refused like one that had none.
  http.post('/api/guilds/:id/custombots', ({ me, params, body }) => {
    const guild = withRoom(world, me, params.id)
    const given = fields(body)
    const [name, triggers] = [text(given.name, 40), triggersOf(given.triggers)]
    if (!name || !triggers.length) refuse(400, 'name + at least one match→reply pair required')
    const channels = scopeOf(guild, given.channels, 20)
    const { id } = addBot(world, guild, { name, triggers, staffOnly: flag(given.staffOnly), by: me.id, channels })
    return { ok: true, bot: { id, name, triggers: triggers.length } }
  })

  // Changes just the fields that were sent: a missing one keeps its value, and channels that are
  // not an array leave the scope alone.
  http.patch('/api/guilds/:id/custombots/:bid', ({ me, params, body }) => {
    const { guild, bot } = managedBot(world, me, params.id, params.bid)
    const { enabled, staffOnly, channels } = fields(body)
    if (enabled !== undefined) bot.enabled = flag(enabled)
    if (staffOnly !== undefined) bot.staffOnly = flag(staffOnly)
    if (Array.isArray(channels)) bot.channels = scopeOf(guild, channels, 20)
    world.save()
    return { ok: true, enabled: bot.enabled }
  })

  http.delete('/api/guilds/:id/custombots/:bid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    // An id that matches nothing removes nothing, and the answer is still ok, so a repeated delete
    // does no harm.
    guild.customBots = guild.customBots?.filter(({ id }) => id !== params.bid)
    world.save()
    return { ok: true }
  })

  http.post('/api/guilds/:id/custombots/:bid/publish', ({ me, params }) => {
    const { guild, bot } = managedBot(world, me, params.id, params.bid)
    // A private guild is listed nowhere, nor named here.
    const fromGuild = guild.private ? '' : guild.name
    // The pairs are cloned, so the shared entry and the guild's bot have no objects in common.
    // Publishing the same bot again makes a second entry under a new code.
    const shared = {
      ...{ code: freeCode(world), name: bot.name, triggers: structuredClone(bot.triggers) },
      ...{ by: me.id, byName: me.username, fromGuild, at: now(), installs: 0 },
    }
    // The 201st entry pushes out the oldest, whose code then stops working. Bots already installed
    // from it go on, since they hold their own pairs.
    world.store.botCodes = [...(world.store.botCodes ?? []), shared].slice(-MOST_SHARED)
    world.save()
    return { ok: true, code: shared.code }
  })

  http.post('/api/guilds/:id/custombots/install', ({ me, params, body }) => {
    // Tested before the code is looked up, so people without the right can't try out codes here.
    // The cap comes later, in withRoom, which means that an unknown code gives 404 even in a full
    // guild.
    managedGuild(world, me, params.id)
    const code = text(fields(body).code, 20).toUpperCase()
    const shared = sharedBot(world, code) ?? refuse(404, 'unknown share code')
    const guild = withRoom(world, me, params.id)
    const { name, triggers } = shared
    // Staff limits and channels are not part of what is shared: the copy starts open to everyone
    // and in all channels, until the guild narrows it.
    const copy = { name: name.slice(0, 40), triggers: structuredClone(triggers), staffOnly: false }
    const bot = addBot(world, guild, { ...copy, by: me.id, fromCode: code })
    shared.installs = (shared.installs ?? 0) + 1
    return { ok: true, bot: { id: bot.id, name: bot.name } }
  })
}
