/** Asking the conversation something. */
import { html, nothing } from 'lit-html'
import { pollOptsOf } from '../../common/capacities.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { ent, S } from '../page/state.ts'
import { sendMessage } from './send.ts'

/**
 * Asks for a poll in a dialog and sends it as a message. The form and post meet only through the
 * name attributes of the fields, so a renamed field must be renamed in both. post signals bad
 * input or a failed sending by throwing, with the words for the person in the error.
 */
const CLOSES = [
  ['0', 'Never'],
  ['1', '1 hour'],
  ['24', '24 hours'],
  ['168', '7 days'],
] as const

const owns = (tier: string) => ent().includes(tier)

const OPTIONS = [0, 1, 2, 3]

const content = () => html`
  <h2>Poll</h2>
  <label class="field"><span>Question</span><input id="poll-q" name="question" maxlength="200" autocomplete="off"></label>
  ${OPTIONS.map(
    (i) =>
      html`<label class="field"><span>Option ${i + 1}${i > 1 ? ' (optional)' : ''}</span><input name="option" maxlength="80" autocomplete="off"></label>`,
  )}
  <label class="choice"><input type="checkbox" class="switch" name="anonymous">Anonymous</label>
  <label class="choice" title=${owns('poll_plus') ? nothing : 'Comes with a poll upgrade'}><input type="checkbox" class="switch" name="ranked" ?disabled=${!owns('poll_plus')}>Ranked-choice</label>
  <label class="field"><span>Close after</span><select name="closes" ?disabled=${!owns('poll_t2')} title=${owns('poll_t2') ? nothing : 'Comes with a poll upgrade'}>${CLOSES.map(([hours, words]) => html`<option value=${hours}>${words}</option>`)}</select></label>
  <footer>${closeButton('poll-modal')}<button class="main">Post</button></footer>`

async function post(data: FormData) {
  const question = String(data.get('question') ?? '').trim()
  const options = data.getAll('option').map((option) => String(option).trim())
  // Blank fields go before the cut to the person's limit: with fields 1, 3 and 4 filled and a
  // limit of 2, options 1 and 3 remain.
  const given = options.filter(Boolean).slice(0, pollOptsOf(S.user))
  if (!question || given.length < 2) throw new Error('Question + 2 options required')
  // Disabled controls are missing from the form data. Ranked is then false, and the closing time
  // is null, which Number turns into 0, the value for "Never".
  const poll = {
    question,
    options: given,
    anonymous: data.has('anonymous'),
    ranked: data.has('ranked'),
    closesInHour: Number(data.get('closes')),
  }
  if (!(await sendMessage(`📊 ${question}`, { poll }))) throw new Error('The poll was not posted')
}

export const openPoll = () => dialog('poll-modal', content, post)
