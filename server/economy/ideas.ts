/** Ideas for the shop: people suggest items, vote for them and lift them with diamonds. */
import { monthKey } from '../../common/calendar.ts'
import type { User } from '../../common/records/user.ts'
import { IDEA_KINDS, type ShopIdea } from '../../common/shop-ideas.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { isStaff, UNLIMITED } from '../people/staff.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { makeIdeaPerk } from './idea-perks.ts'

/**
 * The cut comes after ranking, so ideas below the first 200 stay stored and can still be found by
 * id.
 */
const MOST_SHOWN = 200
const MOST_OPEN = 10
/**
 * Counted over all ideas together within one month, not for each idea.
 */
const MOST_MONTHLY = 2_000
const STATUSES = ['open', 'picked', 'made'] as const

/** What someone gave to an idea so far. */
function givenBy({ funders }: ShopIdea, userId: string) {
  // An entry may be a plain number, which tells nothing of months: 300 reads as a total of 300
  // with no monthly part. It is refunded in full, but doesn't count towards this month.
  const given = funders?.[userId] ?? 0
  return typeof given === 'number' ? { total: given, monthly: {} } : given
}

/**
 * A month without gifts has no key and counts as 0.
 */
const thisMonth = (idea: ShopIdea, userId: string) => givenBy(idea, userId).monthly[monthKey()] ?? 0

/** Legends' ideas first, then what people gave most to, then what most want, then the newest. */
const byRank = (a: ShopIdea, b: ShopIdea) =>
  Number(b.priority) - Number(a.priority) ||
  (b.funding ?? 0) - (a.funding ?? 0) ||
  b.votes.length - a.votes.length ||
  b.createdAt.localeCompare(a.createdAt)

export function ideas(world: World) {
  const { http } = world
  // Read afresh at each call, because adding and removing put a new array into the store.
  const all = () => world.store.ideas ?? []
  // The routes change what this answers in place, and an unknown id ends in a 404 before anything
  // is changed.
  const find = (id: string) => world.handOut(all().find((idea) => idea.id === id) ?? refuse(404, 'not found'))

  http.get('/api/shop/ideas', () => ({ ideas: all().toSorted(byRank).slice(0, MOST_SHOWN), kinds: IDEA_KINDS }))

  http.post('/api/shop/ideas', ({ me, body }) => {
    const given = fields(body)
    const kind = IDEA_KINDS.find((own) => own === given.kind) ?? refuse(400, 'pick a type')
    const words = text(given.text, 200)
    if (words.length < 3) refuse(400, 'describe it in a few words')
    // Only open ideas count, so one that staff have picked or made frees its author's place.
    if (all().filter(({ userId, status }) => userId === me.id && status === 'open').length >= MOST_OPEN)
      refuse(422, `max ${MOST_OPEN} open ideas — vote on others meanwhile!`)
    // The author's own vote is there from the start and can be taken back like others. The
    // priority is settled here, from the perks held at this moment.
    const idea: ShopIdea = {
      id: uid('idea'),
      userId: me.id,
      username: me.username,
      kind,
      text: words,
      votes: [me.id],
      status: 'open',
      createdAt: now(),
      priority: me.entitlements.includes('class_legend'),
    }
    world.store.ideas = [...all(), idea]
    world.save()
    return { idea }
  })

  http.post('/api/shop/ideas/:id/vote', ({ me, params }) => {
    const idea = find(params.id)
    // A second vote by the same person takes back the first, so an id is in the list once at most
    // and the length is the count.
    idea.votes = idea.votes.includes(me.id) ? idea.votes.filter((id) => id !== me.id) : [...idea.votes, me.id]
    world.save()
    return { ok: true, votes: idea.votes.length }
  })

  http.post('/api/shop/ideas/:id/status', ({ me, params, body }) => {
    if (!isStaff(world, me.id)) refuse(403, 'founders & co-owners only')
    const idea = find(params.id)
    // A status outside the list is refused before the assignment, so the idea keeps the one it
    // had.
    idea.status = STATUSES.find((own) => own === fields(body).status) ?? refuse(400, 'bad status')
    // Only 'made' calls for a perk. For other statuses this is false, and the answer has no perk
    // field.
    const made = idea.status === 'made' && makeIdeaPerk(world, idea, me.id)
    world.save()
    return { ok: true, ...(made && { perk: { id: made.id, name: made.name, kind: made.kind } }) }
  })

  http.delete('/api/shop/ideas/:id', ({ me, params }) => {
    const idea = find(params.id)
    if (idea.userId !== me.id && !isStaff(world, me.id)) refuse(403, 'founders, co-owners, or the author only')
    // Compares the objects themselves, so what find answers must be the stored idea and not a
    // copy.
    world.store.ideas = all().filter((own) => own !== idea)
    // Funders get back their total over all months. Those whose account is gone are passed over.
    for (const userId of Object.keys(idea.funders ?? {})) {
      const [funder, { total }] = [userById(world, userId), givenBy(idea, userId)]
      if (funder && total > 0) payDiamonds(world, funder, total, 'refund:idea-removed')
    }
    world.save()
    return { ok: true }
  })

  /** Refuses what would take someone over their month, over all ideas. */
  function checkMonth({ id }: User, amount: number) {
    if (isStaff(world, id)) return
    // Gifts to a removed idea drop out of this sum, as they were refunded. With 1,900 given this
    // month, 100 more passes and 101 is refused.
    const spent = all().reduce((sum, idea) => sum + thisMonth(idea, id), 0)
    if (spent + amount > MOST_MONTHLY)
      refuse(422, `Monthly donation cap: 2,000💎 (you've given ${spent}💎 this month). Owners & co-owners exempt.`)
  }

  http.post('/api/shop/ideas/:id/fund', { wallet: true }, ({ me, params, body }) => {
    const idea = find(params.id)
    const amount = whole(fields(body).amount, 0, Number.MAX_SAFE_INTEGER, 0)
    if (amount < 1) refuse(400, 'fund a positive amount')
    if (amount > UNLIMITED) refuse(422, 'max 999,999,999💎 per fund')
    if (!canAfford(world, me, amount)) refuse(402, `Need ${amount}💎 (you have ${balanceOf(world, me)}💎)`)
    // The last of the checks: until here nothing has changed, so a refusal leaves both the idea
    // and the purse alone.
    checkMonth(me, amount)
    const { total, monthly } = givenBy(idea, me.id)
    // Earlier months are kept beside this one. With 500 in total and 200 of it this month, a gift
    // of 50 makes 550 and 250. An entry that was a plain number becomes an object here.
    const given = { total: total + amount, monthly: { ...monthly, [monthKey()]: thisMonth(idea, me.id) + amount } }
    idea.funders = { ...idea.funders, [me.id]: given }
    // The running sum over all funders, which byRank sorts by. It must grow by the same amount as
    // the funder's total.
    idea.funding = (idea.funding ?? 0) + amount
    chargeDiamonds(world, me, amount, `fund:${idea.id}`)
    return { ok: true, balance: balanceOf(world, me), funding: idea.funding }
  })
}
