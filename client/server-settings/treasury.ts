/** The server's own diamonds, and the quests that pay members for writing. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { userNamed } from '../people/users.ts'
import { refreshWallet } from '../shop/wallet.ts'
import { adding, ask, drop, empty, entry, line, number, numberIn, part, removing, serverId, typed } from './section.ts'

interface Quest {
  id: string
  name: string
  desc: string
  target: number
  reward: number
}

/**
 * Both holders are filled by load and drawn through show in the templates below. Whatever changes
 * the balance or the quests has to call load again, or the pane keeps drawing the former answer.
 */
const treasury = fetched((id: string) => api<{ balance: number }>('GET', path`/api/guilds/${id}/treasury`))
const quests = fetched((id: string) => api<{ quests: Quest[] }>('GET', path`/api/guilds/${id}/quests`))

/**
 * Starts both requests together. The promise settles when both have arrived, or rejects with the
 * first that fails.
 */
export const open = (id: string) => Promise.all([treasury.load(id), quests.load(id)])

/**
 * Reads the field anew at each call. Donate, grant and transfer therefore call it once, before
 * their dialogs, so the amount that is confirmed is also the amount that is sent, even if the
 * field changes in between.
 */
const amount = () => numberIn('ss-treasury-amt', 0)
const diamonds = (count: number) => html`<b>💎${count.toLocaleString()}</b>`

/**
 * Asks for no more than currentTarget, so that callers can pass a plain object holding the button
 * they saved before a dialog.
 */
type Pressed = Pick<Event, 'currentTarget'>

/**
 * The common last step of donate, grant and transfer: way is the end of the address and done the
 * word for the notice. It returns false when ask gives no answer, so a caller can tell whether
 * anything moved.
 */
async function move(pressed: Pressed, way: string, body: object, done: string) {
  const answer = await ask<{ balance: number }>(pressed, 'POST', `treasury/${way}`, body)
  if (!answer) return false
  // Not awaited: the notice below takes the new balance from the answer itself and need not wait
  // for the reload, which only renews the pane.
  treasury.load(serverId())
  toast(`🏦 ${done} — treasury 💎${answer.balance.toLocaleString()}`)
  return true
}

/**
 * The button is taken out of the event in the parameter list, before the dialog is awaited;
 * afterwards the event would no longer hold it.
 */
async function donate({ currentTarget }: Event, { name }: GuildView) {
  const given = amount()
  const words = html`Move ${diamonds(given)} from your wallet into <b>${name}</b>'s treasury? (One-way — grants go through a second confirm)`
  // The question is asked only for an amount above 0. With 0 the request goes out directly, and
  // its answer decides what happens.
  if (given > 0 && !(await confirmModal('Donate to treasury?', words, 'Donate'))) return
  // Only a donation draws on the person's own wallet, so only here is it refreshed. A failed
  // refresh is ignored because the donation itself has already gone through.
  if (await move({ currentTarget }, 'donate', { amount: given }, 'Donated')) refreshWallet().catch(() => {})
}

async function grant({ currentTarget }: Event) {
  const given = amount()
  const wanted = await inputModal('Grant to', 'Username:')
  // Ends on a cancelled dialog as well as on a blank name.
  if (!wanted?.trim()) return
  const user = userNamed(wanted)
  if (!user) return toast('⚠️ Unknown user (open their profile once first)')
  const reason = await inputModal('Reason', 'Why:', 'prize')
  // Compared with null on purpose: cancelling ends the grant, while an emptied reason is let
  // through as an empty text.
  if (reason === null) return
  const words = html`Pay ${diamonds(given)} to <b>${user.username}</b> for “${reason}”?`
  if (!(await confirmModal('Grant from treasury?', words, 'Grant'))) return
  await move({ currentTarget }, 'spend', { userId: user.id, amount: given, reason }, 'Granted')
}

