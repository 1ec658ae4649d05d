/** Watching together: a link and a moment to press play, and a queue of what a channel would like to see. */
import { EVERYONE } from '../../../common/permissions.ts'
import { now } from '../../core/ids.ts'
import type { World } from '../../core/world.ts'
import { guildCan } from '../../guilds/permissions.ts'
import type { Order, Written } from '../speaking.ts'
import { fmtDur, setActivity } from './game-presence.ts'

/**
 * The last showing started in a channel, written by showNow and read by /nowplaying.
 */
interface Showing {
  title: string
  /** Empty when the host picked a wish from the queue. */
  url: string
  /** Epoch milliseconds. */
  startedAt: number
  by: string
}

interface WatchQueue {
  /** What the host offers. */
  options: string[]
  /**
   * A request has no number of its own: people see its place in this list plus one, so the order
   * matters and a removal moves the later ones up. Votes hold user ids, each at most once.
   */
  requests: { userId: string; title: string; votes: string[]; at: string }[]
}

declare module '../../../common/records/store.ts' {
  interface Store {
    /** By channel: what was shown there last. */
    nowShowing?: Record<string, Showing>
    /** By channel. */
    watchQueues?: Record<string, WatchQueue>
  }
}

const COUNTDOWN = 60_000
const LONGEST_TITLE = 80
const MOST_REQUESTS = 3
const MOST_OPTIONS = 8

const USAGE = '🍿 Usage: `/watch <link> [title]` — any video link, Netflix, Prime, anything. React ✅ to join!'

/** A link and what stands around it; nothing without a link. */
function linked(rest: string) {
  // Takes the first link, up to a space or a bracket. Without a match the empty list leaves
  // address undefined.
  const [address] = /https?:\/\/[^\s<>()]+/.exec(rest) ?? []
  if (!address) return undefined
  // The whole address is removed before it is cut to 500 characters below, so no rest of a long
  // link ends up in the title. Words before and after the link both stay.
  const title = rest.replace(address, () => '').trim()
  return { url: address.slice(0, 500), title: title.slice(0, LONGEST_TITLE) || 'Watch Party' }
}

/**
 * The empty queue is made for the caller and not stored, so reading a channel's queue changes
 * nothing.
 */
const queueOf = (world: World, channelId: string): WatchQueue =>
  world.store.watchQueues?.[channelId] ?? { options: [], requests: [] }

function setQueue(world: World, channelId: string, queue: WatchQueue) {
  // Replaces this channel's queue and keeps those of the others. Callers pass a whole queue, so
  // whatever they leave out is lost.
  world.store.watchQueues = { ...world.store.watchQueues, [channelId]: queue }
  world.save()
}

/** The number with which a text begins, as a place in the queue. */
const placeIn = (rest: string) => Number.parseInt(rest, 10) - 1

/**
 * Overwrites what the channel showed before, and also puts the title beside the author's name.
 */
function showNow({ world, message, author }: Written, title: string, url: string) {
  const showing = { title, url, startedAt: Date.now(), by: author.id }
  world.store.nowShowing = { ...world.store.nowShowing, [message.channelId]: showing }
  setActivity(world, author.id, `🍿 ${title}`)
  world.save()
}

/**
 * Announces a start but records none: the showing and the author's activity change with /watchnow
 * and /watchpick.
 */
const watch: Order = (_written, rest) => {
  const party = linked(rest)
  if (!party) return USAGE
  // The first eight characters are the time as HH:MM:SS, so 20:15:30 gives 20:16:30. The "60s" in
  // the answer is written out and has to change together with COUNTDOWN.
  const start = new Date(Date.now() + COUNTDOWN).toTimeString().slice(0, 8)
  return `🍿 **${party.title}**\n${party.url}\n⏰ We all press play at **${start}** (60s). Open the link, get snacks, react ✅ when ready!`
}

const watchNow: Order = (written, rest) => {
  const party = linked(rest)
  if (!party) return USAGE
  showNow(written, party.title, party.url)
  return `🍿 **${party.title}** — PRESS PLAY ▶️ **RIGHT NOW!**\n${party.url}\nReact ✅ if you are watching!`
}

const add: Order = ({ world, message: { channelId }, author }, rest) => {
  const title = rest.slice(0, LONGEST_TITLE)
  if (!title) return '🍿 Usage: `/watchadd Frieren E1` — request what to watch!'
  const { options, requests } = queueOf(world, channelId)
  // Counts the author's requests in this channel. The fourth is refused until one of the three is
  // picked, which is how a request leaves the queue.
  if (requests.filter(({ userId }) => userId === author.id).length >= MOST_REQUESTS)
    return `🍿 Max ${MOST_REQUESTS} open requests per person — vote instead!`
  const request = { userId: author.id, title, votes: [], at: now() }
  setQueue(world, channelId, { options, requests: [...requests, request] })
  // The new request stands last, so with two before it, it is #3, the number that /watchvote and
  // /watchpick take.
  const number = requests.length + 1
  return `🍿 Added **#${number} ${title}** — others vote with \`/watchvote ${number}\`!`
}

