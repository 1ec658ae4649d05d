/** The conversation in the small window: its newest messages, who wrote them, and where one can go from it. */
import { EVERYONE } from '../../../common/permissions.ts'
import type { GuildChannel, GuildView } from '../../../common/records/guild.ts'
import type { Message } from '../../../common/records/message.ts'
import type { WidgetContext } from '../../page/desktop.ts'
import { safeAddress } from '../../page/safe-address.ts'
import { keep, kept } from './kept.ts'
import { ask, world } from './own-world.ts'

const FETCHED = 20
const SHOWN = 14
const MOST_NAMES = 8

type ShownGuild = Pick<GuildView, 'id' | 'name' | 'channels' | 'emojis'>

export const shown = {
  me: undefined as { id: string; username: string } | undefined,
  cid: '',
  name: '#chat',
  messages: [] as readonly Message[],
  guilds: [] as readonly ShownGuild[],
  names: new Map<string, string>(),
  emojis: new Map<string, string>(),
  fault: '',
}

let paint = () => {}
/** Whoever draws it says how. */
export const drawnBy = (draw: () => void) => {
  paint = draw
}
let forgets = 0

/** Shows what went wrong; for a while, when it passes. */
export function complain(words: string, passes = false) {
  shown.fault = words
  clearTimeout(forgets)
  if (passes) forgets = window.setTimeout(complain, 4_000, '')
  paint()
}

export const writer = (id: string) => shown.names.get(id) ?? `user-${id.slice(-4)}`

async function learnNames(messages: readonly Message[]) {
  const strangers = [...new Set(messages.map(({ authorId }) => authorId))].filter((id) => !shown.names.has(id))
  await Promise.all(
    strangers.slice(0, MOST_NAMES).map(async (id) => {
      const { user } = await ask<{ user: { username: string } }>('GET', `/api/users/${encodeURIComponent(id)}`)
      shown.names.set(id, user.username)
    }),
  ).catch(() => {})
}

/** The messages last painted. While they are the same, videos play on undisturbed. */
let sequence = ''

export async function poll() {
  const { cid } = shown
  if (!cid) return
  try {
    const where = `/api/channels/${encodeURIComponent(cid)}/messages?limit=${FETCHED}`
    const { messages } = await ask<{ messages: Message[] }>('GET', where)
    const next = messages.map(({ id }) => id).join(',')
    if (next === sequence && shown.cid === cid) return
    await learnNames(messages)
    // Someone may have gone elsewhere meanwhile.
    if (shown.cid !== cid) return
    sequence = next
    shown.messages = messages.slice(-SHOWN)
    paint()
  } catch {}
}

export function forgetPainted() {
  sequence = ''
  return poll()
}

/** Guilds have emojis of their own. */
function takeEmojis() {
  const guild = shown.guilds.find(({ channels }) => channels.some(({ id }) => id === shown.cid))
  if (!guild) return
  shown.emojis = new Map(
    (guild.emojis ?? []).flatMap(({ name, url }) =>
      name && url ? [[name.toLowerCase(), safeAddress(url, world)]] : [],
    ),
  )
}

export function openConversation({ cid, name }: WidgetContext) {
  Object.assign(shown, { cid, name: name || '#chat', messages: [] })
  takeEmojis()
  paint()
  return forgetPainted()
}

/** Hidden from everyone, and shown to no role. */
function isHidden({ overrides = {} }: GuildChannel) {
  const roles = Object.entries(overrides)
  return overrides[EVERYONE]?.VIEW === 'deny' && !roles.some(([role, own]) => role !== EVERYONE && own.VIEW === 'allow')
}

export const textGroups = () =>
  shown.guilds
    .map(({ name, channels }) => ({
      label: (name || 'server').slice(0, 24),
      channels: channels
        .filter((channel) => ['text', 'forum'].includes(channel.type) && !isHidden(channel))
        .map(({ id, name, type }) => ({ id, name: `${type === 'forum' ? '💭 ' : '#'}${name}` })),
    }))
    .filter(({ channels }) => channels.length)

export const voiceChannels = () =>
  shown.guilds.flatMap(({ name, channels }) =>
    channels
      .filter((channel) => ['voice', 'stage'].includes(channel.type) && !isHidden(channel))
      .map((channel) => ({
        id: channel.id,
        name: `${(name || 'server').slice(0, 12)} ${channel.type === 'stage' ? '🎤' : '🔊'}${channel.name}`,
      })),
  )

export async function loadChannels() {
  try {
    shown.guilds = (await ask<{ guilds: ShownGuild[] }>('GET', '/api/guilds')).guilds
    takeEmojis()
    const first = textGroups()[0]?.channels[0]
    if (!shown.cid && first) return await openConversation({ cid: first.id, name: first.name })
    paint()
  } catch {}
  return undefined
}

/** Empties the field at once, and gives the words back when they were not taken. */
export async function send(field: HTMLInputElement) {
  const content = field.value.trim()
  if (!content || !shown.cid) return
  field.value = ''
  try {
    await ask('POST', `/api/channels/${encodeURIComponent(shown.cid)}/messages`, { content })
    setTimeout(poll, 600)
  } catch (error) {
    field.value ||= content
    complain(`Send failed: ${error instanceof Error ? error.message : error}`, true)
  }
}

const ASK = 'bm_widget_ask'
const CONTEXT = 'bm_widget_ctx'

/** Asks the main window where it is. */
export const askForContext = () => localStorage.setItem(ASK, String(Date.now()))

/** Goes where the main window said it was, once for each answer. */
export function followContext() {
  try {
    const { at, cid, name } = JSON.parse(localStorage.getItem(CONTEXT) ?? '{}')
    if (!cid || !(at > (kept._ctxAt ?? 0))) return undefined
    keep({ _ctxAt: at })
    return openConversation({ cid: String(cid), name: String(name ?? '') })
  } catch {
    return undefined
  }
}
