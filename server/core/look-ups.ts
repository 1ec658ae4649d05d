/** How records are found. Nothing else scans all accounts, guilds or messages for a request. */
import type { Guild, GuildChannel, GuildMember } from '../../common/records/guild.ts'
import type { DmChannel, Message } from '../../common/records/message.ts'
import type { Credential, Session, User } from '../../common/records/user.ts'
import { index, indexWithin, ranking } from './records.ts'
import type { World } from './world.ts'

const usersById = index<User>((user) => [user.id])
const peopleByName = index<User>((user) => (user.bot ? [] : [user.username.toLowerCase()]))
const peopleByEmail = index<User>((user) => (user.bot || !user.email ? [] : [user.email.toLowerCase()]))
const peopleByAge = ranking<User>((user) => (user.bot ? [] : [user.createdAt]))
const credentialsByUser = index<Credential>((credential) => [credential.userId])
const sessionsByUser = index<Session>((session) => [session.userId])
const guildsById = index<Guild>((guild) => [guild.id])
const guildsByMember = indexWithin<Guild, GuildMember>(
  (guild) => guild.members,
  (member) => member.userId,
)
const guildsByChannel = indexWithin<Guild, GuildChannel>(
  (guild) => guild.channels,
  (channel) => channel.id,
)
const membersByUser = index<GuildMember>((member) => [member.userId])
const channelsById = index<GuildChannel>((channel) => [channel.id])
const dmsById = index<DmChannel>((dm) => [dm.id])
const dmsByMember = index<DmChannel>((dm) => dm.memberIds)
const messagesById = index<Message>((message) => [message.id])
const messagesByChannel = index<Message>((message) => [message.channelId])

/** While the store is being written, a record is written down before anyone gets to change it. */
const first = <Entry extends object>(world: World, [entry]: readonly Entry[]) => entry && world.handOut(entry)
const all = <Entry extends object>(world: World, entries: readonly Entry[]) =>
  entries.map((entry) => world.handOut(entry))

/** Goes through a whole list, for sweeps and reports. */
export function* each<Entry extends object>(world: World, list: readonly Entry[]) {
  for (const entry of [...list]) yield world.handOut(entry)
}

export const userById = (world: World, id: string) => first(world, usersById(world.store.users, id))
/** People, not bots, of that name in whatever case, oldest first. */
export const humansNamed = (world: World, name: string) =>
  all(world, peopleByName(world.store.users, name.toLowerCase()))
export const humansWithEmail = (world: World, email: string) =>
  all(world, peopleByEmail(world.store.users, email.toLowerCase()))
/** How many people came before that time. */
export const peopleBefore = (world: World, time: string) => peopleByAge(world.store.users, time)
export const credentialOf = (world: World, userId: string) =>
  first(world, credentialsByUser(world.store.credentials, userId))
/** Oldest first. */
export const sessionsOf = (world: World, userId: string) => all(world, sessionsByUser(world.store.sessions, userId))

export const guildById = (world: World, id: string) => first(world, guildsById(world.store.guilds, id))
export const guildsOf = (world: World, userId: string) => all(world, guildsByMember(world.store.guilds, userId))
export const memberOf = (guild: Guild, userId: string) => membersByUser(guild.members, userId)[0]

/** A guild's channel together with its guild; nothing for conversations and unknown ids. */
export function guildChan(world: World, channelId: string) {
  const guild = first(world, guildsByChannel(world.store.guilds, channelId))
  const channel = guild && channelsById(guild.channels, channelId)[0]
  return guild && channel ? { guild, channel } : undefined
}

export const dmById = (world: World, id: string) => first(world, dmsById(world.store.dms, id))
export const dmsOf = (world: World, userId: string) => all(world, dmsByMember(world.store.dms, userId))

export const messageById = (world: World, id: string) => first(world, messagesById(world.store.messages, id))
/** Oldest first, and only to be read: who changes one takes it from `messageById`. */
export const messagesIn = (world: World, channelId: string): readonly Readonly<Message>[] =>
  messagesByChannel(world.store.messages, channelId)
