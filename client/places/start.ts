/** Places: what is open, the lists of what could be, and what waits there. */
import { announce, when } from '../page/announce.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { guildMember, S } from '../page/state.ts'
import { followBroadcasts } from './broadcast.ts'
import { followLists } from './events.ts'
import { dressPlace } from './house-look.ts'
import { wasOther } from './last-view.ts'
import { knowPeople, refreshAll } from './lists.ts'
import { lastSeen } from './open.ts'
import { saveChanTabs } from './tabs.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** The person's guilds and conversations are here. */
    placesKnown: Record<string, never>
  }
}

/** The account that was here before may have left a place open: nothing is posted there by another. */
function forgetPlace() {
  Object.assign(S, {
    guilds: [],
    dms: [],
    friends: [],
    messages: [],
    blocks: [],
    mutes: [],
    unreadCh: {},
    mentions: [],
  })
  Object.assign(S, { guildId: '', channelId: '', dmId: '', threadView: null, replyTo: null, unread: 0 })
  // Other worlds have other people.
  const own = S.users[S.user?.id ?? '']
  Object.assign(S, { users: own ? { [own.id]: own } : {}, presence: {} })
  for (const id of Object.keys(lastSeen)) delete lastSeen[id]
  if (wasOther()) saveChanTabs([])
}

/** A guild may want its newcomers to read its rules first. */
function checkScreening() {
  const me = guildMember(S.guildId, S.user?.id ?? '')
  if (S.activeGuild?.welcome?.screening && me && !me.acceptedRules) openScreen('welcome-gate', S.guildId)
}

export function startPlaces() {
  followLists()
  followBroadcasts()
  when('entered', async () => {
    forgetPlace()
    await refreshAll()
    announce('placesKnown', {})
  })
  when('placeOpened', () => void knowPeople().catch(() => {}))
  for (const event of ['placeOpened', 'placeClosed'] as const) {
    when(event, checkScreening)
    when(event, dressPlace)
  }
  when('settingsChanged', dressPlace)
  when('reconnected', () => {
    toast('🔌 Reconnected — catching up…')
    refreshAll()
  })
}
