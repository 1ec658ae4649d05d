/** Trades: perks change hands an hour after the offer, once the other side agreed, for diamonds or for nothing. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { html } from '../core/markup.ts'
import { fields, text, texts, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { chargeDiamonds } from '../wallet/spending.ts'

interface Trade {
  id: string
  from: string
  to: string
  /** Perks of the sender. */
  give: string[]
  /** What the receiver pays for them. */
  wantDiamonds: number
  /** The receiver agreed. */
  accepted?: true
  /**
   * Starts as pending and leaves that once: cancelling and carrying out both ask for pending, so
   * the other three are final.
   */
  status: 'pending' | 'cancelled' | 'failed' | 'done'
  /** Epoch milliseconds. */
  executeAt: number
  at: string
}

declare module '../../common/records/store.ts' {
  interface Store {
    trades?: Trade[]
  }
}

/**
 * Counted from the offer, not from the agreement: one accepted after 90 minutes goes through at
 * the next run.
 */
const HOUR = 60 * 60 * 1_000
const MOST_PENDING = 5
const MOST_SHOWN = 20
const MOST_DIAMONDS = 500_000

const isSoulbound = (id: string) => id.startsWith('class_') || id.startsWith('badge_early')
const isDue = ({ status, accepted, executeAt }: Trade) => status === 'pending' && !!accepted && executeAt <= Date.now()
const owns = ({ entitlements }: User, ids: readonly string[]) => ids.every((id) => entitlements.includes(id))

/** Moves the perks, and the diamonds the other way; a trade that can't be honoured any more fails whole. */
function carryOut(world: World, tradeId: string) {
  // Either side may have called it off while the purse was busy.
  const due = world.store.trades?.find((own) => own.id === tradeId && isDue(own))
  if (!due) return
  const trade = world.handOut(due)
  const { give, wantDiamonds: price } = trade
  const [from, to] = [userById(world, trade.from), userById(world, trade.to)]
  // Taken as failed until the checks below pass, so the early return leaves a final status and the
  // trade isn't tried again.
  trade.status = 'failed'
  world.save()
  // Ownership and balance are looked at here because an offer sets nothing aside: either may have
  // changed during the hour.
  if (!from || !to || !owns(from, give) || balanceOf(world, to) < price) return
  trade.status = 'done'
  from.entitlements = from.entitlements.filter((id) => !give.includes(id))
  // A receiver who had the perk already keeps one of it, and still pays.
  to.entitlements = [...new Set([...to.entitlements, ...give])]
  // A price of zero leaves both wallets without an entry.
  if (price) {
    payDiamonds(world, from, price, `trade:${to.username}`)
    chargeDiamonds(world, to, price, `trade:${from.username}`)
  }
  for (const { id, entitlements } of [from, to]) world.emit(`user:${id}`, 'perks', { entitlements })
}

export function trades(world: World) {
  const { http } = world
  // Read anew at each call, because a new offer replaces the array instead of adding to it.
  const all = () => world.store.trades ?? []

  world.every('trades', 60_000, async () => {
    // The lock is the receiver's, whose balance is checked and then charged. Passing the id makes
    // carryOut find the trade again after the wait.
    for (const { id, to } of all().filter(isDue))
      await withWalletLock(world, to, () => attempt(world, 'trade', () => carryOut(world, id)))
  })

  http.get('/api/trades', ({ me }) => {
    const nameOf = (id: string) => userById(world, id)?.username ?? '?'
    // Settled trades are among them, and the latest twenty of both directions together are shown.
    const mine = all().filter(({ from, to }) => from === me.id || to === me.id)
    return {
      trades: mine
        .slice(-MOST_SHOWN)
        .map((trade) => ({ ...trade, fromName: nameOf(trade.from), toName: nameOf(trade.to) })),
    }
  })

  http.post('/api/trades', ({ me, body }) => {
    const given = fields(body)
    const to = userById(world, text(given.to, 64))
    if (!to || to.bot || to.id === me.id) return refuse(400, 'pick a real trading partner')
    const give = texts(given.give, 3, 100)
    if (!give.length) refuse(400, 'offer at least one perk')
    for (const id of give) {
      if (!me.entitlements.includes(id)) refuse(400, `you do not own ${id}`)
      if (isSoulbound(id)) refuse(400, `${id} is soulbound`)
    }
    // Accepted offers count until they are carried out, as they are still pending.
    const pending = all().filter(({ from, status }) => from === me.id && status === 'pending')
    if (pending.length >= MOST_PENDING) refuse(422, `${MOST_PENDING} pending offers max`)
    const trade: Trade = {
      id: uid('tr'),
      from: me.id,
      to: to.id,
      give,
      wantDiamonds: whole(given.wantDiamonds, 0, MOST_DIAMONDS, 0),
      status: 'pending',
      executeAt: Date.now() + HOUR,
      at: now(),
    }
    world.store.trades = [...all(), trade]
    world.save()
    const words = `🔄 Trade offer from <b>${html(me.username)}</b> — check 💎 wallet → Trades`
    world.emit(`user:${to.id}`, 'toast', { text: words })
    return { ok: true, id: trade.id, note: 'executes in 1h unless cancelled (fraud-review window)' }
  })

  /** An offer that is still open, for one of its sides. */
  const pendingOf = (me: User, id: string) => {
    // An unknown id and a settled trade get the same answer; a stranger to an open trade is told
    // it isn't theirs.
    const trade = all().find((own) => own.id === id && own.status === 'pending') ?? refuse(404, 'not pending')
    return trade.from === me.id || trade.to === me.id ? world.handOut(trade) : refuse(403, 'not yours')
  }

  http.post('/api/trades/:tid/cancel', ({ me, params }) => {
    // Either side may do this, also after acceptance, as long as the trade hasn't been carried
    // out.
    pendingOf(me, params.tid).status = 'cancelled'
    world.save()
    return { ok: true }
  })

  http.post('/api/trades/:tid/accept', ({ me, params }) => {
    const trade = pendingOf(me, params.tid)
    if (trade.to !== me.id) refuse(403, 'the other side accepts')
    // Sets a mark and moves nothing: ownership and balance are looked at when the trade is due.
    trade.accepted = true
    world.save()
    return { ok: true }
  })
}
