/** A guild's audit log: who did what, newest first. */
import { guildLevel } from '../../common/levels.ts'
import { now, uid } from '../core/ids.ts'
import { guildById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

/** Higher levels remember more. */
const capacity = (level: number) => 300 + 5 * level

/** Acts of the system have the actor `auto`. Acts that belong to no guild are not kept. */
export function audit(world: World, guildId: string, actorId: string, action: string, target: string, detail = '') {
  const guild = guildById(world, guildId)
  if (!guild) return
  const entry = {
    id: uid('al'),
    actorId,
    action,
    target: target.slice(0, 200),
    detail: detail.slice(0, 500),
    at: now(),
  }
  guild.auditLog.unshift(entry)
  guild.auditLog.length = Math.min(guild.auditLog.length, capacity(guildLevel(guild)))
  world.save()
}
