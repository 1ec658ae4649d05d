/** What the server says by itself: news from feeds, words to newcomers, a daily question, and messages by the clock. */
import { html } from 'lit-html'
import { CircleQuestionMark } from 'lucide'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { toast } from '../page/notices.ts'
import { label } from '../page/words.ts'
import {
  adding,
  ask,
  changed,
  channelName,
  drop,
  empty,
  entry,
  line,
  number,
  numberIn,
  part,
  removing,
  select,
  serverId,
  textChannels,
  typed,
} from './section.ts'

declare module '../../common/records/guild.ts' {
  interface Guild {
    /** The question of the day: where it is asked, and from which hour on. */
    qotd?: { channelId: string; hour: number; day: string } | null
  }
}

interface Feed {
  id: string
  channelId: string
  url: string
}
interface DripStep {
  id: string
  text: string
  delayH: number
}
interface Job {
  id: string
  channelId: string
  text: string
  everyH: number
}

/**
 * These three lists are asked for one by one. The question of the day is not among them, since it
 * is read from the guild itself.
 */
const feeds = fetched((id: string) => api<{ feeds: Feed[] }>('GET', path`/api/guilds/${id}/feeds`))
const drip = fetched((id: string) => api<{ drip: DripStep[] }>('GET', path`/api/guilds/${id}/drip`))
const cron = fetched((id: string) => api<{ jobs: Job[] }>('GET', path`/api/guilds/${id}/cron`))

/**
 * Starts all three at once. The promise settles when every list is done, or fails with the first
 * that fails.
 */
export const open = (id: string) => Promise.all([feeds, drip, cron].map(({ load }) => load(id)))

/**
 * The one frame for feeds, drip steps and jobs: a list with a row for each, or the words for none
 * when it is empty.
 */
const listed = <Own>(all: readonly Own[], row: (own: Own) => unknown, none: string) =>
  all.length ? html`<ul>${all.map(row)}</ul>` : html`<p class="hint">${none}</p>`

/**
 * A refused request ends here, and what was typed stays in the field for another try. After
 * success only the address is emptied, so the next feed can go to the same channel.
 */
async function addFeed(event: Event) {
  const feed = { channelId: typed('ss-feed-chan'), url: typed('ss-feed-url') }
  if (!(await ask(event, 'POST', 'feeds', feed))) return
  empty('ss-feed-url')
  feeds.load(serverId())
  toast('📡 Feed added — checks every 15 min')
}

const feedRow =
  (guild: GuildView) =>
  ({ id, url, channelId }: Feed) => {
    // Cut to 60 characters for showing only. The deletion goes by the id, so two feeds that look
    // alike in the list are still told apart.
    const short = url.slice(0, 60)
    const remove = async (event: Event) => {
      if (await drop(event, path`feeds/${id}`, 'Delete feed?', `${short} stops auto-posting.`)) feeds.load(guild.id)
    }
    return entry(html`📡 ${short}<small>→ #${channelName(guild, channelId)}</small>`, removing('feed', remove))
  }

const feedPart = (guild: GuildView) => html`
  <div id="ss-feeds">${feeds.show((own) => listed(own.feeds, feedRow(guild), 'No feeds — RSS/YouTube/ blogs auto-post here.'))}</div>
  ${adding('feed-add', 'Add feed', addFeed, select('feed-chan', 'Posts into', textChannels(guild)), line('feed-url', 'Feed address', '', { most: 500, hint: 'https://' }))}`

/**
 * The same course as for a feed: ask, stop on refusal, empty the text, then load the list anew so
 * that the step appears with the id it was given.
 */
async function addStep(event: Event) {
  const step = { text: typed('ss-drip-text'), delayH: numberIn('ss-drip-h', 1) }
  if (!(await ask(event, 'POST', 'drip', step))) return
  empty('ss-drip-text')
  drip.load(serverId())
  toast('👋 Drip step added')
}

