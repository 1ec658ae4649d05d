/** What can be done with a channel, offered by a right-click. */
import { html } from 'lit-html'
import { Archive } from 'lucide'
import type { GuildChannel } from '../../common/records/guild.ts'
import { addToComposer } from '../messages/field.ts'
import { channelGames } from '../messages/games/hosting.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, confirmModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { refreshGuilds } from '../places/lists.ts'
import { messageLink, openChannel } from '../places/open.ts'
import { guildCan, isPrivate, isVoice } from '../places/rights.ts'
import { markRead } from '../places/unread.ts'
import { loudness } from './attention-menu.ts'
import { hosting, taking } from './call-menu.ts'
import { clearAll, clearMine } from './clearing.ts'
import { offer } from './context-menu.ts'

async function patchChannel(channel: GuildChannel, change: object) {
  const done = await attempt(() => api('PATCH', path`/api/guilds/${channel.guildId}/channels/${channel.id}`, change))
  if (done) await refreshGuilds().catch(() => {})
  return !!done
}

async function deleteChannel(channel: GuildChannel) {
  const words = html`Delete <b>#${channel.name}</b> and everything in it? This cannot be undone.`
  if (!(await confirmModal('Delete channel?', words, 'Delete'))) return
  await attempt(() => api('DELETE', path`/api/guilds/${channel.guildId}/channels/${channel.id}`))
}

async function togglePrivate(channel: GuildChannel) {
  const { r_everyone: everyone, ...roles } = channel.overrides ?? {}
  const { VIEW: _view, ...rest } = everyone ?? {}
  const isOpen = !isPrivate(channel)
  const own = isOpen ? { ...rest, VIEW: 'deny' } : rest
  const overrides = Object.keys(own).length ? { ...roles, r_everyone: own } : roles
  if (await patchChannel(channel, { overrides }))
    toast(isOpen ? '🔒 Private now — only staff and granted roles see it' : '👁️ Public now')
}

async function archive({ id, guildId, archived }: GuildChannel) {
  const [title, words, yes] = archived
    ? ['Unarchive?', 'Posting reopens.', 'Unarchive']
    : ['Archive channel?', 'Freezes posting (mods exempt). Nothing is deleted.', 'Archive']
  if (!(await confirmModal(title, words, yes))) return
  const answer = await attempt(() =>
    api<{ archived: boolean }>('POST', path`/api/guilds/${guildId}/channels/${id}/archive`),
  )
  if (answer) toast(answer.archived ? '🧊 Archived (read-only)' : 'Posting reopened')
}

/** Whoever may not see the channel doesn't see its copy either. */
async function duplicate({ guildId, name, type, category, topic, overrides }: GuildChannel) {
  const copy = { name: `${name}-copy`.slice(0, 30), type, category, topic, overrides }
  if (await attempt(() => api('POST', path`/api/guilds/${guildId}/channels`, copy)))
    toast(html`⧉ Duplicated as <b>${copy.name}</b>`)
}

/** Begins a message with a text that the channel's moderators prepared. */
async function postFromTemplate({ id }: GuildChannel) {
  const answer = await attempt(() =>
    api<{ templates: { title: string; body: string }[] }>('GET', path`/api/channels/${id}/templates`),
  )
  if (!answer) return
  const { templates } = answer
  if (!templates.length) return toast('No templates here — mods add them in Edit Channel')
  const body = await choiceModal(
    'Template',
    templates.map(({ title: label, body: value }) => ({ label, value })),
  )
  if (!body) return
  await openChannel(id)
  addToComposer(`${body}\n`)
}

const move = (channel: GuildChannel, direction: 'up' | 'down') => () => patchChannel(channel, { move: direction })

export function channelCtx(x: number, y: number, channel: GuildChannel) {
  const staff = guildCan(S.activeGuild, 'MANAGE_CHANNELS')
  const { id } = channel
  const read = () => {
    markRead(id)
    repaint()
  }
  offer(x, y, [
    ...(isVoice(channel) ? taking(channel) : []),
    !isVoice(channel) && { icon: '✅', label: 'Mark As Read', fn: read },
    staff && {
      icon: '📌',
      label: channel.pinned ? 'Unpin Channel' : 'Pin Channel to Top',
      fn: () => patchChannel(channel, { pinned: !channel.pinned }),
    },
    ...(isVoice(channel) ? [] : loudness(id, `#${channel.name}`)),
    ...(isVoice(channel) ? [] : channelGames(channel)),
    !isVoice(channel) && { icon: '📝', label: 'Post from template…', fn: () => postFromTemplate(channel) },
    { icon: '📨', label: 'Invite to Channel', fn: () => openScreen('invite') },
    { icon: '🔗', label: 'Copy Link', fn: () => copyText(messageLink(id), 'Channel link copied') },
    { icon: '🆔', label: 'Copy Channel ID', fn: () => copyText(id, 'Channel ID copied') },
    !isVoice(channel) && {
      icon: '🎬',
      label: 'Server trailer…',
      fn: () => openChannel(id).then(() => openScreen('trailer')),
    },
    !isVoice(channel) && clearMine(id, `#${channel.name}`),
    staff && { sep: true },
    staff && { icon: '✏️', label: 'Edit Channel', fn: () => openScreen('channel-edit', id) },
    staff && !isVoice(channel) && { icon: '🔗', label: 'Integrations…', fn: () => openScreen('webhooks', id) },
    staff && { icon: '📋', label: 'Duplicate Channel', fn: () => duplicate(channel) },
    staff && { icon: '⬆️', label: 'Move Up', fn: move(channel, 'up') },
    staff && { icon: '⬇️', label: 'Move Down', fn: move(channel, 'down') },
    staff && {
      icon: isPrivate(channel) ? '👁️' : '🔒',
      label: isPrivate(channel) ? 'Make Public' : 'Make Private',
      fn: () => togglePrivate(channel),
    },
    ...(staff && isVoice(channel) ? hosting(channel) : []),
    staff &&
      !isVoice(channel) && {
        icon: icon(Archive),
        label: channel.archived ? 'Unarchive channel' : 'Archive channel',
        fn: () => archive(channel),
      },
    !isVoice(channel) && guildCan(S.activeGuild, 'MANAGE_MESSAGES') && clearAll(id, `#${channel.name}`),
    staff && { icon: '🗑️', label: 'Delete Channel', danger: true, fn: () => deleteChannel(channel) },
  ])
}
