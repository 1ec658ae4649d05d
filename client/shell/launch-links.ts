/** What the app was opened for: an invite, a channel, a message, a shortcut, something to share. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { addToComposer, field } from '../messages/field.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { placeIds } from '../places/find.ts'
import { enterGuild, openDm, openGuild, openPlace } from '../places/open.ts'

const clearAddress = () => history.replaceState(history.state, '', location.pathname)

interface Looked {
  valid: boolean
  reason: string | null
  guild: Pick<GuildView, 'id' | 'name' | 'description'> & { members: number }
}

async function join(code: string) {
  const { valid, reason, guild } = await api<Looked>('GET', path`/api/invite/${code}`)
  if (S.guilds.some(({ id }) => id === guild.id)) return openGuild(guild.id)
  const problem = reason ? ` · ⚠️ invite ${reason}` : ''
  const words = html`${guild.description}<br><small>${guild.members} members${problem}</small>`
  if (!(await confirmModal(`Join ${guild.name}?`, words, 'Join Server')) || !valid) return
  const { guild: joined } = await api<{ guild: GuildView }>('POST', path`/api/guilds/join/${code}`)
  await enterGuild(joined)
  toast(html`🎉 Joined <b>${joined.name}</b>!`)
}

/** The invite's code stands in the query, or in the fragment of printed codes. */
export const pendingInvite = ({ search, hash }: Pick<Location, 'search' | 'hash'>) =>
  new URLSearchParams(search).get('invite') ?? /^#join\/([\w-]+)/.exec(hash)?.[1]

async function followInvite(code: string) {
  clearAddress()
  await join(code).catch((error) => toast(`⚠️ Invite: ${wordsOf(error)}`))
}

const LATER = 2_500

/** At the start the guild it belongs to may still be arriving: it is looked for once more. */
function followChannel(isLastTry: boolean) {
  const id = /[#&]c=(\w+)/.exec(location.hash)?.[1]
  const messageId = /&m=(\w+)/.exec(location.hash)?.[1]
  if (!id) return
  const known = placeIds().has(id)
  if (!known && !isLastTry) return void setTimeout(followChannel, LATER, true)
  clearAddress()
  if (known) openPlace(id, messageId)
  else toast('⚠️ Channel link not found (deleted or private)')
}

async function toDms() {
  const first = S.dms[0]
  if (!first) return toast('💬 No DMs yet — start one from a profile')
  await openDm(first.id)
  toast('💬 Jumped to DMs')
}

async function toHq() {
  const guild = S.guilds.find(({ name }) => /hq|brimlake/i.test(name)) ?? S.guilds[0]
  if (!guild) return
  await openGuild(guild.id)
  toast(html`⚡ Jumped to <b>${guild.name}</b>`)
}

const LONGEST_SHARED = 1_000

/** The person then picks where to send it. */
function takeShared(query: URLSearchParams) {
  const parts = ['title', 'text', 'url'].map((name) => query.get(name)).filter(Boolean)
  const shared = parts.join(' ').trim().slice(0, LONGEST_SHARED)
  if (!shared) return
  addToComposer(field()?.value ? ` ${shared}` : shared)
  toast('📥 Shared content loaded into the composer')
}

/** Shortcuts of the installed app, and what other apps share with it. */
function followLaunch() {
  const query = new URLSearchParams(location.search)
  if (!['shortcut', 'title', 'text', 'url'].some((own) => query.has(own))) return
  // A channel link may still wait in the fragment.
  history.replaceState(history.state, '', location.pathname + location.hash)
  const shortcut = query.get('shortcut')
  if (shortcut === 'dms') toDms()
  else if (shortcut === 'hq') toHq()
  else takeShared(query)
}

let isStart = true

export function followLinks() {
  const code = pendingInvite(location)
  if (code) return void followInvite(code)
  followChannel(!isStart)
  isStart = false
  followLaunch()
}