async function transfer({ currentTarget }: Event, { id, name }: GuildView) {
  const given = amount()
  // The sending server is left out, so the numbers in the dialog count positions in this filtered
  // list and not in S.guilds.
  const others = S.guilds.filter((guild) => guild.id !== id)
  if (!others.length) return toast('⚠️ No other server to send to')
  const listed = others.map((guild, i) => `${i + 1}. ${guild.name}`).join('\n')
  const words = `This server's treasury sends diamonds to another server. Pick 1-${others.length}:\n${listed}`
  const answer = await inputModal('Transfer treasury →', words, '1')
  if (!answer) return
  // Turns the typed number into a position and forces it into the list. With three servers, "2.9"
  // becomes 2 and picks the second, "7" is held at 3, and "-4" is raised to 1. Text that is no
  // number gives NaN, which falls back to 1, as does "0". The confirmation below names the server
  // that was actually picked.
  const target = others[Math.min(others.length, Math.max(1, Math.floor(Number(answer)) || 1)) - 1]
  if (!target) return
  const question = html`Move ${diamonds(given)} from <b>${name}</b> treasury to <b>${target.name}</b>?`
  if (!(await confirmModal('Transfer?', question, 'Transfer'))) return
  await move({ currentTarget }, 'transfer', { guildId: target.id, amount: given }, 'Transferred')
}

/**
 * Donate and Transfer get the guild through arrow functions because their words name it, and
 * Transfer also needs its id. Grant needs only the event and is bound directly.
 */
const money = (guild: GuildView) => html`
  <p id="ss-treasury-bal">${treasury.show(({ balance }) => diamonds(balance))}</p>
  <div class="line adding">
    ${number('treasury-amt', 'Diamonds', 50, [1])}
    <button type="button" id="ss-treasury-in" @click=${(event: Event) => donate(event, guild)}>Donate</button>
    <button type="button" id="ss-treasury-out" @click=${grant}>Grant…</button>
    <button type="button" id="ss-treasury-xfer" title="Move treasury diamonds to another of your servers (owner/staff)" @click=${(event: Event) => transfer(event, guild)}>Transfer…</button>
  </div>`

async function addQuest(event: Event) {
  const quest = {
    name: typed('ss-gq-name'),
    target: numberIn('ss-gq-target', 50),
    reward: numberIn('ss-gq-reward', 50),
  }
  if (!(await ask(event, 'POST', 'quests', quest))) return
  // Only the name is cleared. Target and reward keep their numbers, ready for the next quest.
  empty('ss-gq-name')
  quests.load(serverId())
  toast('🎯 Quest added')
}

const questRow = ({ id, name, desc, target, reward }: Quest) => {
  const remove = async (event: Event) => {
    const words = html`<b>${name}</b> (💎${reward}) goes away for everyone.`
    // The reload waits for drop to report success, so a cancelled or failed deletion leaves the
    // list alone.
    if (await drop(event, path`quests/${id}`, 'Delete quest?', words)) quests.load(serverId())
  }
  return entry(html`<b>${name}</b> ${desc}<small>chat ${target} → 💎${reward}</small>`, removing(name, remove))
}

/**
 * The renaming to all keeps the list inside the answer apart from the quests holder around it. The
 * form stands outside show, so it does not depend on the quests having loaded.
 */
const questPart = () => html`
  <div id="ss-gquests">
    ${quests.show(({ quests: all }) =>
      all.length
        ? html`<ul>${all.map(questRow)}</ul>`
        : html`<p class="hint">No server quests — chat N messages pays out automatically.</p>`,
    )}
  </div>
  ${adding(
    'gq-add',
    '➕ Quest',
    addQuest,
    line('gq-name', 'Quest name', '', { most: 60 }),
    number('gq-target', 'Messages', 50, [1, 10_000]),
    number('gq-reward', '💎 Reward', 50, [0, 5_000]),
  )}`

export const pane = (guild: GuildView) => [part('Treasury', money(guild)), part('Server quests', questPart())]
