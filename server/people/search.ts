/** Finding people, and the card with which someone is found. */
import QRCode from 'qrcode'
import { avaTierOf, songTierOf, stackFxOf, stackSlotsOf } from '../../common/capacities.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { privacyOf, shareGuild } from './contact.ts'
import { coownerIds, isStaff } from './staff.ts'

/**
 * The most cards one search answers. The cut comes before the cards are built, so further matches
 * cost only the name comparison.
 */
const MOST = 500

/** What anyone may know of someone before they have met. Field by field: each search makes hundreds of them. */
function card(world: World, me: User, user: User) {
  // The staff check comes last, so it runs only for someone else's private profile.
  const hidesBio = user.privateProfile && user.id !== me.id && !isStaff(world, me.id)
  return {
    id: user.id,
    username: user.username,
    discriminator: user.discriminator,
    bot: user.bot,
    avatarColor: user.avatarColor,
    avatar: user.avatar,
    banner: user.banner,
    glow: user.glow,
    frame: user.frame,
    badges: user.badges,
    title: user.title,
    pronouns: user.pronouns,
    deco: user.deco,
    deco2: user.deco2,
    plate: user.plate,
    effect: user.effect,
    layout: user.layout,
    avatarShape: user.avatarShape,
    avatarFx: user.avatarFx,
    avatarFx2: user.avatarFx2,
    avatarFx3: user.avatarFx3,
    avaTier: avaTierOf(user),
    songTier: songTierOf(user),
    stackSlots: stackSlotsOf(user),
    stackFx: stackFxOf(user),
    avatarSize: user.avatarSize,
    profileSize: user.profileSize,
    plateSize: user.plateSize,
    showName: user.showName,
    showPlate: user.showPlate,
    profilePlatePos: user.profilePlatePos,
    coowner: coownerIds(world).includes(user.id),
    status: world.gateway.presence.get(user.id)?.status ?? user.status,
    customStatus: user.customStatus,
    privacy: {
      dms: privacyOf(user, 'dms'),
      friends: privacyOf(user, 'friends'),
      invites: privacyOf(user, 'invites'),
    },
    bio: hidesBio ? '' : user.bio,
    // By these the page tells whether what it knows is older.
    pfUpd: user.pfUpd,
  }
}

/**
 * Registers both routes on the world's http. Their handlers rely on its guard to supply `me`, the
 * account that asks.
 */
export function search(world: World) {
  const { http } = world

  // Case is dropped on both sides and the text may stand anywhere in the name. An empty text
  // matches everybody, so the answer is then the first 500 accounts in store order.
  http.get('/api/users/search', ({ me, query }) => {
    const wanted = raw(query.q).toLowerCase()
    const found = world.store.users.filter(({ username }) => username.toLowerCase().includes(wanted))
    return { users: found.slice(0, MOST).map((user) => card(world, me, user)) }
  })

  // Draws the code as a data URL, so the page can show it without a second request.
  http.get('/api/users/:id/qr', async ({ me, params }) => {
    const user = userById(world, params.id)
    // Comes before the guild check, so bots and unknown ids get the same 404 whoever asks.
    if (!user || user.bot) refuse(404, 'not found')
    // One of three is enough: being that person, sharing a guild with them, or being staff.
    if (user.id !== me.id && !shareGuild(world, me.id, user.id) && !isStaff(world, me.id))
      refuse(403, 'share a server first')
    // Whatever reads the code depends on this exact form, for example `Mika#0420` after the id; an
    // empty discriminator becomes 0000.
    const words = `BRIMLAKE-USER:${user.id}:${user.username}#${user.discriminator || '0000'}`
    const qr = await QRCode.toDataURL(words, { width: 360, margin: 1 }).catch(() => refuse(500, 'QR failed'))
    return { qr }
  })
}
