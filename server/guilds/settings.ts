/** A guild's settings, and each member's own profile in it. */
import { guildLevel } from '../../common/levels.ts'
import type { Guild, ThemePack } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { guildById, humansNamed, memberOf, userById } from '../core/look-ups.ts'
import { amongst, fields, flag, link, linkTo, text, texts, whole, word } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { isStaff } from '../people/staff.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { audit } from './audit.ts'
import { HOSTING_REPRIVATE_FEE, hostingExempt } from './hosting.ts'
import { guildCan, guildFor } from './permissions.ts'
import { memberView, tellGuild, tellMember } from './view.ts'

/**
 * The extension has to be at the very end: /uploads/a.webm fits, /uploads/a.gif does not.
 */
const VIDEO = /\.(mp4|webm)$/i
const SPLITS = ['host', 'cohost', 'half', 'all'] as const
const PROMISES = ['takeout', 'deleteme', 'rules', 'contact'] as const

function themeOf(value: unknown): ThemePack | null {
  const { theme, glow, plate, effect } = fields(value)
  // The prefix goes before the cut to 40, so it doesn't use up room: "theme_lava" becomes "lava".
  // If no name is left, the whole look is removed, even when a glow or a plate was sent.
  const name = text(theme, 60)
    .replace(/^theme_/, '')
    .slice(0, 40)
  return name ? { theme: name, glow: text(glow, 40), plate: text(plate, 40), effect: text(effect, 40) } : null
}

function cohostOf(world: World, guild: Guild, value: unknown) {
  const name = text(value, 24)
  // An empty name is how a host dismisses the co-host.
  if (!name) return null
  const [user, namesake] = humansNamed(world, name)
  // Two people with this name are refused rather than one of them picked, since the request has no
  // id to tell them apart.
  if (namesake) refuse(400, 'duplicate usernames here — rename first, then appoint')
  if (!user || !memberOf(guild, user.id)) refuse(404, 'co-host must be a server member')
  if (user.id === guild.ownerId) refuse(400, 'you are already the host')
  return user.id
}

/**
 * Turns a raw value into the fields to change, and answers an empty object to leave things alone.
 * It must not write to the guild itself, because a later field may still be refused.
 */
type Take = (value: unknown, guild: Guild, world: World, me: User) => Partial<Guild>

/** What everyone who manages the guild may set. */
const takes: Readonly<Record<string, Take>> = {
  // A guild can't lose its name: an empty one keeps the old.
  name: (value, { name }) => ({ name: text(value, 40) || name }),
  description: (value) => ({ description: text(value, 300) }),
  icon: (value, guild) => ({ icon: text(value, guildLevel(guild) >= 10 ? 16 : 8) }),
  discoverable: (value) => ({ discoverable: flag(value) }),
  tags: (value) => ({ tags: texts(value, 20, 30) }),
  // What isn't a link to a video keeps the present banner.
  bannerVideo: (value, { bannerVideo }) => ({ bannerVideo: linkTo(value, VIDEO) ?? bannerVideo }),
  inviteBg: (value, { inviteBg }) => ({ inviteBg: link(value) ?? inviteBg }),
  mediaFilter: (value, { mediaFilter = 'off' }) => ({
    mediaFilter: word(value, ['off', 'friends', 'all'], mediaFilter),
  }),
  // A number outside the list leaves the setting as it is, or at 72 if it was never set: 48 gives
  // 72 in a new guild. 0 is in the list and is kept.
  threadArchiveH: (value, { threadArchiveH = 72 }) => ({
    threadArchiveH: amongst(value, [0, 1, 24, 72, 168], threadArchiveH),
  }),
  starboard: (value, _guild, _world, me) => {
    // Null is no way to remove the starboard; it changes nothing.
    if (typeof value !== 'object' || value === null) return {}
    const { channelId, threshold } = fields(value)
    // The upper bound depends on who makes the change, not on the guild.
    const most = me.entitlements.includes('star_t1') ? 25 : 10
    // With a bound of 10, 50 becomes 10, 1 is lifted to 2, and a missing number gives 3.
    return { starboard: { channelId: text(channelId, 64), threshold: Math.max(2, whole(threshold, -1, most, 0) || 3) } }
  },
  compliance: (value, { compliance }) => {
    const given = fields(value)
    const promised = PROMISES.filter((promise) => given[promise] !== undefined)
    // Merged into what is there: sending just `contact` keeps `rules`. Keys outside PROMISES are
    // dropped.
    return { compliance: { ...compliance, ...Object.fromEntries(promised.map((own) => [own, text(given[own], 120)])) } }
  },
  afk: (value, guild) => {
    // Null leaves the setting alone, whereas an object whose channel is not in this guild switches
    // it off below.
    if (typeof value !== 'object' || value === null) return {}
    const { channelId, minutes } = fields(value)
    const channel = guild.channels.find(({ id }) => id === channelId)
    // Missing minutes become 10, and more than 120 are cut to 120.
    return { afk: channel ? { channelId: channel.id, minutes: Math.max(1, whole(minutes, -1, 120, 0) || 10) } : null }
  },
  linkmode: (value, { linkmode = 'open' }) => ({ linkmode: word(value, ['open', 'allowlist', 'blocklist'], linkmode) }),
  // A list replaces the old one, in lower case: "Bad.Example" is kept as "bad.example". Anything
  // but a list changes nothing.
  links: (value, { links }) => ({
    links: Array.isArray(value) ? texts(value, 50, 100).map((entry) => entry.toLowerCase()) : links,
  }),
  imgblock: (value, { imgblock }) => ({ imgblock: Array.isArray(value) ? texts(value, 100, 100) : imgblock }),
  // An id that is not one of this guild's channels clears the setting.
  jailChannel: (value, guild) => ({ jailChannel: guild.channels.find(({ id }) => id === value)?.id ?? '' }),
  slowEsc: (value) => ({ slowEsc: flag(value) }),
  adultOnly: (value) => ({ adultOnly: flag(value) }),
}

