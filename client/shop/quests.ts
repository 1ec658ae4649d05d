/** Quests, the daily gift, and a code for friends. */
import './quests.css'
import { html, nothing } from 'lit-html'
import { api } from '../page/api.ts'
import { closeButton, dialog, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { claimable, purse, type QuestView, refreshQuests, refreshWallet, shownBalance } from './wallet.ts'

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

const daily = ({ target }: Event) => claim('/api/daily', {}, '🎁 Daily claimed', target)
const claimAll = ({ target }: Event) => claim('/api/quests/claim-all', {}, '💎 Everything claimed', target)

const row = ({ id, name, desc, glyph, count, target, reward, ready, claimed }: QuestView) => html`
  <li class="quest">
    <i>${glyph}</i>
    <span><b>${name}</b><small>${desc}</small></span>
    <progress max=${target} value=${Math.min(count, target)} aria-label="${count} of ${target}"></progress>
    <span class="end">
      ${
        ready
          ? html`<button type="button" class="main small" @click=${({ target: button }: Event) => claim('/api/quests/claim', { id }, `💎 ${name} claimed`, button)}>+${reward}</button>`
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

const content = () => html`
  <h2>Diamonds</h2>
  <div class="balance">
    ${icon('diamond')}<b>${shownBalance()}</b>
    <button type="button" class=${purse.wallet?.canDaily ? 'main' : ''} ?disabled=${!purse.wallet?.canDaily} @click=${daily}>${icon('gift')}Daily gift</button>
    ${claimable() > 1 ? html`<button type="button" @click=${claimAll}>Claim all</button>` : nothing}
  </div>
  <ul id="quest-list">${[...purse.quests].sort((a, b) => rank(a) - rank(b)).map(row)}</ul>
  <h3>Bring friends: 200 diamonds for each of you</h3>
  ${referrals.show(friends)}
  <footer>${closeButton('quests-modal', 'Done')}</footer>`

export function openQuests() {
  refresh()
  referrals.load()
  return dialog('quests-modal', content)
}
