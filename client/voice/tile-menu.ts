/** What can be done about another participant: how loud they play here, and what moderators may do. */
import { html, type TemplateResult } from 'lit-html'
import { api } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { attempt, toast } from '../page/notices.ts'
import { lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { guildOf } from '../places/find.ts'
import { guildCan } from '../places/rights.ts'
import { call, stateOf } from './call.ts'
import { applyAudioOut, LOUDEST, voiceUserVol } from './output.ts'

/**
 * Null means that the question was dismissed, and then nothing changes. What is typed is rounded
 * and held between 0 and LOUDEST: 72.6 becomes 73, and whatever isn't a number counts as 0.
 */
async function askVolume(userId: string) {
  const name = nameOf(userId)
  const typed = await inputModal(`Volume for ${name}`, '0–150% (100 = normal):', String(voiceUserVol(userId)))
  if (typed === null) return
  const percent = Math.min(LOUDEST, Math.max(0, Math.round(Number(typed) || 0)))
  lsSet(`bm_vol_${userId}`, String(percent))
  applyAudioOut()
  toast(`🔊 ${name} → ${percent}%`)
}

/**
 * There is room for one priority speaker only: naming another replaces the first, and null clears
 * it. The choice is kept on this page; nothing is sent.
 */
function prefer(userId: string | null, said: string) {
  call.priority = userId
  applyAudioOut()
  repaint()
  toast(said)
}

/** Asks the world to do something to a participant. The lists change once it has. */
async function moderate(verb: 'mute' | 'kick', userId: string, more: object, said: string) {
  // The channel is read when the request is made, after any question was answered, and not when
  // the menu opened.
  const body = { userId, channelId: call.channel, ...more }
  if (await attempt(() => api('POST', `/api/voice/${verb}`, body))) toast(said)
}

/**
 * Does the work only after a yes. Muting and disconnecting pass through here; unmuting goes
 * straight to moderate.
 */
async function sure(title: string, words: TemplateResult, yes: string, work: () => Promise<void>) {
  if (await confirmModal(title, words, yes)) await work()
}

function moderation(userId: string): CtxMenuItem[] {
  // Without the right the list is empty, so the menu that spreads it shows just volume and
  // priority.
  if (!guildCan(guildOf(call.channel), 'MANAGE_MESSAGES')) return []
  const name = nameOf(userId)
  const unmute = () => moderate('mute', userId, { mute: false }, `🔊 ${name} can speak again`)
  const mute = () =>
    sure('Server-mute?', html`Mic-cut <b>${name}</b>? They cannot unmute themselves.`, 'Mute', () =>
      moderate('mute', userId, { mute: true }, `🔇 ${name} server-muted`),
    )
  const disconnect = () =>
    sure('Disconnect voice?', html`Drop <b>${name}</b> from this call?`, 'Disconnect', () =>
      moderate('kick', userId, {}, `📞 ${name} disconnected`),
    )
  // Either mute or unmute is offered, by the participant's state at the moment the menu opens.
  return [
    stateOf(userId)?.serverMuted
      ? { icon: '🔊', label: `Server-unmute ${name}`, fn: unmute }
      : { icon: '🔇', label: `Server-mute ${name}`, fn: mute },
    { icon: '📞', label: `Disconnect ${name}`, danger: true, fn: disconnect },
  ]
}

/**
 * Builds the menu afresh at each opening, so the volume in its label and the priority entry match
 * what is set at that moment.
 */
export function voiceTileCtx(x: number, y: number, userId: string) {
  const isPriority = call.priority === userId
  // The same entry works both ways: it clears the priority of whoever has it, and otherwise gives
  // it to them.
  const priority = isPriority
    ? { label: 'Remove priority (unduck others)', fn: () => prefer(null, 'Priority cleared') }
    : {
        label: 'Priority speaker (duck others)',
        fn: () => prefer(userId, `⭐ ${nameOf(userId)} is priority — others duck to 35%`),
      }
  ctxMenu(x, y, [
    { icon: '🔊', label: `Volume: ${voiceUserVol(userId)}% (tap to set)`, fn: () => askVolume(userId) },
    { icon: '⭐', ...priority },
    ...moderation(userId),
  ])
}
