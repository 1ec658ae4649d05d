/** The diamond shop: perks, bundles, what a server can be boosted with, and quests, in one place. */
import './shop.css'
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { repeat } from 'lit-html/directives/repeat.js'
import { Hammer } from 'lucide'
import type { PerkKind } from '../../common/perks/perk.ts'
import { closeDialog, dialog } from '../page/dialogs.ts'
import { emptyPlace } from '../page/fetched.ts'
import { icon, iconButton } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { isOwned } from './buying.ts'
import { bundleCard, perkCard } from './cards.ts'
import { craft, dye } from './crafting.ts'
import { picker } from './filters.ts'
import { ideasTab, loadIdeasTab } from './ideas-tab.ts'
import { claimDaily, loadQuests, questsPane } from './quests.ts'
import { loadServerLevels, serverLevels } from './server-levels.ts'
import { type PricedPerk, stock } from './stock.ts'
import { purse, readyQuests, refreshWallet, shownBalance } from './wallet.ts'

/**
 * The keys serve as tab names throughout, and their order is that of the buttons. A new tab needs
 * a branch in `shown` too, and one in `turnTo` if it has something to load.
 */
const TABS = { perks: 'Perks', bundles: 'Bundles', server: 'Server Levels', quests: 'Quests', ideas: 'Ideas' } as const
type Tab = keyof typeof TABS

/**
 * The first of each pair is compared with a perk's `kind`, and `openShop` also accepts it as a
 * place to open.
 */
const KINDS: readonly (readonly [PerkKind | 'all', string])[] = [
  ['all', 'All'],
  ['banner', 'Banners'],
  ['glow', 'Glows'],
  ['frame', 'Frames'],
  ['badge', 'Badges'],
  ['perk', 'Upgrades'],
  ['deco', 'Decos'],
  ['lottie', 'Animations'],
  ['plate', 'Plates'],
  ['effect', 'Effects'],
  ['layout', 'Layouts'],
  ['fx', 'FX'],
  ['appicon', 'Icons'],
  ['theme', 'Themes'],
]
const OWNED = [
  ['all', 'All items'],
  ['owned', '✅ Owned'],
  ['shop', '💎 Not owned'],
] as const
/**
 * 'feat' means no sorting at all: the perks stay in the order of the stock.
 */
const SORTS = [
  ['feat', 'Featured'],
  ['lo', 'Price: low → high'],
  ['hi', 'Price: high → low'],
] as const

/** Cards that are drawn at first, and with each further look down. */
const SOME = 48

/**
 * Lives as long as the page, so closing the shop or turning to another tab keeps it. Perks and
 * bundles share `query`; the other three count for perks alone.
 */
const filter = { kind: 'all', owned: 'all', sort: 'feat', query: '' }
let tab: Tab = 'perks'
let most = SOME

/**
 * Cuts the list back to 48 cards and scrolls it to the top, since the old position belonged to a
 * longer or different list. There may be no grid on show, hence the `?.`.
 */
function change(next: Partial<typeof filter>) {
  Object.assign(filter, next)
  most = SOME
  document.querySelector('#shop-grid')?.scrollTo(0, 0)
  repaint()
}

const search = ({ target }: Event) =>
  target instanceof HTMLInputElement && change({ query: target.value.trim().toLowerCase() })

/**
 * The pickers belong to perks, but the search field stays for bundles, which go through `isFound`
 * as well.
 */
const filters = () => html`
  <div class="filters">
    <label class="with-icon">${icon('search')}<span class="spoken">Search by name</span>
      <input type="search" id="shop-q" maxlength="40" autocomplete="off" placeholder="Search by name…" .defaultValue=${filter.query} @input=${search}>
    </label>
    ${
      tab === 'perks'
        ? html`
            ${picker('shop-cat', 'Category', KINDS, filter.kind, (kind) => change({ kind }))}
            ${picker('shop-owned', 'Owned or not', OWNED, filter.owned, (owned) => change({ owned }))}
            ${picker('shop-sort', 'Order', SORTS, filter.sort, (sort) => change({ sort }))}`
        : nothing
    }
  </div>`

/**
 * Expects `query` in lower case, which both `search` and `openShop` see to. An empty one finds
 * everything.
 */
const isFound = ({ name }: { name: string }) => name.toLowerCase().includes(filter.query)

/**
 * Keeps perks that pass all tests. For ownership the two sides must agree: with 'owned' chosen
 * `isOwned` has to be true, with 'shop' it has to be false.
 */
function listed(perks: readonly PricedPerk[]) {
  const { kind, owned, sort } = filter
  const found = perks.filter(
    (perk) =>
      (kind === 'all' || perk.kind === kind) &&
      (owned === 'all' || isOwned(perk) === (owned === 'owned')) &&
      // What is only given shows to those who have it.
      (!perk.hidden || isOwned(perk)) &&
      isFound(perk),
  )
  if (sort === 'feat') return found
  // Sorting in place is fine here, because `filter` has made a new array and the stock keeps its
  // order.
  return found.sort((a, b) => (sort === 'lo' ? a.price - b.price : b.price - a.price))
}

const nothingFound = () => emptyPlace(icon('search'), 'Nothing found', 'Try another word, or look in all categories.')

