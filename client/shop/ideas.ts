/** The ideas board: what people wish for in the shop, voted for and paid towards. */
import './ideas.css'
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { ChevronUp, Lightbulb } from 'lucide'
import type { Perk } from '../../common/perks/perk.ts'
import type { IdeaKind, ShopIdea } from '../../common/shop-ideas.ts'
import { api, path } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { emptyPlace, fetched } from '../page/fetched.ts'
import { fill, typedAt } from '../page/fields.ts'
import { icon, iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { isStaff } from '../places/rights.ts'
import { stock } from './stock.ts'
import { knowBalance } from './wallet.ts'

/**
 * Runs the ideas board, from suggesting and voting to funding, removing and the staff's status
 * steps. The list is held by one fetched store that the board draws from. Actions post to the
 * server and then load that list again, so votes, funding and status are never counted up locally.
 * Votes and status steps share the act wrapper, while funding and removing first ask in a dialog.
 * Funding also passes on the new balance, and an idea made into a perk reloads the stock.
 */
const KINDS: readonly (readonly [IdeaKind, string])[] = [
  ['banner', 'Banner'],
  ['background', 'Background'],
  ['logo', 'Logo / Icon'],
  ['glow', 'Glow'],
  ['frame', 'Frame'],
  ['sticker', 'Sticker'],
  ['theme', 'Theme'],
  ['bundle', 'Bundle'],
  ['other', 'Other'],
]
/**
 * Cuts the drawing, not the loading: with 55 ideas, the first 40 are shown in the order the server
 * sent them.
 */
const MOST_SHOWN = 40

const ideas = fetched(async () => (await api<{ ideas: ShopIdea[] }>('GET', '/api/shop/ideas')).ideas)
export const loadIdeas = () => ideas.load()

/**
 * The text is emptied after success alone, so a refused idea can be corrected and sent again. The
 * chosen kind stays.
 */
async function suggest(button: EventTarget | null) {
  const idea = { kind: typedAt('idea-kind'), text: typedAt('idea-text') }
  if (!(await attempt(() => api('POST', '/api/shop/ideas', idea), button))) return
  fill('idea-text')
  toast('💡 Idea submitted — get votes!')
  loadIdeas()
}

/** Enter suggests it, instead of closing the shop. */
function onKey(event: KeyboardEvent) {
  // While an input method is composing, Enter confirms the characters and must not send the idea.
  if (event.key !== 'Enter' || event.isComposing) return
  event.preventDefault()
  // Hands over the send button, so the keyboard takes the same path as a click on it.
  suggest(document.querySelector('#idea-send'))
}

/** Does something with an idea and shows the board as it is then. */
const act =
  <Answer>(work: () => Promise<Answer>, done: (answer: Answer) => unknown = () => {}) =>
  async ({ currentTarget }: Event) => {
    // The follow-up runs on a truthy answer, but the list reloads either way, which also corrects
    // a board that had gone stale.
    const answer = await attempt(work, currentTarget)
    if (answer) done(answer)
    loadIdeas()
  }

/**
 * The request is the same whether or not one has voted already; the reloaded list tells how the
 * vote now stands.
 */
const vote = ({ id }: ShopIdea) => act(() => api('POST', path`/api/shop/ideas/${id}/vote`))

const setStatus = ({ id }: ShopIdea, status: ShopIdea['status']) =>
  api<{ perk?: Pick<Perk, 'name'> }>('POST', path`/api/shop/ideas/${id}/status`, { status })

/**
 * The answer may come without a perk. Then nothing new is on sale, and the stock is left as it is.
 */
function tellMade({ perk }: { perk?: Pick<Perk, 'name'> }) {
  toast(perk ? html`🏭 Manufactured: <b>${perk.name}</b> — live in the shop now!` : 'Marked made')
  if (perk) stock.load()
}

async function fund({ id }: ShopIdea, button: EventTarget | null) {
  const amount = await inputModal('Fund this idea', 'Diamonds to donate (more = more pull)')
  // Stops on cancel and on blank alike; a blank would otherwise be sent as 0.
  if (!amount?.trim()) return
  const given = await attempt(
    () =>
      api<{ balance: number; funding: number }>('POST', path`/api/shop/ideas/${id}/fund`, { amount: Number(amount) }),
    button,
  )
  if (!given) return
  // The answer carries the balance after the donation, which saves asking for the wallet again.
  knowBalance(given.balance)
  // The notice rounds the typed amount down, while the request carries it as typed: 12.7 is sent
  // as 12.7 and named as 12.
  toast(html`💎 Donated <b>💎${Math.floor(Number(amount))}</b> — total funded: <b>💎${given.funding}</b>`)
  loadIdeas()
}

/**
 * Cancelling leaves everything alone. Once confirmed, the list reloads even if the deletion
 * failed, for instance because the idea was already gone.
 */
async function remove({ id, text }: ShopIdea, button: EventTarget | null) {
  const words = `"${text}" will be gone for everyone. Funders get refunded.`
  if (!(await confirmModal('Remove suggestion?', words, 'Remove'))) return
  if (await attempt(() => api('DELETE', path`/api/shop/ideas/${id}`), button)) toast('Suggestion removed')
  loadIdeas()
}

/**
 * The steps run one way, from open to picked to made; a made idea has no button left.
 */
function staffTools(idea: ShopIdea) {
  if (!isStaff()) return nothing
  if (idea.status === 'open')
    return html`<button type="button" class="small main" @click=${act(() => setStatus(idea, 'picked'))}>Pick ${icon('star')}</button>`
  if (idea.status !== 'picked') return nothing
  return html`<button type="button" class="small main" @click=${act(() => setStatus(idea, 'made'), tellMade)}>Made ${icon('check')}</button>`
}

const STATES = { open: '', picked: ' ⭐ PICKED', made: ' ✅ MADE' } as const

function row(idea: ShopIdea) {
  const { kind, text, username, votes, funding = 0, status, priority, userId } = idea
  const me = S.user?.id ?? ''
  // Votes are a list of user ids: its length is the count, and finding one's own id in it marks
  // the button as pressed.
  const mine = votes.includes(me)
  return html`
    <li>
      <button type="button" class="vote" aria-pressed=${mine} aria-label="${mine ? '▲' : '△'} ${votes.length}" @click=${vote(idea)}>
        ${icon(ChevronUp)}${votes.length}
      </button>
      <div>
        ${priority ? html`<span class="tag" title="Legend priority request">👑 LEGEND</span>` : nothing}
        <b>[${kind}] ${text}${STATES[status]}</b>
        <small>by ${username} · ${votes.length} votes · 💎${funding} funded</small>
      </div>
      <div class="line">
        ${staffTools(idea)}
        <button type="button" class="small" @click=${({ currentTarget }: Event) => fund(idea, currentTarget)}>${label('💎 Fund')}</button>
        ${userId === me || isStaff() ? iconButton('remove', '🗑️ Remove', ({ currentTarget }) => remove(idea, currentTarget)) : nothing}
      </div>
    </li>`
}

const none = () =>
  emptyPlace(icon(Lightbulb), 'No ideas yet — be the first!', 'The best three of each month become real items.')

export const ideasBoard = () => html`
  <section class="ideas">
    <h3>${label('💡 Suggest shop items — top-voted become real items each month')}</h3>
    <div class="suggest">
      <select id="idea-kind" aria-label="Kind">${KINDS.map(([kind, words]) => html`<option value=${kind}>${words}</option>`)}</select>
      <input id="idea-text" aria-label="Your idea" maxlength="200" autocomplete="off" placeholder="e.g. volcano wolf banner" @keydown=${onKey}>
      <button type="button" id="idea-send" class="main" @click=${({ currentTarget }: Event) => suggest(currentTarget)}>Suggest</button>
    </div>
    <ul id="idea-list">${ideas.show((all) => repeat(all.slice(0, MOST_SHOWN), ({ id }) => id, row), none())}</ul>
  </section>`
