/** Pastimes: one person begins, and everyone in the call hears of it. */
import { html } from 'lit-html'
import type { Store } from '../../common/records/store.ts'
import { sendMessage } from '../messages/send.ts'
import { api, path } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { userPicker } from '../people/user-picker.ts'
import { nameOf } from '../people/users.ts'
import { call } from './call.ts'
import { callOffers } from './offers.ts'

/**
 * Shows a button for each pastime on offer and starts the one that is pressed. A press runs begin,
 * which tells the call through the socket if there is one, then launchActivity posts a message or,
 * for chess, creates a game over the API. pastimeHeard is the receiving side and turns such news
 * into a toast.
 */
type Pastime = Store['activities'][number]

/**
 * The game goes to the channel that is open on the page, not to the call's. Closing the picker
 * without a choice ends it silently.
 */
async function playChess() {
  const [opponentId] = await userPicker('♟️ Chess — challenge who?')
  if (!opponentId) return
  if (!S.channelId) return toast('♟️ Open a server channel first, then challenge from there')
  const where = path`/api/channels/${S.channelId}/game`
  if (await attempt(() => api('POST', where, { kind: 'chess', opponentId })))
    toast('♟️ Chess challenge posted — tap pieces to play (full rules: check, castling, en passant)')
}

const say = (text: string) => sendMessage(text, { typed: false })

function launchActivity({ id, name, glyph }: Pastime) {
  if (id === 'act_chess') return playChess()
  if (id === 'act_whiteboard') return say('🎨 Opened shared whiteboard — describe what to draw and everyone sketches!')
  return say(`${glyph} Started **${name}** — join voice to play!`)
}

/**
 * The news goes out before the launch, so the call hears of chess even if no opponent is picked
 * afterwards.
 */
function begin(pastime: Pastime) {
  if (call.channel) tell('activity', { channelId: call.channel, name: pastime.name })
  return launchActivity(pastime)
}

export const pastimeHeard = ({ name, from }: { name: string; from: string }) =>
  toast(`🎮 ${nameOf(from)} launched ${name} — join voice to play!`)

export const pastimeRow = () =>
  callOffers.show(
    ({ activities }) =>
      activities.map(
        (own) => html`
          <button type="button" class="small" title="Launch: ${own.name || 'activity'}" @click=${() => begin(own)}>${own.glyph || '🎮'} ${own.name || 'Activity'}</button>`,
      ),
    '',
  )
