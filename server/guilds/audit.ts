/** A guild's audit log: who did what, newest first. */
import { limitsOf } from '../../common/levels.ts'
import { now, uid } from '../core/ids.ts'
import { guildById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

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
  guild.auditLog.length = Math.min(guild.auditLog.length, limitsOf(guild).audit)
  world.save()
}
