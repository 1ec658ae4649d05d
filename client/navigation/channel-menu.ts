/** What can be done with a channel, offered by a right-click. */
import { Archive } from 'lucide'
import type { GuildChannel } from '../../common/records/guild.ts'
import { addToComposer } from '../messages/field.ts'
import { channelGames } from '../messages/games/hosting.ts'
import { autoTransChan, setAutoTransChan } from '../messages/translate.ts'
import { api, path } from '../page/api.ts'
import { choiceModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { repaint } from '../page/views.ts'
import { guildOf } from '../places/find.ts'
import { messageLink, openChannel, openGuild } from '../places/open.ts'
import { guildCan, isPrivate, isVoice } from '../places/rights.ts'
import { markRead } from '../places/unread.ts'
import { loudness } from './attention-menu.ts'
import { hosting, taking } from './call-menu.ts'
import {
  archive,
  deleteChannel,
  duplicateChannel,
  moveChannel,
  patchChannel,
  togglePrivate,
  useScene,
} from './channel-actions.ts'
import { clearAll, clearMine } from './clearing.ts'
import { offer } from './context-menu.ts'
import { announcing } from './following.ts'
import { offerRetro } from './game-center.ts'

/** Begins a message with a text that the channel's moderators prepared. */
async function postFromTemplate({ id }: GuildChannel) {
  const answer = await attempt(() =>
    api<{ templates: { title: string; body: string }[] }>('GET', path`/api/channels/${id}/templates`),
  )
  if (!answer) return
  const { templates } = answer
  if (!templates.length) return toast('No templates here — mods add them in Edit Channel')
  // The dialog shows titles but hands back the body of the chosen template.
  const body = await choiceModal(
    'Template',
    templates.map(({ title: label, body: value }) => ({ label, value })),
  )
  if (!body) return
  // The text is added to whatever composer is open, as no channel is named there. The channel must
  // therefore be open before, or the template would land in another conversation.
  await openChannel(id)
  addToComposer(`${body}\n`)
}

function toggleTranslation(id: string) {
  // The state is read at the click, so this flips what holds now, whatever the label in the open
  // menu says.
  const on = !autoTransChan(id)
  setAutoTransChan(id, on)
  toast(on ? '🌐 Foreign messages auto-translate here' : '🌐 Auto-translate off here')
}

/**
 * Makes an action that opens a screen, with the details it needs. The action takes no arguments,
 * so it can also follow a promise: what `openChannel` resolves to never reaches the screen.
 */
const opening =
  (name: string, ...details: string[]) =>
  () =>
    openScreen(name, ...details)

/** For those who write there. */
function forWriters(channel: GuildChannel): (CtxMenuItem | false)[] {
  const { id, scene } = channel
  // Entries for managers become false for others, and the list is handed on with these gaps in it.
  const staff = guildCan(guildOf(id), 'MANAGE_CHANNELS')
  const read = () => {
    markRead(id)
    repaint()
  }
  return [
    { icon: '✅', label: 'Mark As Read', fn: read },
    { icon: '✂️', label: 'Clip editor…', fn: () => openChannel(id).then(opening('clip-editor')) },
    ...channelGames(channel),
    { icon: '🎬', label: 'Server trailer…', fn: () => openChannel(id).then(opening('trailer')) },
    { icon: '📝', label: 'Post from template…', fn: () => postFromTemplate(channel) },
    staff && { icon: '✨', label: scene ? 'Recall scene' : 'Save scene…', fn: () => useScene(channel) },
    { icon: '🕹️', label: 'Retro Games… (GB/GBC/GBA/NES/SNES/Genesis)', fn: offerRetro },
    staff && {
      icon: '📌',
      label: channel.pinned ? 'Unpin Channel' : 'Pin Channel to Top',
      // Sends the opposite of what the channel was when the menu was built, which agrees with the
      // label above.
      fn: () => patchChannel(channel, { pinned: !channel.pinned }),
    },
    staff && { icon: '🔗', label: 'Bridges… (chat webhooks)', fn: opening('bridges', id) },
  ]
}

async function inviteTo({ guildId }: GuildChannel) {
  // The invite screen is given no server, so the right one has to be open first.
  await openGuild(guildId)
  openScreen('invite')
}

/** How a text channel calls, and what it is read as. */
function forReaders(channel: GuildChannel): CtxMenuItem[] {
  const { id } = channel
  return [
    ...loudness(id, `#${channel.name}`, 'Mute Channel…', 'Notification Settings…'),
    {
      icon: '🌐',
      label: autoTransChan(id) ? 'Auto-translate: ON here' : 'Auto-translate here',
      // Concerns this person's own view alone: the choice is kept in the browser's storage and not
      // sent to the channel.
      fn: () => toggleTranslation(id),
    },
  ]
}

function forManagers(channel: GuildChannel): CtxMenuItem[] {
  const { id, category } = channel
  // These two are for text channels only. A voice channel gets the entries for hosting a call in
  // their place, at the end of the same list.
  const text: CtxMenuItem[] = [
    { icon: '🔗', label: 'Integrations…', fn: opening('webhooks', id) },
    {
      icon: icon(Archive),
      label: channel.archived ? 'Unarchive channel' : 'Archive channel',
      fn: () => archive(channel),
    },
  ]
  // The new channel starts out in the category of the one clicked, or in CHAT when that has none.
  return [
    { icon: '➕', label: 'Create Text Channel', fn: opening('channel-create', category || 'CHAT') },
    { icon: '✏️', label: 'Edit Channel', fn: opening('channel-edit', id) },
    { icon: '📋', label: 'Duplicate Channel', fn: () => duplicateChannel(channel) },
    { icon: '⬆️', label: 'Move Up', fn: () => moveChannel(channel, 'up') },
    { icon: '⬇️', label: 'Move Down', fn: () => moveChannel(channel, 'down') },
    {
      icon: isPrivate(channel) ? '👁️' : '🔒',
      label: isPrivate(channel) ? 'Make Public' : 'Make Private',
      // Label and action judge by the same check of privacy, so the entry offers the opposite of
      // the present state.
      fn: () => togglePrivate(channel),
    },
    ...(isVoice(channel) ? hosting(channel) : text),
  ]
}

/**
 * Puts the menu together from what the channel is and what the person may do. Text channels begin
 * with entries for writing and reading, voice channels with joining or leaving. Managers of
 * channels get the block after the separator and the deletion near the end. Copying the link or
 * the id and inviting are offered to everyone.
 */
export function channelCtx(x: number, y: number, channel: GuildChannel) {
  const guild = guildOf(channel.id)
  // Managing channels and managing messages are separate rights: someone with only the latter can
  // clear a text channel for all but neither edit nor delete it.
  const staff = guildCan(guild, 'MANAGE_CHANNELS')
  const isText = !isVoice(channel)
  const { id, name } = channel
  // Entries that don't apply are passed as false, while whole groups are spread in and may be
  // empty. The order here is the order handed to the menu.
  offer(x, y, [
    ...(isText ? forWriters(channel) : taking(channel)),
    { icon: '📨', label: 'Invite to Channel', fn: () => inviteTo(channel) },
    { icon: '🔗', label: 'Copy Link', fn: () => copyText(messageLink(id), 'Channel link copied') },
    ...announcing(channel),
    ...(isText ? forReaders(channel) : []),
    { sep: true },
    ...(staff ? forManagers(channel) : []),
    isText && clearMine(id, `#${name}`),
    isText && guildCan(guild, 'MANAGE_MESSAGES') && clearAll(id, `#${name}`),
    staff && { icon: '🗑️', label: 'Delete Channel', danger: true, fn: () => deleteChannel(channel) },
    { icon: '🆔', label: 'Copy Channel ID', fn: () => copyText(id, 'Channel ID copied') },
  ])
}
