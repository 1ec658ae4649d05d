/** Announcement channels: having what is published there appear in other channels, here and on other worlds. */
import { html } from 'lit-html'
import type { GuildChannel } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, confirmModal, inputModal } from '../page/dialogs.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { channelPicker } from '../places/channel-picker.ts'
import { guildOf } from '../places/find.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan } from '../places/rights.ts'

/**
 * Builds the menu entries of an announcement channel and carries out what they offer. Following
 * and unfollowing tie it to another channel through the server, then refresh the guilds so that
 * the follower counts in the menu are current. Following from a remote address only queues a
 * request, and relaying sends the channel's latest suitable message to peers. Each action asks the
 * person first and gives up quietly when they cancel.
 */
const HELPER = 'd_uvirado'
/**
 * The largest number of followers offered at once in the unfollow dialog.
 */
const MOST = 10

/**
 * Adds an s for every count but one: `1 peer`, `0 peers`, `3 peers`.
 */
const many = (count: number, one: string) => `${count} ${one}${count === 1 ? '' : 's'}`

export async function followChannel({ id }: GuildChannel) {
  const channelId = await channelPicker('Follow 📢 into… (pick one of YOUR channels)')
  if (!channelId) return
  // The picker gives only a channel id, but the request also needs the guild that holds it.
  const target = guildOf(channelId)
  if (!target) return toast('⚠️ Target not found')
  const name = target.channels.find((own) => own.id === channelId)?.name
  const answer = await attempt(() =>
    api<{ followers: number }>('POST', path`/api/channels/${id}/follow`, { guildId: target.id, channelId }),
  )
  if (!answer) return
  toast(html`📢 Following — publishes land in <b>#${name}</b> (${many(answer.followers, 'follower')})`)
  // The follow has already succeeded, so a failed refresh is swallowed rather than shown as an
  // error.
  await refreshGuilds().catch(() => {})
}

export async function unfollowChannel({ id, followers = [] }: GuildChannel) {
  if (!followers.length) return toast('No followers here')
  const guildNamed = (guildId: string) => S.guilds.find((guild) => guild.id === guildId)
  // Followers in the person's own guilds come first: if 3 of 14 are, just those 3 are offered. If
  // none is, the first 10 of all are, labelled by bare ids where no name is known.
  const own = followers.filter(({ guildId }) => guildNamed(guildId))
  const options = (own.length ? own : followers).slice(0, MOST).map((follower) => {
    const guild = guildNamed(follower.guildId)
    const channel = guild?.channels.find((one) => one.id === follower.channelId)
    return {
      label: `${guild?.name ?? follower.guildId} → #${channel?.name ?? follower.channelId}`,
      value: follower,
    }
  })
  const chosen = await choiceModal('Unfollow', options)
  if (!chosen) return
  const { guildId, channelId } = chosen
  // The guild may be one that the person is not in, so its id serves as the name here too.
  const words = html`Stop publishes to <b>${guildNamed(guildId)?.name ?? guildId}</b>?`
  if (!(await confirmModal('Unfollow?', words, 'Unfollow'))) return
  const answer = await attempt(() =>
    api<{ followers: number }>('DELETE', path`/api/channels/${id}/follow`, { guildId, channelId }),
  )
  if (!answer) return
  toast(`📢 Unfollowed (${many(answer.followers, 'follower')} left)`)
  await refreshGuilds().catch(() => {})
}

async function followRemote() {
  const ask = 'Remote channel URL (https://…) — attaches when its host pairs:'
  const url = (await inputModal('Remote follow', ask))?.trim()
  if (!url) return
  if (await attempt(() => api('POST', '/api/fedqueue', { url })))
    toast('🌐 Queued — attaches when its host pairs (Admin → Federation)')
}

async function relay({ id }: GuildChannel) {
  const guild = guildOf(id)
  if (!guildCan(guild, 'MANAGE_MESSAGES')) return toast('⚠️ Mods only (Manage Messages)')
  // Searches from the end of the messages held in the shared state, so it finds the newest one
  // there. Messages from webhooks and from the helper account are passed over, as are those still
  // pending, which the server may not know yet.
  const newest = S.messages.findLast(
    ({ channelId, webhook, authorId, pending }) => channelId === id && !webhook && authorId !== HELPER && !pending,
  )
  if (!newest) return toast('Nothing to relay here yet')
  const words = html`Push the latest message to <b>${guild?.name}</b>'s federated peers?`
  if (!(await confirmModal('Relay to peers?', words, 'Relay'))) return
  const answer = await attempt(() =>
    api<{ peers: number }>('POST', path`/api/channels/${id}/fed-relay`, { messageId: newest.id }),
  )
  if (answer) toast(`🛰️ Relayed to ${many(answer.peers, 'peer')} (unreachable ones queue)`)
}

/** What a channel's menu offers when it is one for announcements. */
export function announcing(channel: GuildChannel): CtxMenuItem[] {
  const { announce, followers = [] } = channel
  // An empty list rather than nothing, so that a caller can spread the result into its menu for
  // any channel.
  if (!announce) return []
  const count = followers.length
  // Added below only when there are followers. The disabled entry at the top serves as a heading
  // that shows the same count.
  const unfollow: CtxMenuItem = { icon: '➖', label: `Unfollow… (${count})`, fn: () => unfollowChannel(channel) }
  return [
    { icon: '📢', label: `Announcement${count ? ` (${many(count, 'follower')})` : ''}`, disabled: true },
    { icon: '➕', label: 'Follow into my channel…', fn: () => followChannel(channel) },
    ...(count ? [unfollow] : []),
    { icon: '🌐', label: 'Follow remote… (federated)', fn: followRemote },
    { icon: '🛰️', label: 'Relay latest to federated peers', fn: () => relay(channel) },
  ]
}