const bold = (options: readonly string[]) => options.map((option) => `**${option}**`).join(' · ')

const list: Order = ({ world, message }) => {
  const { options, requests } = queueOf(world, message.channelId)
  const wishes = requests.map(({ title, votes }, i) => `#${i + 1} **${title}** — ${votes.length} votes`)
  return [
    '🍿 **Watch queue**',
    ...(options.length ? [`🎬 **Host options:** ${bold(options)}`] : []),
    ...(wishes.length ? ['**Requests:**', ...wishes] : ['No requests yet — `/watchadd <title>`!']),
  ].join('\n')
}

const vote: Order = ({ world, message: { channelId }, author }, rest) => {
  const { options, requests } = queueOf(world, channelId)
  // "2" gives place 1. A text without a leading number gives NaN, and "0" gives −1; neither finds
  // a request, so the usage is shown.
  const wanted = requests[placeIn(rest)]
  if (!wanted) return '🍿 Usage: `/watchvote 2` — see `/watchlist` for numbers.'
  const { title, votes } = wanted
  // A second vote by the same person takes the first one back.
  const next = votes.includes(author.id) ? votes.filter((id) => id !== author.id) : [...votes, author.id]
  // Finding the place by the object itself keeps the request's number and leaves an equal title
  // elsewhere alone.
  setQueue(world, channelId, {
    options,
    requests: requests.with(requests.indexOf(wanted), { ...wanted, votes: next }),
  })
  return `🍿 **${title}** — ${next.length} votes!`
}

const isHost = ({ world, guild, author }: Written) => guildCan(world, guild, author.id, 'MANAGE_CHANNELS')

const offer: Order = (written, rest) => {
  if (!isHost(written)) return '🍿 Only the host (Manage Channels) sets options.'
  const { world, message } = written
  // Blank parts go before the limit is applied, so "A | | B" gives two options and blanks use up
  // none of the eight places. A text with nothing in it clears the list.
  const options = rest
    .split('|')
    .map((option) => option.trim().slice(0, LONGEST_TITLE))
    .filter(Boolean)
    .slice(0, MOST_OPTIONS)
  // The requests are carried over; options stands after the spread so that it wins over the old
  // ones.
  setQueue(world, message.channelId, { ...queueOf(world, message.channelId), options })
  if (!options.length) return '🍿 Host options cleared.'
  return `🍿 Host options set: ${bold(options)} — request with \`/watchadd\`, host picks with \`/watchpick N\`.`
}

const choose: Order = (written, rest) => {
  if (!isHost(written)) return '🍿 Only the host (Manage Channels) picks.'
  const { world, message } = written
  const { options, requests } = queueOf(world, message.channelId)
  const picked = requests[placeIn(rest)]
  if (!picked) return '🍿 Usage: `/watchpick 1` — see `/watchlist` for numbers.'
  // Compares objects, not titles, so of two requests for the same film only the chosen one goes.
  // Those behind it move up: after #1 is picked, #2 becomes #1.
  setQueue(world, message.channelId, { options, requests: requests.filter((own) => own !== picked) })
  const { title, votes } = picked
  // A request is only a title, so there is no link to store.
  showNow(written, title, '')
  return `🍿 **NOW SHOWING: ${title}** (picked by host, ${votes.length} votes) — play it with \`/watch <link> ${title}\`!`
}

const nowPlaying: Order = ({ world, guild, message }) => {
  // Goes by the guild's own channels, so showings in other guilds never appear here.
  const lines = guild.channels.flatMap(({ id, overrides }) => {
    // Everyone here reads the answer: of a private channel it tells only in there.
    const isOpen = id === message.channelId || overrides?.[EVERYONE]?.VIEW !== 'deny'
    const showing = isOpen && world.store.nowShowing?.[id]
    // The time counts from the start: a showing begun 90 minutes ago reads 1h30m.
    return showing ? [`• **${showing.title}** — ${fmtDur(Date.now() - showing.startedAt)} in <#${id}>`] : []
  })
  if (!lines.length) return '🍿 Nothing playing — start with `/watch <link> [title]`.'
  return ['🍿 **Now showing**', ...lines].join('\n')
}

export const WATCH_ORDERS: readonly (readonly [command: string, order: Order])[] = [
  ['/watch', watch],
  ['/watchnow', watchNow],
  ['/watchadd', add],
  ['/watchlist', list],
  ['/watchvote', vote],
  ['/watchoptions', offer],
  ['/watchpick', choose],
  ['/nowplaying', nowPlaying],
]