const stepRow = ({ id, text, delayH }: DripStep) => {
  const remove = async (event: Event) => {
    // At most 80 characters of the text are quoted, which keeps the question short.
    const words = `Newcomers stop getting “${text.slice(0, 80)}”.`
    if (await drop(event, path`drip/${id}`, 'Delete drip step?', words)) drip.load(serverId())
  }
  return entry(`+${delayH}h: ${text}`, removing('drip step', remove))
}

const dripPart = () => html`
  <div id="ss-drips">${drip.show((own) => listed(own.drip, stepRow, 'No drip steps — newcomers get the welcome message only.'))}</div>
  ${adding('drip-add', 'Add drip', addStep, line('drip-text', 'Welcome drip message (sent 1h, 1d, 3d after join)', '', { most: 200 }), number('drip-h', 'Hours after join', 1, [1, 72]))}`

async function saveQuestion(event: Event) {
  // The first choice in the channel list has an empty value, so saving with “Off” sends an empty
  // channelId together with the hour.
  const question = { channelId: typed('ss-qotd-chan'), hour: numberIn('ss-qotd-h', 9) }
  // There is no list to load here. The question belongs to the guild record, so it goes through
  // changed, unlike the three lists.
  if (await ask(event, 'POST', 'qotd', question)) await changed('❓ QOTD saved')
}

const questionPart = (guild: GuildView) => {
  // Without a question the channel is empty, which picks “Off”, and the hour is 9. A saved hour of
  // 0 stays 0, because a default stands in only for undefined.
  const { channelId = '', hour = 9 } = guild.qotd ?? {}
  const channel = select(
    'qotd-chan',
    label('❓ QOTD channel', CircleQuestionMark),
    [['', 'Off'], ...textChannels(guild)],
    channelId,
  )
  return adding('qotd-save', 'Save', saveQuestion, channel, number('qotd-h', 'Hour', hour, [0, 23]))
}

/**
 * The form has no choice of channel: a job goes to the first text channel of the server, and the
 * toast names it so that one knows where to look.
 */
async function addJob(event: Event, guild: GuildView) {
  // Each text channel is a pair of id and name. Without any, the empty list leaves both undefined,
  // and the next line stops before anything is sent.
  const [channelId, channel] = textChannels(guild)[0] ?? []
  if (!channelId) return toast('No text channel')
  const job = { channelId, text: typed('ss-cron-text'), everyH: numberIn('ss-cron-h', 24) }
  if (!(await ask(event, 'POST', 'cron', job))) return
  empty('ss-cron-text')
  cron.load(guild.id)
  toast(`⏰ Cron added (posts in ${channel})`)
}

const jobRow =
  (guild: GuildView) =>
  ({ id, text, everyH, channelId }: Job) => {
    // The row keeps the guild it was drawn for, so the list is loaded for that server once the
    // deletion has gone through.
    const remove = async (event: Event) => {
      const words = `“${text.slice(0, 80)}” stops posting.`
      if (await drop(event, path`cron/${id}`, 'Delete cron job?', words)) cron.load(guild.id)
    }
    return entry(
      html`⏰ every ${everyH}h → #${channelName(guild, channelId)}<small>${text}</small>`,
      removing('cron job', remove),
    )
  }

const cronPart = (guild: GuildView) => html`
  <div id="ss-crons">${cron.show(({ jobs }) => listed(jobs, jobRow(guild), 'No cron jobs.'))}</div>
  ${adding('cron-add', '➕ Cron', (event) => addJob(event, guild), line('cron-text', 'Cron message…', '', { most: 200 }), number('cron-h', 'Every N hours', 24, [1, 168]))}`

/**
 * Four parts in a row. Only the drip needs nothing from the guild; the others take their channels,
 * or the saved question, from it.
 */
export const pane = (guild: GuildView) => [
  part('🤖 Automations', feedPart(guild), 'RSS feeds · welcome drip · question of the day'),
  part('Welcome drip', dripPart()),
  part('Question of the day', questionPart(guild)),
  part('Cron posts', cronPart(guild)),
]
