/** The ROM shop: what makers sell for diamonds, and what staff let onto it. */
import { html, nothing } from 'lit-html'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { iconButton } from '../page/icons.ts'
import { wordsOf } from '../page/notices.ts'
import { label } from '../page/words.ts'
import { downloadRom, fileNameOf } from './download.ts'
import { listing } from './listing.ts'
import { resultBox } from './resizing.ts'
import { startGame } from './session.ts'
import { chooseSystem, LOG_IN, say, tell, toTop } from './status.ts'
import { ask, token } from './world.ts'

/**
 * One ROM in the shop as the server tells of it. A missing `owned` counts as not bought, and a
 * missing `url` reaches the player or the download as empty text.
 */
interface Offer {
  id: string
  name: string
  sys: string
  by: string
  price: number
  owned?: boolean
  url?: string | null
}
interface Market {
  listings: readonly Offer[]
  /**
   * These rows bring no name, so the panel shows `romId` in its place.
   */
  mine: readonly { id: string; romId: string; price: number; status: string; sales: number }[]
  pending: readonly Offer[]
}

/**
 * What the panel shows at the moment: loadShop fills it and shopPanel paints it through `market`.
 * Selling, buying and deciding never edit the list here; they call loadShop again, so the server's
 * answer is what counts.
 */
const shown = listing<Market>('Makers list homebrew here for diamonds — 10 each (100 staff).')

export async function loadShop() {
  // Without a token the server isn't asked at all.
  if (!token()) return shown.show(LOG_IN)
  await shown.load(
    'Loading shop…',
    () => ask<Market>('GET', '/api/romshop'),
    (error) => `Shop failed: ${error}`,
  )
}

/**
 * Turns typed text into a whole price from 10 to 50000. Empty text, words and 0 all fall back to
 * 100, because NaN and 0 are both falsy. So "7.9" becomes 7 and then 10, "-5" becomes 10, and
 * "99999" becomes 50000.
 */
export const priceOf = (text: string) => Math.max(10, Math.min(Math.floor(Number(text) || 100), 50_000))

async function proposeRom() {
  const answer = await ask<{ roms: { id: string; name: string; sys: string }[] }>('GET', '/api/roms?mine=1').catch(
    (error) => void tell(`Could not load your ROMs: ${wordsOf(error)}`),
  )
  // A failed request was told of in the catch above and left undefined here, which is not the same
  // as an answer without ROMs.
  if (!answer) return
  const { roms } = answer
  if (!roms.length) return void tell('Share a ROM first (section above), then list it here.')
  // The list counts from 1 for people; the choice below takes that 1 off again.
  const list = roms.map(({ name, sys }, at) => `${at + 1}. ${name} [${sys}]`).join('\n')
  const which = await inputModal('Sell which? (number)', list, '1')
  if (!which) return
  // Any answer is pulled into the list instead of being refused. With three ROMs "9" picks the
  // third, while "0" and "abc" pick the first.
  const rom = roms[Math.max(1, Math.min(Math.floor(Number(which) || 1), roms.length)) - 1]
  const price = await inputModal('Price in diamonds (10-50000, you keep 95%)?', '', '100')
  if (!price || !rom) return
  try {
    await ask('POST', '/api/romshop', { romId: rom.id, price: priceOf(price) })
    tell('Proposed — staff approve it into the shop.')
    await loadShop()
  } catch (error) {
    tell(`Propose failed: ${wordsOf(error)}`)
  }
}

async function buy({ id, name, price }: Offer) {
  // Nothing is sent before the confirmation. The price is only shown here: the request names the
  // listing and no amount.
  if (!(await confirmModal('Buy this ROM?', `${name} for ${price} diamonds`, 'Buy'))) return
  try {
    await ask('POST', `/api/romshop/${encodeURIComponent(id)}/buy`)
    await loadShop()
  } catch (error) {
    tell(`Buy failed: ${wordsOf(error)}`)
  }
}

/**
 * A failure is said and then swallowed, so the list is loaded again either way and the queue shows
 * what the server holds now.
 */
async function decide({ id }: Offer, approve: boolean) {
  await ask('POST', `/api/romshop/${encodeURIComponent(id)}/decide`, { approve }).catch((error) =>
    say(`${approve ? 'Approve' : 'Reject'} failed: ${wordsOf(error)}`),
  )
  await loadShop()
}

function play({ url, name, sys }: Offer) {
  chooseSystem(sys)
  startGame(url ?? '', name, sys)
  toTop()
}

/**
 * Ownership picks the buttons: play and download for an owned ROM, otherwise only the purchase.
 */
const offer = (own: Offer) => html`
  <li>
    <p><b>${own.name}</b> <small>[${own.sys} · by ${own.by}]</small></p>
    ${
      own.owned
        ? html`<button type="button" class="small" @click=${() => play(own)}>Play (owned)</button>
          ${iconButton('download', 'Download (all users)', () => downloadRom(own.url ?? '', fileNameOf(own.name, own.url ?? '')))}`
        : html`<button type="button" class="small" @click=${() => buy(own)}>Buy ${own.price} diamonds</button>`
    }
  </li>`

const waiting = (own: Offer) => html`
  <li>
    <p><b>${own.name}</b> <small>[${own.sys}] by ${own.by} · ${own.price} diamonds</small></p>
    <button type="button" class="small" @click=${() => decide(own, true)}>List</button>
    <button type="button" class="small quiet" @click=${() => decide(own, false)}>Reject</button>
  </li>`

/**
 * An empty shop gets a hint, but one's own listings and the review queue vanish with their
 * headings when empty. The queue appears whenever `pending` has entries.
 */
const market = ({ listings, mine, pending }: Market) => html`
  <header>
    <h3>For sale (${listings.length})</h3>
    <button type="button" id="proposego" class="small" @click=${proposeRom}>+ Sell one of mine</button>
  </header>
  ${listings.length ? html`<ul class="list">${listings.map(offer)}</ul>` : html`<p class="hint">Nothing for sale yet — be the first maker.</p>`}
  ${
    mine.length
      ? html`<h3>My listings</h3>${mine.map(({ romId, price, status, sales }) => html`<p class="hint">${romId} · ${price} diamonds · ${status} · ${sales} sold</p>`)}`
      : nothing
  }
  ${pending.length ? html`<h3>Review queue (staff)</h3><ul class="list">${pending.map(waiting)}</ul>` : nothing}`

export const shopPanel = () => html`
  <header>
    <h2>${label('💎 ROM Shop')}</h2>
    <button type="button" id="shopgo" class="quiet small" @click=${loadShop}>Browse shop</button>
  </header>
  <p class="hint">makers earn 95% (5% burn) · staff approve every listing · you keep what you buy</p>
  ${resultBox('shopres', shown.paint(market))}`
