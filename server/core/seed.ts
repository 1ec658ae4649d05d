/** What a new world starts with: the headquarters guild, and a welcome in it. */
import type { Guild, GuildChannel, Role } from '../../common/records/guild.ts'
import type { Message } from '../../common/records/message.ts'
import { LISTS, type Store } from '../../common/records/store.ts'
import type { Identity } from '../../common/records/user.ts'
import { now, uid } from './ids.ts'

/**
 * The account, membership, bot entry, friendship, direct conversation and welcome message refer to
 * the helper by this id alone. It is fixed, not drawn from `uid`, because `seedUsers` and
 * `defaultDB` are called separately and must still agree on it.
 */
const HELPER = 'd_uvirado'
/**
 * Owns the guild, and is named as the one who made its invite, its event and its first audit
 * entry. A different id in any one place would point at an account that `seedUsers` doesn't make.
 */
const DEMO = 'u_demo'
/**
 * Repeated in each channel, the invite, the event and the audit entry, which name their guild by
 * id even though they lie within it.
 */
const HEADQUARTERS = 'g_voduro'
/**
 * In milliseconds, 86,400,000, so that it can be added to `Date.now()` for the start of the first
 * event.
 */
const DAY = 24 * 60 * 60 * 1_000

/** The helper bot and the owner of the headquarters guild: every world has them. */
export const seedUsers = (): Identity[] => [
  {
    id: HELPER,
    username: 'RoroZav',
    discriminator: '0001',
    bot: true,
    email: '',
    avatarColor: '#5865F2',
    bio: 'Official Brimlake helper. Type /help',
    createdAt: now(),
    status: 'online',
    customStatus: 'helping humans',
  },
  {
    id: DEMO,
    username: 'demo',
    discriminator: '0007',
    bot: false,
    email: '',
    avatarColor: '#EB459E',
    bio: 'Brimlake demo user',
    createdAt: now(),
    status: 'online',
    customStatus: 'Exploring Brimlake!',
  },
]

/**
 * The order here decides each role's position: `headquarters` multiplies the index by ten, which
 * gives 0, 10 and 20. A role put in between moves those after it up by ten. Members refer to roles
 * by id, so 'r_mod' and 'r_admin' must stay the same in both places.
 */
const ROLES: readonly Omit<Role, 'position'>[] = [
  { id: 'r_everyone', name: '@everyone', color: '#99AAB5', perms: ['VIEW', 'SEND', 'VOICE_CONNECT'] },
  {
    id: 'r_mod',
    name: 'Moderator',
    color: '#57F287',
    perms: ['VIEW', 'SEND', 'VOICE_CONNECT', 'MANAGE_MESSAGES', 'KICK', 'MUTE', 'MANAGE_EVENTS'],
  },
  {
    id: 'r_admin',
    name: 'Admin',
    color: '#F04747',
    perms: [
      ...(['VIEW', 'SEND', 'VOICE_CONNECT', 'MANAGE_MESSAGES', 'KICK', 'BAN', 'MUTE'] as const),
      ...(['MANAGE_CHANNELS', 'MANAGE_ROLES', 'MANAGE_EVENTS', 'ADMIN'] as const),
    ],
  },
]

/**
 * Positions come from the order here, 0 to 6, and are counted across all categories instead of
 * afresh in each; `headquarters` adds them along with the guild's id. Other seeds rely on some of
 * these ids: the webhook and the welcome message on 'c_welcome', onboarding on 'c_general', the
 * event on 'v_stream'.
 */
const CHANNELS: readonly Omit<GuildChannel, 'guildId' | 'position'>[] = [
  { id: 'c_welcome', name: 'welcome', type: 'text', topic: 'Read the rules, say hi! 👋', category: 'INFO' },
  { id: 'c_general', name: 'general', type: 'text', topic: 'Cosy chat, powerful tools', category: 'CHAT' },
  { id: 'c_clips', name: 'clips-and-media', type: 'text', topic: 'Share clips, GIFs, files', category: 'CHAT' },
  { id: 'c_lfg', name: 'looking-for-group', type: 'forum', topic: 'Find a squad', category: 'PLAY' },
  { id: 'c_events', name: 'events', type: 'text', topic: 'Scheduled events live here', category: 'PLAY' },
  { id: 'v_lounge', name: 'Lounge', type: 'voice', topic: 'Hang out', category: 'VOICE', userLimit: 25 },
  { id: 'v_stream', name: 'Go Live Stage', type: 'stage', topic: 'Streams + talks', category: 'VOICE', userLimit: 100 },
]

/**
 * Lines start at the margin because any indent would become part of the message, and backticks are
 * escaped so as not to end the template. The invite code is written out here, so a change to the
 * guild's code has to be made here too.
 */
const WELCOME = `# Welcome to **Brimlake** ⚡
Free, self-hosted, and yours. What is here:
- Markdown, threads, replies, reactions and polls
- Voice, video, screen share, going live and stages
- Roles, AutoMod, an audit log, webhooks and bots
- Search, and the quick switcher on \`Ctrl+K\`
- Custom CSS, emojis, stickers and a soundboard
- End-to-end encryption for calls and DMs, if you want it

Type \`/help\`, or look around in the settings. Bring your friends with the invite code \`voduro\`.`

/**
 * A function and not a constant, so that each call takes its own times, webhook token and audit
 * id. Roles and channels are copied from the lists above, the permissions of each role too: a
 * guild whose roles are edited later leaves `ROLES` as it was. The invite code stands both in
 * `invite` and in `invites`, and the two must agree. The event starts one day after the call.
 */