/** What touches its money or its look: only the owner and staff decide, and are told why. */
const ownersTakes: Readonly<Record<string, { refusal: string; take: Take }>> = {
  hostingAuto: {
    refusal: 'hosting billing is the owner’s call',
    take: (value) => ({ hostingAuto: flag(value) }),
  },
  themePack: {
    refusal: 'house look is the owner’s call',
    take: (value) => ({ themePack: themeOf(value) }),
  },
  hostingSplit: {
    refusal: 'the bill plan is the owner’s call',
    // An empty value or null means that the host pays; an unknown word is refused rather than
    // ignored.
    take: (value) => ({
      hostingSplit:
        SPLITS.find((split) => split === (value || 'host')) ?? refuse(400, 'split must be host, cohost, half, or all'),
    }),
  },
  cohost: {
    refusal: 'only the host appoints a co-host',
    take: (value, guild, world) => ({ cohostId: cohostOf(world, guild, value) }),
  },
}

/** Has the host pay for privacy that was lost for an unpaid bill. */
function chargeForPrivacy(world: World, guild: Guild) {
  const host = userById(world, guild.ownerId)
  // Without a human host there is no wallet to charge, so the guild can't become private again
  // this way.
  if (!host || host.bot) refuse(422, 'owner account unavailable — cannot bill re-private fee')
  const fee = HOSTING_REPRIVATE_FEE
  if (!canAfford(world, host, fee))
    refuse(402, `Re-private fee ${fee.toLocaleString('en')}💎 (lapsed +25%) — top up the host wallet first`, {
      need: fee,
      balance: balanceOf(world, host),
    })
  chargeDiamonds(world, host, fee, `hosting:reprivate:${guild.id}`)
  audit(world, guild.id, host.id, 'HOSTING_REPRIVATE', guild.id, `${fee}💎 from host`)
}

type Given = ReturnType<typeof fields>

/**
 * The setting goes by two names; `private` wins unless it is null or absent.
 */
const privacyIn = ({ private: own, isPrivate }: Given) => own ?? isPrivate

