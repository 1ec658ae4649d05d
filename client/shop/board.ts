/** A guild's board: its money games, what was given to it, who is appreciated there, and roles for sale. */
import './board.css'
import './entries.css'
import { html, nothing } from 'lit-html'
import { Target } from 'lucide'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { fill, typedAt } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { nameOf } from '../people/users.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan } from '../places/rights.ts'
import { gems } from './gems.ts'
import { refreshWallet } from './wallet.ts'

/**
 * Shows one guild's board as a dialog of tabs, each with its own list and some with a row for
 * posting. `boardGid` and `boardTab` are the shared state: the first goes into the guild's request
 * addresses, the second picks the entry of `TABS` that loads, shows and posts. Opening the board
 * or turning to a tab starts a load, and `content` draws whatever that tab's `fetched` holder
 * shows. What people do there goes mostly through `act`, which posts, loads the open tab again and
 * refreshes the wallet. `boardGid` has to be set before the first load.
 */
interface Bounty {
  id: string
  text: string
  reward: number
  by: string
  open: boolean
  claimBy: string | null
  poster: string
}

/**
 * `endsAt` is in milliseconds, as `Date` takes it. `winner` can still be null when `done` is set,
 * and the row then says nobody.
 */
interface Raffle {
  id: string
  prize: string
  cost: number
  pot: number
  endsAt: number
  entries: number
  done: boolean
  winner: string | null
}

/**
 * `resolved` is the index of the winning option, or null while betting is open. Index 0 is a real
 * winner, so it has to be compared with null and not tested for truth. `mine` is the viewer's
 * stake, and 0 leaves it out of the row.
 */
interface Prediction {
  id: string
  text: string
  options: string[]
  endsAt: number
  resolved: number | null
  mine: number
}

interface Leader {
  userId: string
  name: string
  count: number
  kinds: Readonly<Record<string, number>>
}

interface RepWeb {
  mutual: { a: string; b: string; n: number }[]
  topGivers: { name: string; n: number }[]
}

let boardGid = ''
let boardTab = 'bounty'

const guild = () => S.guilds.find(({ id }) => id === boardGid)
const mayModerate = () => guildCan(guild(), 'MANAGE_MESSAGES')
/**
 * `where` is appended as it is, so callers that have an id in it build that piece with `path` too.
 */
const at = (where: string) => path`/api/guilds/${boardGid}` + where
const time = (when: number) => new Date(when).toLocaleString()
/**
 * Keeps a long text from filling the confirmation: it is cut after 60 characters.
 */
const start = (text: string) => text.slice(0, 60)

/**
 * Either fixed words or a function that makes them from the answer, for notices that name a sum
 * the world has worked out.
 */
type Done<Answer> = Parameters<typeof toast>[0] | ((answer: Answer) => Parameters<typeof toast>[0])

/** Does what the world may refuse. Then the list is asked for afresh. */
async function act<Answer extends object>(
  where: string,
  body: object,
  done: Done<Answer>,
  button?: EventTarget | null,
) {
  const answer = await attempt(() => api<Answer>('POST', where, body), button)
  // Answers are objects and so always truthy, even an empty one; this branch is for a failed
  // request. The `false` tells `post` to leave the typed text in its field.
  if (!answer) return false
  // Loads the tab that is open now, which may be another one than when the request went out.
  render()
  // The action has already succeeded, so a wallet that fails to refresh is passed over in silence.
  refreshWallet().catch(() => {})
  toast(typeof done === 'function' ? done(answer) : done)
  return true
}

/**
 * `currentTarget` is read right away and handed on, because the browser clears it once the event
 * is over, while `run` may wait for a dialog first.
 */
const press = (words: unknown, run: (button: EventTarget | null) => unknown, look = '') =>
  html`<button type="button" class="small ${look}" @click=${({ currentTarget }: Event) => run(currentTarget)}>${words}</button>`

/**
 * The address is put together inside the function, so each load asks for the guild that `boardGid`
 * names at that moment.
 */
