/** The page's one state. Handlers and listeners change it, views read it; a reload starts it afresh from the browser's storage. */
import type { PresenceEntry } from '../../common/gateway.ts'
import type { GuildChannel, GuildMember, GuildView } from '../../common/records/guild.ts'
import type { DmChannel, Friendship, Message } from '../../common/records/message.ts'
import type { SelfUser, Status, User } from '../../common/records/user.ts'
import { jparse, lsDrop, lsGet, ssGet } from './storage.ts'
import { resolveServer } from './worlds.ts'

declare const CLIENT_BUILD: string
/** The page's build, which its world should have as well. */
export const BM_BUILD = CLIENT_BUILD

/** An account that was signed in on this device and stayed. */
export interface SavedAccount {
  token: string
  username: string
  /** Its world; empty for the page's own server. */
  server: string
  /** How it was last shown to others here. */
  presence?: Status
  incognito?: boolean
}

/** What this device remembers of look and behaviour. Each feature adds its own by declaration merging. */
export interface ClientSettings {
  /** A theme's id, or `custom` for a picture of one's own. */
  theme?: string
  bgCustom?: string
  mode?: 'cozy' | 'compact' | 'spacious'
  /** Text in percent of its usual size. */
  font?: number
  zoom?: string
  stickerSize?: string
  /** Animations and transitions are off. */
  motion?: boolean
  contrast?: boolean
  /** Colours that stay apart for eyes that tell fewer from one another. */
  cvd?: string
  /** Values of the layout lab that the person touched. */
  layout?: Readonly<Record<string, string | number>>
  /** Styles of one's own, or those of the community theme that was applied last. */
  css?: string
  marketTheme?: string
  /** Over the screen: `sparkle`, `snow`, or `fx:` and the id of a perk. */
  fx?: string
  /** From before there were several effects. */
  sparkle?: boolean
  /** One emoji for the app. */
  appicon?: string
  /** The status to show; the account's own when absent. */
  presence?: Status
  activity?: string | null
  timefmt?: '12' | '24'
}

/** A message as this page holds it. */
export interface ClientMessage extends Message {
  /** On its way: the world has not taken it yet. */
  pending?: boolean
  /** The name under which a bot answered. */
  botName?: string
}

/** A message that waits for this person. */
export interface Mention {
  channelId: string
  /** The message's id. */
  id: string
  author: string
  content: string
  at: string
}

/** People as far as the page knows them. */
export interface KnownUser extends Partial<User> {
  id: string
  /** Worked out by the world from what they own. */
  avaTier?: number
  coowner?: boolean
  founder?: boolean
}

const stored = <Value>(key: string, fallback: Value) => jparse(lsGet(key), fallback)

export const S = {
  token: lsGet('brimlake_token') || ssGet('brimlake_token') || '',
  user: null as SelfUser | null,
  guilds: [] as GuildView[],
  dms: [] as DmChannel[],
  friends: [] as Friendship[],
  /** People whose messages the person does not want to see, or not to be told of. */
  blocks: [] as string[],
  mutes: [] as string[],
  users: {} as Record<string, KnownUser>,
  presence: {} as Record<string, PresenceEntry>,
  unreadCh: {} as Record<string, number>,
  mentions: [] as Mention[],
  /** Messages that arrived below what is in view. */
  unread: 0,
  /** Ids of the open place. A guild and a conversation are never open together. */
  guildId: '',
  channelId: '',
  dmId: '',
  /** Of the open conversation, oldest first. */
  messages: [] as ClientMessage[],
  /** The list follows the newest message. */
  stickBottom: true,
  replyTo: null as ClientMessage | null,
  threadView: null as string | null,
  settings: stored<ClientSettings>('bm_settings', {}),
  /** A theme that shows without being theirs: a guild's look, or one that they try on. */
  lentTheme: '',
  /** What they try on before they buy it: it shows over their settings and their profile, and is never stored. */
  tried: {} as { settings?: Pick<ClientSettings, 'theme' | 'fx' | 'appicon'>; look?: Partial<User> },
  /** Further servers that the person added. */
  instances: stored<string[]>('bm_instances', []),
  /** The world's address; empty for the page's own server. */
  apiBase: resolveServer(),
  /** Where others reach this world, when it was given an address of its own. */
  publicUrl: '',
  accounts: stored<Record<string, SavedAccount>>('bm_accounts', {}),
  /** Worlds that the desktop application found. */
  worldServers: [] as string[],
  rememberMe: !ssGet('brimlake_token'),
  /** Where an unfamiliar log-in came from, until its owner was told. */
  _newLoc: '',

  get activeGuild(): GuildView | undefined {
    return S.guilds.find(({ id }) => id === S.guildId)
  },
  get activeChannel(): GuildChannel | undefined {
    return S.activeGuild?.channels.find(({ id }) => id === S.channelId)
  },
  get activeDM(): DmChannel | undefined {
    return S.dms.find(({ id }) => id === S.dmId)
  },
}

export type ClientState = typeof S

/** Takes up a session again after a reload that nobody asked for, or when only one account is saved here. */
function resume() {
  const kept = stored('bm_resume', { token: '', server: '' })
  lsDrop('bm_resume')
  if (S.token) return
  const saved = Object.values(S.accounts).filter(({ token }) => token)
  const only = saved.length === 1 ? saved[0] : undefined
  const { token, server } = kept.token ? kept : (only ?? kept)
  S.token = token
  if (token && server) S.apiBase = server
}
resume()

Object.assign(globalThis, { S, BM_BUILD })

const memberIndex = new WeakMap<readonly GuildMember[], Map<string, GuildMember>>()

/** Everyone in a guild by their id: read for every row of a list, made once for each state of the guild. */
export function membersOf({ members }: Pick<GuildView, 'members'>) {
  const known = memberIndex.get(members) ?? new Map(members.map((member) => [member.userId, member]))
  memberIndex.set(members, known)
  return known
}

export function guildMember(guildId: string, userId: string) {
  const guild = S.guilds.find(({ id }) => id === guildId)
  return (guild && membersOf(guild).get(userId)) ?? null
}

/** The conversation that is open, if any: a thread, a channel or direct messages. */
export const curChanId = () => S.threadView || S.channelId || S.dmId || undefined

/** What the signed-in person owns. */
export const ent = () => S.user?.entitlements ?? []