const headquarters = (): Guild => ({
  id: HEADQUARTERS,
  name: 'Brimlake HQ',
  icon: '⚡',
  description: 'Welcome to Brimlake, the self-hosted home of your community.',
  ownerId: DEMO,
  public: true,
  discoverable: true,
  tags: ['community', 'open-source', 'gaming'],
  invite: 'voduro',
  createdAt: now(),
  roles: ROLES.map((role, i) => ({ ...role, perms: [...role.perms], position: i * 10 })),
  members: [
    { userId: DEMO, roles: ['r_admin'], joinedAt: now() },
    { userId: HELPER, roles: ['r_mod'], joinedAt: now() },
  ],
  channels: CHANNELS.map((channel, position) => ({ ...channel, guildId: HEADQUARTERS, position })),
  emojis: [
    { id: 'e_wave', name: 'wave', url: null, glyph: '👋' },
    { id: 'e_brim', name: 'brimyeah', url: null, glyph: '⚡' },
  ],
  stickers: [{ id: 's_gg', name: 'GG', glyph: '🎮' }],
  bans: [],
  invites: [{ code: 'voduro', guildId: HEADQUARTERS, uses: 0, maxUses: 0, createdBy: DEMO }],
  webhooks: [{ id: 'w_welcome', channelId: 'c_welcome', name: 'WelcomeHook', token: uid('wh'), createdAt: now() }],
  bots: [
    {
      id: 'b_rorozav',
      userId: HELPER,
      prefix: '/',
      commands: ['/help', '/poll', '/giphy', '/shrug', '/tableflip', '/roll'],
    },
  ],
  automod: [
    {
      id: 'am_1',
      name: 'Block slurs + spam links',
      keywords: ['free-diamonds.example'],
      action: 'block',
      enabled: true,
    },
  ],
  auditLog: [
    {
      id: uid('al'),
      actorId: DEMO,
      action: 'GUILD_CREATE',
      target: HEADQUARTERS,
      detail: 'Brimlake HQ created',
      at: now(),
    },
  ],
  onboarding: {
    enabled: true,
    questions: ['What brings you here?', 'Pick your vibe'],
    defaults: ['c_general'],
  },
  events: [
    {
      id: 'ev_1',
      guildId: HEADQUARTERS,
      channelId: 'v_stream',
      name: 'Brimlake Launch Party 🎉',
      description: 'Voice + Go Live demo',
      startsAt: new Date(Date.now() + DAY).toISOString(),
      creatorId: DEMO,
      rsvps: [DEMO],
    },
  ],
})

/**
 * Messages lie in a list of the store's own, not within their channel, so `channelId` is all that
 * ties this one to the welcome channel. Its author and the one who reacted are the two seeded
 * accounts.
 */
const welcome = (): Message => ({
  id: 'm_welcome1',
  channelId: 'c_welcome',
  authorId: HELPER,
  content: WELCOME,
  createdAt: now(),
  editedAt: null,
  replyTo: null,
  threadParent: null,
  attachments: [],
  embeds: [],
  reactions: [{ emoji: '👋', userIds: [DEMO] }],
  pinned: true,
  poll: null,
})

/** Collections that a store lacks are empty. */
export function completed(store: Store) {
  // Fills the store in place: only lists that are null or undefined are replaced, and those that
  // hold something, or are merely empty, stay the same arrays. Every missing one gets an array of
  // its own, which matters because indexes and watchers are kept per array. `defaultDB` spreads
  // the result first and names its own lists after it; the other way round, the empty soundboard,
  // activities and regions would overwrite the seeded ones.
  for (const list of [...LISTS, 'polls', 'soundboard', 'activities', 'voiceRegions'] as const) store[list] ??= []
  return store
}

/** The store of a new world. Its first accounts join it as they are completed, like those of any store. */
export const defaultDB = (): Store => ({
  ...completed(JSON.parse('{}')),
  friends: [{ id: uid('fr'), userId: DEMO, friendId: HELPER, status: 'accepted' }],
  dms: [
    {
      id: 'dm_demo_rorozav',
      name: 'RoroZav',
      isGroup: false,
      memberIds: [DEMO, HELPER],
      pinnedIds: [],
      createdAt: now(),
    },
  ],
  guilds: [headquarters()],
  messages: [welcome()],
  soundboard: [
    { id: 'sb_airhorn', name: 'Airhorn', glyph: '📯', sound: 'airhorn' },
    { id: 'sb_gg', name: 'GG', glyph: '🎮', sound: 'gg' },
    { id: 'sb_drum', name: 'Drumroll', glyph: '🥁', sound: 'drum' },
    { id: 'sb_cricket', name: 'Crickets', glyph: '🦗', sound: 'cricket' },
  ],
  activities: [
    { id: 'act_chess', name: 'Chess Together', glyph: '♟️', url: '', desc: 'Play chess in voice' },
    { id: 'act_poker', name: 'Poker Night', glyph: '🃏', url: '', desc: 'Texas hold-em stub' },
    { id: 'act_watch', name: 'Watch Together', glyph: '🍿', url: '', desc: 'Co-watch + sync' },
    { id: 'act_whiteboard', name: 'Whiteboard', glyph: '🎨', url: '', desc: 'Draw together' },
  ],
  voiceRegions: [
    { id: 'auto', name: 'Automatic', ping: 12 },
    { id: 'eu-west', name: 'EU West', ping: 24 },
    { id: 'eu-central', name: 'EU Central', ping: 31 },
    { id: 'us-east', name: 'US East', ping: 88 },
    { id: 'us-west', name: 'US West', ping: 120 },
    { id: 'asia', name: 'Asia', ping: 190 },
  ],
})
