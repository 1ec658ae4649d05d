/** Quests: everything that pays diamonds for taking part, and a code for friends. */
import './entries.css'
import './quests.css'
import { html, nothing } from 'lit-html'
import { Target } from 'lucide'
import { api, path } from '../page/api.ts'
import { dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { gems } from './gems.ts'
import { percentOf, questBoard, readyRungs, startBoard } from './quest-board.ts'
import { knowBalance, purse, type QuestView, refreshQuests, refreshWallet } from './wallet.ts'

/**
 * `referredBy` decides whether `friends` still offers to redeem a code.
 */
interface Referrals {
  code: string
  uses: number
  referredBy: boolean
}

interface Season {
  season: string
  endsAt: string
  earn: number
  level: number
  /**
   * Null when there is no further level; `seasonLine` then says MAX.
   */
  next: number | null
}

interface Trial {
  id: string
  text: string
  target: number
  /**
   * A number here and a string in `Season`; `day` takes both.
   */
  endsAt: number
  done: boolean
  progress: number
  winners: number
}

/**
 * The name in here is replaced by that of the active guild when the quests are fetched.
 */
interface GuildQuests {
  name: string
  quests: { id: string; name: string; desc: string; target: number; reward: number }[]
  /**
   * A progress below zero marks a quest as complete. A quest without an entry counts as not begun.
   */
  mine: { questId: string; progress: number }[]
}

const referrals = fetched(() => api<Referrals>('GET', '/api/referrals'))

/** What these three can't tell is left out without a word. */
const quietly = <Answer>(work: Promise<Answer>) => work.catch(() => undefined)
const season = fetched(() => quietly(api<Season>('GET', '/api/season')))
const trials = fetched(() => quietly(api<{ trials: Trial[] }>('GET', '/api/trials')))
/**
 * The name is read before the request, so it belongs to the guild that was open when loading
 * began, even if someone switches while the answer is on its way. With an empty id nothing is
 * asked and the result is undefined, as after a failure, and `guildList` draws nothing.
 */
const guildQuests = fetched(async (guildId: string) => {
  const name = S.activeGuild?.name ?? ''
  const own = guildId && (await quietly(api<GuildQuests>('GET', path`/api/guilds/${guildId}/quests`)))
  return own ? { ...own, name } : undefined
})

/**
 * Words of the last failed refresh. While it isn't empty, the pane shows it in place of the quest
 * cards.
 */
let trouble = ''

/**
 * Fetches wallet and quests side by side. A failing wallet is ignored, so `trouble` tells of the
 * quests alone. Both outcomes are handled in the one `then`, so the repaint follows success and
 * failure alike, and a later success clears the old message.
 */
async function refresh() {
  await Promise.all([refreshWallet().catch(() => {}), refreshQuests()]).then(
    () => (trouble = ''),
    (error: unknown) => (trouble = wordsOf(error)),
  )
  repaint()
}

/**
 * Starts all requests without waiting for any, so one slow answer doesn't hold up the other
 * sections. The dialog and the shop's quest tab both come through here before they draw the pane.
 */
export function loadQuests() {
  startBoard()
  refresh()
  referrals.load()
  season.load()
  trials.load()
  guildQuests.load(S.guildId)
}

export async function claimDaily({ currentTarget }: Event) {
  if (!(await attempt(() => api('POST', '/api/daily', {}), currentTarget))) return
  toast('🎁 Daily claimed')
  await refresh()
}

/**
 * The balance comes with the answer and is passed on at once. That the card turns to claimed comes
 * from the refresh, since nothing here marks the quest itself.
 */
async function claimQuest(id: string, button: EventTarget | null) {
  const answer = await attempt(() => api<{ balance: number }>('POST', '/api/quests/claim', { id }), button)
  if (!answer) return
  knowBalance(answer.balance)
  toast('🎯 Quest complete! +💎')
  await refresh()
}

interface Claimed {
  claimed: object[]
  total: number
  balance: number
}

/**
 * The server settles what is claimed, so the message counts its answer and not what the button
 * promised. The list can come back empty, for instance when all was claimed elsewhere in the
 * meantime. The message waits until the refresh is through.
 */
async function claimAllQuests({ currentTarget }: Event) {
  const answer = await attempt(() => api<Claimed>('POST', '/api/quests/claim-all', {}), currentTarget)
  if (!answer) return
  const { claimed, total, balance } = answer
  knowBalance(balance)
  await refresh()
  toast(
    claimed.length
      ? `🎯 Claimed ${claimed.length} quests +💎${total.toLocaleString()}!`
      : 'Nothing ready to claim — keep going!',
  )
}

/**
 * Puts monthly quests and ladder rungs together, as both have a `reward`. Two ready quests of 50
 * and one rung of 100 give a count of 3 and a sum of 200. With nothing ready there is no button.
 */
const claimAll = () => {
  const ready = [...purse.quests.filter((quest) => quest.ready), ...readyRungs()]
  if (!ready.length) return nothing
  const total = ready.reduce((sum, { reward }) => sum + reward, 0)
  return html`<button type="button" id="quest-claim-all" class="main" @click=${claimAllQuests}>CLAIM ALL (${ready.length}) ${gems(total)}</button>`
}

/**
 * What `earnLife` is measured against in the summary: 1,500,000 gives 25%.
 */
const TITAN = 6_000_000

/** What they reached so far, and the way to take all that waits. */
const summary = () => {
  // Counts the quests in the purse alone; claimed ladder rungs are not in this number.
  const claimed = purse.quests.filter((quest) => quest.claimed).length
  const titan = percentOf(S.user?.earnLife ?? 0, TITAN)
  return html`
    <div id="quest-summary">
      <p>🏆 <b>Achievements</b> · ${claimed}/${purse.quests.length} quests · 🎁 ${referrals.value?.uses ?? 0} referrals · 💠 Titan ${titan}%</p>
      ${claimAll()}
    </div>`
}

/** What can be claimed comes first, what was claimed last. */
const rank = ({ ready, claimed }: QuestView) => (ready ? 0 : claimed ? 2 : 1)

/**
 * `ready` picks the live button; otherwise a disabled one says either that the quest was claimed
 * or how far it is. With 3 of 8 that is 37.5, shown as 38%.
 */
const card = ({ id, name, desc, glyph, count, target, reward, ready, claimed }: QuestView) => {
  const percent = percentOf(count, target)
  return html`
    <li class="quest">
      <i>${glyph}</i>
      <span><b>${name}</b><small>${desc}</small></span>
      <span class="bar"><progress max="100" value=${percent} aria-label=${name}></progress><small>${count}/${target} · ${gems(reward)}</small></span>
      ${
        ready
          ? html`<button type="button" class="small" @click=${({ currentTarget }: Event) => claimQuest(id, currentTarget)}>Claim ${gems(reward)}</button>`
          : html`<button type="button" class="small quiet" disabled>${claimed ? 'Claimed ✅' : `${percent}%… keep going`}</button>`
      }
    </li>`
}

/**
 * Date in the reader's own locale and time zone, so the same moment may show as different days to
 * two people.
 */
const day = (at: string | number) => new Date(at).toLocaleDateString()

/**
 * An empty string until the season is known or when it couldn't be fetched; the board's heading
 * then falls back to its count. At level 3 with `next` at 5000 the goal reads "→ 5,000💎 for Lv4".
 */
const seasonLine = () => {
  if (!season.value) return ''
  const { season: name, endsAt, earn, level, next } = season.value
  const goal = next ? ` → ${next.toLocaleString()}💎 for Lv${level + 1}` : ' · MAX'
  return `Season ${name} · Lv${level} (${earn.toLocaleString()}💎 earned)${goal} · ends ${day(endsAt)}`
}

/**
 * Tells two cases apart: without an answer the whole section is left out, while an answer with an
 * empty list says that no trials are live.
 */
const trialList = () => {
  const { trials: live } = trials.value ?? {}
  if (!live) return nothing
  const row = ({ text, progress, target, winners, endsAt, done }: Trial) => html`
    <li><div><b>${text}</b><small>${progress.toLocaleString()}/${target.toLocaleString()} · ${winners} conquerors · ends ${day(endsAt)}${done ? ' · done' : ''}</small></div></li>`
  return html`
    <section>
      <h3>⚔️ GOD trials <small>community challenges, flair rewards</small></h3>
      <ul id="trials-list" class="entries">${live.length ? live.map(row) : html`<li class="hint">No live trials.</li>`}</ul>
    </section>`
}

const guildList = () => {
  if (!guildQuests.value) return nothing
  const { name, quests, mine } = guildQuests.value
  // The quest's name is taken as `title`, because `name` already stands for the guild. Progress
  // above the target is cut, so 12 of 10 reads 10/10.
  const row = ({ id, name: title, desc, target, reward }: GuildQuests['quests'][number]) => {
    const progress = mine.find(({ questId }) => questId === id)?.progress ?? 0
    return html`
      <li>
        <div><b>${title}</b><small>${desc}</small></div>
        <span>${progress < 0 ? '✅ complete' : html`${Math.min(progress, target)}/${target} · ${gems(reward)}`}</span>
      </li>`
  }
  return html`
    <section>
      <h3>${label(`🏠 ${name} quests`)}</h3>
      <ul id="gquests-list" class="entries">
        ${quests.length ? quests.map(row) : html`<li class="hint">No server quests — owners add them in Server Settings.</li>`}
      </ul>
    </section>`
}

/**
 * A closed dialog or a blank code ends it without a request. The trimming serves this test alone;
 * the code is sent as it was typed. Afterwards the referrals are loaded anew, since `referredBy`
 * decides if the redeem button stays, and the refresh brings the new diamonds.
 */
async function redeem() {
  const code = await inputModal('Redeem invite code', 'Friend’s BRM code:')
  if (!code?.trim()) return
  const answer = await attempt(() => api<{ host: string }>('POST', '/api/referrals/redeem', { code }))
  if (!answer) return
  toast(html`🎁 +200💎 — welcome from <b>${answer.host}</b>`)
  referrals.load()
  refresh()
}

const friends = ({ code, uses, referredBy }: Referrals) => html`
  <div class="line">
    <button type="button" @click=${() => copyText(code, 'Invite code copied — friends redeem it for 200💎 each')}>${icon('gift')}${code} · ${uses} joined</button>
    ${referredBy ? nothing : html`<button type="button" class="quiet" @click=${redeem}>Redeem a friend’s code…</button>`}
  </div>`

/** The wallet's last movements, the newest first. */
const history = () => {
  // Takes the first eight as they come, without sorting, so it relies on the order of the wallet's
  // history. Below, gains get a plus sign, while losses bring their own minus: 25 reads +25 and
  // -40 stays -40.
  const moves = (purse.wallet?.history ?? []).slice(0, 8)
  return html`
    <p id="shop-history">
      <b>Recent 💎 activity:</b>
      ${moves.map(({ amount, reason }) => `${amount > 0 ? '+' : ''}${amount} (${reason})`).join(' · ') || 'none yet — say hi in chat!'}
    </p>`
}

/**
 * Used by the quest dialog and by the shop's tab. The quests are copied before sorting, because
 * `sort` works in place and would reorder the purse itself. Quests of the same rank keep their
 * order among each other.
 */
export const questsPane = () => html`
  <div class="pane">
    ${summary()}
    <ul id="quests-list">${trouble ? html`<li class="hint">⚠️ ${trouble}</li>` : [...purse.quests].sort((a, b) => rank(a) - rank(b)).map(card)}</ul>
    ${trialList()}${guildList()}
    <section id="quest-board">${questBoard(seasonLine())}</section>
    <section>
      <h3>Bring friends: 200 diamonds for each of you</h3>
      ${referrals.show(friends)}
    </section>
    ${history()}
  </div>`

const content = () => html`
  <header>
    <h2>${label('🎯 Quests — free diamonds', Target)}</h2>
    <button type="button" class="icon-button" data-close="quests-modal" aria-label="Close" autofocus>${icon('close')}</button>
  </header>
  <p class="hint">Complete tasks, claim gems. Completed quests reset every month — progress never does.</p>
  ${questsPane()}`

export function openQuests() {
  loadQuests()
  return dialog('quests-modal', content)
}
