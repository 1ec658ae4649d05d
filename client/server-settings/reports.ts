/** How busy a server is, and what others may be given of it: its log as a file, and a card for websites. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { saveFrom } from '../page/save-file.ts'
import { label } from '../page/words.ts'
import { serverOrigin } from '../places/links.ts'
import { ask } from './section.ts'

/**
 * Shows how busy a server is and gives out two things about it: the audit log as a CSV file and
 * the markup of a card for other websites. The figures come as two requests in a row, one for the
 * week and one for the month, each with its own dialog. Small functions turn the answers into
 * markup, sharing one for the ranked lists.
 */
interface Counted {
  name: string
  count: number
}

interface Insights {
  members: number
  messages7d: number
  topPosters: Counted[]
  topChannels: Counted[]
}

interface Analytics {
  members: number
  joined30d: number
  left30d: number
  net: number
  heatHours: number[]
  topChannels: Counted[]
}

const counted = (title: string, rows: readonly Counted[], none: string) => html`
  <h3>${title}</h3>
  ${rows.length ? html`<ul>${rows.map(({ name, count }) => html`<li>${name} — <b>${count}</b></li>`)}</ul>` : html`<p>${none}</p>`}`

const lastWeek = ({ members, messages7d, topPosters, topChannels }: Insights) => html`
  <p>👥 ${members} members · 💬 ${messages7d} messages</p>
  ${counted('Top posters', topPosters, 'no activity yet')}${counted('Top channels', topChannels, 'no activity yet')}`

/**
 * One bar of the hours' chart, where the place in the array is the hour. The height is the count
 * held between 2 and 40 pixels: 0 gives 2, 17 gives 17 and 300 gives 40, so a quiet hour still has
 * a visible bar and a busy one stays within bounds.
 */
const hour = (count: number, at: number) => html`
  <i class=${count ? '' : 'still'} style="height: ${Math.min(40, Math.max(2, count))}px" title="${at}:00 — ${count} msgs"></i>`

/**
 * A negative net figure brings its own minus, so only zero and above get a plus: -3, +0, +5. The
 * peak is the first hour with the highest count: 0, 4, 4 gives 1. With no hours at all indexOf
 * answers -1, which Math.max lifts to 0.
 */
const lastMonth = ({ members, joined30d, left30d, net, heatHours, topChannels }: Analytics) => html`
  <p>👥 ${members} now · ➕ ${joined30d} joined · ➖ ${left30d} left · <b>net ${net < 0 ? '' : '+'}${net}</b></p>
  ${counted('Top channels (30d)', topChannels, 'quiet')}
  <h3>Active hours (peak ${Math.max(0, heatHours.indexOf(Math.max(...heatHours)))}:00)</h3>
  <div class="hours">${heatHours.map(hour)}</div>`

async function showInsights(event: Event, { id, name }: GuildView) {
  const week = await ask<Insights>(event, 'GET', 'insights')
  // Not awaited, so the request for the month goes out while this dialog is still open. Without an
  // answer for the week, the month is still asked for.
  if (week) confirmModal(`📊 ${name} — last 7 days`, lastWeek(week), 'Nice')
  // Only for those who manage the server.
  const month = await api<Analytics>('GET', path`/api/guilds/${id}/analytics`).catch(() => null)
  // A refused or failed request became null above, so those without the right see no second dialog
  // and no error.
  if (month) await confirmModal(`📈 ${name} — 30-day retention`, lastMonth(month), 'Nice')
}

async function saveLog({ id }: GuildView) {
  // The toast below waits for this; if saving fails, the error goes to the attempt around the
  // button's handler instead.
  await saveFrom(path`/api/guilds/${id}/audit.csv`, `audit-${id}.csv`)
  toast('🧾 Audit CSV downloaded')
}

function copyWidget({ id }: GuildView) {
  // The address needs the origin in front, because the markup is pasted into pages of other sites,
  // where a bare path would point to the wrong place.
  const card = serverOrigin() + path`/api/widget/${id}/card`
  return copyText(`<iframe src="${card}" width="300" height="170" frameborder="0"></iframe>`, 'Widget embed copied 📋')
}

export const reports = (guild: GuildView) => html`
  <div class="line">
    <button type="button" id="ss-insights" @click=${(event: Event) => showInsights(event, guild)}>${label('📊 Insights')}</button>
    <button type="button" id="ss-audit-csv" @click=${({ currentTarget }: Event) => attempt(() => saveLog(guild), currentTarget)}>${label('🧾 Audit CSV', 'download')}</button>
    <button type="button" id="ss-widget-copy" title="Iframe card for websites (discoverable servers)" @click=${() => copyWidget(guild)}>${label('📋 Copy widget embed')}</button>
  </div>`