const bounties = fetched(async () => (await api<{ bounties: Bounty[] }>('GET', at('/bounties'))).bounties)

async function payOut({ id, text, reward }: Bounty, button: EventTarget | null) {
  const words = html`Release <b>💎${reward.toLocaleString()}</b> to the claimant for “<b>${start(text)}</b>”?`
  if (!(await confirmModal('Pay bounty?', words, 'Pay'))) return
  // The notice names the sum from the answer, not the reward that the row was drawn with.
  await act<{ paid: number }>(at(path`/bounties/${id}/approve`), {}, ({ paid }) => `Paid 💎${paid}`, button)
}

const bountyRow = (bounty: Bounty) => {
  const { id, text, reward, by, open, claimBy, poster } = bounty
  // Who sees which button: others can claim while it is open, and the poster can pay once it no
  // longer is. The poster of an open bounty sees neither.
  const isOwn = by === S.user?.id
  const claim = (button: EventTarget | null) =>
    act(at(path`/bounties/${id}/claim`), {}, 'Claimed — poster approves to release', button)
  return html`
    <li>
      <div><b>${gems(reward)}</b> ${text}<small>by ${poster}${claimBy ? ` · claimed by ${nameOf(claimBy, boardGid)}` : ''}</small></div>
      ${open && !isOwn ? press('Claim', claim) : nothing}
      ${!open && isOwn ? press('Approve + pay', (button) => payOut(bounty, button), 'main') : nothing}
    </li>`
}

/**
 * Turns the world's order round, so the last raffle in its list is on top. `reverse` works in
 * place, which touches only the freshly received array.
 */
const raffles = fetched(async () => (await api<{ raffles: Raffle[] }>('GET', at('/raffles'))).raffles.reverse())

const raffleRow = ({ id, prize, cost, pot, entries, done, winner, endsAt }: Raffle) => html`
  <li>
    <i>🎟️</i>
    <div><b>${prize}</b><small>🎫 ${cost} · 💰 ${pot} · ${entries} in${done ? ` · 🏆 ${winner ?? 'nobody'}` : ` · ends ${time(endsAt)}`}</small></div>
    ${done ? nothing : press('Enter', (button) => act(at(path`/raffles/${id}/enter`), {}, '🎟️ Entered', button))}
  </li>`

const preds = fetched(async () => (await api<{ preds: Prediction[] }>('GET', at('/preds'))).preds.reverse())

/**
 * The position is the value that is sent: `yes` and `no` become `0: yes` with 0 and `1: no` with
 * 1. The numbers match those in the row.
 */
const optionsOf = ({ options }: Prediction) => options.map((option, i) => ({ label: `${i}: ${option}`, value: i }))

async function bet(prediction: Prediction) {
  const option = await choiceModal('Bet', optionsOf(prediction))
  // Only null means that nothing was chosen; a plain truth test would throw away option 0.
  if (option === null) return
  const amount = await inputModal('Stake', 'Diamonds (max 25,000):', '10')
  if (!amount?.trim()) return
  await act(at(path`/preds/${prediction.id}/bet`), { option, amount: Number(amount) }, '🔮 Bet placed')
}

async function resolve(prediction: Prediction) {
  const option = await choiceModal('Winner', optionsOf(prediction))
  if (option === null) return
  // Names the chosen option once more, since the payout cannot be taken back.
  const words = html`Crown <b>${prediction.options[option]}</b>? (Pays all winning bets, irreversible)`
  if (!(await confirmModal('Resolve prediction?', words, 'Resolve'))) return
  await act(at(path`/preds/${prediction.id}/resolve`), { option }, '🔮 Resolved')
}

const predRow = (prediction: Prediction) => {
  const { text, options, resolved, endsAt, mine } = prediction
  const isOpen = resolved === null
  const state = isOpen ? ` · open till ${time(endsAt)}` : ` · ✅ ${options[resolved]}`
  return html`
    <li>
      <i>🔮</i>
      <div><b>${text}</b><small>${options.map((option, i) => `${i}: ${option}`).join(' · ')}${state}${mine ? ` · you bet 💎${mine}` : ''}</small></div>
      ${isOpen ? press('Bet…', () => bet(prediction)) : nothing}
      ${isOpen && mayModerate() ? press('Resolve…', () => resolve(prediction)) : nothing}
    </li>`
}

