/** What the managers of a channel change about it from its menu. */
import { html } from 'lit-html'
import type { GuildChannel, Scene } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { guildOf } from '../places/find.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan, isPrivate } from '../places/rights.ts'

const addressOf = ({ guildId, id }: GuildChannel) => path`/api/guilds/${guildId}/channels/${id}`

/** True when the world took it. */
export async function patchChannel(channel: GuildChannel, change: object) {
  const done = await attempt(() => api('PATCH', addressOf(channel), change))
  if (done) await refreshGuilds().catch(() => {})
  return !!done
}

export const moveChannel = (channel: GuildChannel, direction: 'up' | 'down') =>
  patchChannel(channel, { move: direction })

export async function deleteChannel(channel: GuildChannel) {
  const words = html`Delete <b>#${channel.name}</b> and ALL its messages? Cannot be undone.`
  if (!(await confirmModal('Delete channel?', words, 'Delete'))) return
  if (await attempt(() => api('DELETE', addressOf(channel)))) await refreshGuilds().catch(() => {})
}

/** Making it public again takes back all that was said about everyone. */
export async function togglePrivate(channel: GuildChannel) {
  const { r_everyone: everyone, ...roles } = channel.overrides ?? {}
  const isOpen = !isPrivate(channel)
  const overrides = isOpen ? { ...roles, r_everyone: { ...everyone, VIEW: 'deny' } } : roles
  if (await patchChannel(channel, { overrides }))
    toast(isOpen ? '🔒 Channel is now private (hidden without access)' : '🔓 Channel is public again')
}

export async function archive(channel: GuildChannel) {
  const [title, words, yes] = channel.archived
    ? ['Unarchive?', 'Posting reopens.', 'Unarchive']
    : ['Archive channel?', 'Freezes posting (mods exempt). Nothing is deleted.', 'Archive']
  if (!(await confirmModal(title, words, yes))) return
  const answer = await attempt(() => api<{ archived: boolean }>('POST', `${addressOf(channel)}/archive`))
  if (!answer) return
  toast(answer.archived ? '🧊 Archived (read-only)' : 'Posting reopened')
  await refreshGuilds().catch(() => {})
}

/** Whoever may not see the channel doesn't see its copy either. */
export async function duplicateChannel({ guildId, name, type, category, topic, overrides }: GuildChannel) {
  const copy = { name: `${name}-copy`.slice(0, 30), type, category, topic, overrides }
  if (!(await attempt(() => api('POST', path`/api/guilds/${guildId}/channels`, copy)))) return
  toast(html`⧉ Duplicated as <b>${copy.name}</b>`)
  await refreshGuilds().catch(() => {})
}

/** A channel's look: as it is now, or as it was saved. */
const lookOf = ({ bg = '', bgv = '', bgLayer = 'behind', jukebox = false }: Partial<Scene>) => ({
  ...{ bg, bgv, bgLayer, jukebox },
})

/** Brings back the look that was saved, or saves the one that the channel has. */
export async function useScene(channel: GuildChannel) {
  if (!guildCan(guildOf(channel.id), 'MANAGE_CHANNELS')) return toast('⚠️ Mods only (Manage Channels)')
  if (channel.scene) {
    if (await patchChannel(channel, lookOf(channel.scene))) toast('🎭 Scene recalled')
    return
  }
  const words = "Snapshot this channel's background + video + jukebox flag for one-click recall."
  if (!(await confirmModal('Save scene?', words, 'Save'))) return
  if (await patchChannel(channel, { scene: lookOf(channel) })) toast('🎭 Scene saved')
}
