/** What stands in place of a guild that owes its rent: how much it is, and the ways to open it again. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { isLocked } from './hosting-lock.ts'
import { refreshGuilds } from './lists.ts'
import { reopenGuild } from './open.ts'

/**
 * Draws the card for a guild that owes hosting and runs its two buttons. Both refresh the guilds
 * first and then judge the lock from the shared state, not from the guild that the card was drawn
 * with. A takeover goes further before that: it asks for the price, has it confirmed, and only
 * then posts the payment.
 */
interface Hosting {
  takeover: { eligible: false; reason?: string } | { eligible: true; price: number }
}

/**
 * The person may have gone elsewhere while a request ran, so only the guild that is still open is
 * reopened. Gives false or the promise of opening, which recheck reads as a plain yes or no
 * without waiting for it.
 */
const openAgain = (id: string) => S.guildId === id && !isLocked(S.activeGuild) && reopenGuild(id)

async function recheck({ id }: GuildView, button: EventTarget | null) {
  await attempt(refreshGuilds, button)
  if (openAgain(id)) toast('🔓 Bill clear — welcome back')
}

async function takeOver({ id, name }: GuildView, button: EventTarget | null) {
  const hosting = await attempt(() => api<Hosting>('GET', path`/api/guilds/${id}/hosting`), button)
  if (!hosting) return
  const { takeover } = hosting
  if (!takeover.eligible) return toast(`⚠️ Takeover unavailable: ${takeover.reason || 'nope'}`)
  const words = html`Pay <b>💎${takeover.price.toLocaleString()}</b> (debt + a month) and become host of <b>${name}</b>?`
  if (!(await confirmModal('Take over hosting?', words, 'Take over'))) return
  const answer = await attempt(() => api<{ balance: number }>('POST', path`/api/guilds/${id}/takeover`), button)
  if (!answer) return
  // The takeover has gone through by now, so a failed refresh must not hide the message about the
  // new balance.
  await refreshGuilds().catch(() => {})
  toast(`👑 You are the host now — balance 💎${answer.balance.toLocaleString()}`)
  openAgain(id)
}

export const lockCard = (guild: GuildView) => html`
  <div class="empty">
    ${icon('lock')}
    <b>${guild.name} is locked — 💎${guild.hostingDebt?.toLocaleString()} hosting owed.</b>
    <p>Nobody can read, post, or voice here until the bill clears. The host/co-host can pay it. Host gone? Any member can pay the debt + a month and <b>take over as host</b>.</p>
    <button type="button" class="main small" @click=${({ currentTarget }: Event) => takeOver(guild, currentTarget)}>${icon('crown')}Take over hosting</button>
    <button type="button" class="small" @click=${({ currentTarget }: Event) => recheck(guild, currentTarget)}>${icon('retry')}Recheck bill</button>
  </div>`
