/** Where people look for bots: the world's own, and those that guilds made and share. */
import { randomInt } from 'node:crypto'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { ensureUserFields } from '../people/user.ts'
import { BOT_CATALOG, BOT_COMMAND_LEVELS, BOT_USERS, botMinLevel } from './catalogue.ts'
import { accountLevel } from './clearance.ts'

/** What a bot answers to whoever writes a text that holds the match. */
export interface Trigger {
  match: string
  reply: string
}

/** A bot that a guild made, under the code by which others install it. */
export interface SharedBot {
  code: string
  name: string
  triggers: Trigger[]
  by: string
  byName?: string
  fromGuild?: string
  at: string
  installs?: number
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Newest last, at most 200. */
    botCodes?: readonly SharedBot[]
  }
}

/** Without letters and digits that look alike. */
const LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'

export const botCode = () => `BMB-${Array.from({ length: 6 }, () => LETTERS[randomInt(LETTERS.length)]).join('')}`

function seedBots(world: World) {
  const missing = BOT_USERS.filter(({ id }) => !userById(world, id))
  for (const bot of missing)
    add(world.store.users, ensureUserFields(world, { ...bot, discriminator: '0007', createdAt: now() }))
  if (missing.length) world.save()
}

export function botDirectory(world: World) {
  const { http } = world
  world.when('loaded', () => seedBots(world))

  http.get('/api/bots', ({ me }) => ({
    bots: BOT_CATALOG.filter((bot) => botMinLevel(bot) >= accountLevel(world, me.id)),
    levels: BOT_COMMAND_LEVELS,
  }))

  http.get('/api/custombots/directory', () => ({
    bots: (world.store.botCodes ?? [])
      .toReversed()
      .slice(0, 100)
      .map(({ code, name, triggers, byName = '?', fromGuild = '', installs = 0, at }) => ({
        ...{ code, name, triggers: triggers.length },
        ...{ byName, fromGuild, installs, at },
      })),
  }))
}
