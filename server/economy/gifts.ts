/** Diamonds from one person to another: gifts, and tips for what someone wrote. A household gives so much in a day. */
import { dayKey } from '../../common/calendar.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { messageById, userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { checkForgery } from '../guilds/world-bans.ts'
import { balanceOf, walletOf } from '../people/purse.ts'
import { founderBal, isStaff, UNLIMITED } from '../people/staff.ts'
import { payDiamonds } from '../wallet/paying.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'

/**
 * One gift may be this large at most, and so may all gifts and tips of a household's day together.
 * Staff is exempt from both.
 */
const MOST_IN_A_DAY = 250_000
const MOST_TIPPED = 10_000

/** What someone's household gave away today. */
function givenToday(world: World, user: User) {
  // The total sits on the household's wallet, so its members share it. One from an earlier day
  // reads as 0, which is why nothing has to reset it at midnight.
  const { d, total } = walletOf(world, user).giftDay
  return d === dayKey() ? total : 0
}

/**
 * Reaching the cap exactly is allowed: after 245,000 another 5,000 passes and 5,001 doesn't.
 */
const isOverDay = (world: World, user: User, amount: number) =>
  !isStaff(world, user.id) && givenToday(world, user) + amount > MOST_IN_A_DAY

/** Has someone pay for a gift or a tip, which their household's day counts. */
function payFor(world: World, me: User, amount: number, reason: string) {
  // The old total is read before the new record replaces it, so a total from yesterday is dropped
  // and one from today is carried on.
  if (!isStaff(world, me.id)) walletOf(world, me).giftDay = { d: dayKey(), total: givenToday(world, me) + amount }
  chargeDiamonds(world, me, amount, reason)
}

/** How much of a gift arrives: none lifts anyone above the founder. */
const roomFor = (world: World, user: User, amount: number) =>
  Math.min(amount, Math.max(0, founderBal(world) - balanceOf(world, user)))

/**
 * What is no usable number ends as 0, as does a fraction like 0.5, and the callers refuse anything
 * below 1.
 */
const amountOf = (value: unknown) => whole(value, 0, Number.MAX_SAFE_INTEGER, 0)
const poor = (world: World, me: User) => `You only have ${balanceOf(world, me)}💎`

export function gifts(world: World) {
  const { http } = world

  // The route runs its checks first and moves diamonds only after the last of them, so a refused
  // gift changes no balance and no daily total.
  http.post('/api/gift', { wallet: true }, ({ me, body }) => {
    const given = fields(body)
    // This has to see the raw value: amountOf turns a negative amount into 0, after which a forged
    // one would look like an empty one.
    checkForgery(world, me, given.amount, 'gift')
    const amount = amountOf(given.amount)
    if (amount < 1) refuse(400, 'gift a positive amount')
    const most = isStaff(world, me.id) ? UNLIMITED : MOST_IN_A_DAY
    if (amount > most) refuse(422, `max ${most.toLocaleString('en')}💎 per gift`)
    if (isOverDay(world, me, amount)) refuse(422, `daily gift cap 250,000💎 (sent ${givenToday(world, me)}💎 today)`)
    const friend = userById(world, text(given.userId, 64))
    // Returning the refusal tells the type checker that friend is defined from here on.
    if (!friend || friend.bot) return refuse(404, 'user not found (bots excluded)')
    if (friend.id === me.id) refuse(400, 'that would be pointless 🎁')
    if (!canAfford(world, me, amount)) refuse(402, poor(world, me))

    const anonymous = !!given.anonymous
    const note = text(given.note, 60)
    // The bar parts the note from the name in the recorded reason; without a note nothing is
    // added.
    const words = note && `|${note}`
    // Measured before anything is paid, as the payment itself changes the balance. If the founder
    // has 1,000 and the friend 990, a gift of 50 brings 10, while the giver is still charged 50.
    const gifted = roomFor(world, friend, amount)
    payDiamonds(world, friend, gifted, `gift:${anonymous ? 'anonymous' : me.username}${words}`)
    // The giver's own entry names the friend even for an anonymous gift and marks it with anon.
    // Only the friend's entry and event hide the giver.
    payFor(world, me, amount, `gift-sent:${friend.username}${words}${anonymous ? '|anon' : ''}`)
    const from = anonymous ? '🎁 Someone anonymous' : me.username
    world.emit(`user:${friend.id}`, 'gift', { from, amount: gifted, note })
    return { ok: true, balance: balanceOf(world, me), gifted, anonymous }
  })

  http.post('/api/messages/:mid/tip', { wallet: true }, ({ me, params, body }) => {
    const message = messageById(world, params.mid)
    // An unknown message and one's own get the same answer.
    if (!message || message.authorId === me.id) return refuse(400, "tip someone else's message")
    const author = userById(world, message.authorId)
    if (!author || author.bot) return refuse(404, 'author not tippable')
    const amount = amountOf(fields(body).amount)
    if (amount < 1) refuse(400, 'tip a positive amount')
    const most = isStaff(world, me.id) ? UNLIMITED : MOST_TIPPED
    if (amount > most) refuse(422, `max ${most.toLocaleString('en')}💎 per tip (gifts go higher)`)
    // Tips and gifts share the daily total, so a tip within its own limit can still be refused
    // here.
    if (isOverDay(world, me, amount)) refuse(422, 'daily gift cap reached')
    if (!canAfford(world, me, amount)) refuse(402, poor(world, me))

    payDiamonds(world, author, amount, `tip-from:${me.username}`)
    payFor(world, me, amount, `tip:${author.username}`)
    world.emit(`user:${author.id}`, 'gift', { from: me.username, amount, note: 'tip 🫰' })
    // Comes after the payment, so refused tips don't advance the quest.
    questTick(world, me.id, 'tip')
    return { ok: true, tipped: amount }
  })
}
