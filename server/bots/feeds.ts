/** News from the web: what appears in a feed is posted in the channel that follows it. */
import type { Guild } from '../../common/records/guild.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { guildById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { inSeenChannels, managedGuild } from '../guilds/channels.ts'
import { joinedGuild } from '../guilds/permissions.ts'
import { say } from '../messages/create.ts'

interface RssFeed {
  id: string
  channelId: string
  url: string
  /** Of the newest items that were dealt with: the address of each, or its title. */
  seen: string[]
  /** When it was read last; 0 for never. */
  lastAt: string | 0
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    feeds?: RssFeed[]
  }
}

const EVERY = 15 * 60_000
const PATIENCE = 20_000
const MOST_HOPS = 4
const MOST_ITEMS = 8
const MOST_POSTS = 3
const MOST_SEEN = 60

/** The answer, wherever the address leads by now. Each further one is tested like the first. */
async function read(world: World, url: string) {
  const until = Date.now() + PATIENCE
  let address = url
  for (let hop = 0; hop <= MOST_HOPS && Date.now() < until; hop++) {
    const headers = { 'User-Agent': 'Brimlake/1.1' }
    const answer = await fetchPublic(world, address, { headers, ms: until - Date.now(), most: 5_000_000 })
    const next = answer.status >= 300 && answer.status < 400 ? answer.headers.get('location') : null
    if (!next) return answer.ok ? answer.text() : undefined
    address = new URL(next, address).href
  }
  return undefined
}

const SIGNS: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }

function sign(typed: string, name: string) {
  const code = name.startsWith('#x') ? Number.parseInt(name.slice(2), 16) : Number(name.slice(1))
  if (!name.startsWith('#')) return SIGNS[name] ?? typed
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : typed
}

/** What stands between two words of a document, from a place on. */
function between(page: string, start: string, end: string, from = 0) {
  const at = page.indexOf(start, from)
  const to = at < 0 ? -1 : page.indexOf(end, at)
  return to < 0 ? undefined : { inner: page.slice(at + start.length, to), next: to + end.length }
}

/** The text of an item's element as people read it. */
function elementIn(item: string, name: string, most: number) {
  const found = between(item, `<${name}>`, `</${name}>`)?.inner.slice(0, 5_000) ?? ''
  const written = found.includes('<![CDATA[')
    ? found.replaceAll('<![CDATA[', '').replaceAll(']]>', '')
    : found.replace(/&(#\d{1,7}|#x[\da-f]{1,6}|[a-z]{2,4});/gi, sign)
  return text(written.replace(/\s+/g, ' '), most)
}

/** The newest items, the oldest of them first. */
function itemsIn(page: string) {
  const items: { title: string; link: string; key: string }[] = []
  let found = between(page, '<item>', '</item>')
  for (; found && items.length < MOST_ITEMS; found = between(page, '<item>', '</item>', found.next)) {
    const link = elementIn(found.inner, 'link', 500)
    const title = elementIn(found.inner, 'title', 200) || 'untitled'
    items.unshift({ title, link, key: link || title })
  }
  return items
}

/** Handles what is new, all in one go, so that nothing is posted twice. */
function post(world: World, guild: Guild, feed: RssFeed, page: string) {
  const isThere = guild.channels.some(({ id }) => id === feed.channelId)
  const fresh = itemsIn(page).filter(({ key }, i, all) => {
    return !feed.seen.includes(key) && all.findIndex((own) => own.key === key) === i
  })
  // A channel that is gone is told nothing, and so has no backlog to be spared.
  for (const { title, link, key } of isThere ? fresh.slice(0, MOST_POSTS) : fresh) {
    feed.seen = [...feed.seen, key].slice(-MOST_SEEN)
    if (isThere) attempt(world, 'feeds', () => say(world, feed.channelId, `📡 **${title}**\n${link}`.trim()))
  }
  feed.lastAt = now()
  world.save()
}

async function pollRssFeeds(world: World) {
  const all = world.store.guilds.flatMap(({ id: guildId, feeds = [] }) =>
    feeds.map(({ id, url }) => ({ guildId, id, url })),
  )
  for (const { guildId, id, url } of all) {
    const page = await read(world, url).catch(() => undefined)
    // Much can happen while a feed is slow.
    const guild = guildById(world, guildId)
    const feed = guild?.feeds?.find((own) => own.id === id)
    if (guild && feed && page !== undefined) attempt(world, 'feeds', () => post(world, guild, feed, page))
  }
}

const capOf = (entitlements: readonly string[]) => (entitlements.includes('rss_plus') ? 25 : 10)

export function feeds(world: World) {
  const { http } = world
  world.every('feeds', EVERY, () => pollRssFeeds(world))

  http.get('/api/guilds/:id/feeds', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    return { feeds: inSeenChannels(world, me, guild, guild.feeds).map(({ seen, ...feed }) => feed) }
  })

  http.post('/api/guilds/:id/feeds', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    const { id: channelId } = guild.channels.find(({ id }) => id === given.channelId) ?? refuse(400, 'unknown channel')
    const url = text(given.url, 500)
    if (!/^https?:\/\//i.test(url)) refuse(400, 'http(s) feed URL required')
    const [{ feeds: all = [] }, cap] = [guild, capOf(me.entitlements)]
    if (all.length >= cap) refuse(422, `feed cap reached (${cap})`)
    const feed = { id: uid('rss'), channelId, url }
    guild.feeds = [...all, { ...feed, seen: [], lastAt: 0 }]
    world.save()
    return { ok: true, feed }
  })

  http.delete('/api/guilds/:id/feeds/:fid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    guild.feeds = guild.feeds?.filter(({ id }) => id !== params.fid)
    world.save()
    return { ok: true }
  })
}
