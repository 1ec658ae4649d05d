/** Messages that the world posts at their time, whether or not their author is here then. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { written } from '../page/fields.ts'
import { dated } from '../page/format.ts'
import { iconButton } from '../page/icons.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { clearComposer } from './drafts.ts'
import { field } from './field.ts'
import { isOpenPlace, openPlace } from './place.ts'
import { isSealedPlace } from './sealed-sending.ts'

/**
 * Shows what is queued for a conversation or channel and lets the person add to it or cancel. The
 * three exported functions choose the place and pass its API path as `where`, which then serves
 * the list, the posting and the cancelling alike. `open` starts loading the queue, shows the
 * dialog and clears the composer only after a message was scheduled.
 */
interface ScheduledSend {
  id: string
  text: string
  /** Epoch milliseconds. */
  sendAt: number
}

const ID = 'sched-modal'

const queue = fetched(
  async (where: string) => (await api<{ scheduled: readonly ScheduledSend[] }>('GET', `${where}/scheduled`)).scheduled,
)

async function cancel(where: string, id: string) {
  try {
    // `where` was already built by `path`, so only the id goes through it here.
    await api('DELETE', where + path`/schedule/${id}`)
    toast('Unscheduled')
    // Loads the queue again so that the cancelled row goes; after a failure the list stays as it
    // was.
    queue.load(where)
  } catch {
    toast('Could not cancel')
  }
}

const row = (where: string) => (send: ScheduledSend) =>
  html`
  <li><p dir="auto">${send.text.slice(0, 80)}<small>${dated(send.sendAt)}</small></p>${iconButton('close', 'Cancel', () => cancel(where, send.id))}</li>`

const EMPTY = html`<p class="nothing">Nothing queued — schedule below. Sends even if this tab is closed.</p>`

/**
 * getTimezoneOffset counts minutes and is negative east of Greenwich: at UTC+2 it is -120, so
 * fieldTime turns 10:00 UTC into 12:00 before toISOString writes it out.
 */
const MINUTE = 60_000

/** A moment as its field takes it: by the clock here. */
const fieldTime = (time: number) =>
  new Date(time - new Date(time).getTimezoneOffset() * MINUTE).toISOString().slice(0, 'YYYY-MM-DDTHH:MM'.length)

async function schedule(where: string, data: FormData) {
  const text = written(data, 'text')
  // The field's value names no time zone, so Date reads it as local time.
  const sendAt = new Date(written(data, 'at')).getTime()
  if (!text) throw new Error('Write the message first')
  // Written as a negation so that an empty field is refused too: its time is NaN, and NaN is
  // greater than nothing.
  if (!(sendAt > Date.now())) throw new Error('Pick a future time')
  await api('POST', `${where}/schedule`, { text, sendAt }).catch((error) => {
    throw new Error(`Could not schedule: ${wordsOf(error)}`)
  })
}

async function open(where: string, title: string) {
  // Place and text are noted before the wait, since another conversation may be open when the
  // dialog is done.
  const place = openPlace()
  const typed = field()?.value.trim() ?? ''
  queue.load(where)
  const content = () => html`
    <h2>${label(title)}</h2>
    <ul class="texts">${queue.show((sends) => sends.map(row(where)), EMPTY)}</ul>
    <label class="field"><span>Message</span><textarea name="text" rows="2" maxlength="2000" dir="auto" .defaultValue=${typed}></textarea></label>
    <label class="field"><span>Send at</span><input type="datetime-local" name="at" min=${fieldTime(Date.now())}></label>
    ${isSealedPlace(place.channelId) ? html`<p>${label('🔓 It waits on the server in the open: nothing is sealed ahead of time.')}</p>` : nothing}
    <footer>${closeButton(ID, 'Close')}<button class="main">Schedule</button></footer>`
  if (!(await dialog(ID, content, (data) => schedule(where, data)))) return
  toast('Scheduled — will send while you are offline too')
  // Text that was changed meanwhile, or belongs to another place, is left in the composer.
  if (isOpenPlace(place) && field()?.value.trim() === typed) clearComposer()
}

export function openSchedDM() {
  if (!S.activeDM) return toast('Open a DM first')
  return open(path`/api/dms/${S.activeDM.id}`, '⏰ Scheduled DMs (server-side)')
}

export function openSchedCh() {
  if (!S.activeChannel) return toast('Open a channel first')
  return open(path`/api/channels/${S.activeChannel.id}`, `⏰ Scheduled posts #${S.activeChannel.name} (server-side)`)
}

export function openSchedule() {
  // An open DM wins over a channel.
  if (S.activeDM) return openSchedDM()
  return S.activeChannel ? openSchedCh() : toast('Open a DM or channel first')
}
