/** Diamonds: how many there are, and where they come from. */
import { html, nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { icon } from '../page/icons.ts'
import { openScreen, screen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { followTold } from './told.ts'
import { followWallet, purse, readyQuests, refreshQuests, refreshWallet, shownBalance } from './wallet.ts'

/** What waits in the shop; the daily gift has a button at its top. */
function waiting(ready: number) {
  if (ready) return `${ready} ${ready === 1 ? 'quest' : 'quests'} ready`
  return purse.wallet?.canDaily ? 'Daily gift' : ''
}

const pill = () => {
  const ready = readyQuests()
  const words = waiting(ready)
  return S.user
    ? html`<button type="button" id="wallet-pill" title="Diamonds — open shop" @click=${() => openScreen('shop', ready ? 'quests' : 'perks')}>
        ${icon('diamond')}<b>${shownBalance()}</b>${words ? html`<span>${words}</span>` : nothing}
      </button>`
    : nothing
}

export function startShop() {
  const shop = async () => (await import('./shop.ts')).openShop
  screen('shop', shop)
  screen('quests', async () => (await import('./quests.ts')).openQuests)
  screen('board', async () => (await import('./board.ts')).openBoard)
  screen('wallet-history', async () => (await import('./movements.ts')).openWalletHistory)
  screen('trades', async () => (await import('./trades.ts')).openTrades)
  screen('room', async () => (await import('./room.ts')).openRoom)
  view('#wallet', pill)
  followWallet()
  followTold()
  when('entered', () => {
    // The account that was here before had diamonds of its own.
    Object.assign(purse, { wallet: undefined, quests: [] })
    Promise.all([refreshWallet(), refreshQuests()]).catch(() => {})
  })
}
