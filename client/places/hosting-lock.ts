/** Guilds that owe their rent: nobody but their hosts and the world's staff gets in until it is paid. */
import type { GuildView } from '../../common/records/guild.ts'
import { S } from '../page/state.ts'
import { isStaff } from './rights.ts'

export const isLocked = (guild: GuildView | undefined) =>
  !!guild && (guild.hostingDebt ?? 0) > 0 && ![guild.ownerId, guild.cohostId].includes(S.user?.id ?? '') && !isStaff()
