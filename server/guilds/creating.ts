/** Making a guild, from a template or after another guild. */
import { EVERYONE } from '../../common/permissions.ts'
import type { ChatGame } from '../../common/records/game.ts'
import type { Guild, GuildChannel, Overrides, Role } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { each, guildById } from '../core/look-ups.ts'
import { fields, flag, text } from '../core/read.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { questTick } from '../wallet/quests.ts'
import { audit } from './audit.ts'
import { inviteCode } from './invites.ts'
import { refreshRooms } from './rooms.ts'
import { GUILD_TEMPLATES } from './templates.ts'

/**
 * Makes guilds in two ways: from a template or as a clone of an existing guild. Both start from
 * the same bare guild with its owner as sole member, fill in channels, add it to the store, and
 * then audit it and refresh the maker's rooms. A clone also gets copies of roles, channels and, on
 * request, messages; a map from old ids to new ones ties these together, so it has to be filled
 * before overrides or messages are rewritten. When the world has loaded, stored guilds are given
 * the lists they lack.
 */
const MOST_OWNED = 10
/**
 * Counted over the whole guild, not for a channel, so a busy channel can crowd out the messages of
 * a quiet one.
 */
const MOST_COPIED = 500

const everyone = (): Role => ({
  id: EVERYONE,
  name: '@everyone',
  color: '#99AAB5',
  perms: ['VIEW', 'SEND', 'VOICE_CONNECT'],
  position: 0,
})

/**
 * A function and not a constant, so that guilds don't share arrays: an entry pushed to one guild's
 * list would otherwise show up in others.
 */
const emptyLists = () => ({
  tags: [],
  emojis: [],
  stickers: [],
  bans: [],
  invites: [],
  webhooks: [],
  bots: [],
  automod: [],
  auditLog: [],
  onboarding: { enabled: false, questions: [], defaults: [] },
  events: [],
})

/** A guild with nothing in it but its owner. */
function bareGuild(world: World, ownerId: string, own: Pick<Guild, 'name' | 'icon' | 'description'>): Guild {
  const id = uid('g')
  // The code is stored twice, as the guild's invite and as the first entry in invites, and the two
  // have to agree.
  const invite = inviteCode(world)
  return {
    ...emptyLists(),
    id,
    ...own,
    ownerId,
    public: false,
    private: false,
    discoverable: true,
    invite,
    createdAt: now(),
    hostingAuto: true,
    hostingSplit: 'host',
    cohostId: null,
    hostingDueAt: 0,
    hostingDebt: 0,
    hostingDebtSince: 0,
    roles: [everyone()],
    members: [{ userId: ownerId, roles: [], joinedAt: now() }],
    channels: [],
    invites: [{ code: invite, guildId: id, uses: 0, maxUses: 0, createdBy: ownerId }],
    mediaFilter: 'off',
    threadArchiveH: 72,
  }
}

/** Guilds grow by lists: those that one from an older world lacks are empty. */
function completeGuilds(world: World) {
  // The guild's own values are spread last, so a list it already has wins over the empty one.
  // Assigning onto the same object keeps references to the guild valid.
  for (const guild of each(world, world.store.guilds)) Object.assign(guild, { ...emptyLists(), ...guild })
}

/** Copies roles and channels under new ids, and answers which became which. */
function copyInto(guild: Guild, source: Guild) {
  const ids = new Map([[EVERYONE, EVERYONE]])
  guild.roles = source.roles.map((role) => {
    // The everyone role has the same fixed id in each guild, so it's the one role that isn't
    // renamed.
    const id = role.id === EVERYONE ? EVERYONE : uid('r')
    ids.set(role.id, id)
    return { ...structuredClone(role), id }
  })
  // Needs the finished role map, so roles are copied before channels. A role id that isn't in the
  // map stays as it is.
  const renamed = (overrides: Overrides = {}) =>
    Object.fromEntries(Object.entries(overrides).map(([role, own]) => [ids.get(role) ?? role, own]))
  guild.channels = source.channels.map((channel): GuildChannel => {
    // Bridges are taken out of the copy, so their tokens don't travel into the clone.
    const { bridges, ...copy } = structuredClone(channel)
    ids.set(channel.id, uid('c'))
    const overrides = channel.overrides && { overrides: renamed(channel.overrides) }
    const own = { ...copy, ...overrides, id: ids.get(channel.id) ?? '', guildId: guild.id }
    // These belong to the source's people and to what is playing there, so the copy starts without
    // them.
    return Object.assign(own, { followers: [], queue: [], nowPlaying: null, slowExempt: [] })
  })
  return ids
}

