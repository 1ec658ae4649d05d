/** Quests, the daily gift, the wallet's last movements, and a code for friends. */
import './quests.css'
import { html, nothing } from 'lit-html'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { purse, type QuestView, refreshQuests, refreshWallet } from './wallet.ts'

interface Referrals {
  code: string
  uses: number
  referredBy: boolean
}

const referrals = fetched(() => api<Referrals>('GET', '/api/referrals'))
const refresh = () => Promise.all([refreshWallet(), refreshQuests()]).catch(() => {})

async function claim(where: string, body: object, done: string, button: EventTarget | null) {
  if (!(await attempt(() => api('POST', where, body), button))) return
  toast(done)
  await refresh()
}

export const claimDaily = ({ target }: Event) => claim('/api/daily', {}, '🎁 Daily claimed', target)
const claimAll = ({ target }: Event) => claim('/api/quests/claim-all', {}, '💎 Everything claimed', target)

/** How many quests can be claimed. One that stands alone is the main thing to press. */
const waiting = () => purse.quests.filter(({ ready }) => ready).length

const row = ({ id, name, desc, glyph, count, target, reward, ready, claimed }: QuestView) => html`
  <li class="quest">
    <i>${glyph}</i>
    <span><b>${name}</b><small>${desc}</small></span>
    <progress max=${target} value=${Math.min(count, target)} aria-label="${count} of ${target}"></progress>
    <span class="end">
      ${
        ready
          ? html`<button type="button" class="small ${waiting() > 1 ? '' : 'main'}" @click=${({ target: button }: Event) => claim('/api/quests/claim', { id }, `💎 ${name} claimed`, button)}>+${reward}</button>`
          : claimed
            ? html`<small>${icon('check')}this month</small>`
            : html`<small>${count} / ${target}<br>💎 ${reward}</small>`
      }
    </span>
  </li>`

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

/** What can be claimed comes first, what was claimed last. */
const rank = ({ ready, claimed }: QuestView) => (ready ? 0 : claimed ? 2 : 1)

/** The wallet's last movements, the newest first. */
const history = () => {
  const moves = (purse.wallet?.history ?? []).filter(({ reason }) => !reason.startsWith('gift-sent:')).slice(0, 8)
  return html`
    <p id="shop-history">
      <b>Recent 💎 activity:</b>
      ${moves.map(({ amount, reason }) => `${amount > 0 ? '+' : ''}${amount} (${reason})`).join(' · ') || 'none yet — say hi in chat!'}
    </p>`
}

export const questsPane = () => html`
  <div class="pane">
    ${waiting() > 1 ? html`<button type="button" class="main claim-all" @click=${claimAll}>${icon('gift')}Claim all</button>` : nothing}
    <ul id="quest-list">${[...purse.quests].sort((a, b) => rank(a) - rank(b)).map(row)}</ul>
    <h3>Bring friends: 200 diamonds for each of you</h3>
    ${referrals.show(friends)}
    ${history()}
  </div>`

export function loadQuests() {
  refresh()
  referrals.load()
}
