/** The raid shield: while a wave of strangers is on, a guild closes as far as its moderators say. */
import { fields } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from './audit.ts'
import { moderated } from './moderation.ts'
import { tellGuild } from './view.ts'

const HIGHEST = 3
/** From here on only moderators write; at the highest nobody joins either. */
const LOCKS_FROM = 2

function levelOf({ level, off }: Readonly<Record<string, unknown>>) {
  if (level === undefined) return off === true ? 0 : LOCKS_FROM
  const number = Number(typeof level === 'object' ? 0 : level)
  return Math.min(HIGHEST, Math.max(0, number || 0))
}

export function raidShield(world: World) {
  world.http.post('/api/guilds/:id/raidlock', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const raidLevel = levelOf(fields(body))
    const raidLock = raidLevel >= LOCKS_FROM
    Object.assign(guild, { raidLevel, raidLock })
    audit(world, guild.id, me.id, raidLevel ? 'RAID_LOCK' : 'RAID_UNLOCK', guild.id, `level ${raidLevel}`)
    tellGuild(world, guild)
    return { ok: true, raidLock, raidLevel }
  })
}
