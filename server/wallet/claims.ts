/** Claiming what quests are worth: once in a month each, at a human pace. */
import { monthKey } from '../../common/calendar.ts'
import { QUESTS, type Quest } from '../../common/quests.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { earnAdd, earnMult } from './earning.ts'
import { claimPaced, LADDERS, questClaimable, questState } from './quests.ts'
import { note, tellBalance } from './spending.ts'

/**
 * Comes before the id is even read, so a claim of an unknown or unfinished quest uses up the
 * allowance too. A claim-all counts as one, however many quests it takes.
 */
function checkPace(world: World, me: User) {
  if (!claimPaced(world, me.id)) refuse(429, 'Whoa — pacing your claims (anti-macro). Wait a bit!')
}

/** Marks the quest as claimed and answers what was credited. */
function take(world: World, me: User, { id, target, reward }: Quest) {
  // In place: thousands of rungs may be claimed at once.
  me.quests ??= {}
  // The claim is marked whatever the caps then let through. The month is kept with it because a
  // claim holds for that month.
  me.quests[id] = { count: target, claimed: true, month: monthKey() }
  // A reward of 150 is worth 1,800 to a titan, at 12 times; earnAdd may credit less when the month
  // is nearly full.
  return earnAdd(world, me, reward * earnMult(me))
}

export function claims(world: World) {
  const { http } = world

  http.get('/api/quests', ({ me }) => ({
    quests: questState(me),
    counters: me.counters ?? {},
    claimedLadder: LADDERS.filter((rung) => questClaimable(me, rung).done).map(({ id }) => id),
    ladderTotal: LADDERS.length,
    month: monthKey(),
  }))

  // Builds the claim for one list. An id from the other list is unknown here and answers 404.
  const single = (quests: readonly Quest[], kind: string) => (me: User, body: unknown) => {
    checkPace(world, me)
    const id = text(fields(body).id, 60)
    const quest = quests.find((own) => own.id === id) ?? refuse(404, 'unknown quest')
    const { ok, done, count } = questClaimable(me, quest)
    // Asked before ok, which is false for a claimed quest as well: the other way round, a second
    // claim would be told that it is not done yet.
    if (done) refuse(409, 'already claimed this month — back next month!')
    if (!ok) refuse(422, `Not done yet (${count}/${quest.target})`)
    note(me, take(world, me, quest), `${kind}:${id}`)
    world.save()
    tellBalance(world, me)
    return { ok: true, balance: balanceOf(world, me) }
  }
  const claimQuest = single(QUESTS, 'quest')
  const claimRung = single(LADDERS, 'ladder')
  http.post('/api/quests/claim', { wallet: true }, ({ me, body }) => claimQuest(me, body))
  http.post('/api/quests/claim-ladder', { wallet: true }, ({ me, body }) => claimRung(me, body))

  http.post('/api/quests/claim-all', { wallet: true }, ({ me }) => {
    checkPace(world, me)
    // Nothing is awaited between this check and the marks that take sets, so a second request
    // can't find the same quests ready.
    const ready = [...QUESTS, ...LADDERS].filter((quest) => questClaimable(me, quest).ok)
    const claimed = ready.map((quest) => ({
      kind: QUESTS.includes(quest) ? 'quest' : 'ladder',
      id: quest.id,
      reward: take(world, me, quest),
    }))
    const total = claimed.reduce((sum, { reward }) => sum + reward, 0)
    // With nothing to claim, the answer is still ok with a total of 0, and no empty entry gets
    // into the history.
    if (claimed.length) {
      note(me, total, `quest-batch:${claimed.length}`)
      world.save()
      tellBalance(world, me)
    }
    return { ok: true, claimed, total, balance: balanceOf(world, me) }
  })
}
