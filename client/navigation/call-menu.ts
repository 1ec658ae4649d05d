/** What can be done with the call of a voice channel, from its menu. */
import { html } from 'lit-html'
import type { GuildChannel } from '../../common/records/guild.ts'
import { announce } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { sitsIn } from '../places/calls.ts'
import { call } from '../voice/call.ts'
import { askToLeave } from '../voice/sidebar.ts'

/**
 * Returns the action for a menu entry instead of joining right away. The action merely announces
 * the wish; whoever listens for 'voiceWanted' does the joining.
 */
const join = (channelId: string) => () => announce('voiceWanted', { channelId })

/** In the call already, from here or from another device, or on the way in. */
export function taking(channel: GuildChannel): CtxMenuItem[] {
  const { id } = channel
  const sits = sitsIn(id)
  const leave: CtxMenuItem = { icon: '📞', label: 'Disconnect', danger: true, fn: () => askToLeave(channel) }
  const enter: CtxMenuItem = { icon: '🔊', label: call.channel ? 'Switch Voice Here' : 'Join Voice', fn: join(id) }
  // Someone who isn't in the call can only enter. Someone in it from here can only leave. Someone
  // in it from another device gets both, since this page can still take the call over.
  return [...(sits ? [leave] : []), ...(sits && call.channel === id ? [] : [enter])]
}

/**
 * An empty status is a valid answer that clears the old one, so only null, a closed dialog, stops
 * here.
 */
async function setStatus({ id, voiceStatus = '' }: GuildChannel) {
  const status = await inputModal('Voice channel status', 'What are we chatting about?', voiceStatus)
  if (status === null) return
  // The notice appears only after the request went through.
  if (!(await attempt(() => api('POST', path`/api/channels/${id}/voice-status`, { status })))) return
  toast(status.trim() ? 'Status set' : 'Status cleared')
}

async function invite({ id: channelId }: GuildChannel) {
  // The picker is loaded when it is first needed, not along with the menu.
  const { userPicker } = await import('../people/user-picker.ts')
  const people = await userPicker('Invite to voice — pick people')
  if (!people.length) return
  // Each person gets a message of their own over the socket. No answer is awaited, so the number
  // in the notice says how many were asked, not how many were reached.
  for (const to of people) tell('voice_invite', { channelId, to })
  toast(html`📞 Invited <b>${people.length}</b> — they'll hear a ring`)
}

/** For those who manage the channel. */
export const hosting = (channel: GuildChannel): CtxMenuItem[] => [
  {
    icon: '💬',
    label: channel.voiceStatus ? 'Edit channel status…' : 'Set channel status…',
    // Label and dialog both start from the status that the channel had when the menu was built.
    fn: () => setStatus(channel),
  },
  { icon: '📞', label: 'Invite to Voice…', fn: () => invite(channel) },
]

/** A conversation's call. */
export const calling = (id: string): CtxMenuItem => ({ icon: '📞', label: 'Call', fn: join(id) })
