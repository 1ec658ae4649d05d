/** Games that moderators hold in a channel. */
import type { GuildChannel } from '../../../common/records/guild.ts'
import { api, path } from '../../page/api.ts'
import { confirmModal, inputModal } from '../../page/dialogs.ts'
import type { CtxMenuItem } from '../../page/menu.ts'
import { attempt, toast } from '../../page/notices.ts'
import { type ClientMessage, S } from '../../page/state.ts'
import { guildCan } from '../../places/rights.ts'

async function startTrivia(channelId: string) {
  const words = 'Post a question — first exact reply wins 5💎 (2 min).'
  if (!(await confirmModal('Trivia night?', words, 'Start'))) return
  if (await attempt(() => api('POST', path`/api/channels/${channelId}/trivia`))) toast('🧠 Question posted')
}

async function startBattle(channelId: string) {
  const typed = await inputModal('Art battle', 'Theme (entries = image replies, ⭐ votes decide):', 'Cyber sunset')
  const prompt = typed?.trim().slice(0, 200)
  if (!prompt) return
  if (await attempt(() => api('POST', path`/api/channels/${channelId}/battle`, { prompt }))) toast('🎨 Battle posted')
}

/** What a channel's menu offers to its moderators. */
export const channelGames = ({ id }: GuildChannel): CtxMenuItem[] =>
  guildCan(S.activeGuild, 'MANAGE_MESSAGES')
    ? [
        { icon: '🧠', label: 'Start trivia…', fn: () => startTrivia(id) },
        { icon: '🎨', label: 'Start art battle…', fn: () => startBattle(id) },
      ]
    : []

export const canEndBattle = ({ battle }: ClientMessage) =>
  !!battle && !battle.done && (battle.by === S.user?.id || guildCan(S.activeGuild, 'MANAGE_MESSAGES'))

export async function endBattle({ id }: ClientMessage) {
  const words = 'Tally ⭐ votes on image replies and crown the winner.'
  if (!(await confirmModal('End art battle?', words, 'End it'))) return
  const answer = await attempt(() => api<{ winner: string | null }>('POST', path`/api/messages/${id}/battle-end`))
  if (answer) toast(answer.winner ? '🏆 Winner crowned' : '🏆 Battle over — no voted entries')
}