/** Reads and tests everything before anything changes, and takes money last. */
function change(world: World, me: User, guildId: string, given: Given) {
  const guild = guildFor(world, me, guildId, 'MANAGE_GUILD', 'owner or staff only')
  // Staff count as owners here, so they may change what Manage Guild alone doesn't allow.
  const owns = guild.ownerId === me.id || isStaff(world, me.id)
  const wanted = privacyIn(given)
  // True only if the value differs from the present one. A manager may therefore send the current
  // privacy along with other settings, and a guild that is already private isn't charged again.
  const turnsPrivate = wanted !== undefined && flag(wanted) !== !!guild.private
  if (turnsPrivate && !owns) refuse(403, 'privacy tier is the owner’s call')

  // Collects all changes away from the guild, so that a refusal at any field leaves the guild as
  // it was.
  const draft: Partial<Guild> = {}
  // Goes through the known fields, not through the request, so unknown keys have no effect.
  for (const [field, take] of Object.entries(takes))
    if (given[field] !== undefined) Object.assign(draft, take(given[field], guild, world, me))
  for (const [field, { refusal, take }] of Object.entries(ownersTakes)) {
    if (given[field] === undefined) continue
    // Here the mere presence of the field is refused, even if its value would change nothing.
    if (!owns) refuse(403, refusal)
    Object.assign(draft, take(given[field], guild, world, me))
  }
  if (turnsPrivate && flag(wanted)) {
    // Comes after all fields were read, since it takes money: a refusal after it would cost the
    // host the fee for nothing.
    if (guild.privateLapsed && !hostingExempt(world, guild)) chargeForPrivacy(world, guild)
    // Assigned last, so it beats a `discoverable: true` in the same request. A guild that is
    // already private skips this and can be made discoverable.
    Object.assign(draft, { private: true, privateLapsed: false, discoverable: false })
  } else if (turnsPrivate) draft.private = false
  Object.assign(guild, draft)
  audit(world, guild.id, me.id, 'GUILD_UPDATE', guild.id, guild.name)
  tellGuild(world, guild)
  return { guild: memberView(world, guild, me.id) }
}

export function guildSettings(world: World) {
  const { http } = world

  http.patch('/api/guilds/:id', ({ me, params, body }) => {
    const given = fields(body)
    // Held back as a function, so that every check in change() runs once the lock is held. The
    // second of two requests then sees what the first did, and doesn't pay again.
    const work = () => change(world, me, params.id, given)
    // Looked up to learn whose wallet to lock. If the guild doesn't exist, the work runs without a
    // lock and makes its own refusal.
    const guild = guildById(world, params.id)
    // This may cost the host something, whoever asks for it.
    return guild?.privateLapsed && flag(privacyIn(given)) ? withWalletLock(world, guild.ownerId, work) : work()
  })

  http.post('/api/guilds/:id/mirror', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner or staff only')
    const given = fields(body)
    const guildId = text(given.guildId, 64)
    const target = guildById(world, guildId)
    const channel = target?.channels.find(({ id }) => id === given.channelId)
    // An empty guild id passes and clears the mirror; a guild id that was sent needs a channel of
    // that same guild.
    if (guildId && (!target || !channel)) refuse(400, 'target channel not found')
    // Managing the source is not enough: the caller also needs Manage Channels in the guild where
    // the announcements land.
    if (target && !guildCan(world, target, me.id, 'MANAGE_CHANNELS')) refuse(403, 'need Manage Channels where it lands')
    guild.mirror = channel ? { guildId, channelId: channel.id } : null
    world.save()
    tellGuild(world, guild)
    return { ok: true, mirror: guild.mirror }
  })

  http.patch('/api/guilds/:id/members/@me', ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const member = memberOf(guild, me.id) ?? refuse(403, 'not a member')
    const given = fields(body)
    // Absent fields stay as they are, while null or an empty text clears them. An avatar that
    // isn't a usable link keeps the old one.
    if (given.nick !== undefined) member.nick = text(given.nick, 32)
    if (given.pronouns !== undefined) member.pronouns = text(given.pronouns, 40)
    if (given.bio !== undefined) member.bio = text(given.bio, 500)
    if (given.status !== undefined) member.status = text(given.status, 128)
    if (given.avatar !== undefined) member.avatar = link(given.avatar) ?? member.avatar
    world.save()
    tellMember(world, guild, member)
    // The defaults fill in what the member never set, so the answer has a text for each of these
    // fields.
    const { nick = '', avatar = '', bio = '', pronouns = '', status = '' } = member
    return { ok: true, member: { nick, avatar, bio, pronouns, status } }
  })
}
