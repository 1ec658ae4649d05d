/** The privacy checkup: how easily someone can be reached here, and one press that makes it harder. */
import './privacy-checkup.css'
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fieldsOf } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'

/**
 * Pairs of the value that is stored and the words that are shown, from the widest audience to
 * none. REQUESTS picks from it by position, so a change of order here changes that list too.
 */
const DMS = [
  ['public', 'Anyone'],
  ['servers', 'Same servers'],
  ['friends', 'Friends'],
  ['verified', 'Verified email'],
  ['nobody', 'Nobody'],
] as const
/**
 * Friend requests offer three of the five: 'public', 'servers' and 'nobody'.
 */
const REQUESTS = [DMS[0], DMS[1], DMS[4]]

interface Picks {
  dms: string
  friends: string
  privateProfile: boolean
  hideTyping: boolean
}

/**
 * What the form says at the moment, kept for the score alone. openWizard fills it before the
 * dialog is drawn; saving reads the form itself.
 */
let picks: Picks

const HARDENED: Picks = { dms: 'friends', friends: 'servers', privateProfile: true, hideTyping: true }

/**
 * Anything narrower than 'public' earns full points, so 'servers' counts as much as 'nobody'.
 * Direct messages from friends (30), requests from anyone (0), an open profile (0) and hidden
 * typing (20) make 50, which is decent; the hardened picks reach 30 + 25 + 25 + 20 = 100.
 */
function verdict({ dms, friends, privateProfile, hideTyping }: Picks) {
  const score =
    (dms === 'public' ? 0 : 30) + (friends === 'public' ? 0 : 25) + (privateProfile ? 25 : 0) + (hideTyping ? 20 : 0)
  return `${score}/100 ${score >= 80 ? '🔒 locked down' : score >= 40 ? '🛡️ decent' : '🌍 wide open'}`
}

/**
 * A checkbox that is off is missing from the form data, so its presence is the answer and its
 * value does not matter.
 */
const read = (data: FormData): Picks => ({
  dms: String(data.get('dms')),
  friends: String(data.get('fr')),
  privateProfile: data.has('priv'),
  hideTyping: data.has('hide'),
})

async function save(data: FormData) {
  const hardens = data.get('what') === 'harden'
  // When hardening, the picks in the form are ignored. The two switches travel as fields of the
  // account itself, the two audiences inside privacy, where invites is 'servers' with either
  // button.
  const { dms, friends, ...switches } = hardens ? HARDENED : read(data)
  const privacy = { dms, friends, invites: 'servers' }
  const { user } = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { privacy, ...switches })
  knowSelf(user)
  toast(hardens ? '🔒 Hardened' : '✅ Privacy updated')
}

/**
 * Reads the whole form anew whichever field changed, since the score depends on all four.
 */
function weigh({ currentTarget }: Event) {
  if (currentTarget instanceof HTMLElement) picks = read(new FormData(currentTarget.closest('form') ?? undefined))
  repaint()
}

const { flag, select } = fieldsOf('wz')

export function openWizard() {
  const { user } = S
  if (!user) return undefined
  const { privacy, privateProfile = false, hideTyping = false } = user
  const { dms = 'public', friends = 'public' } = privacy
  picks = { dms, friends, privateProfile, hideTyping }
  return dialog(
    'wizard-modal',
    () => html`
      <h2>${label('🔒 Privacy Checkup')}</h2>
      <div id="wizard-body" @change=${weigh}>
        ${select('dms', 'Who can DM you?', DMS, dms)}
        ${select('fr', 'Who can friend-request?', REQUESTS, friends)}
        ${flag('priv', 'Private profile', privateProfile)}
        ${flag('hide', 'Hide my typing', hideTyping)}
        <p role="status">Score: <b id="wz-score">${verdict(picks)}</b></p>
      </div>
      <footer>
        ${closeButton('wizard-modal', 'Close')}
        <button id="wz-apply" name="what" value="apply">Apply my picks</button>
        <button id="wz-go" name="what" value="harden" class="main">Harden everything</button>
      </footer>`,
    save,
  )
}
