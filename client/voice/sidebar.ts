/** Calls where the rest of the page shows them: in lists of channels, beside a conversation's name and the person's own. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { Hand, MicOff, MonitorUp, PhoneOff, Video } from 'lucide'
import type { GuildChannel } from '../../common/records/guild.ts'
import type { VoiceState } from '../../common/records/voice.ts'
import { announce } from '../page/announce.ts'
import { confirmModal } from '../page/dialogs.ts'
import { type Drawing, icon, iconButton } from '../page/icons.ts'
import { ctxMenu } from '../page/menu.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { avatar } from '../people/avatar.ts'
import { nameOf } from '../people/users.ts'
import { isTalking, participants } from '../places/calls.ts'
import { call, voiceAtHome } from './call.ts'
import { hearingIcon, hearingWords, micIcon, micWords, pressControl } from './switches.ts'

/** How many sit in a channel, and how many may when it says so. */
export const seats = ({ id, userLimit }: GuildChannel) => {
  const { length } = participants(id)
  return length ? html`<span class="seats">${length}${userLimit ? ` / ${userLimit}` : nothing}</span>` : nothing
}

/** A channel's or conversation's call, left from a menu. */
export async function askToLeave({ id, name }: Pick<GuildChannel, 'id' | 'name'>) {
  if (await confirmModal('Disconnect voice?', html`Leave <b>${name}</b>?`, 'Disconnect')) openScreen('call-leave', id)
}

function ownMenu(event: MouseEvent, channel: GuildChannel) {
  event.preventDefault()
  ctxMenu(event.clientX, event.clientY, [
    { icon: '📞', label: 'Disconnect from voice', danger: true, fn: () => askToLeave(channel) },
    { icon: '👤', label: 'My Profile', fn: () => openScreen('profile', S.user?.id ?? '') },
  ])
}

const sign = ({ mute, hand, screenshare, video }: VoiceState) => {
  if (hand) return icon(Hand)
  if (screenshare) return icon(MonitorUp)
  if (mute) return icon(MicOff)
  return video ? icon(Video) : nothing
}

const words = ({ mute, hand, screenshare }: VoiceState) =>
  [mute && 'muted', hand && 'hand raised', screenshare && 'sharing their screen'].filter(Boolean).join(', ')

/** Who sits in a channel, to stand under it. */
export const sitting = (channel: GuildChannel) => {
  const row = (state: VoiceState) => {
    const { userId } = state
    const isMe = userId === S.user?.id
    return html`
      <li><button type="button" class="row" data-prof=${userId} ?data-talking=${isTalking(state)} title=${words(state)}
        @contextmenu=${isMe ? (event: MouseEvent) => ownMenu(event, channel) : nothing}>
        ${avatar(userId, channel.guildId)}<span dir="auto">${nameOf(userId, channel.guildId)}</span>${sign(state)}
      </button></li>`
  }
  const states = participants(channel.id)
  return states.length
    ? html`<ul class="sitting" aria-label="In ${channel.name}">${repeat(states, ({ userId }) => userId, row)}</ul>`
    : nothing
}

function callDm(withCamera: boolean) {
  call.camera = withCamera
  announce('voiceWanted', { channelId: S.dmId })
}

/** Beside the name of an open conversation. */
export const callButtons = () =>
  S.activeDM && call.channel !== S.dmId
    ? html`
      <span id="btn-voice-call">${iconButton('phoneCall', 'Join voice call (green = go)', () => callDm(false))}</span>
      <span id="btn-video-call">${iconButton(Video, 'Video call (green = go)', () => callDm(true))}</span>`
    : nothing

const ownSwitch = (id: string, drawing: Drawing, words: string, isOff: boolean, run: () => unknown) => html`
  <button type="button" id=${id} class="icon-button" aria-label=${words} data-tip=${words} ?data-off=${isOff} @click=${run}>${icon(drawing)}</button>`

/** Beside the person's name, in a call and out of it. The call's own controls are only where it belongs. */
export const ownSwitches = () =>
  S.user
    ? html`
      ${ownSwitch('btn-mute', micIcon(), micWords(), call.mute, pressControl('mute'))}
      ${ownSwitch('btn-deafen', hearingIcon(), hearingWords(), call.deaf, pressControl('deafen'))}
      ${voiceAtHome() ? nothing : ownSwitch('btn-hangup', PhoneOff, 'End call', true, pressControl('leave'))}`
    : nothing