/**
 * The one list here that is the same in every guild: its address has no guild in it.
 */
const charity = fetched(() => api<{ balance: number }>('GET', '/api/charity'))
const treasury = fetched(() => api<{ balance: number }>('GET', at('/treasury')))

interface Pool {
  sign: string
  name: string
  about: string
  /** What the field and the button are called in the page. */
  ids: readonly [amount: string, give: string]
  where: () => string
}

/**
 * Draws a balance with a field and a button for giving. The two pools differ only in the `Pool`
 * they pass, and the ids keep their fields apart.
 */
const pool = ({ sign, name, about, ids: [amountId, giveId], where }: Pool, balance: number) => {
  const give = (button: EventTarget | null) => {
    // Read when the button is pressed. An empty field gives 0, and that is sent as it is.
    const amount = Number(typedAt(amountId)) || 0
    // Uses the balance from the answer: for the charity with 120 in it, `💝 Donated — pool 💎120`.
    const told = ({ balance: now }: { balance: number }) => `${sign} Donated — ${name.toLowerCase()} 💎${now}`
    return act(where(), { amount }, told, button)
  }
  return html`
    <div class="pool">
      <i>${sign}</i>
      <p><b>${name}: ${gems(balance)}</b><small>${about}</small></p>
      <input type="number" id=${amountId} min="1" aria-label="Diamonds" .defaultValue=${'50'}>
      <button type="button" id=${giveId} class="main" @click=${({ currentTarget }: Event) => give(currentTarget)}>Donate</button>
    </div>`
}

const CHARITY: Pool = {
  sign: '💝',
  name: 'Pool',
  about: 'Donate below · staff grant to members in need (Admin).',
  ids: ['charity-amt', 'charity-give'],
  where: () => '/api/charity/donate',
}
const TREASURY: Pool = {
  sign: '🏦',
  name: 'Treasury',
  about: 'Donations fund events + prizes. Owners spend from Server Settings.',
  ids: ['treas-amt', 'treas-give'],
  // A function, because `boardGid` is still empty when this constant is made; a ready string would
  // keep the empty guild.
  where: () => at('/treasury/donate'),
}

/**
 * People with a count of 0 are left out, so a list of nothing but zeros shows the words for an
 * empty one.
 */
const commends = fetched(async () =>
  (await api<{ leaders: Leader[] }>('GET', at('/commends'))).leaders.filter(({ count }) => count),
)

/**
 * The first three places get a medal. Index 3 has none and falls back to its number, `4.`.
 */
const leaderRow = ({ name, count, kinds }: Leader, i: number) => html`
  <li>
    <i>${['🥇', '🥈', '🥉'][i] ?? `${i + 1}.`}</i>
    <div><b>${name}</b> — ${count} commend${count === 1 ? '' : 's'}<small>${Object.entries(kinds)
      .map(([kind, n]) => `${kind}×${n}`)
      .join(' ')}</small></div>
  </li>`

const rep = fetched(() => api<RepWeb>('GET', at('/repgraph')))

const none = html`<li class="hint">None yet.</li>`
const web = ({ mutual, topGivers }: RepWeb) => html`
  <h3>💞 Mutual appreciation (2+ each way)</h3>
  <ul class="entries">${mutual.length ? mutual.map(({ a, b, n }) => html`<li><div><b>${a}</b> ⇄ <b>${b}</b> (${n})</div></li>`) : none}</ul>
  <h3>🎁 Top givers</h3>
  <ul class="entries">${topGivers.length ? topGivers.map(({ name, n }, i) => html`<li><div>${i + 1}. <b>${name}</b> — ${n} given</div></li>`) : none}</ul>`

const shop = fetched(
  async () => (await api<{ shop: { roleId: string; price: number }[] }>('GET', at('/roleshop'))).shop,
)

