/** Who would like to speak, and who waits to be let in. */
import { html, nothing } from 'lit-html'
import type { VoiceState } from '../../common/records/voice.ts'
import { api } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { call, others, states } from './call.ts'

/**
 * Lists raised hands and people in the lobby, each with a button that lets them in. Both buttons
 * end in admit, which posts the person, the call's channel and the kind of admission to one
 * address, and shows its toast only if attempt reports success. The button is read from the event
 * before the request starts, because currentTarget is empty once the event has been handled.
 */
const admit = async (userId: string, how: object, said: string, event?: Event) => {
  const body = { userId, channelId: call.channel, ...how }
  if (await attempt(() => api('POST', '/api/voice/role', body), event?.currentTarget)) toast(said)
}

/**
 * The event is optional, so it can also be called without a button.
 */
export const letSpeak = (userId: string, event?: Event) => admit(userId, { stageRole: 'speaker' }, '🎤 Admitted', event)

const wantsMic = ({ userId }: VoiceState) => html`
  <li><span><b dir="auto">${nameOf(userId)}</b> wants the mic</span>
  <button type="button" class="small" @click=${(event: Event) => letSpeak(userId, event)}>Admit to speaker</button></li>`

const isWaiting = ({ userId }: VoiceState) => html`
  <li><span><b dir="auto">${nameOf(userId)}</b> is waiting</span>
  <button type="button" class="small" @click=${(event: Event) => admit(userId, { admit: true }, '🚪 Admitted', event)}>Admit</button></li>`

/** Everyone sees the queue; the world decides who may admit. */
export const handQueue = () => {
  const hands = others().filter(({ hand }) => hand)
  const waiting = states().filter(({ lobbyWait }) => lobbyWait)
  // With both lists empty the whole box goes away; otherwise each heading appears only if its own
  // list has someone.
  if (!hands.length && !waiting.length) return nothing
  return html`
    <div id="hand-queue">
      ${hands.length ? html`<h3>${label('✋ Raised hands')}</h3><ul>${hands.map(wantsMic)}</ul>` : nothing}
      ${waiting.length ? html`<h3>${label('🚪 Lobby waiting')}</h3><ul>${waiting.map(isWaiting)}</ul>` : nothing}
    </div>`
}
