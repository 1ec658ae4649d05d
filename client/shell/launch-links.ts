/** Links into the app: an invite, a channel, a message. They are followed once the person's places are known. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { openGuild, openPlace } from '../places/open.ts'

const clearAddress = () => history.replaceState(null, '', location.pathname)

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
  if (!S.guilds.some(({ id }) => id === joined.id)) S.guilds = [...S.guilds, joined]
  await openGuild(joined.id)
  toast(html`🎉 Joined <b>${joined.name}</b>!`)
}

/** The invite's code stands in the query, or in the fragment of printed codes. */
export const pendingInvite = ({ search, hash }: Pick<Location, 'search' | 'hash'>) =>
  new URLSearchParams(search).get('invite') ?? /^#join\/([\w-]+)/.exec(hash)?.[1]

async function followInvite(code: string) {
  clearAddress()
  await join(code).catch((error) => toast(`⚠️ Invite: ${wordsOf(error)}`))
}

function followChannel() {
  const id = /[#&]c=(\w+)/.exec(location.hash)?.[1]
  const messageId = /&m=(\w+)/.exec(location.hash)?.[1]
  if (!id) return
  clearAddress()
  const known = [...S.dms, ...S.guilds.flatMap(({ channels }) => channels)].some((place) => place.id === id)
  if (known) openPlace(id, messageId)
  else toast('⚠️ Channel link not found (deleted or private)')
}

export function followLinks() {
  const code = pendingInvite(location)
  if (code) followInvite(code)
  else followChannel()
}
