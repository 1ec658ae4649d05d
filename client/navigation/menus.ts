/** What can be done with a guild, a folder, a channel or a conversation, offered by a right-click. */

import { html } from 'lit-html'
import type { GuildChannel, GuildView } from '../../common/records/guild.ts'
import type { DmChannel } from '../../common/records/message.ts'
import { api, path } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { isAddress } from '../people/worn.ts'
import { dmNames } from '../places/find.ts'
import { keepGuilds, refreshGuilds } from '../places/lists.ts'
import { leaveWhatIsGone, messageLink, openGuild } from '../places/open.ts'
import { guildCan, isPrivate, isStaff, isVoice } from '../places/rights.ts'
import { markRead } from '../places/unread.ts'
import { loudness } from './attention-menu.ts'
import { calling, hosting, taking } from './call-menu.ts'
import { dmPrefs } from './dm-prefs.ts'
import { changeRail, railPrefs, toggled } from './rail-prefs.ts'

/** For a right-click: opens a menu at the pointer. */
export const atPointer = (open: (x: number, y: number) => void) => (event: MouseEvent) => {
  event.preventDefault()
  open(event.clientX, event.clientY)
}

const offered = (items: readonly (CtxMenuItem | false)[]) => items.filter((item) => item !== false)

const readGuild = (guild: GuildView) => () => {
  for (const { id } of guild.channels) markRead(id)
  repaint()
  toast('✅ Server marked read')
}

export async function leaveGuild(guild: GuildView) {
  const owned = guild.ownerId === S.user?.id ? ' You own it — ownership passes to the oldest member.' : ''
  if (!(await confirmModal('Leave server?', html`Leave <b>${guild.name}</b>?${owned}`, 'Leave'))) return
  const answer = await attempt(() => api<{ deleted?: boolean }>('DELETE', path`/api/guilds/${guild.id}/members/@me`))
  if (!answer) return
  toast(answer.deleted ? '🗑️ Server deleted (you were the last member)' : '🚪 Left server')
  await keepGuilds(S.guilds.filter(({ id }) => id !== guild.id))
}

async function clone(guild: GuildView) {
  const words = html`Copy <b>${guild.name}</b> (roles, channels, bots, automod + recent messages) into a new private server.`
  if (!(await confirmModal('Clone server?', words, 'Clone'))) return
  const answer = await attempt(() =>
    api<{ guild?: GuildView }>('POST', path`/api/guilds/${guild.id}/clone`, { withMessages: true }),
  )
  if (!answer) return
  await refreshGuilds().catch(() => {})
  toast(html`🐑 Cloned → <b>${answer.guild?.name ?? 'new server'}</b>`)
}

/** Opens a screen that speaks of the open guild. */
const inside =
  (guild: GuildView, name: string, ...details: string[]) =>
  async () => {
    await openGuild(guild.id)
    openScreen(name, ...details)
  }

/** A look of one's own on the rail; an empty one gives way to the guild's. */
async function dress({ id, name }: GuildView, part: 'color' | 'img') {
  const { colorModal, pictureModal } = await import('./look-pickers.ts')
  const current = railPrefs().custom[id]?.[part]
  const chosen = await (part === 'color'
    ? colorModal(`Rail color — ${name}`, current)
    : pictureModal(`Rail picture — ${name}`, current))
  if (chosen === null) return
  const fits = part === 'color' || isAddress(chosen)
  changeRail(({ custom }) => {
    custom[id] = { ...custom[id], [part]: fits ? chosen : '' }
  })
}

export function guildCtx(x: number, y: number, guild: GuildView) {
  const { fav, hidden } = railPrefs()
  const { id } = guild
  const isHidden = hidden.includes(id)
  const hide = () => {
    changeRail((prefs) => (prefs.hidden = toggled(prefs.hidden, id)))
    toast(isHidden ? 'Server shown' : 'Server hidden — right-click the rail to bring it back')
  }
  ctxMenu(
    x,
    y,
    offered([
      {
        icon: '⭐',
        label: fav.includes(id) ? 'Unfavorite' : 'Favorite (pin to top)',
        fn: () => changeRail((prefs) => (prefs.fav = toggled(prefs.fav, id))),
      },
      { icon: isHidden ? '👁️' : '🙈', label: isHidden ? 'Unhide server' : 'Hide server', fn: hide },
      { icon: '🎨', label: 'Change color…', fn: () => dress(guild, 'color') },
      { icon: '🖼️', label: 'Change picture…', fn: () => dress(guild, 'img') },
      { sep: true },
      guildCan(guild, 'MANAGE_GUILD') && { icon: '⚙️', label: 'Server Settings', fn: inside(guild, 'server-settings') },
      guildCan(guild, 'MANAGE_ROLES') && { icon: '🛡️', label: 'Roles…', fn: inside(guild, 'roles') },
      guildCan(guild, 'MANAGE_MESSAGES') && { icon: '🚩', label: 'Moderation…', fn: inside(guild, 'moderation') },
      guildCan(guild, 'MANAGE_CHANNELS') && {
        icon: '➕',
        label: 'Create channel…',
        fn: inside(guild, 'channel-create', 'CHAT'),
      },
      (guild.ownerId === S.user?.id || !!S.user?.founder) && {
        icon: '📋',
        label: 'Clone server…',
        fn: () => clone(guild),
      },
      { icon: '📨', label: 'Copy Invite Link', fn: inside(guild, 'invite') },
      { icon: '🆔', label: 'Copy ID', fn: () => copyText(id, 'Server ID copied') },
      { icon: '✅', label: 'Mark Server Read', fn: readGuild(guild) },
      { sep: true },
      { icon: '🚪', label: 'Leave Server', danger: true, fn: () => leaveGuild(guild) },
    ]),
  )
}

