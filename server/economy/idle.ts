/** Fishing and mining: a catch now and then, the rare ones worth a few diamonds. */
import { randomInt } from 'node:crypto'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { walletOf } from '../people/purse.ts'
import { earnAdd } from '../wallet/earning.ts'
import { questTick } from '../wallet/quests.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** The last catches of each game, newest last. */
    idleLog?: Record<'fish' | 'ore', string[]>
    /** When the household last tried each game, in epoch milliseconds. */
    idleCd?: Partial<Record<IdleGame, number>>
  }
}

export type IdleGame = 'fish' | 'mine'

/** What there is to catch, the rarest last, and what the two rarest are worth. */
const GAMES = {
  fish: {
    log: 'fish',
    pause: 60_000,
    finds: [
      ...[
        '🥾 old boot',
        '🐟 sardine',
        '🐠 clownfish',
        '🦐 shrimp',
        '🐙 octopus',
        '🦑 squid',
        '🐋 WHALE!',
        '💎 gemfish!!',
      ],
    ],
    pay: [5, 25],
  },
  mine: {
    log: 'ore',
    pause: 120_000,
    finds: ['🪨 pebble', '⛏️ copper', '🥈 silver', '🥇 gold', '💠 crystal', '💎 DIAMOND!!'],
    pay: [10, 40],
  },
} as const satisfies Record<IdleGame, object>

const KEPT = 30

/** The place of a catch in its table: two in a hundred are the rarest, eight the second rarest. */
function draw(length: number) {
  const chance = randomInt(100)
  if (chance < 2) return length - 1
  return chance < 10 ? length - 2 : randomInt(length - 2)
}

export function idleRun(world: World, userId: string, kind: IdleGame) {
  const user = userById(world, userId)
  if (!user) return undefined
  const { log, pause, finds, pay } = GAMES[kind]
  const holder = walletOf(world, user)
  if (Date.now() - (holder.idleCd?.[kind] ?? 0) < pause) return { wait: true as const }
  holder.idleCd = { ...holder.idleCd, [kind]: Date.now() }
  const place = draw(finds.length)
  const got = finds[place] ?? finds[0]
  const { fish = [], ore = [] } = user.idleLog ?? {}
  const kept = { fish, ore }
  user.idleLog = { ...kept, [log]: [...kept[log], got].slice(-KEPT) }
  const bonus = earnAdd(world, user, pay[place - finds.length + 2] ?? 0)
  questTick(world, userId, 'idle')
  return { got, bonus }
}
