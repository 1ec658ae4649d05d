/** Guilds as people see them who are not in them: the list of those to be found, and a card for other sites. */
import { isThere } from '../../common/gateway.ts'
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildById, userById } from '../core/look-ups.ts'
import { html } from '../core/markup.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { hubVisible } from './hosting.ts'
import { headquarters } from './members.ts'

/**
 * Turns a guild into its public view: the member list goes in, but only two counts come out. The
 * first tag alone decides the category, so the order of tags matters, and a guild without tags is
 * 'general'.
 */
function entry(world: World, { id, name, icon, description, members, tags, donated = 0 }: Guild) {
  const online = members.filter(({ userId }) => isThere(world.gateway.presence.get(userId)?.status)).length
  const category = tags[0] ?? 'general'
  return { id, name, icon, description, members: members.length, online, tags, donated, category }
}

/** Headquarters first; then by what each was given and how many it has, with its rank among its kind. */
function hub(world: World) {
  const pinned = headquarters(world)
  // Headquarters is filtered like the rest, and the last line of this function relies on that.
  const open = world.store.guilds.filter((guild) => hubVisible(world, guild))
  const ranks = new Map<string, number>()
  // Sorting has to come before the ranks, which simply count how many of a category have gone by.
  // Sorted as Rich, Den and Quiet, with the first two general and the last art, they get 1, 2 and
  // 1.
  const others = open
    .filter((guild) => guild !== pinned)
    .map((guild) => entry(world, guild))
    .sort((a, b) => b.donated - a.donated || b.members - a.members)
    .map((own) => {
      const rank = (ranks.get(own.category) ?? 0) + 1
      ranks.set(own.category, rank)
      return { ...own, private: false, rank }
    })
  // Headquarters carries pinned instead of a rank and uses up no rank in its category. When it is
  // not visible, it is not shown at all.
  return pinned && open.includes(pinned) ? [{ ...entry(world, pinned), pinned: true }, ...others] : others
}

/** What anyone may know of a listed guild. */
function widgetOf(world: World, guildId: string) {
  const guild = guildById(world, guildId)
  // An unknown guild and an unlisted one both end as undefined, so both routes answer 404 for
  // either and don't reveal that an unlisted one exists.
  if (!guild || !hubVisible(world, guild)) return undefined
  const { id, name, icon, description, members, invite } = guild
  // Any presence entry counts here, whatever its status, whereas entry asks isThere about the
  // status.
  const online = members.filter(({ userId }) => world.gateway.presence.has(userId)).length
  return { id, name, icon, description, members: members.length, online, invite: invite || null }
}

const STYLE = `
body { margin: 0; background: #151824; color: #eee; font: 14px/1.4 system-ui, sans-serif }
main { box-sizing: border-box; min-height: 100vh; padding: 14px; border-radius: 12px;
  background: linear-gradient(135deg, #232842, #171b2e) }
h1 { margin: 0; font-size: 16px }
h1, p { overflow: hidden; text-overflow: ellipsis; white-space: nowrap }
p { margin: 6px 0; color: #9aa; font-size: 12px }
i { display: inline-block; width: 8px; height: 8px; border-radius: 50%; background: #3ba55c }
a { display: inline-block; margin-top: 6px; padding: 8px 16px; border-radius: 8px; background: #5865f2; color: #fff;
  font: bold 13px system-ui, sans-serif; text-decoration: none }`

/**
 * Taken from what widgetOf returns, without undefined, so callers have to deal with a missing
 * guild before they can draw a card.
 */
type Widget = NonNullable<ReturnType<typeof widgetOf>>

/**
 * Name, icon and description are free text, so each passes through html on its way into the page,
 * and a further text field would need the same. The two counts are numbers and go in as they are.
 */
function card({ settings }: World, { name, icon, description, members, online, invite }: Widget) {
  const link = html(`${settings.publicUrl}/#join/${invite}`)
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${html(name)}</title>
<style>${STYLE}</style>
<main>
<h1 dir="auto">${html(icon || '💬')} ${html(name)}</h1>
<p dir="auto">${html(description || 'A Brimlake server')}</p>
<p><i></i> ${online} online &nbsp; 👥 ${members} members</p>
${invite ? `<a href="${link}" target="_blank" rel="noopener">Join server</a>` : ''}
</main>
`
}

export function discovery(world: World) {
  const { http } = world

  http.get('/api/discovery', ({ me }) => ({
    guilds: hub(world),
    canZero: isStaff(world, me.id),
    ascendants: world.store.ascendants.flatMap(({ userId }) => {
      // The empty array makes flatMap leave out an entry whose account no longer exists.
      const user = userById(world, userId)
      return user ? { username: user.username } : []
    }),
  }))

  http.get('/api/widget/:id', { open: true }, ({ params }) => widgetOf(world, params.id) ?? refuse(404, 'not found'))

  http.get('/api/widget/:id/card', { open: true }, ({ params, reply }) => {
    const widget = widgetOf(world, params.id)
    // Sets the status here instead of calling refuse, so that a missing card is answered as plain
    // text; the type has to fit what the next line returns.
    reply.code(widget ? 200 : 404).type(widget ? 'text/html; charset=utf-8' : 'text/plain; charset=utf-8')
    return widget ? card(world, widget) : 'not found'
  })
}
