/** The quest board: ten thousand rungs, found by what they count, by their words and by how far they are. */
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { repeat } from 'lit-html/directives/repeat.js'
import { buildLadders, LADDER_FAMS, type Quest } from '../../common/quests.ts'
import { api } from '../page/api.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { picker } from './filters.ts'
import { gems } from './gems.ts'
import { knowBalance, purse } from './wallet.ts'

/**
 * Built once when the module loads. The filters below keep the order of this array, so it is also
 * the order in which rungs are listed.
 */
const LADDERS = buildLadders()

const STATUSES = [
  ['all', 'All'],
  ['ready', 'Ready to claim'],
  ['todo', 'In progress'],
  ['done', 'Claimed'],
] as const

/** Rungs that are listed at first, and with each further press. */
const SOME = 80

/**
 * In `family` and `status`, 'all' switches the test off. `query` has to be trimmed and in lower
 * case, since `found` compares it with lower-case text; an empty one matches each rung.
 */
const filter = { family: 'all', status: 'all', query: '' }
let most = SOME
/** The heading counts rungs as soon as someone looks for some. */
let counting = false

/**
 * Puts back the length of the list and the heading, but not `filter`: a search made earlier still
 * holds when the board is opened again.
 */
export function startBoard() {
  most = SOME
  counting = false
}

/**
 * Takes just the fields that differ. The list goes back to its first 80 rungs, because a length
 * reached by "Show more" belonged to the former result.
 */
function change(next: Partial<typeof filter>) {
  Object.assign(filter, next)
  most = SOME
  counting = true
  repaint()
}

/**
 * Capped at 100, so 30 of 20 gives 100, and 1 of 3 gives 33. It is rounded: 995 of 1000 also shows
 * 100, which is why `progress` compares the raw counts and not this number.
 */
export const percentOf = (count: number, target: number) => Math.min(100, Math.round((count / target) * 100))

/** How far each rung is, asked of what the wallet knows right now. */
function progress() {
  const { counters, claimedLadder } = purse
  // A set keeps the lookup cheap when thousands of rungs are asked in a row.
  const claimed = new Set(claimedLadder)
  return ({ id, event, target }: Quest) => {
    // Has to be asked first: a claimed rung has normally reached its target too and would
    // otherwise come out as ready again.
    if (claimed.has(id)) return 'done'
    return (counters[event] ?? 0) >= target ? 'ready' : 'todo'
  }
}

/** Every rung that can be claimed now. */
export function readyRungs() {
  const stateOf = progress()
  return LADDERS.filter((rung) => stateOf(rung) === 'ready')
}

/**
 * The three tests must all hold. Name and description are searched as one text, and the state is
 * worked out last, for rungs that passed the others.
 */
function found() {
  const { family, status, query } = filter
  const stateOf = progress()
  return LADDERS.filter(
    (rung) =>
      (family === 'all' || rung.event === family) &&
      `${rung.name} ${rung.desc}`.toLowerCase().includes(query) &&
      (status === 'all' || stateOf(rung) === status),
  )
}

async function claimLadder(id: string, button: EventTarget | null) {
  const answer = await attempt(() => api<{ balance: number }>('POST', '/api/quests/claim-ladder', { id }), button)
  if (!answer) return
  // A new array rather than a push: `guard` in `questBoard` compares by identity, so a change in
  // place would leave the rung drawn as claimable.
  purse.claimedLadder = [...purse.claimedLadder, id]
  counting = true
  knowBalance(answer.balance)
  toast('🎯 Quest complete! +💎')
}

/**
 * Takes the state function first, so that one set of claimed ids serves all rows of a drawing.
 */
const row = (stateOf: ReturnType<typeof progress>) => (rung: Quest) => {
  const { id, event, name, target, reward, glyph } = rung
  const count = purse.counters[event] ?? 0
  const state = stateOf(rung)
  const percent = percentOf(count, target)
  return html`
    <li class="quest">
      <i>${glyph}</i>
      <span><b>${name}</b> · ${gems(reward)}</span>
      <span class="bar"><progress max="100" value=${percent} aria-label=${name}></progress><small>${count.toLocaleString()}/${target.toLocaleString()}</small></span>
      ${
        state === 'ready'
          ? html`<button type="button" class="small" @click=${({ currentTarget }: Event) => claimLadder(id, currentTarget)}>Claim ${gems(reward)}</button>`
          : html`<button type="button" class="small quiet" disabled>${state === 'done' ? 'Done ✅' : `${percent}%`}</button>`
      }
    </li>`
}

const FAMILIES: readonly (readonly [string, string])[] = [
  ['all', 'All families'],
  ...LADDER_FAMS.map(({ event, glyph, name }) => [event, `${glyph} ${name}`] as const),
]

const search = ({ target }: Event) =>
  target instanceof HTMLInputElement && change({ query: target.value.trim().toLowerCase() })

/**
 * Lengthens the list by 80, from 80 to 160 and so on, and leaves the filter alone.
 */
function showMore() {
  most += SOME
  counting = true
  repaint()
}

/** `season` is how the season goes: its line stands in the heading until someone looks for quests. */
export const questBoard = (season: string) =>
  guard([purse.counters, purse.claimedLadder, most, counting, season, ...Object.values(filter)], () => {
    // Runs again when one of the values given to `guard` is another than last time. Whatever else
    // this drawing comes to depend on must be added to that list, or the board goes stale.
    const rungs = found()
    const count = `${rungs.length.toLocaleString()} shown of ${LADDERS.length.toLocaleString()} quests`
    return html`
      <h3>📜 Quest Board — <span id="quest-total">${counting || !season ? count : season}</span></h3>
      <div class="filters">
        <label class="with-icon">${icon('search')}<span class="spoken">Search quests</span>
          <input type="search" id="quest-q" maxlength="60" autocomplete="off" placeholder="Search 10,000 quests…" .defaultValue=${filter.query} @input=${search}>
        </label>
        ${picker('quest-fam', 'Family', FAMILIES, filter.family, (family) => change({ family }))}
        ${picker('quest-status', 'Progress', STATUSES, filter.status, (status) => change({ status }))}
      </div>
      <ul id="quest-ladder-list">${repeat(rungs.slice(0, most), ({ id }) => id, row(progress()))}</ul>
      ${rungs.length > most ? html`<button type="button" id="quest-more" @click=${showMore}>Show more</button>` : nothing}`
  })
