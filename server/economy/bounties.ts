/** Bounties: a member locks diamonds as the reward for a task, another takes it on, and the poster releases them. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { each, guildById, memberOf, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { guildCan, joinedGuild } from '../guilds/permissions.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'

/**
 * Stays in its guild's list from posting until approval or the end of the guild. Meanwhile its
 * reward is in nobody's balance, so whatever removes a bounty has to pay the reward out.
 */
interface Bounty {
  id: string
  text: string
  /** Diamonds that the poster paid already. */
  reward: number
  /**
   * The poster's id: they can't claim the bounty, may approve it, and come first for a refund.
   */
  by: string
  /** Nobody has taken it on yet. */
  open: boolean
  /**
   * Changes together with `open`: null while it is open, the taker's id afterwards.
   */
  claimBy: string | null
  at: string
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    bounties?: Bounty[]
  }
}

/**
 * Counts open bounties only; a claimed one makes room for another.
 */
const MOST = 10

/**
 * A missing guild, a missing list and an unknown id all give undefined, so one check covers them.
 */
const find = (guild: Guild | undefined, id: string) => guild?.bounties?.find((bounty) => bounty.id === id)

/** A task whose taker is gone is there for others. */
function reopen(world: World, userId: string) {
  // Paid bounties have left the list, so a match is one that still waits for approval.
  const isTheirs = ({ claimBy }: Bounty) => claimBy === userId
  const places = world.store.guilds.filter(({ bounties }) => bounties?.some(isTheirs))
  for (const guild of each(world, places))
    for (const bounty of guild.bounties?.filter(isTheirs) ?? []) Object.assign(bounty, { open: true, claimBy: null })
  world.save()
}

export function bounties(world: World) {
  const { http } = world
  world.when('accountErased', ({ userId }) => reopen(world, userId))
  world.when('guildDeleted', ({ guild }) => {
    // The reward goes to the poster even if someone has claimed the task. The taker gets it only
    // when the poster's account is gone, and with both gone it is paid to nobody.
    for (const { text: task, reward, by, claimBy } of guild.bounties ?? []) {
      const user = userById(world, by) ?? userById(world, claimBy ?? '')
      if (user) payDiamonds(world, user, reward, `refund:bounty:${task.slice(0, 40)}`)
    }
  })

  http.get('/api/guilds/:id/bounties', ({ me, params }) => ({
    bounties: (joinedGuild(world, me, params.id).bounties ?? []).map((bounty) => ({
      ...bounty,
      poster: userById(world, bounty.by)?.username ?? '?',
    })),
  }))

  http.post('/api/guilds/:id/bounties', { wallet: true }, ({ me, params, body }) => {
    const guild = joinedGuild(world, me, params.id)
    const given = fields(body)
    // The refusals come before the first change, so a refused request neither lists a bounty nor
    // costs anything.
    const task = text(given.text, 200) || refuse(400, 'text + reward required')
    // A request without a reward locks one diamond.
    const reward = whole(given.reward, 1, 100_000, 1)
    if (!canAfford(world, me, reward)) refuse(402, 'cannot lock that much')
    const board = guild.bounties ?? []
    if (board.filter(({ open }) => open).length >= MOST) refuse(422, `bounty board full (${MOST} open)`)
    const bounty: Bounty = { id: uid('bo'), text: task, reward, by: me.id, open: true, claimBy: null, at: now() }
    guild.bounties = [...board, bounty]
    chargeDiamonds(world, me, reward, `bounty-locked:${task.slice(0, 40)}`)
    return { ok: true, bounty: { id: bounty.id } }
  })

  http.post('/api/guilds/:id/bounties/:bid/claim', ({ me, params }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    if (!memberOf(guild, me.id)) refuse(403, 'members only')
    const bounty = find(guild, params.bid)
    // A bounty that is taken gets the same answer as an unknown one, so a second claim can't
    // replace the first taker.
    if (!bounty?.open) return refuse(404, 'not open')
    if (bounty.by === me.id) refuse(400, 'your own bounty')
    Object.assign(bounty, { open: false, claimBy: me.id })
    audit(world, guild.id, me.id, 'BOUNTY_CLAIM', bounty.id, bounty.text)
    return { ok: true, note: 'claimed — the poster approves to release the reward' }
  })

  http.post('/api/guilds/:id/bounties/:bid/approve', { wallet: true }, ({ me, params }) => {
    const guild = guildById(world, params.id)
    const bounty = find(guild, params.bid)
    const claimer = userById(world, bounty?.claimBy ?? '')
    // Approval needs a taker whose account still exists; an open bounty has none.
    if (!guild || !bounty || bounty.open || !claimer) return refuse(400, 'nothing to approve')
    if (bounty.by !== me.id && !guildCan(world, guild, me.id, 'MANAGE_MESSAGES')) refuse(403, 'poster or mods only')
    const { text: task, reward } = bounty
    // Removed before the payment, so that a repeated approval finds nothing left to pay.
    guild.bounties = guild.bounties?.filter((own) => own !== bounty)
    payDiamonds(world, claimer, reward, `bounty:${task.slice(0, 40)}`)
    // Tells the taker, not the approver, who may also be a moderator.
    world.emit(`user:${claimer.id}`, 'gift', { from: 'Bounty', amount: reward, note: task.slice(0, 60) })
    return { ok: true, paid: reward }
  })
}