/** Further cards are drawn as someone comes near the last one. */
function lookDown({ currentTarget: grid }: Event) {
  // Does nothing until less than 600 pixels remain below. In a list 3000 high with 800 in view,
  // that is from a scroll position of 1600 on.
  if (!(grid instanceof HTMLElement) || grid.scrollTop + grid.clientHeight < grid.scrollHeight - 600) return
  // May grow past the number of cards; `slice` then simply ends at the last one.
  most += SOME
  repaint()
}

/**
 * The list scrolls by itself, so `tabindex` lets someone reach and scroll it with the keyboard.
 */
const grid = (cards: () => unknown) =>
  html`<ul id="shop-grid" tabindex="0" aria-label=${TABS[tab]} @scroll=${lookDown}>${cards()}</ul>`

/**
 * The cards are drawn again only when a value in the `guard` list is another than before, compared
 * by identity. A repaint for some other reason therefore skips the filtering, and whatever new
 * state the cards use has to join that list.
 */
const goods = () =>
  stock.show((shown) =>
    guard([shown, S.user, S.users, tab, most, ...Object.values(filter)], () => {
      const { perks, bundles, sale } = shown
      if (tab === 'bundles') {
        // Made from all perks and not from the filtered ones, so a bundle can also look up perks
        // that the filters or `hidden` would keep off the list.
        const byId = new Map(perks.map((perk) => [perk.id, perk]))
        const found = bundles.filter(isFound)
        if (!found.length) return nothingFound()
        return grid(() =>
          repeat(
            found.slice(0, most),
            ({ id }) => id,
            (bundle) => bundleCard(bundle, byId),
          ),
        )
      }
      const found = listed(perks)
      if (!found.length) return nothingFound()
      return grid(() =>
        repeat(
          found.slice(0, most),
          ({ id }) => id,
          (perk) => perkCard(perk, sale),
        ),
      )
    }),
  )

function vaultBanner() {
  const { sale, perks = [] } = stock.value ?? {}
  // The end of the sale is checked when the banner is drawn. Nothing here sets a timer, so a
  // banner on show stays until the next repaint.
  if (tab !== 'perks' || !sale || Date.now() >= sale.until) return nothing
  // Ids that the stock doesn't know drop out; if no name is left, there is no banner.
  const names = perks.filter(({ id }) => sale.perkIds.includes(id)).map(({ name }) => name)
  if (!names.length) return nothing
  return html`
    <p id="vault-banner">${icon('tag')}<span><b>VAULT DROP −${sale.pct}%:</b> ${names.join(', ')} — gone ${new Date(sale.until).toLocaleDateString()}</span></p>`
}

/**
 * Loading starts on each turn to a tab, not once per visit, so the data is asked for afresh. Perks
 * and bundles load nothing here, as `openShop` has asked for the stock.
 */
function turnTo(next: Tab) {
  tab = next
  most = SOME
  if (next === 'quests') loadQuests()
  if (next === 'ideas') loadIdeasTab()
  if (next === 'server') loadServerLevels()
  repaint()
}

const tabButton = ([name, words]: [string, string]) => {
  // Just the quest tab carries a number, and none is drawn when it is 0.
  const ready = name === 'quests' ? readyQuests() : 0
  return html`
    <button type="button" role="tab" aria-selected=${name === tab} ?autofocus=${name === tab && tab === 'quests'} @click=${() => turnTo(name as Tab)}>
      ${words}${ready ? html`<span class="count for-you">${ready}</span>` : nothing}
    </button>`
}

const shown = () => {
  if (tab === 'quests') return questsPane()
  if (tab === 'ideas') return ideasTab()
  if (tab === 'server') return serverLevels()
  return html`${filters()}${vaultBanner()}${goods()}`
}

/**
 * The balance and the daily gift stand above the tabs and so stay in view on each of them. The
 * gift button is disabled until the wallet is known and says that a gift is due.
 */
const content = () => html`
  <header>
    <h2>Diamond Shop</h2>
    <b id="shop-balance">${icon('diamond')}${shownBalance()}</b>
    <button type="button" id="shop-craft" class="small quiet" title="Burn 3 decos → random unowned one" @click=${craft}>${icon(Hammer)}<span>Craft</span></button>
    <button type="button" id="shop-dye" class="small quiet" title="Recolor an owned deco" @click=${dye}>${icon('look')}<span>Dye</span></button>
    <button type="button" id="shop-daily" class="small" ?disabled=${!purse.wallet?.canDaily} @click=${claimDaily}>${icon('gift')}Daily gift</button>
    ${iconButton('close', 'Close', () => closeDialog('shop-modal'))}
  </header>
  <div class="tabs" role="tablist">${Object.entries(TABS).map(tabButton)}</div>
  ${shown()}`

/** Opens the shop on a tab, or on one kind of perk, or at what is called so. */
export function openShop(place = 'perks', name = '') {
  // A place can be a tab or a kind. 'banner' is a kind and no tab, so it sets the filter and opens
  // on perks. The default 'perks' is no kind, so the filters from last time stay.
  const kind = KINDS.find(([own]) => own === place)?.[0]
  if (kind) change({ kind })
  // Comes after the kind and overrides it: a name is looked for among all kinds, owned or not, so
  // that an older filter can't hide it.
  if (name) change({ kind: 'all', owned: 'all', query: name.toLowerCase() })
  turnTo(place in TABS ? (place as Tab) : 'perks')
  // A failure is dropped, so the shop still opens, with what the purse held before.
  refreshWallet().catch(() => {})
  stock.load()
  return dialog('shop-modal', content)
}
