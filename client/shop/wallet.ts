/** The person's diamonds, and the quests that bring more. */
import { html } from 'lit-html'
import type {} from '../../common/perks/perk.ts'
import type { Quest } from '../../common/quests.ts'
import { api } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { knowSelf } from '../people/own.ts'

export interface QuestView extends Quest {
  count: number
  claimed: boolean
  ready: boolean
}

export interface WalletView {
  balance: number
  unlimited: boolean
  canDaily: boolean
  history: { amount: number; reason: string; at: string }[]
}

/**
 * The two optional parts may be absent from the answer; `refreshQuests` then puts empty ones in
 * their place.
 */
interface QuestBook {
  quests: QuestView[]
  counters?: Record<string, number>
  claimedLadder?: string[]
}

/**
 * Shared by whoever imports it, so its fields are replaced while the object itself stays the same.
 * `wallet` is undefined until the first `refreshWallet` has succeeded.
 */
export const purse = {
  wallet: undefined as WalletView | undefined,
  quests: [] as readonly QuestView[],
  /** How often they did each thing that counts. */
  counters: {} as Readonly<Record<string, number>>,
  /** Rungs of the quest ladders that were claimed this month. */
  claimedLadder: [] as readonly string[],
}

export async function refreshWallet() {
  purse.wallet = await api<WalletView>('GET', '/api/wallet')
  repaint()
}

export async function refreshQuests() {
  const { quests, counters = {}, claimedLadder = [] } = await api<QuestBook>('GET', '/api/quests')
  Object.assign(purse, { quests, counters, claimedLadder })
  repaint()
}

/** Takes over a balance that the world just told. */
export function knowBalance(balance: number) {
  // The balance is kept in two places, and both are replaced by copies instead of being changed in
  // place. Code that compares objects, such as the `guard` in the wardrobe, thereby notices the
  // new user.
  if (purse.wallet) purse.wallet = { ...purse.wallet, balance }
  if (S.user) S.user = { ...S.user, diamonds: balance }
  repaint()
}

export const readyQuests = () => purse.quests.filter(({ ready }) => ready).length

/**
 * Without a loaded wallet this shows 0, even if `S.user` already carries a balance.
 */
export const shownBalance = () => (purse.wallet?.unlimited ? '∞' : (purse.wallet?.balance ?? 0).toLocaleString())

export function followWallet() {
  hear('wallet', ({ balance }) => knowBalance(balance))
  hear('perks', ({ entitlements }) => knowSelf({ entitlements: [...entitlements] }))
  hear('gift', ({ from, amount, note }) => {
    // Without a note this is empty, and the line about the diamonds ends after the amount.
    const words = note && html`<br><small>💬 “${note}”</small>`
    // Some only bring news.
    toast(
      amount ? html`🎁 <b>${from}</b> gifted you <b>💎${amount.toLocaleString()}</b>!${words}` : `🎁 ${from}: ${note}`,
    )
    // A gift tells its amount but not the new balance, so the wallet is fetched. If that fails,
    // the old numbers simply stay.
    refreshWallet().catch(() => {})
  })
  hear('quests', ({ base, counters }) => {
    // `claimedLadder` is left as it was, since this message does not bring it.
    Object.assign(purse, { quests: base, counters })
    repaint()
  })
}
