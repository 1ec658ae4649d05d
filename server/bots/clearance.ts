/** Who may give bots which orders. */
import type { World } from '../core/world.ts'
import { ownerCommandsOf } from '../people/seats.ts'
import { isFounder, isStaff } from '../people/staff.ts'
import { BOT_COMMAND_LEVELS } from './catalogue.ts'

const LEVEL_NAMES = ['', 'Owner', 'Co-Owner', 'Everyone'] as const

/** Whose orders bots take from someone: 1 the founder's, 2 a co-owner's, 3 everyone's. */
export const accountLevel = (world: World, userId: string) =>
  isFounder(world, userId) ? 1 : isStaff(world, userId) ? 2 : 3

const levelOf = (command: string) => BOT_COMMAND_LEVELS[command] ?? 3

/** The founder can let a co-owner give some of the founder's orders as well. */
export function canUseBotCmd(world: World, userId: string, command: string) {
  const level = accountLevel(world, userId)
  return level <= levelOf(command) || (level === 2 && ownerCommandsOf(world, userId).includes(command))
}

export const botDenyLine = (command: string) =>
  levelOf(command) === 1
    ? `🔒 **${command}** is Owner-only. Co-owners: ask the founder for access (Team tab).`
    : `🔒 **${command}** needs ${LEVEL_NAMES[levelOf(command)]} clearance or higher.`