/** A game's stakes stay where they were made: a copy of them would be paid back twice. */
const withoutBet = (game: ChatGame): ChatGame => ({ ...structuredClone(game), bet: 0, escrow: {} })

export function creating(world: World) {
  const { http } = world
  world.when('loaded', () => completeGuilds(world))

  http.get('/api/templates', () => ({
    templates: Object.entries(GUILD_TEMPLATES).map(([id, { icon, desc, channels }]) => ({
      id,
      icon,
      desc,
      channels: channels.length,
      preview: channels.map(({ name, type, category }) => ({ name, type, category })),
    })),
  }))

  http.post('/api/guilds', ({ me, body }) => {
    const given = fields(body)
    const name = text(given.name, 40) || refuse(400, 'name required')
    const owned = world.store.guilds.filter(({ ownerId }) => ownerId === me.id).length
    // A clone isn't held to this limit when it's made, but counts here as owned afterwards.
    if (owned >= MOST_OWNED && !isStaff(world, me.id)) refuse(422, 'server limit reached (10 owned) — delete one first')
    const wanted = text(given.template, 20)
    // Without the check for an own key, 'constructor' would find an inherited function, which has
    // no channels to map.
    const template = (Object.hasOwn(GUILD_TEMPLATES, wanted) && GUILD_TEMPLATES[wanted]) || GUILD_TEMPLATES.blank

    const icon = text(given.icon, 12) || template.icon
    const guild = bareGuild(world, me.id, { name, icon, description: template.desc })
    // position and userLimit come after the spread, so they override whatever the template's
    // channel holds.
    guild.channels = template.channels.map((channel, position) => ({
      id: uid('c'),
      guildId: guild.id,
      ...channel,
      position,
      userLimit: 25,
    }))
    add(world.store.guilds, guild)
    audit(world, guild.id, me.id, 'GUILD_CREATE', guild.id, guild.name)
    questTick(world, me.id, 'guild_create')
    refreshRooms(world, [me.id])
    return { guild }
  })

  http.post('/api/guilds/:id/clone', ({ me, params, body }) => {
    const source = guildById(world, params.id) ?? refuse(404, 'not found')
    if (source.ownerId !== me.id && !isFounder(world, me.id)) refuse(403, 'server owner only')
    const given = fields(body)
    const name = text(given.name, 40) || `${source.name} copy`.slice(0, 40)
    const { icon, description, emojis, automod, onboarding, mediaFilter = 'off', threadArchiveH = 72 } = source
    // Later spreads win: the bare guild brings a fresh id, owner and invite, then come the
    // source's settings, and private and discoverable are set last. The deep copy keeps later
    // changes to the clone from reaching the source.
    const guild: Guild = {
      ...bareGuild(world, me.id, { name, icon, description }),
      ...structuredClone({ emojis, automod, onboarding, mediaFilter, threadArchiveH }),
      private: true,
      discoverable: false,
    }
    const ids = copyInto(guild, source)
    add(world.store.guilds, guild)

    const places = new Set(source.channels.map(({ id }) => id))
    // slice yields a separate array, so the loop below can add to the store without running into
    // its own copies.
    const copied = flag(given.withMessages)
      ? world.store.messages.filter(({ channelId }) => places.has(channelId)).slice(-MOST_COPIED)
      : []
    for (const message of copied)
      add(world.store.messages, {
        ...structuredClone(message),
        ...(message.game && { game: withoutBet(message.game) }),
        id: uid('m'),
        channelId: ids.get(message.channelId) ?? '',
      })
    // The entry goes into the clone's log, with the source as its target.
    audit(world, guild.id, me.id, 'GUILD_CLONE', source.id, `${source.name} +${copied.length} msgs`)
    refreshRooms(world, [me.id])
    return { ok: true, guild, copied: copied.length }
  })
}
