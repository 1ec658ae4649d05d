/** A guild's rent: who is free of it, and what an unpaid bill locks. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { headquarters } from './members.ts'

/** What it costs to be private again after a month that was not paid. */
export const HOSTING_REPRIVATE_FEE = 312_500

export const hostingExempt = (world: World, guild: Guild) =>
  guild === headquarters(world) || isStaff(world, guild.ownerId)

export const hostingLocked = (world: World, guild: Guild) =>
  (guild.hostingDebt ?? 0) > 0 && !hostingExempt(world, guild)

/** Whether someone may use a guild's channels: while a bill is open, only those who can settle it. */
export const hostingLockPass = (world: World, guild: Guild, userId: string) =>
  !hostingLocked(world, guild) || userId === guild.ownerId || userId === guild.cohostId || isStaff(world, userId)

export function checkHosting(world: World, guild: Guild, userId: string) {
  if (hostingLockPass(world, guild, userId)) return
  const text = 'hosting locked 🔒 — clear the bill in Server Settings (or take over hosting)'
  refuse(403, text, { locked: true, debt: guild.hostingDebt ?? 0 })
}

/** Whether people who are not in it find a guild: it wants to be found, and its rent is paid. */
export const hubVisible = (world: World, guild: Guild) =>
  guild.discoverable && !guild.private && !hostingLocked(world, guild)
