/** Going somewhere: a guild, one of its channels, a conversation. What a screen shows follows from what is open here. */
import type { GuildView } from '../../common/records/guild.ts'
import type { DmChannel } from '../../common/records/message.ts'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { curChanId, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { channelOf, guildOf } from './find.ts'
import { keepView } from './last-view.ts'
import { serverOrigin } from './links.ts'
import { canViewChannel, isVoice } from './rights.ts'
import { trackChanTab } from './tabs.ts'
import { forgetUnreachable } from './unread.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** Another conversation is open. Whoever loads something for it says until when. */
    placeOpened: { id: string; messageId?: string; until(work: Promise<unknown>): void }
    /** Nothing of the kind is open any more, or a guild without a channel. */
    placeClosed: Record<string, never>
    /** Someone wants to be in a call: of a voice channel, a stage or a conversation. */
    voiceWanted: { channelId: string }
  }
}

/** When each conversation was last left, in epoch milliseconds. */
export const lastSeen: Record<string, number> = {}

function leave() {
  const left = S.channelId || S.dmId
  if (left) lastSeen[left] = Date.now()
  S.threadView = null
  S.replyTo = null
}

async function arrive(id: string, messageId?: string) {
  const work: Promise<unknown>[] = []
  tell('subscribe', id)
  trackChanTab(id)
  announce('placeOpened', { id, messageId, until: (loading) => void work.push(loading) })
  repaint()
  await Promise.all(work)
}

export const closeDrawers = () => document.body.classList.remove('mnav-open', 'mright-open')

/** What the person may read there, in the guild's own order. */
const readable = (guild: GuildView) =>
  guild.channels.filter((channel) => !isVoice(channel) && canViewChannel(guild, channel))

export const topmostText = (guild: GuildView) =>
  readable(guild)
    .filter(({ type }) => type === 'text')
    .sort((a, b) => a.position - b.position)[0]

function openNothing() {
  S.channelId = ''
  S.messages = []
  announce('placeClosed', {})
  repaint()
}

/** What is open already stays as it is, with everything begun in it. */
function stay() {
  S.threadView = null
  repaint()
}

function enterChannel(guildId: string, id: string, messageId?: string) {
  if (id === S.channelId && !messageId) return stay()
  if (id !== S.channelId) leave()
  S.guildId = guildId
  S.channelId = id
  S.dmId = ''
  keepView({ g: guildId, c: id })
  return arrive(id, messageId)
}

function enterDm(id: string, messageId?: string) {
  if (id === S.dmId && !messageId) return stay()
  if (id !== S.dmId) leave()
  S.guildId = ''
  S.channelId = ''
  S.dmId = id
  keepView({ d: id })
  const asked = Object.keys(S.activeDM?.closeReq ?? {}).some((by) => by !== S.user?.id)
  if (asked) toast('✋ They asked to close this DM once you’ve read everything — delete it to confirm.')
  return arrive(id, messageId)
}

/** Opens a guild where one begins to read it: in its first text channel. On a phone its channels stay in view. */
export async function openGuild(guildId: string) {
  if (S.guildId === guildId && S.channelId) return
  leave()
  S.guildId = guildId
  S.channelId = ''
  S.dmId = ''
  keepView({ g: guildId })
  const channels = S.activeGuild ? readable(S.activeGuild) : []
  const first = channels.find(({ type }) => type === 'text') ?? channels[0]
  if (first) await enterChannel(guildId, first.id)
  else openNothing()
}

/** Opens the guild's first channel, also when one of them is open. */
export function reopenGuild(guildId: string) {
  S.channelId = ''
  return openGuild(guildId)
}

/** Opens a guild that was just made or joined: the lists may not have it yet. */
export async function enterGuild(guild: GuildView) {
  if (!S.guilds.some(({ id }) => id === guild.id)) S.guilds = [...S.guilds, guild]
  await openGuild(guild.id)
}

/** Opens a channel of any of the person's guilds, at a message if one is given. Voice never takes the place of text. */
export async function openChannel(id: string, messageId?: string) {
  const guild = guildOf(id)
  const channel = channelOf(id)
  if (!guild || !channel) return void toast('Channel not found (deleted or private?)')
  if (isVoice(channel)) return announce('voiceWanted', { channelId: id })
  closeDrawers()
  await enterChannel(guild.id, id, messageId)
}

export async function openDm(id: string, messageId?: string) {
  if (!S.dms.some((dm) => dm.id === id)) return
  closeDrawers()
  await enterDm(id, messageId)
}

/** The conversations: the first of them opens. On a phone the others stay in view. */
export async function openHome() {
  const first = S.activeDM ?? S.dms[0]
  if (first) return enterDm(first.id)
  leave()
  S.guildId = ''
  S.channelId = ''
  S.dmId = ''
  openNothing()
}

export const directDm = (userId: string) =>
  S.dms.find(({ isGroup, memberIds }) => !isGroup && memberIds.includes(userId))

const making = new Map<string, Promise<DmChannel>>()

/** The conversation with these people, made when there is none. Asking twice makes one. */
export function makeDm(memberIds: readonly string[]) {
  const known = memberIds.length === 1 ? directDm(memberIds[0] ?? '') : undefined
  if (known) return Promise.resolve(known)
  const key = memberIds.join()
  const made =
    making.get(key) ??
    api<{ dm: DmChannel }>('POST', '/api/dms', { memberIds })
      .then(({ dm }) => {
        if (!S.dms.some(({ id }) => id === dm.id)) S.dms = [...S.dms, dm]
        return dm
      })
      .finally(() => making.delete(key))
  making.set(key, made)
  return made
}

export async function openDmWith(...userIds: string[]) {
  try {
    const { id } = await makeDm(userIds)
    await openDm(id)
  } catch (error) {
    toast(`⚠️ ${wordsOf(error)}`)
  }
}

/** Opens the place of a message, wherever it is. */
export const openPlace = (id: string, messageId?: string) =>
  S.dms.some((dm) => dm.id === id) ? openDm(id, messageId) : openChannel(id, messageId)

/** What is open may be gone: its guild was left, its channel deleted or hidden. */
export async function leaveWhatIsGone() {
  forgetUnreachable()
  if (S.dmId && !S.activeDM) return openHome()
  if (!S.guildId) return
  const guild = S.activeGuild
  if (!guild) return openHome()
  const channels = readable(guild)
  const isOpen = channels.some(({ id }) => id === S.channelId)
  if (isOpen || (!S.channelId && !channels.length)) return
  return reopenGuild(guild.id)
}

export const isOpen = (id: string) => id === curChanId() || id === S.channelId || id === S.dmId

export const messageLink = (channelId: string, messageId?: string) =>
  `${serverOrigin()}${location.pathname}#c=${path`${channelId}`}${messageId ? path`&m=${messageId}` : ''}`