export function folderCtx(x: number, y: number, id: string) {
  const folder = railPrefs().folders.find((own) => own.id === id)
  if (!folder) return
  const name = folder.name || 'Folder'
  const move = (by: number) => () =>
    changeRail((prefs) => {
      const at = prefs.folders.findIndex((own) => own.id === id)
      const other = prefs.folders[at + by]
      if (!other || at < 0) return
      prefs.folders[at + by] = folder
      prefs.folders[at] = other
    })
  const change = (own: Partial<typeof folder>) =>
    changeRail(({ folders }) => void Object.assign(folders.find((each) => each.id === id) ?? {}, own))
  const rename = async () => {
    const typed = await inputModal('Folder name', 'Name', folder.name)
    if (typed !== null) change({ name: typed.slice(0, 16) || 'Folder' })
  }
  const paint = async () => {
    const { colorModal } = await import('./look-pickers.ts')
    const color = await colorModal(`Folder color — ${name}`, folder.color)
    if (color !== null) change({ color })
  }
  ctxMenu(x, y, [
    { header: `${name} (${folder.ids.length})` },
    { icon: '📁', label: folder.open ? 'Collapse' : 'Expand', fn: () => change({ open: !folder.open }) },
    { icon: '⬆️', label: 'Move folder up', fn: move(-1) },
    { icon: '⬇️', label: 'Move folder down', fn: move(1) },
    { icon: '✏️', label: 'Rename…', fn: rename },
    { icon: '🎨', label: 'Folder color…', fn: paint },
    { sep: true },
    { icon: '📂', label: 'Ungroup (keep servers)', fn: () => change({ ids: [] }) },
  ])
}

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

const move = (channel: GuildChannel, direction: 'up' | 'down') => () => patchChannel(channel, { move: direction })

export function channelCtx(x: number, y: number, channel: GuildChannel) {
  const staff = guildCan(S.activeGuild, 'MANAGE_CHANNELS')
  const { id } = channel
  const read = () => {
    markRead(id)
    repaint()
  }
  ctxMenu(
    x,
    y,
    offered([
      ...(isVoice(channel) ? taking(channel) : []),
      !isVoice(channel) && { icon: '✅', label: 'Mark As Read', fn: read },
      staff && {
        icon: '📌',
        label: channel.pinned ? 'Unpin Channel' : 'Pin Channel to Top',
        fn: () => patchChannel(channel, { pinned: !channel.pinned }),
      },
      ...(isVoice(channel) ? [] : loudness(id, `#${channel.name}`)),
      { icon: '📨', label: 'Invite to Channel', fn: () => openScreen('invite') },
      { icon: '🔗', label: 'Copy Link', fn: () => copyText(messageLink(id), 'Channel link copied') },
      { icon: '🆔', label: 'Copy Channel ID', fn: () => copyText(id, 'Channel ID copied') },
      staff && { sep: true },
      staff && { icon: '✏️', label: 'Edit Channel', fn: () => openScreen('channel-edit', id) },
      staff && { icon: '⬆️', label: 'Move Up', fn: move(channel, 'up') },
      staff && { icon: '⬇️', label: 'Move Down', fn: move(channel, 'down') },
      staff && {
        icon: isPrivate(channel) ? '👁️' : '🔒',
        label: isPrivate(channel) ? 'Make Public' : 'Make Private',
        fn: () => togglePrivate(channel),
      },
      ...(staff && isVoice(channel) ? hosting(channel) : []),
      staff && { icon: '🗑️', label: 'Delete Channel', danger: true, fn: () => deleteChannel(channel) },
    ]),
  )
}

export async function closeDM(dm: DmChannel) {
  const others = dm.memberIds.filter((id) => id !== S.user?.id)
  const atOnce = isStaff() || !others.length || others.every((id) => S.users[id]?.bot)
  const words = atOnce
    ? `Close this conversation immediately?${isStaff() ? ' (staff close — shuts it for everyone, no asking)' : ''}`
    : 'Both sides must confirm — they’ll be asked too. Refusing after a staff warning can be punished.'
  if (!(await confirmModal('Close DM?', words, 'Close DM'))) return
  const answer = await attempt(() => api<{ closed?: boolean }>('DELETE', path`/api/dms/${dm.id}`))
  if (!answer) return
  if (!answer.closed) return toast('✋ Close requested — it completes once they confirm they’ve read everything')
  S.dms = S.dms.filter(({ id }) => id !== dm.id)
  toast('DM closed')
  repaint()
  await leaveWhatIsGone()
}

export function dmCtx(x: number, y: number, dm: DmChannel) {
  const info = () =>
    toast(html`👥 <b>${dm.name || 'Group DM'}</b><br><small>${dm.memberIds.map((id) => nameOf(id)).join(', ')}</small>`)
  const other = dm.memberIds.find((id) => id !== S.user?.id)
  ctxMenu(
    x,
    y,
    offered([
      calling(dm.id),
      dm.isGroup && { icon: '👥', label: 'Group Info', fn: info },
      !dm.isGroup && !!other && { icon: '👤', label: 'View Profile', fn: () => openScreen('profile', other) },
      { icon: '🆔', label: 'Copy ID', fn: () => copyText(dm.id, 'DM ID copied') },
      { sep: true },
      ...loudness(dm.id, dmNames(dm)),
      ...(dm.isGroup ? [] : dmPrefs(dm)),
      { sep: true },
      { icon: '🚪', label: 'Close DM', danger: true, fn: () => closeDM(dm) },
    ]),
  )
}
