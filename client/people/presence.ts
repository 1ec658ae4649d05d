/** Who is here, and how they look now, as the world tells it. */
import { when } from '../page/announce.ts'
import { api, path } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { hear } from '../page/socket.ts'
import { type KnownUser, S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers, isFriend, nameOf, readAliases, remember, tryAgain } from './users.ts'

/** Whoever asked for it hears of friends who come in. */
function tellOfFriend(userId: string, status: string) {
  if (lsGet('bm_friendnotif') !== '1' || userId === S.user?.id || !isFriend(userId)) return
  // No earlier entry means they were away, so a change from idle to online tells nothing. This
  // holds only while it runs before the new entry is stored.
  if (!S.presence[userId] && status !== 'offline' && status !== 'invisible')
    toast(`🟢 ${nameOf(userId)} is now ${status}`)
}

async function fetchAnew(userId: string) {
  // Someone without a record here is left out, as there is nothing to renew.
  if (userId === S.user?.id || !S.users[userId]) return
  const { user } = await api<{ user: KnownUser }>('GET', path`/api/users/${userId}`)
  remember([user])
  repaint()
}

export function startPeople() {
  hear('ready', ({ presence }) => {
    S.presence = presence
    repaint()
  })
  hear('presence', async ({ userId, ...entry }) => {
    if (entry.status === 'deleted') return
    // Has to come before S.presence is replaced, because it looks there for the earlier entry.
    tellOfFriend(userId, entry.status)
    // A new object is made each time, never a change in place: guildOnline compares S.presence by
    // identity and would keep its old count otherwise. Going offline removes the entry.
    const { [userId]: _before, ...others } = S.presence
    S.presence = entry.status === 'offline' ? others : { ...others, [userId]: entry }
    // One's own may have ended by itself.
    if (userId === S.user?.id && entry.customStatus === '') S.user = { ...S.user, customStatus: '' }
    repaint()
    // The presence is already drawn by now; a second drawing follows only when ensureUsers answers
    // that it is worth one.
    if (await ensureUsers([userId])) repaint()
  })
  hear('profile_update', ({ userId }) => void fetchAnew(userId).catch(() => {}))
  when('entered', readAliases)
  when('reconnected', () => {
    tryAgain()
    repaint()
  })
}
