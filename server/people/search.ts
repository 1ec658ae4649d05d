/** Finding people, and the card with which someone is found. */
import QRCode from 'qrcode'
import { avaTierOf, songTierOf, stackFxOf, stackSlotsOf } from '../../common/capacities.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { privacyOf, shareGuild } from './contact.ts'
import { coownerIds, isStaff } from './staff.ts'

const MOST = 500

const LOOK = [
  ...([
    'id',
    'username',
    'discriminator',
    'bot',
    'avatarColor',
    'avatar',
    'banner',
    'glow',
    'frame',
    'badges',
  ] as const),
  ...(['title', 'pronouns', 'deco', 'deco2', 'plate', 'effect', 'layout', 'avatarShape'] as const),
  ...(['avatarFx', 'avatarFx2', 'avatarFx3'] as const),
  ...(['avatarSize', 'profileSize', 'plateSize', 'showName', 'showPlate', 'profilePlatePos'] as const),
]

/** What anyone may know of someone before they have met. */
function card(world: World, me: User, user: User) {
  const hidesBio = user.privateProfile && user.id !== me.id && !isStaff(world, me.id)
  return {
    ...Object.fromEntries(LOOK.map((field) => [field, user[field]])),
    avaTier: avaTierOf(user),
    songTier: songTierOf(user),
    stackSlots: stackSlotsOf(user),
    stackFx: stackFxOf(user),
    coowner: coownerIds(world).includes(user.id),
    status: world.gateway.presence.get(user.id)?.status ?? user.status,
    customStatus: user.customStatus,
    privacy: {
      dms: privacyOf(user, 'dms'),
      friends: privacyOf(user, 'friends'),
      invites: privacyOf(user, 'invites'),
    },
    bio: hidesBio ? '' : user.bio,
  }
}

export function search(world: World) {
  const { http } = world

  http.get('/api/users/search', ({ me, query }) => {
    const wanted = String(query.q ?? '').toLowerCase()
    const found = world.store.users.filter(({ username }) => username.toLowerCase().includes(wanted))
    return { users: found.slice(0, MOST).map((user) => card(world, me, user)) }
  })

  http.get('/api/users/:id/qr', async ({ me, params }) => {
    const user = userById(world, params.id)
    if (!user || user.bot) refuse(404, 'not found')
    if (user.id !== me.id && !shareGuild(world, me.id, user.id) && !isStaff(world, me.id))
      refuse(403, 'share a server first')
    const words = `BRIMLAKE-USER:${user.id}:${user.username}#${user.discriminator || '0000'}`
    return { qr: await QRCode.toDataURL(words, { width: 360, margin: 1 }) }
  })
}
