/** Games that moderators hold in a channel. */
import type { GuildChannel } from '../../../common/records/guild.ts'
import { api, path } from '../../page/api.ts'
import { confirmModal, inputModal } from '../../page/dialogs.ts'
import type { CtxMenuItem } from '../../page/menu.ts'
import { attempt, toast } from '../../page/notices.ts'
import { type ClientMessage, ent, S } from '../../page/state.ts'
import { guildOf } from '../../places/find.ts'
import { guildCan } from '../../places/rights.ts'

/**
 * Three prompts lead to one request. An empty prize or duration ends it, but the role gate is
 * optional: nothing given there leaves the giveaway open to everyone.
 */
async function startGiveaway(channelId: string) {
  const prize = (await inputModal('Giveaway prize', 'What is up for grabs?'))?.trim().slice(0, 120)
  if (!prize) return
  // In minutes: 43,200 are 30 days, 10,080 are 7.
  const longest = ent().includes('give_plus') ? 43_200 : 10_080
  const typed = await inputModal('Duration', `Minutes until the draw (max ${longest}):`, '60')
  if (!typed?.trim()) return
  const gate = await inputModal('Role gate (optional)', 'Required role name, or blank for everyone:')
  const name = gate?.trim().toLowerCase()
  // Names are compared trimmed and without case, so 'vip' finds 'VIP'; among equal names the first
  // role wins. A name that matches none doesn't stop the giveaway, it only drops the gate.
  const role = name ? guildOf(channelId)?.roles.find((own) => own.name.toLowerCase() === name) : undefined
  if (name && !role) toast('⚠️ No such role — starting open to everyone')
  // Words that are no number, and 0, become 60 minutes; '90' stays 90. Without a role, reqRole is
  // sent empty.
  const given = { prize, minutes: Number(typed) || 60, reqRole: role?.id ?? '' }
  if (await attempt(() => api('POST', path`/api/channels/${channelId}/giveaway`, given)))
    toast('🎉 Giveaway live — react 🎉 to enter')
}

async function startTrivia(channelId: string) {
  const words = 'Post a question — first exact reply wins 5💎 (2 min).'
  if (!(await confirmModal('Trivia night?', words, 'Start'))) return
  if (await attempt(() => api('POST', path`/api/channels/${channelId}/trivia`))) toast('🧠 Question posted')
}

async function startBattle(channelId: string) {
  const typed = await inputModal('Art battle', 'Theme (entries = image replies, ⭐ votes decide):', 'Cyber sunset')
  // The trim comes before the cut, so outer spaces don't use up the 200 characters.
  const prompt = typed?.trim().slice(0, 200)
  if (!prompt) return
  if (await attempt(() => api('POST', path`/api/channels/${channelId}/battle`, { prompt }))) toast('🎨 Battle posted')
}

/** What a channel's menu offers to its moderators. */
export const channelGames = ({ id }: GuildChannel): CtxMenuItem[] =>
  guildCan(S.activeGuild, 'MANAGE_MESSAGES')
    ? [
        { icon: '🎉', label: 'Start giveaway…', fn: () => startGiveaway(id) },
        { icon: '🧠', label: 'Start trivia…', fn: () => startTrivia(id) },
        { icon: '🎨', label: 'Start art battle…', fn: () => startBattle(id) },
      ]
    : []

/**
 * The person whose id is in battle.by needs no right for it, others need MANAGE_MESSAGES in the
 * active guild. A battle that is done can't be ended again.
 */
export const canEndBattle = ({ battle }: ClientMessage) =>
  !!battle && !battle.done && (battle.by === S.user?.id || guildCan(S.activeGuild, 'MANAGE_MESSAGES'))

export async function endBattle({ id }: ClientMessage) {
  const words = 'Tally ⭐ votes on image replies and crown the winner.'
  if (!(await confirmModal('End art battle?', words, 'End it'))) return
  const answer = await attempt(() => api<{ winner: string | null }>('POST', path`/api/messages/${id}/battle-end`))
  // The answer and its winner are checked apart: without an answer nothing is said here, while a
  // null winner means that no entry had votes.
  if (answer) toast(answer.winner ? '🏆 Winner crowned' : '🏆 Battle over — no voted entries')
}
