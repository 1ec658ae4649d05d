/** The machines that members offer: who may join the fleet, and for how long they are on probation. */
import { html, nothing } from 'lit-html'
import { GraduationCap, Pause, Play } from 'lucide'
import { api, path } from '../../page/api.ts'
import { confirmModal } from '../../page/dialogs.ts'
import { fetched } from '../../page/fetched.ts'
import type { Drawing } from '../../page/icons.ts'
import { toast } from '../../page/notices.ts'
import { S } from '../../page/state.ts'
import { ensureUsers } from '../../people/users.ts'
import { type Box, statusOf } from '../fleet-status.ts'
import { press } from './controls.ts'

/**
 * Days and their words. The days are numbers because `fleetAdmin` compares them strictly with the
 * number from the server; 0 stands for a probation that ends only by hand.
 */
const PROBATIONS = [
  [30, '30 days'],
  [90, '90 days'],
  [365, '1 year'],
  [0, 'Indefinite (manual graduate only)'],
] as const

/**
 * One thing that staff can do to a machine. `DEEDS` lists them, `row` picks those that fit, and
 * `act` carries them out.
 */
interface Deed {
  words: string
  /**
   * Becomes the last piece of the address that `act` posts to, so it has to match what the server
   * calls the deed.
   */
  name: string
  /** In which standings it is offered. */
  when: readonly Box['status'][]
  drawing?: Drawing
  look?: string
  /**
   * Where it is given, `act` asks it first; without it the deed is done at the first press.
   */
  question?: string
}

/**
 * The buttons appear in this order, filtered by the standing of the machine. One on probation gets
 * Graduate, Pause and Remove; a paused one gets Resume and Remove. A new standing needs adding to
 * `when` here, or its machines have no buttons.
 */
const DEEDS: readonly Deed[] = [
  { words: '✅ Approve', name: 'approve', when: ['pending'], look: 'main' },
  {
    ...{ words: '❌ Reject', name: 'reject', when: ['pending'], drawing: 'close' },
    question: 'Reject this box? The owner gets the reason by DM.',
  },
  {
    ...{ words: '🎓 Graduate now', name: 'graduate', when: ['probation'], drawing: GraduationCap, look: 'main' },
    question: 'Graduate this box early? It becomes storage-eligible immediately.',
  },
  { words: '⏸️ Pause', name: 'pause', when: ['live', 'probation'], drawing: Pause },
  { words: '▶️ Resume', name: 'resume', when: ['paused'], drawing: Play },
  {
    ...{ words: '🗑️ Remove', name: 'remove', when: ['pending', 'probation', 'live', 'paused'], look: 'risky' },
    question: 'Remove this box from the fleet? Its badge goes away; tell-them-to-delete-our-key DM is sent.',
  },
]

/**
 * Machines and settings come in one answer, and both are kept: the rows need the first, the choice
 * of probation the second.
 */
const fleet = fetched(async () => {
  const answer = await api<{ boxes: Box[]; cfg: { probationDays?: number } }>('GET', '/api/admin/fleet')
  // Rows name the owner through `S.users`, so the owners are asked for here. The result is not
  // waited for: until a name is known, a row shows the first 12 characters of the id.
  ensureUsers(answer.boxes.map(({ ownerId }) => ownerId))
  return answer
})
export const renderFleetAdmin = fleet.load

/**
 * The choice is read from the page and sent as the text that a select holds, `"90"` and not 90. If
 * the select is not on the page, 30 is sent.
 */
async function setProbation() {
  const { value: probationDays } = document.querySelector<HTMLSelectElement>('#fleet-probation') ?? { value: '30' }
  await api('POST', '/api/admin/fleet/config', { probationDays })
  toast('✅ Probation set')
}

/**
 * The words of the button serve again as the title of the question and as its confirming button.
 * The fleet is loaded afterwards, because a deed can change the standing and with it the buttons.
 */
async function act({ id }: Box, { words, name, question }: Deed) {
  if (question && !(await confirmModal(`${words}?`, question, words))) return
  await api('POST', path`/api/admin/fleet/${id}/${name}`, {})
  await renderFleetAdmin()
}

/**
 * Leaves out what is unknown. A `lan` machine without a host, with Linux, 8 GB of memory and 100
 * GB of disk reads `🏠 Linux · 8GB/100GB`. The disk is shown only together with the memory.
 */
const machine = ({ kind, host, port, sshUser, os, ramGB, diskGB }: Box) => {
  const where = host ? `${host}:${port} · ${sshUser}@ ` : ''
  return `${kind === 'lan' ? '🏠' : '☁️'} ${where}${os}${ramGB ? ` · ${ramGB}GB/${diskGB}GB` : ''}`
}

/**
 * `drawing` is left out altogether when the deed has none, rather than passed on as undefined.
 */
const button = (own: Box, deed: Deed) =>
  press(deed.words, () => act(own, deed), {
    look: `small ${deed.look ?? ''}`,
    ...(deed.drawing && { drawing: deed.drawing }),
  })

const row = (own: Box) => html`
  <li>
    <div>
      <b>${own.label}</b>
      <small>${machine(own)}</small>
      <small>${statusOf(own)} · owner <code>${S.users[own.ownerId]?.username ?? own.ownerId.slice(0, 12)}</code> · fails ${own.fails}${own.note ? ` — ${own.note}` : ''}${own.pairedAt ? nothing : html` · <b>not paired yet</b>`}</small>
    </div>
    <span class="deeds">${DEEDS.filter(({ when }) => when.includes(own.status)).map((deed) => button(own, deed))}</span>
  </li>`

/**
 * Until the fleet is loaded, 30 days is the choice shown.
 */
export const fleetAdmin = () => {
  const days = fleet.value?.cfg.probationDays ?? 30
  return html`
    <div class="line">
      <label for="fleet-probation">Probation (floor 30d)</label>
      <select id="fleet-probation">
        ${PROBATIONS.map(([value, words]) => html`<option value=${value} ?selected=${value === days}>${words}</option>`)}
      </select>
      ${press('Save', setProbation, { id: 'fleet-probation-save' })}
    </div>
    <div id="admin-fleet">${fleet.show(({ boxes }) =>
      boxes.length ? html`<ul>${boxes.map(row)}</ul>` : html`<p class="nothing">No community boxes yet.</p>`,
    )}</div>`
}
