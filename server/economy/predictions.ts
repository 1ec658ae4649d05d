/** Predictions: members bet on how something ends, and those who were right share what everyone staked. */
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { guildById, memberOf, userById } from '../core/look-ups.ts'
import { fields, text, texts, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { guildCan, guildFor, joinedGuild } from '../guilds/permissions.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { sayIn } from './announcing.ts'

/**
 * One stake. Someone who bets twice has two of these, and each is paid by itself.
 */
interface Bet {
  uid: string
  /** The option's place among the options. */
  idx: number
  amt: number
}

interface Prediction {
  id: string
  text: string
  options: string[]
  /** When bets close, in epoch milliseconds. */
  endsAt: number
  /**
   * Kept after resolving, because the announced pot is summed from it; the list route sends only
   * the caller's own total.
   */
  bets: Bet[]
  /** The winning option's place, once it is known. */
  resolved: number | null
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    /**
     * Missing until the first prediction is made, so readers fall back to an empty list.
     */
    preds?: Prediction[]
  }
}

const MOST = 5
const MINUTE = 60_000

const sum = (bets: readonly Bet[]) => bets.reduce((total, { amt }) => total + amt, 0)

/** The option that a request names, which must be one of them. */
const optionIn = ({ options }: Prediction, value: unknown) => {
  // Only numbers and non-blank strings are converted, since Number would turn null or '' into 0
  // and so pick the first option. -1, 0.5 and NaN are not indexes of the array and end as
  // undefined.
  const option = typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) : -1
  return option in options ? option : undefined
}

/** Shares the pot among the winning bets of those who are still there, and answers how many that were. */
function payOut(world: World, { text: question, bets }: Prediction, option: number) {
  // Bets of erased users leave the winning side but stay in the pot, so their part goes to the
  // other winners.
  const won = bets.filter(({ uid: id, idx }) => idx === option && userById(world, id))
  const [pot, staked] = [sum(bets), sum(won)]
  for (const { uid: id, amt } of won) {
    const user = userById(world, id)
    // Rounded down, so the shares never exceed the pot: of 1,000 with 300 and 400 staked on the
    // right option, 428 and 571 are paid and 1 is left over. With no winning bets the loop doesn't
    // run, so nothing is divided by 0.
    const share = Math.floor((pot * amt) / staked)
    if (user) payDiamonds(world, user, share, `prediction:${question.slice(0, 40)}`)
  }
  return won.length
}

export function predictions(world: World) {
  const { http } = world
  // Stakes were taken when the bets were made, so an open prediction gives each back in full when
  // its guild goes; a resolved one has already paid out.
  world.when('guildDeleted', ({ guild }) => {
    for (const { text: question, bets, resolved } of guild.preds ?? [])
      for (const { uid: id, amt } of resolved === null ? bets : []) {
        const user = userById(world, id)
        if (user) payDiamonds(world, user, amt, `refund:prediction:${question.slice(0, 40)}`)
      }
  })

  http.get('/api/guilds/:id/preds', ({ me, params }) => ({
    preds: (joinedGuild(world, me, params.id).preds ?? []).map(({ bets, ...prediction }) => ({
      ...prediction,
      mine: sum(bets.filter(({ uid: id }) => id === me.id)),
    })),
  }))

  http.post('/api/guilds/:id/preds', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_MESSAGES')
    const given = fields(body)
    const question = text(given.text, 200)
    const options = texts(given.options, 100, 40).slice(0, 4)
    if (!question || options.length < 2) refuse(400, 'text + 2-4 options required')
    const known = guild.preds ?? []
    if (known.filter(({ resolved }) => resolved === null).length >= MOST) refuse(422, `${MOST} live predictions max`)
    // A result of 0 falls through to a day of 1,440 minutes, and any other below 5, such as -1,
    // becomes 5.
    const minutes = Math.max(5, whole(given.minutes, -1, 10_080, 0) || 1_440)
    const id = uid('pr')
    const endsAt = Date.now() + minutes * MINUTE
    guild.preds = [...known, { id, text: question, options, endsAt, bets: [], resolved: null }]
    world.save()
    return { ok: true, id }
  })

  // Finds only unresolved predictions. The closing time is left to the bet route, since resolving
  // has to work after it.
  const find = (guildId: string, id: string) => {
    const guild = guildById(world, guildId)
    const prediction = guild?.preds?.find((own) => own.id === id)
    return prediction?.resolved === null && guild ? { guild, prediction } : undefined
  }

  http.post('/api/guilds/:id/preds/:pid/bet', { wallet: true }, ({ me, params, body }) => {
    const { guild, prediction } = find(params.id, params.pid) ?? refuse(400, 'not open')
    if (Date.now() > prediction.endsAt) refuse(400, 'not open')
    if (!memberOf(guild, me.id)) refuse(403, 'not a member')
    const given = fields(body)
    const idx = optionIn(prediction, given.option) ?? refuse(400, 'option + amount required')
    const amt = whole(given.amount, 1, 25_000, 1)
    // Checked before the bet is recorded, as the push comes ahead of the charge.
    if (!canAfford(world, me, amt)) refuse(402, 'cannot cover that bet')
    prediction.bets.push({ uid: me.id, idx, amt })
    chargeDiamonds(world, me, amt, `bet:${prediction.text.slice(0, 40)}`)
    return { ok: true }
  })

  http.post('/api/guilds/:id/preds/:pid/resolve', { wallet: true }, ({ me, params, body }) => {
    const { guild, prediction } = find(params.id, params.pid) ?? refuse(400, 'nothing to resolve')
    if (!guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'mods only')
    const option = optionIn(prediction, fields(body).option) ?? refuse(400, 'pick the winning option')
    // Set before the payout, so a second resolve finds nothing open and the pot can't be paid
    // twice.
    prediction.resolved = option
    const winners = payOut(world, prediction, option)
    world.save()
    const outcome = winners ? `${winners} winner${winners > 1 ? 's' : ''}` : 'nobody picked it — house keeps it'
    const pot = `(💎${sum(prediction.bets)} pot, ${outcome})`
    sayIn(world, guild, `🔮 Resolved: **${prediction.text}** → **${prediction.options[option]}** ${pot}`)
    return { ok: true }
  })
}