/**
 * Takes the guild first and gives back the function for a row, so the guild is looked up once for
 * the whole list.
 */
const roleRow =
  (own: GuildView | undefined) =>
  ({ roleId, price }: { roleId: string; price: number }) => {
    // A role that the guild does not list, or a guild that is not known, still gets a row: its id
    // serves as the name and the dot is white.
    const role = own?.roles.find(({ id }) => id === roleId)
    const name = role?.name ?? roleId
    // Undefined when the guild or the member is not found, which counts as not having the role and
    // shows the button.
    const has = own?.members.find(({ userId }) => userId === S.user?.id)?.roles.includes(roleId)
    const buy = async (button: EventTarget | null) => {
      const told = html`🎖️ <b>${name}</b> yours (proceeds → treasury)`
      // Whether someone has a role is read from the guild's members, so after a purchase the
      // guilds are fetched again. If that fails, the purchase still stands.
      if (await act(at(path`/roleshop/${roleId}/buy`), {}, told, button)) refreshGuilds().catch(() => {})
    }
    return html`
    <li>
      <i style="color: ${role?.color || 'white'}">●</i>
      <div><b>${name}</b> — ${price ? gems(price) : 'FREE'}</div>
      ${has ? html`<span>✅ yours</span>` : press(price ? html`Buy ${gems(price)}` : 'Take', buy, 'main')}
    </li>`
  }

interface Tab {
  words: string
  load: () => unknown
  show: () => unknown
  /** What can be posted there. */
  hint?: string
  /** It has a price. */
  priced?: boolean
  /**
   * Has to answer `true` for the typed text to be cleared; `false` and undefined both keep it for
   * another try.
   */
  post?: (text: string, amount: number, button: EventTarget | null) => Promise<boolean | undefined>
}

const list = (content: unknown) => html`<ul class="entries">${content}</ul>`

function postBounty(text: string, amount: number, button: EventTarget | null) {
  // An empty price field arrives as 0, which becomes 50 here and 10 for a raffle.
  return act(at('/bounties'), { text, reward: amount || 50 }, 'Posted', button)
}

async function postRaffle(prize: string, amount: number, button: EventTarget | null) {
  const cost = amount || 10
  // Shows the cost after the default was filled in, so people confirm the sum that is really sent.
  const words = html`Lock <b>💎${cost.toLocaleString()}</b> as the pot for “<b>${start(prize)}</b>”? (Tickets refill it)`
  if (!(await confirmModal('Start raffle?', words, 'Start raffle'))) return undefined
  // 1,440 minutes make the raffle run for 24 hours.
  return act(at('/raffles'), { prize, cost, minutes: 1_440 }, 'Posted', button)
}

async function postPrediction(typed: string, _amount: number, button: EventTarget | null) {
  // `void` turns the notice's result into undefined, so the text stays in the field.
  if (!mayModerate()) return void toast('⚠️ Predictions are posted by mods — try bounty or raffle')
  // The first piece is the question and the rest are options. `Who wins? | red | | blue` gives the
  // question `Who wins?` with `red` and `blue`, as empty pieces are dropped.
  const [text, ...options] = typed
    .split('|')
    .map((piece) => piece.trim())
    .filter(Boolean)
  // `Who wins? | red` leaves a single option and is refused here.
  if (options.length < 2) return void toast('Format: question | opt1 | opt2')
  return act(at('/preds'), { text, options }, 'Posted', button)
}

/**
 * The keys are the values of `boardTab`, and their order is the order of the tabs. An entry
 * without `hint` hides the row for posting.
 */
