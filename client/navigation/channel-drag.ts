/** Moving channels and categories by hand; everyone sees the new order. */
import { html } from 'lit-html'
import { categoryOf, catOrderOf } from '../../common/categories.ts'
import type { GuildChannel, GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { refreshGuilds } from '../places/lists.ts'
import { guildCan } from '../places/rights.ts'

/**
 * Channels and categories travel in the same text field of the drag. This prefix tells them apart:
 * "cat:GAMES" is a category, and anything without it is looked up as a channel id.
 */
const CATEGORY = 'cat:'
const carried = (event: DragEvent) => event.dataTransfer?.getData('text/plain') ?? ''

export const dragChannel = (id: string) => (event: DragEvent) => event.dataTransfer?.setData('text/plain', id)
export const dragCategory = (name: string) => (event: DragEvent) =>
  event.dataTransfer?.setData('text/plain', CATEGORY + name)

/** Whether the pointer is in the lower half of what it is over. */
function isBelow({ currentTarget, clientY }: DragEvent) {
  // Without an element to measure, the pointer counts as being in the upper half.
  if (!(currentTarget instanceof Element)) return false
  const { top, height } = currentTarget.getBoundingClientRect()
  return clientY > top + height / 2
}

function mark(event: DragEvent) {
  // Browsers refuse a drop unless the default of dragging over is prevented.
  event.preventDefault()
  const { currentTarget } = event
  if (!(currentTarget instanceof HTMLElement)) return
  // Earlier marks go first, so a single element at a time shows where the drop would land.
  unmark()
  currentTarget.dataset.drop = isBelow(event) ? 'below' : 'above'
}

export function unmark() {
  for (const marked of document.querySelectorAll<HTMLElement>('[data-drop]')) delete marked.dataset.drop
}

export const dropZone = { over: mark, leave: unmark }

/**
 * Takes either a place in the order or a step up or down. The answer brings the whole new order,
 * which replaces the old one here without fetching the servers again.
 */
async function moveCategory(
  guild: GuildView,
  category: string,
  change: { to: number } | { dir: number },
  words: string,
) {
  const answer = await attempt(() =>
    api<{ catOrder: string[] }>('POST', path`/api/guilds/${guild.id}/categories/move`, { category, ...change }),
  )
  if (!answer) return
  S.guilds = S.guilds.map((own) => (own.id === guild.id ? { ...own, catOrder: answer.catOrder } : own))
  toast(html`↕️ <b>${category}</b> moved${words} — everyone sees it`)
}

export const moveCat = (guild: GuildView, category: string, dir: 1 | -1) =>
  moveCategory(guild, category, { dir }, dir < 0 ? ' up' : ' down')

/** A place between two neighbours leaves all others as they are. */
function positionAt(guild: GuildView, moved: GuildChannel, target: GuildChannel, below: boolean) {
  // The moved channel is left out, or it could count as its own neighbour. The target has to be an
  // object from this very list, since it is found by identity.
  const others = guild.channels
    .filter((own) => own.id !== moved.id && categoryOf(own) === categoryOf(target))
    .sort((a, b) => a.position - b.position)
  const at = others.indexOf(target) + (below ? 1 : 0)
  const [before, after] = [others[at - 1], others[at]]
  if (!before) return (after?.position ?? 1) - 1
  // Between positions 1 and 2 the channel gets 1.5; below a last one at 3 it gets 4. Above a first
  // one at 1 the line before gives 0.
  return after ? (before.position + after.position) / 2 : before.position + 1
}

async function moveChannel(guild: GuildView, moved: GuildChannel, change: { category: string; position: number }) {
  const done = await attempt(() => api('PATCH', path`/api/guilds/${guild.id}/channels/${moved.id}`, change))
  if (done) await refreshGuilds().catch(() => {})
}

/** What was dragged lands on a channel, or at the end of a category. */
export function dropOn(guild: GuildView, target: GuildChannel | string, event: DragEvent) {
  event.preventDefault()
  // Has to be measured now, while the event is still being handled: afterwards currentTarget is
  // null.
  const below = isBelow(event)
  unmark()
  const what = carried(event)
  // Something dragged that carries no text is ignored without a word.
  if (!guildCan(guild, 'MANAGE_CHANNELS')) return what && toast('⚠️ Mods only')
  if (what.startsWith(CATEGORY)) {
    const dragged = what.slice(CATEGORY.length)
    // A category can land only on another category, not on a channel or on itself.
    if (typeof target !== 'string' || dragged === target) return
    // The dragged name is taken out first, so the index counts the places that remain. In A, B, C,
    // dropping A on the lower half of B leaves B, C; B is at 0, so A goes to 1, which gives B, A,
    // C.
    const order = catOrderOf(guild).filter((name) => name !== dragged.toUpperCase())
    const at = order.indexOf(target.toUpperCase())
    // A target that isn't in the order moves nothing.
    return at >= 0 && moveCategory(guild, dragged, { to: below ? at + 1 : at }, '')
  }
  const moved = guild.channels.find(({ id }) => id === what)
  if (!moved || moved === target) return
  if (typeof target !== 'string')
    return moveChannel(guild, moved, {
      category: categoryOf(target),
      position: positionAt(guild, moved, target, below),
    })
  const category = target.toUpperCase()
  const others = guild.channels.filter((own) => own !== moved && categoryOf(own) === category)
  // The -1 serves an empty category, where the first channel then gets position 0.
  const last = Math.max(-1, ...others.map((own) => own.position))
  return moveChannel(guild, moved, { category, position: last + 1 })
}
