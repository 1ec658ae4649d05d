/** Raffles: tickets fill a pot, and a draw that anyone can check gives all of it to one who bought one. */
import { createHash } from 'node:crypto'
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { each, guildById, memberOf, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { joinedGuild } from '../guilds/permissions.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { sayIn } from './announcing.ts'

interface Raffle {
  id: string
  prize: string
  /** The price of a ticket. The first one is the poster's, who takes no part by it. */
  cost: number
  /**
   * Cost times one more than the tickets sold: the poster's payment opens it, and each entry adds
   * the same again.
   */
  pot: number
  /** Epoch milliseconds. */
  endsAt: number
  /** Ids of those who bought a ticket, in that order; once it is drawn, of those among whom it was. */
  entries: string[]
  by: string
  done: boolean
  /**
   * The name as it was at the draw, so a later change of name doesn't reach it. Stays unset when
   * there was no winner.
   */
  winnerName?: string
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    raffles?: Raffle[]
  }
}

const MOST = 5
const MINUTE = 60_000

/** What decides the draw: nobody can know it before the last ticket is sold, and everybody can work it out after. */
export const raffleSeed = (id: string, endsAt: number, entries: readonly string[]) =>
  createHash('sha256').update(`${id}|${endsAt}|${entries.toSorted().join()}`).digest('hex')

const isDue = ({ done, endsAt }: Raffle) => !done && endsAt <= Date.now()

/**
 * Marks the raffle done first, so isDue no longer matches it. Buyers whose account is gone drop
 * out of the entries, while what they paid stays in the pot.
 */
function draw(world: World, guild: Guild, raffle: Raffle) {
  raffle.done = true
  const entrants = raffle.entries.map((id) => userById(world, id)).filter((user) => !!user)
  raffle.entries = entrants.map(({ id }) => id)
  const { id, prize, pot, endsAt, entries } = raffle
  const seed = raffleSeed(id, endsAt, entries)
  // The seed is made from sorted ids, but the index counts in order of purchase. If the first
  // eight hex digits are 0000000a, that is 10, and among three entrants 10 % 3 = 1 picks the
  // second buyer.
  const winner = entrants[Number.parseInt(seed.slice(0, 8), 16) % entrants.length]
  world.save()
  // Without entrants the remainder by zero is NaN, which finds no winner, so the pot is paid to
  // nobody.
  if (!winner) return sayIn(world, guild, `🎟️ Raffle over — no entries for **${prize}**.`)
  raffle.winnerName = winner.username
  payDiamonds(world, winner, pot, `raffle:${prize.slice(0, 40)}`)
  const proof = `(💎${pot} pot, seed \`${seed.slice(0, 12)}…\`)`
  sayIn(world, guild, `🎟️ Raffle over — **${winner.username}** wins **${prize}** ${proof}!`)
}

/**
 * Gives back the ticket price to each payer: at a cost of 10 with three entries, four payments of
 * 10 make up the pot of 40. A poster who also bought a ticket is in the list twice and gets both
 * back.
 */
function refund(world: World, { prize, cost, entries, by }: Raffle) {
  for (const userId of [by, ...entries]) {
    const user = userById(world, userId)
    if (user) payDiamonds(world, user, cost, `refund:raffle:${prize.slice(0, 40)}`)
  }
}

export function raffles(world: World) {
  const { http } = world
  world.when('guildDeleted', ({ guild }) => {
    // Refunding a raffle that was drawn would pay out again what its winner already got.
    for (const raffle of guild.raffles ?? []) if (!raffle.done) refund(world, raffle)
  })

  world.every('raffles', MINUTE, () => {
    const due = world.store.guilds.filter(({ raffles }) => raffles?.some(isDue))
    for (const guild of each(world, due))
      for (const raffle of guild.raffles?.filter(isDue) ?? [])
        attempt(world, 'raffle', () => draw(world, guild, raffle))
  })

  // The ids of the poster and the buyers are left out; members see how many entered.
  http.get('/api/guilds/:id/raffles', ({ me, params }) => ({
    raffles: (joinedGuild(world, me, params.id).raffles ?? []).map(({ by, entries, winnerName, ...raffle }) => ({
      ...raffle,
      entries: entries.length,
      winner: winnerName ?? null,
    })),
  }))

  http.post('/api/guilds/:id/raffles', { wallet: true }, ({ me, params, body }) => {
    const guild = joinedGuild(world, me, params.id)
    const given = fields(body)
    const prize = text(given.prize, 120) || refuse(400, 'prize required')
    // Zero falls back to 10 and a negative number is raised to 1. Minutes work alike, with a day
    // for zero and 10 as the least.
    const cost = Math.max(1, whole(given.cost, -1, 5_000, 0) || 10)
    const minutes = Math.max(10, whole(given.minutes, -1, 10_080, 0) || 1_440)
    const known = guild.raffles ?? []
    if (known.filter(({ done }) => !done).length >= MOST) refuse(422, `${MOST} live raffles max`)
    if (!canAfford(world, me, cost)) refuse(402, 'cannot lock the pot')
    const id = uid('rf')
    const endsAt = Date.now() + minutes * MINUTE
    guild.raffles = [...known, { id, prize, cost, pot: cost, endsAt, entries: [], by: me.id, done: false }]
    chargeDiamonds(world, me, cost, `raffle-pot:${prize.slice(0, 40)}`)
    return { ok: true, id }
  })

  http.post('/api/guilds/:id/raffles/:rid/enter', { wallet: true }, ({ me, params }) => {
    const guild = guildById(world, params.id)
    const raffle = guild?.raffles?.find(({ id }) => id === params.rid)
    // The time counts as well as the flag, as the draw waits for the next run of the timer.
    if (!guild || !raffle || raffle.done || Date.now() > raffle.endsAt) return refuse(400, 'not open')
    if (!memberOf(guild, me.id)) refuse(403, 'not a member')
    // One ticket each, so nobody is in the draw twice.
    if (raffle.entries.includes(me.id)) refuse(400, 'already entered')
    if (!canAfford(world, me, raffle.cost)) refuse(402, 'cannot afford the ticket')
    raffle.pot += raffle.cost
    raffle.entries.push(me.id)
    chargeDiamonds(world, me, raffle.cost, `raffle-ticket:${raffle.prize.slice(0, 40)}`)
    return { ok: true, pot: raffle.pot }
  })
}