const TABS: Readonly<Record<string, Tab>> = {
  bounty: {
    words: 'Bounties',
    load: bounties.load,
    show: () =>
      list(
        bounties.show(
          (all) => all.map(bountyRow),
          'No open bounties — post one above (reward locks from your wallet).',
        ),
      ),
    hint: 'Bounty task…',
    priced: true,
    post: postBounty,
  },
  raffle: {
    words: 'Raffles',
    load: raffles.load,
    show: () =>
      raffles.show((all) => list(all.map(raffleRow)), 'No raffles — post a prize above (locks ticket-cost pot).'),
    hint: 'Raffle prize…',
    priced: true,
    post: postRaffle,
  },
  pred: {
    words: 'Predictions',
    load: preds.load,
    show: () => preds.show((all) => list(all.map(predRow)), 'No predictions — mods post “text | opt1 | opt2” above.'),
    hint: 'Prediction text…',
    post: postPrediction,
  },
  charity: { words: 'Charity', load: charity.load, show: () => charity.show(({ balance }) => pool(CHARITY, balance)) },
  treasury: {
    words: 'Treasury',
    load: treasury.load,
    show: () => treasury.show(({ balance }) => pool(TREASURY, balance)),
  },
  commends: {
    words: 'Commends',
    load: commends.load,
    show: () =>
      commends.show((all) => list(all.map(leaderRow)), 'No commends yet — commend people from their profiles.'),
  },
  rep: { words: 'Rep web', load: rep.load, show: () => rep.show(web) },
  roles: {
    words: 'Roles',
    load: shop.load,
    show: () =>
      list(
        shop.show((all) => all.map(roleRow(guild())), 'No roles for sale — mods stock the shop in Server Settings.'),
      ),
  },
}

/**
 * Draws nothing itself: it starts the load of the open tab. A name that `TABS` lacks is passed
 * over.
 */
const render = () => TABS[boardTab]?.load()

/**
 * The name is set first because both calls after it read it. The repaint shows the new tab without
 * waiting for its answer.
 */
function turnTo(name: string) {
  boardTab = name
  render()
  repaint()
}

async function post({ currentTarget: button }: Event) {
  const text = typedAt('board-text')
  if (!text) return toast('Write something first')
  // Empty or unreadable input becomes 0, and the tab's own function decides what that means.
  const amount = Number(typedAt('board-amt')) || 0
  // Only the text is reset after a post; the amount stays for the next one.
  if (await TABS[boardTab]?.post?.(text, amount, button)) fill('board-text')
}

/** The Enter key posts, and leaves the dialog open. */
function byKey(event: KeyboardEvent) {
  // While `isComposing` is set, Enter confirms a character in an input method and must not post.
  if (event.key !== 'Enter' || event.isComposing || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  // Goes through the button, so a post by key takes the same way as a click. In the list below,
  // Enter in a donation field does nothing, and giving takes a press of the button.
  if (event.target.closest('#board-post-row')) document.querySelector<HTMLElement>('#board-post')?.click()
}

const content = () => {
  // The defaults keep the dialog drawable for an unknown tab: no list, and the row for posting
  // hidden.
  const { show, hint = '', priced = false } = TABS[boardTab] ?? {}
  return html`
    <header>
      <h2>${label('🎯 Board', Target)}</h2>
      <button type="button" class="icon-button" data-close="board-modal" aria-label="Close">${icon('close')}</button>
    </header>
    <div id="board-tabs" class="tabs" role="tablist">
      ${Object.entries(TABS).map(([name, { words }]) => html`<button type="button" role="tab" data-board=${name} aria-selected=${name === boardTab} @click=${() => turnTo(name)}>${words}</button>`)}
    </div>
    <div class="line" id="board-post-row" ?hidden=${!hint} @keydown=${byKey}>
      <input id="board-text" maxlength="200" autocomplete="off" aria-label=${hint} placeholder=${hint}>
      <input type="number" id="board-amt" min="1" ?hidden=${!priced} aria-label="Reward / cost / bet cap" title="Reward / cost / bet cap" .defaultValue=${'50'}>
      <button type="button" id="board-post" class="main" @click=${post}>Post</button>
    </div>
    <div id="board-list" @keydown=${byKey}>${show?.()}</div>`
}

export function openBoard(guildId: string) {
  if (!guildId) return toast('Open a server first')
  // Both are set before `render`, which reads them for its request. Every opening starts at the
  // bounties, whatever tab was open last.
  boardGid = guildId
  boardTab = 'bounty'
  render()
  return dialog('board-modal', content)
}
