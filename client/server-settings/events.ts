/** What the server plans: new events, series that skip a date, and those that are called off. */
import { html, nothing } from 'lit-html'
import type { GuildEvent, GuildView } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { path } from '../page/api.ts'
import { S } from '../page/state.ts'
import { adding, ask, changed, drop, empty, line, part, refill, removing, select, typed } from './section.ts'

const REPEATS = [
  ['none', 'Once'],
  ['daily', 'Daily'],
  ['weekly', 'Weekly'],
] as const

async function add(event: Event, { channels }: GuildView) {
  // The field gives a local time without a zone, such as `2030-05-01T18:00`. `Date` reads it in
  // the browser's zone and `toISOString` turns it into UTC: at two hours ahead of UTC, 16:00Z is
  // sent. An empty field means now.
  const at = typed('ss-ev-date')
  // The open channel goes along only if it belongs to this guild. Otherwise the spread is of
  // `false`, which adds no key at all. An event without a name is called 'Event'.
  const planned = {
    name: typed('ss-ev-name') || 'Event',
    startsAt: (at ? new Date(at) : new Date()).toISOString(),
    repeat: typed('ss-ev-repeat'),
    cover: typed('ss-ev-cover'),
    ...(channels.some(({ id }) => id === S.channelId) && { channelId: S.channelId }),
  }
  // A refusal leaves every field as typed.
  if (!(await ask(event, 'POST', 'events', planned))) return
  empty('ss-ev-cover')
  await changed('📅 Event scheduled')
}

async function skip(event: Event, { id }: GuildEvent) {
  // The answer names the occurrence that was left out, and the message shows it as it came.
  const answer = await ask<{ skipped: string }>(event, 'POST', path`events/${id}/skip`, {})
  if (answer) await changed(`⏭️ Skipped ${answer.skipped}`)
}

async function remove(event: Event, { id, name }: GuildEvent) {
  if (await drop(event, path`events/${id}`, 'Delete event?', html`<b>${name}</b>?`)) await refill()
}

const row = (own: GuildEvent) => {
  // An event stored without `repeat` counts as a single one, so it gets neither the 🔁 mark nor the
  // button to skip.
  const { name, startsAt, repeat = 'none', cover, rsvps } = own
  // The empty list of locales means the browser's own, and the time is shown in the viewer's zone.
  const at = new Date(startsAt).toLocaleString([], { dateStyle: 'medium', timeStyle: 'short' })
  const next = html`
    <button type="button" class="small" title="Skip the next occurrence" @click=${(event: Event) => skip(event, own)}>Skip next</button>`
  return html`
    <li class="entry">
      ${cover ? html`<img src=${U(cover)} alt="" width="40" height="40">` : nothing}
      <span>📅 ${name} — ${at} (${rsvps.length} going)${repeat === 'none' ? nothing : ` · 🔁${repeat}`}</span>
      ${repeat === 'none' ? nothing : next}
      ${removing(name, (event) => remove(event, own))}
    </li>`
}

/**
 * The guild is passed on to `add` so that it can check the open channel against the guild's
 * channels. The names given to the fields here, with `ss-` in front, are what it reads.
 */
export const pane = (guild: GuildView) =>
  part(
    'Events',
    html`
      <ul id="ss-events">${guild.events.length ? guild.events.map(row) : html`<li class="hint">No events yet — plan one below.</li>`}</ul>
      ${adding(
        'ev-add',
        'Schedule',
        (event) => add(event, guild),
        line('ev-name', 'Event name', '', { most: 100 }),
        html`<label class="field"><span>Starts</span><input type="datetime-local" id="ss-ev-date" name="ev-date"></label>`,
        select('ev-repeat', 'Repeats', REPEATS, 'none'),
        line('ev-cover', 'Cover image URL (optional)', '', { most: 500 }),
      )}`,
  )
