/** What people keep for themselves, alike on all their devices: snippets, notes on guilds, drafts and bookmarks. */
import type { Bookmark, Reminder } from '../../common/records/store.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { dmById, guildChan, messageById, userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { add, index, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel } from '../guilds/permissions.ts'
import { questTick } from '../wallet/quests.ts'
import { isReadBy } from './tell.ts'

const MOST_NOTES = 20
const MOST_DRAFTS = 30
const MOST_BOOKMARKS = 1_000

/**
 * The order within a person's bookmarks matters: the code below takes the first as the oldest and
 * the last as the newest.
 */
const bookmarksByPerson = index<Bookmark>(({ userId }) => [userId])
const remindersByPerson = index<Reminder>(({ userId }) => [userId])

/** A message that the caller may read. To everyone else it is as if there were none. */
function readableOr404(world: World, me: User, id: string) {
  const message = messageById(world, id) ?? refuse(404, 'message not found')
  // In a guild, seeing the channel is not enough: the message must also show up in the caller's
  // own history. Elsewhere the caller has to be a member of the direct conversation. When there is
  // no such conversation either, mayRead is undefined and the answer is 404.
  const place = guildChan(world, message.channelId)
  const mayRead = place
    ? canSeeChannel(world, place.guild, me.id, place.channel) && isReadBy(world, place, me.id, message)
    : dmById(world, message.channelId)?.memberIds.includes(me.id)
  return mayRead ? message : refuse(404, 'message not found')
}

/**
 * Access is checked before the list is touched, so a refused mark changes nothing. Text and author
 * name are copied, which lets a bookmark outlive its message. Later edits do not reach the copy
 * until the message is marked again.
 */
function bookmark(world: World, me: User, messageId: string) {
  const { channelId, authorId, content } = readableOr404(world, me, messageId)
  const { bookmarks } = world.store
  const [oldest, ...others] = bookmarksByPerson(bookmarks, me.id)
  const isOver = others.length >= MOST_BOOKMARKS
  // An earlier bookmark of the same message is taken out first, so that the new one lands at the
  // end as the newest and the message does not stand there twice.
  remove(bookmarks, (own) => (own.userId === me.id && own.messageId === messageId) || (isOver && own === oldest))
  const author = userById(world, authorId)?.username ?? '?'
  add(bookmarks, { userId: me.id, messageId, channelId, content: content.slice(0, 200), author, at: now() })
}

export function synced(world: World) {
  const { http } = world

  http.get('/api/snippets', ({ me }) => ({ snippets: world.store.snips?.[me.id] ?? {} }))

  http.put('/api/snippets', ({ me, body }) => {
    const most = me.entitlements.includes('snip_plus') ? 100 : 30
    // The cut comes before the names are tidied. "Hello World" and "hello   world" therefore use
    // up two places, though they end as one snippet and are counted as one.
    const given = Object.entries(fields(fields(body).snippets)).slice(0, most)
    const named = given.map(([name, words]) => [name.toLowerCase().replace(/\s+/g, '-').slice(0, 40), raw(words, 500)])
    const snippets = Object.fromEntries(named)
    // The set just sent replaces this person's earlier one as a whole; the entries of others stay
    // as they are.
    world.store.snips = Object.assign(world.store.snips ?? {}, { [me.id]: snippets })
    world.save()
    return { ok: true, count: Object.keys(snippets).length }
  })

  http.get('/api/pnotes', ({ me }) => ({ notes: world.store.pnotes?.[me.id] ?? {} }))

  http.put('/api/pnotes', ({ me, body }) => {
    const given = Object.entries(fields(fields(body).notes)).slice(0, MOST_NOTES)
    // Trimming comes after the cut, and a note of nothing but white space ends up empty, which the
    // next line filters out.
    const written = given.map(([guildId, words]) => [guildId.slice(0, 40), raw(words, 1_000).trim()])
    const notes = Object.fromEntries(written.filter(([, words]) => words))
    world.store.pnotes = Object.assign(world.store.pnotes ?? {}, { [me.id]: notes })
    world.save()
    return { ok: true, count: Object.keys(notes).length }
  })

  http.get('/api/drafts', ({ me }) => ({ drafts: world.store.drafts?.[me.id] ?? {} }))

  http.put('/api/drafts', ({ me, body }) => {
    if (!me.entitlements.includes('drafts_plus')) refuse(402, 'server draft sync needs Draft Keeper (💎 Shop)')
    const given = fields(body)
    const channelId = text(given.channelId, 64) || refuse(400, 'channelId required')
    const words = raw(given.text, 4_000)
    // The spread leaves a known channel at its old place among the keys and puts a new one last.
    // The cut below relies on that order.
    const drafts = { ...world.store.drafts?.[me.id], [channelId]: { text: words, at: now() } }
    // Sending an empty text is how a draft is cleared. If it were kept, it would hold one of the
    // thirty places.
    if (!words) delete drafts[channelId]
    // One that is written on keeps its place: those begun first make way.
    const kept = Object.fromEntries(Object.entries(drafts).slice(-MOST_DRAFTS))
    world.store.drafts = Object.assign(world.store.drafts ?? {}, { [me.id]: kept })
    world.save()
    return { ok: true }
  })

  // Answers with the newest hundred, newest first. Older ones stay in the store.
  http.get('/api/bookmarks', ({ me }) => ({
    bookmarks: bookmarksByPerson(world.store.bookmarks, me.id).slice(-100).reverse(),
  }))

  http.post('/api/bookmarks', ({ me, body }) => {
    bookmark(world, me, text(fields(body).messageId, 64))
    // This has to follow the bookmark: a refusal there ends the request, so a failed mark does not
    // count.
    questTick(world, me.id, 'bookmark')
    world.save()
    return { ok: true }
  })

  http.delete('/api/bookmarks/:mid', ({ me, params }) => {
    // Removing a bookmark that is not there is no error, so a repeated request gets the same
    // answer.
    remove(world.store.bookmarks, (own) => own.userId === me.id && own.messageId === params.mid)
    world.save()
    return { ok: true }
  })

  http.get('/api/reminders', ({ me }) => ({
    reminders: remindersByPerson(world.store.reminders, me.id).slice(-50).reverse(),
  }))

  // The three maps are keyed by person and may not exist before someone first writes, while the
  // two lists are searched by owner. Whatever else is kept for a person here needs its own removal
  // in this handler.
  world.when('accountErased', ({ userId }) => {
    const { snips, pnotes, drafts, bookmarks, reminders } = world.store
    for (const map of [snips, pnotes, drafts]) delete map?.[userId]
    remove(bookmarks, (own) => own.userId === userId)
    remove(reminders, (own) => own.userId === userId)
    world.save()
  })
}
